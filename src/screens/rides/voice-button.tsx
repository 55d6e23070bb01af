/*
 * Draws the play or stop button for a ride card's voice note, and nothing when the card is no
 * voice note or has no address to play. Whether it plays or stops follows from comparing the
 * playing id with the card's own, so no state is held here.
 */
import type {RideCard} from '../../ride/ride-card';
import {Button} from '../../ui/button';
import {PlayIcon, StopSquareIcon} from '../../ui/icons';
import type {RideActions} from './ride-actions';
import {describeVoiceLength} from './ride-facts';

interface VoiceButtonProps {
  card: RideCard;
  playingVoiceId: string | null;
  actions: RideActions;
  tellsLength?: boolean;
}

export function VoiceButton({card, playingVoiceId, actions, tellsLength = false}: VoiceButtonProps) {
  const {onPlayVoiceNote, onStopVoiceNote} = actions.handlers;
  const {voiceUrl} = card;
  if (!card.isVoiceNote || !voiceUrl) return null;
  if (playingVoiceId === card.id) {
    return <Button look="danger" icon={StopSquareIcon} label="Dừng tin thoại" onPress={onStopVoiceNote} />;
  }
  // Without tellsLength this is false; a falsy length also leaves the plain label.
  const length = tellsLength && describeVoiceLength(card);
  return (
    <Button
      look="accent"
      icon={PlayIcon}
      label={length ? `Nghe tin thoại (${length})` : 'Nghe tin thoại'}
      onPress={() => onPlayVoiceNote(card.id, voiceUrl)}
    />
  );
}
