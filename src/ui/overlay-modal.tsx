import {type ReactNode, useEffect} from 'react';
import {Modal} from 'react-native';
import {raiseTapShield, TapShield} from './tap-shield';

interface OverlayModalProps {
  /** Read aloud when it opens. */
  title: string;
  /** The back button asks for it. */
  onClose: () => void;
  children: ReactNode;
}

/** Fades in over the whole window, the system's bars included: whatever stands in it keeps clear of them. */
export function OverlayModal({title, onClose, children}: OverlayModalProps) {
  useEffect(() => raiseTapShield, []); // Once it is gone, for what lies below.
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="fade"
      aria-label={title}
      onRequestClose={onClose}
    >
      {children}
      <TapShield />
    </Modal>
  );
}
