import type {StyleProp, ViewStyle} from 'react-native';
import type {RideCard} from '../../ride/ride-card';
import {isCancelled, isClosed} from '../../ride/ride-state';
import {Button} from '../../ui/button';
import type {RideStatus} from './props';
import type {RideActions} from './ride-actions';

interface NextStepButtonProps {
  card: RideCard;
  status: RideStatus;
  actions: RideActions;
  /** After a step that leaves nothing more to do with the ride. */
  onDone?: () => void;
  big?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** What is to be done next with a ride; disabled it says why there is nothing. */
export function NextStepButton({card, status, actions, onDone, ...rest}: NextStepButtonProps) {
  if (card.recalled) return <Button disabled label="Đã thu hồi" {...rest} />;
  if (isCancelled(card)) return <Button disabled label="Đã huỷ" {...rest} />;
  if (status === 'COMPLETED') return <Button look="done" disabled label="Hoàn thành" {...rest} />;
  if (status === 'ACCEPTED') {
    const complete = async () => (await actions.confirmCompleteRide(card)) && onDone?.();
    return <Button look="done" label="Hoàn thành" onPress={() => void complete()} {...rest} />;
  }
  const accept = () => actions.pressAccept(card) && onDone?.();
  const look = isClosed(card) ? 'neutral' : 'primary'; // Another driver has it: a press only says so.
  return <Button look={look} haptic={false} label="Nhận chuyến" onPress={accept} {...rest} />;
}
