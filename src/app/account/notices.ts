/*
 * Fetches the server's bootstrap config and turns it into two things the driver sees: the
 * maintenance notice and the announcement. A fetch sets the maintenance notice directly but only
 * saves the rest of the config; the announcement is worked out from the saved state, so one stored
 * earlier can be shown before a new fetch has ended. Closing an announcement takes the same path
 * back through the saved state if it carries a time.
 */
import {shallow} from 'zustand/vanilla/shallow';
import {attemptAsync} from '../../base/attempt';
import {boolean, isRecord, or, positive, settings, text} from '../../base/guards';
import {follow} from '../base/watch';
import type {AccountTools} from './account-tools';

const readAnnouncement = settings({
  enabled: boolean,
  title: or(text(), ''),
  message: or(text(), ''),
  /** "maintenance", "warning"; anything else is for information. */
  level: text(),
  actionUrl: text(),
  actionLabel: text(),
  dismissible: or(boolean, true),
  /** An announcement that was closed stays closed, until there is a newer one. */
  updatedAtMs: or(positive, 0),
});
export type Announcement = ReturnType<typeof readAnnouncement>;

const FRESH_MS = 60 * 60_000;

/** What the server tells about itself. */
export function createNotices({outside, saved, life, server, state}: AccountTools) {
  // The infinite age makes the first refresh fetch. Only a fetch that succeeded updates this, so
  // after a failed one the next refresh tries again.
  let fetched = {from: '', atMs: -Infinity};
  /** The announcement without a time that was closed: it comes back with the next start. */
  let closed = '';

  async function fetchBootstrap() {
    const from = server.baseUrl();
    const config = await server.cloudClient().fetchBootstrap();
    // The address is compared again after the wait: a late answer from the former server would
    // otherwise be saved as the config of the new one.
    if (!config || life.over || from !== server.baseUrl()) return;
    fetched = {from, atMs: Date.now()};
    saved.change(before => ({...before, remoteAppConfig: config}));
    state.setState({maintenanceNotice: config.maintenanceMode === true ? MAINTENANCE : null});
  }

  function showAnnouncement() {
    const {remoteAppConfig, dismissedAnnouncementUpdatedAtMs} = saved.getState();
    const stored = isRecord(remoteAppConfig) ? remoteAppConfig.announcement : undefined;
    const announcement = readAnnouncement(stored);
    const {enabled, title, message, dismissible, updatedAtMs} = announcement;
    // With a time, closing holds up to that time: closed at 2000, an announcement of 2000 stays
    // away and one of 3000 shows. Without one, the same title and message count as the same
    // announcement.
    const isClosed = updatedAtMs > 0 ? dismissedAnnouncementUpdatedAtMs >= updatedAtMs : closed === title + message;
    // One that is not dismissible shows even if it was closed, and one without title and message
    // never does.
    const isShown = enabled && (title || message) && !(dismissible && isClosed);
    state.setState({announcement: isShown ? announcement : null});
  }

  return {
    startNotices() {
      life.add(follow([saved], server.baseUrl, () => void fetchBootstrap()));
      const inputs = () => {
        const {remoteAppConfig, dismissedAnnouncementUpdatedAtMs} = saved.getState();
        // A new array each time, hence `shallow`: its two values are compared, not the array.
        return [remoteAppConfig, dismissedAnnouncementUpdatedAtMs];
      };
      life.add(follow([saved], inputs, showAnnouncement, shallow));
    },
    refreshNotices() {
      // The absolute value matters when the phone's clock is set back: two hours back gives an age
      // of minus two hours, which would otherwise pass for fresh.
      const isFresh = fetched.from === server.baseUrl() && Math.abs(Date.now() - fetched.atMs) < FRESH_MS;
      if (!isFresh) void fetchBootstrap();
    },
    openAnnouncement() {
      const {actionUrl} = state.getState().announcement ?? {};
      if (actionUrl) void attemptAsync(() => outside.open(actionUrl), undefined);
    },
    closeAnnouncement() {
      const {announcement} = state.getState();
      if (!announcement) return;
      const {updatedAtMs, title, message} = announcement;
      closed = title + message;
      // This changes one of the followed inputs, which hides the announcement. `closed` is not in
      // the saved state, so the other branch has to redraw by itself.
      if (updatedAtMs > 0) saved.change(before => ({...before, dismissedAnnouncementUpdatedAtMs: updatedAtMs}));
      else showAnnouncement();
    },
  };
}

const MAINTENANCE = 'Máy chủ đang bảo trì ngắn — app vẫn lọc cuốc ngay trên máy bình thường.';
