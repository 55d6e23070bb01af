/*
 * Lists the app's tabs, tying each screen to its button and to the functions that tell what goes
 * on there. TabButton runs count and isOn at every store change, so they must stay cheap and give
 * a plain number or boolean. The type asks for at least one entry, so the first can be read
 * without a check.
 */
import type {ComponentType} from 'react';
import {listTakers} from '../../model/broadcast/broadcast-session';
import {ChatIcon, type IconProps, MapPinIcon, RadarIcon, RouteIcon, SendIcon, SettingsGearIcon} from '../../ui/icons';
import type {App} from '../compose';
import type {Tab} from '../nav';
import {BroadcastTab} from './broadcast-tab';
import {FiltersTab} from './filters-tab';
import {MapTab} from './map-tab';
import {MessengerTab} from './messenger-tab';
import {RidesTab} from './rides-tab';
import {SettingsTab} from './settings-tab';

/**
 * An entry without isOn never gets a dot, and one whose count is a constant 0 never gets a number.
 */
export interface TabEntry {
  key: Tab;
  label: string;
  icon: ComponentType<IconProps>;
  Screen: ComponentType<{app: App}>;
  /** How much waits there for the driver. */
  count: (app: App) => number;
  /** Whether it runs, which a green dot tells while nothing waits. */
  isOn?: (app: App) => boolean;
}

/** The screens that the app has, in the order of their buttons. */
export const TABS: readonly [TabEntry, ...TabEntry[]] = [
  {
    key: 'canh-me',
    label: 'Canh cuốc',
    icon: RadarIcon,
    Screen: RidesTab,
    count: app => app.rides.pendingRideBadgeCount(),
  },
  {
    key: 'zalo',
    label: 'Tin nhắn',
    icon: ChatIcon,
    Screen: MessengerTab,
    count: app => app.chat.unreadTotal(),
    isOn: app => app.zalo.status.getState().zaloDirectConnected,
  },
  {
    key: 'pass',
    label: 'Bắn cuốc',
    icon: SendIcon,
    Screen: BroadcastTab,
    // The list may be a new one at each call; as only its length is returned, the button is
    // redrawn only when the number changes.
    count: app => listTakers(app.broadcast.state.getState()).length,
    // Without a session the comparison is with undefined and gives false.
    isOn: app => app.broadcast.state.getState().activeSession?.status === 'running',
  },
  {key: 'map', label: 'Bản đồ', icon: MapPinIcon, Screen: MapTab, count: () => 0},
  {key: 'routes', label: 'Bộ lọc', icon: RouteIcon, Screen: FiltersTab, count: () => 0},
  {key: 'settings', label: 'Cài đặt', icon: SettingsGearIcon, Screen: SettingsTab, count: () => 0},
];
