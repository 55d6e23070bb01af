import {KeyboardAvoidingView, StatusBar, useWindowDimensions, View} from 'react-native';
import {useSafeInsets} from '../../ui/insets';
import {useIsLandscapeWide} from '../../ui/layout';
import {OfflineNotice} from '../../ui/offline-notice';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {OverlayToastBanner} from '../../ui/toast';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import type {App} from '../compose';
import {CorridorSheet} from './corridor-sheet';
import {RideBook} from './ride-book';
import {ServerNotices} from './server-notices';
import {Setup} from './setup';
import {TabButton} from './tab-button';
import {TABS} from './tabs';
import {useApp} from './use-app';

export interface AppShellProps {
  app: App;
}

/** The frame around the open tab: its neighbours below it, or beside it when the phone lies in the car's holder. */
export function AppShell({app}: AppShellProps) {
  const {isLight} = useTheme();
  const styles = useStyles();
  const insets = useSafeInsets();
  const isWide = useIsLandscapeWide();
  const isLow = useWindowDimensions().height < 420;
  const {activeTab, hasTabs, keyboardVisible, onboardingVisible, isDeviceOnline, hasNotices} = useApp(app, pickFrame);
  const hasBar = hasTabs && !isWide && !keyboardVisible;
  const Screen = (TABS.find(({key}) => key === activeTab) ?? TABS[0]).Screen;
  const tabs = TABS.map(tab => (
    <TabButton key={tab.key} app={app} tab={tab} isActive={tab.key === activeTab} isInRail={isWide} isLow={isLow} />
  ));
  return (
    <KeyboardAvoidingView
      behavior="padding"
      style={[styles.app, {paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right}]}
    >
      <StatusBar barStyle={isLight ? 'dark-content' : 'light-content'} />
      {hasTabs && isWide && (
        <View role="tablist" style={styles.rail}>
          <VisibleScrollView hideCustomScrollbar contentContainerStyle={styles.railTabs}>
            {tabs}
          </VisibleScrollView>
        </View>
      )}
      <View style={styles.main}>
        {hasNotices && activeTab !== 'canh-me' /* That one has them among its own notices. */ && (
          <View style={styles.notices}>
            {!isDeviceOnline && <OfflineNotice />}
            <ServerNotices app={app} />
          </View>
        )}
        <Screen app={app} />
        <OverlayToastBanner />
        {hasBar && (
          <View role="tablist" style={styles.bar}>
            {tabs}
          </View>
        )}
        {!keyboardVisible && <View style={[{height: insets.bottom}, hasBar && styles.barGround]} />}
      </View>
      <CorridorSheet app={app} />
      <RideBook app={app} />
      {onboardingVisible && <Setup app={app} />}
    </KeyboardAvoidingView>
  );
}

function pickFrame({nav, online, account}: App) {
  const {maintenanceNotice, announcement} = account.state.getState();
  const {activeTab, focusFullscreen, keyboardVisible, onboardingVisible} = nav.state.getState();
  return {
    activeTab,
    hasTabs: !focusFullscreen,
    keyboardVisible,
    onboardingVisible,
    isDeviceOnline: online.isDeviceOnline(),
    hasNotices: !online.isDeviceOnline() || maintenanceNotice !== null || announcement !== null,
  };
}

const useStyles = themed(colors => ({
  app: {flex: 1, flexDirection: 'row', backgroundColor: colors.bg},
  main: {flex: 1},
  rail: {width: 76, borderRightWidth: 1, borderColor: colors.hairline},
  railTabs: {flexGrow: 1, justifyContent: 'center'},
  bar: {flexDirection: 'row', borderTopWidth: 1, borderColor: colors.hairline, backgroundColor: colors.surface},
  barGround: {backgroundColor: colors.surface},
  notices: {gap: SPACE.sm, marginTop: SPACE.sm, marginHorizontal: SPACE.md},
}));
