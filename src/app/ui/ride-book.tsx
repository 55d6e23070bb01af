/*
 * Joins the ride history to the app. Whether the book is open comes from the nav state and its
 * rides from the saved history, which is passed on only while the book is open. Changes to a ride,
 * calls and chats go back through handlers.
 */
import {useState} from 'react';
import type {RideHistoryHandlers} from '../../screens/history/props';
import {RideHistoryModal} from '../../screens/history/ride-history-modal';
import type {RideRecord} from '../../store/ride-record';
import type {App} from '../compose';
import {useApp} from './use-app';

/** Opens from anywhere. */
export function RideBook({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return <RideHistoryModal {...useApp(app, pickBook)} handlers={handlers} />;
}

/** While the book is closed, new rides are none of its business. */
function pickBook({nav, saved}: App) {
  const visible = nav.state.getState().historyVisible;
  const {rideHistory, uiSettings} = saved.getState();
  return {visible, history: visible ? rideHistory : NONE, cardExpireMinutes: uiSettings.cardExpireMinutes};
}

/**
 * The same array each time: while the book is closed the history prop does not change as rides are
 * added, whereas a new empty array would differ at every pick.
 */
const NONE: readonly RideRecord[] = [];

const createHandlers = ({nav, rides, device, chat}: App): RideHistoryHandlers => ({
  onClose: nav.closeHistory,
  onUpdateItem: rides.updateHistoryItem,
  onDeleteItem: rides.deleteHistoryItem,
  onCallPhone: phone => void rides.handleCallPhone(phone),
  onCopyPhone: device.handleCopyPhone,
  onDmSender: (senderId, senderName) => chat.openDirectChat(senderId, senderName),
  onOpenGroupThread: (groupId, groupName) => chat.openGroupThread(groupId, groupName),
});
