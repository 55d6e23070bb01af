import type {ComponentType} from 'react';
import {type IconProps, MapPinIcon, RadarIcon} from '../../ui/icons';
import type {App} from '../compose';
import type {ScreenTab} from '../nav';
import {MapTab} from './map-tab';
import {RidesTab} from './rides-tab';

export interface TabEntry {
  key: ScreenTab;
  label: string;
  icon: ComponentType<IconProps>;
  Screen: ComponentType<{app: App}>;
  /** How much waits there for the driver. */
  count: (app: App) => number;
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
  {key: 'map', label: 'Bản đồ', icon: MapPinIcon, Screen: MapTab, count: () => 0},
];
