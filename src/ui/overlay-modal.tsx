import type {ReactNode} from 'react';
import {Modal} from 'react-native';

interface OverlayModalProps {
  /** Read aloud when it opens. */
  title: string;
  /** The back button asks for it. */
  onClose: () => void;
  children: ReactNode;
}

/** Fades in over the whole window, the system's bars included: whatever stands in it keeps clear of them. */
export function OverlayModal({title, onClose, children}: OverlayModalProps) {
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
    </Modal>
  );
}
