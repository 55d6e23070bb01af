import {hapticMedium, hapticSuccess} from '../../ui/haptics';

/** The driver feels when he can speak, and when his words have come. */
export async function feelSpeech(act: () => Promise<void>, look: () => {isListening: boolean; written: string}) {
  const before = look().written;
  await act();
  const {isListening, written} = look();
  if (isListening) hapticMedium();
  else if (written !== before) hapticSuccess();
}
