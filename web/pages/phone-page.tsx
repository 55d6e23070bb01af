/*
 * Lists the members of the native module adapters and lets each be tried by hand. A member whose
 * name looks like an event gets a row that subscribes as soon as it is mounted, then counts and
 * shows what arrives; any other function gets a row that calls it on press and shows the answer.
 * Both kinds store their latest value in the shared record, from which the argument table draws
 * the input of later calls.
 */
import {useEffect, useState} from 'react';
import {View} from 'react-native';
import {findNativeModule, listen} from '../../src/base/native-module';
import {keepAwake} from '../../src/device/keep-awake';
import {createRideListenerAdapter} from '../../src/device/ride-listener';
import {RIDE_LISTENER} from '../../src/device/ride-listener-module';
import {createTtsBoostAdapter} from '../../src/device/speech';
import {TTS_BOOST} from '../../src/device/speech-module';
import {createTrafficHudAdapter} from '../../src/device/traffic-hud';
import {TRAFFIC_HUD} from '../../src/device/traffic-hud-module';
import {signVpsApiRequestHeaders} from '../../src/server/request-signature';
import {BellIcon} from '../../src/ui/icons';
import {useSafeInsets} from '../../src/ui/insets';
import {ListRow} from '../../src/ui/list-row';
import {TabScreenHeader} from '../../src/ui/tab-screen-header';
import {RADIUS, SPACE, themed} from '../../src/ui/theme';
import {Txt} from '../../src/ui/txt';
import {VisibleScrollView} from '../../src/ui/visible-scroll-view';
import {ZALO_BRIDGE} from '../../src/zalo/phone/native-bridge';
import {getZaloChatNativeView} from '../../src/zalo/phone/native-chat-view';
import {createNativeZaloTransportAdapter} from '../../src/zalo/phone/native-transport';
import {createZaloDirectBridgeAdapter} from '../../src/zalo/phone/web-bridge';
import {readArguments, seen} from './phone-page-arguments';

type Call = (...values: unknown[]) => unknown;

/**
 * Makes a name and function pair for Object.fromEntries. The native module is looked up when a row
 * subscribes, not when this module loads.
 */
const onSocket = (event: string) => [event, (hear: Call) => listen(findNativeModule(ZALO_BRIDGE), event, hear)];

/**
 * Built once at module level, so every member keeps its identity between renders and the event
 * rows do not subscribe again. Where two spreads share a name, the later one wins.
 */
const ADAPTERS = {
  [RIDE_LISTENER]: createRideListenerAdapter(),
  [TTS_BOOST]: createTtsBoostAdapter(),
  [TRAFFIC_HUD]: createTrafficHudAdapter(),
  [ZALO_BRIDGE]: {
    ...createZaloDirectBridgeAdapter(),
    ...createNativeZaloTransportAdapter(),
    ...Object.fromEntries(['onWsOpen', 'onWsBinaryFrame', 'onWsTextFrame', 'onWsError', 'onWsClosed'].map(onSocket)),
  },
  PelmorGuard: {signVpsApiRequestHeaders},
  KeepAwake: {keepAwake},
};

/**
 * May be empty, in which case the page leaves the chat out.
 */
const ChatView = getZaloChatNativeView();

/**
 * Accepts addListener, addGroupsListener and onWsOpen. The capital after on keeps ordinary words
 * such as once among the operations.
 */
const isEvent = (name: string) => /^add\w*Listener$|^on[A-Z]/.test(name);

/** Every operation and every event of the phone's modules, as the app has them. */
export function PhonePage() {
  const styles = useStyles();
  const {top, bottom, left, right} = useSafeInsets();
  return (
    <View style={[styles.page, {paddingTop: top, paddingLeft: left, paddingRight: right}]}>
      <TabScreenHeader title="Điện thoại" subtitle="Mọi thao tác và sự kiện của máy" />
      <VisibleScrollView contentContainerStyle={[styles.modules, {paddingBottom: bottom + SPACE.xl}]}>
        {Object.entries(ADAPTERS).map(([module, adapter]) => (
          <View key={module} role="region" aria-label={module} style={styles.module}>
            <Txt kind="label" tone="accent" role="heading">
              {module}
            </Txt>
            <View style={styles.rows}>
              {Object.entries<unknown>(adapter).map(([name, member]) => {
                // Adapters may also carry plain values, which can be neither called nor heard.
                // Object.entries sees own members only, so methods on a prototype would get no
                // row.
                if (typeof member !== 'function') return null;
                const Row = isEvent(name) ? Event : Operation;
                // The function travels without its adapter and is later called bare, so a member
                // that relies on this would break here.
                return <Row key={name} name={name} call={member as Call} />;
              })}
            </View>
          </View>
        ))}
        {ChatView && <ChatView style={styles.chat} />}
      </VisibleScrollView>
    </View>
  );
}

interface RowProps {
  name: string;
  call: Call;
}

function Operation({name, call}: RowProps) {
  const [answer, setAnswer] = useState<string>();
  // One try covers building the arguments, a synchronous throw and a rejected promise, and each
  // ends as text in the row.
  const press = async () => {
    setAnswer('…');
    try {
      // Written only on success, so after a failure later operations still see the previous
      // answer.
      seen[name] = await call(...readArguments(name));
      // An operation that returns nothing shows the word undefined, because JSON.stringify gives
      // no text for it. A string of 201 characters is cut to its first 60 followed by its length;
      // one of 200 is shown whole.
      setAnswer(describe(seen[name]));
    } catch (error) {
      setAnswer(String(error));
    }
  };
  return (
    <View role="group" aria-label={name}>
      <ListRow title={name} line={answer} onPress={() => void press()} />
    </View>
  );
}

function Event({name, call}: RowProps) {
  const [{count, payload}, setHeard] = useState<{count: number; payload?: string}>({count: 0});
  // What the call returns becomes the effect's cleanup, so every event member has to return its
  // own unsubscribe function.
  useEffect(
    () =>
      call((value: unknown) => {
        // Recorded even though this row shows the payload itself, since operations such as
        // openGroup take their arguments from it.
        seen[name] = value;
        // The listener is registered once and would hold the first render's count for good, hence
        // the updater function.
        setHeard(heard => ({count: heard.count + 1, payload: describe(value)}));
      }) as () => void,
    [name, call],
  );
  return (
    <View role="group" aria-label={name}>
      <ListRow icon={BellIcon} title={name} line={payload} right={<Txt tone="soft">{count}</Txt>} />
    </View>
  );
}

/** Recordings and images would fill the page. */
const describe = (value: unknown): string =>
  JSON.stringify(value, (_, inner) =>
    typeof inner === 'string' && inner.length > 200 ? `${inner.slice(0, 60)}… (${inner.length})` : inner,
  ) ?? 'undefined';

/**
 * The chat has a fixed height because scrolling content offers no bounded height to fill. Hidden
 * overflow clips the rows to the rounded corners of their block.
 */
const useStyles = themed(colors => ({
  page: {flex: 1, backgroundColor: colors.bg},
  modules: {gap: SPACE.xl, padding: SPACE.lg},
  module: {gap: SPACE.sm},
  chat: {height: 560},
  rows: {borderRadius: RADIUS.lg, backgroundColor: colors.surface, overflow: 'hidden'},
}));
