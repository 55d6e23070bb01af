/*
 * Draws up to two notices from the account store: the maintenance text as a warning, and below it
 * the announcement, whose tone, button and closing depend on its fields. It follows the store by
 * itself, so the parent need not redraw for it.
 */
import type {ComponentProps} from 'react';
import {Notice} from '../../ui/notice';
import type {App} from '../compose';
import {useApp} from './use-app';

/** What the app's own server has to say to its drivers. */
export function ServerNotices({app}: {app: App}) {
  const {maintenanceNotice, announcement} = useApp(app, pickNotices);
  // Without an announcement both are undefined. The button needs both of them: an address without
  // a label, or the reverse, gives a notice without an action.
  const {actionUrl, actionLabel} = announcement ?? {};
  return (
    <>
      {!!maintenanceNotice && <Notice tone="warning" text={maintenanceNotice} />}
      {announcement && (
        <Notice
          role="alert"
          tone={TONES.get(announcement.level) ?? 'accent'}
          title={announcement.title}
          text={announcement.message}
          {...(actionUrl && actionLabel && {actions: [{label: actionLabel, onPress: app.account.openAnnouncement}]})}
          {...(announcement.dismissible && {
            onClose: app.account.closeAnnouncement,
            closeLabel: 'Đóng thông báo hệ thống',
          })}
        />
      )}
    </>
  );
}

/**
 * Hands over the whole account state, so a change of any field in it redraws the notices.
 */
const pickNotices = ({account}: App) => account.state.getState();

/**
 * Levels that are not listed, and a missing one, fall back to 'accent' where the map is read.
 */
const TONES = new Map<string | undefined, ComponentProps<typeof Notice>['tone']>([
  ['maintenance', 'bad'],
  ['warning', 'warning'],
]);
