/*
 * Shows two tabs, one to write a ride and one to follow those that are out, or an invitation to
 * connect while Zalo is not linked. Texts, chosen groups and session come in as props and change
 * through the handlers. The open tab, the form and the last failure are state of this screen, so
 * the form outlives a switch of tabs, which unmounts the other one. A failure keeps a copy of what
 * was written when it arose, and is dropped once the props differ from it.
 */
import {memo, useEffect, useRef, useState} from 'react';
import {View} from 'react-native';
import {isWaiting, listTakers} from '../../model/broadcast/broadcast-session';
import {asSent} from '../../model/broadcast/draft-text';
import type {BroadcastDraft} from '../../store/broadcast-records';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight} from '../../ui/haptics';
import {ZaloIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {Notice} from '../../ui/notice';
import {SegmentedControl} from '../../ui/segmented-control';
import {TabScreenHeader} from '../../ui/tab-screen-header';
import {SPACE, themed} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {useBack} from '../../ui/use-back';
import {ComposeTab} from './compose-tab';
import {type ChangeForm, NEW_FORM} from './form';
import {listedIds} from './group-choice';
import type {BroadcastProps} from './props';
import {TrackingTab} from './tracking-tab';
import {Column} from './two-columns';

type SubTab = 'SHOOT' | 'PASS';

/** Passes a ride that the driver cannot take on to his groups, and shows who has taken it. */
export const PassBroadcasterScreen = memo(function PassBroadcasterScreen(props: BroadcastProps) {
  const {zaloConnected, zaloReconnecting, isDeviceOnline, dictation, activeSession, takers, handlers} = props;
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const {showToast} = useOverlayToast();
  // Decided on mount only: a taker who turns up later changes the badge, but does not pull the
  // driver away from what he is writing.
  const [subTab, setSubTab] = useState<SubTab>(() => (isLastTaken(props) ? 'PASS' : 'SHOOT'));
  const [form, setForm] = useState(NEW_FORM);
  // Held in state to stay the same function through all renders. It merges into the latest form,
  // so callers pass just the fields that change.
  const [changeForm] = useState((): ChangeForm => change => setForm(before => ({...before, ...change})));
  const [failure, setFailure] = useState<Failure | null>(null);
  // Setting state while rendering makes React start over before the old reason is painted. It ends
  // there, because failure is null the second time.
  if (failure && !isUpToDate(failure, props)) setFailure(null);
  usePreselection(props);

  // One press closes one thing, the first that is open: a running dictation, then a chosen preset,
  // then the tracking tab. With none of them open it returns false, so the press does not count as
  // handled here.
  useBack(() => {
    const steps: [boolean, () => void][] = [
      [dictation?.phase === 'listening', handlers.cancelDictation],
      [form.presetName !== null, () => changeForm({presetName: null})],
      [subTab === 'PASS', () => setSubTab('SHOOT')],
    ];
    const [, step] = steps.find(([isOpen]) => isOpen) ?? [];
    if (!step) return false;
    hapticLight();
    step();
    return true;
  });

  function reuseDraft({title, text, maskPhone}: BroadcastDraft) {
    handlers.replaceRide(text);
    handlers.changeHandoffContent(''); // It may tell of another ride's customer.
    changeForm({maskPhone});
    // Needed although a change of text clears it too: a draft equal to what already stands there
    // changes nothing, and the old reason would stay.
    setFailure(null);
    setSubTab('SHOOT');
    showToast(`✓ Đã dùng lại nháp “${title}”.`, 'success');
  }

  // One element for two places: in the header on a wide screen, below it on others.
  const tabs = (
    <SegmentedControl<SubTab>
      options={[
        {key: 'SHOOT', label: 'Bắn cuốc'},
        {key: 'PASS', label: 'Đang chuyển', badge: listTakers(props).length || null},
      ]}
      value={subTab}
      onChange={chosen => {
        hapticLight();
        setSubTab(chosen);
      }}
      style={isWide && styles.aside}
    />
  );
  return (
    <View style={styles.screen}>
      <TabScreenHeader
        title="Bắn cuốc"
        subtitle="Bắn nhiều nhóm · Tự ẩn SĐT · Giao 1 chạm"
        right={isWide ? tabs : undefined}
      />
      <Column style={styles.top}>
        {!isWide && <View style={styles.tabs}>{tabs}</View>}
        {isDeviceOnline && zaloConnected && zaloReconnecting && (
          <Notice text="Mất kết nối Zalo — đang thử kết nối lại, giữ nguyên dữ liệu soạn..." />
        )}
        {failure && (
          <Notice
            tone="bad"
            role="alert"
            text={failure.text}
            onClose={() => setFailure(null)}
            closeLabel="Ẩn cảnh báo lỗi"
          />
        )}
      </Column>
      <View style={styles.body}>
        {!zaloConnected ? (
          <EmptyState
            icon={ZaloIcon}
            title="Liên kết Zalo để bắn cuốc"
            line="Kết nối tài khoản Zalo trực tiếp để bắn cuốc vào các nhóm chạy xe, tự ẩn SĐT khách và giao cuốc 1 chạm khi có anh em nhận."
            actions={[{label: 'Liên kết Zalo QR ngay', look: 'primary', onPress: handlers.onOpenZaloTab}]}
          />
        ) : subTab === 'SHOOT' ? (
          <ComposeTab
            {...props}
            form={form}
            onChangeForm={changeForm}
            onFail={text => setFailure(text === undefined ? null : {...written(props), text})}
            onOpenTracking={() => setSubTab('PASS')}
          />
        ) : (
          <TrackingTab
            activeSession={activeSession}
            takers={takers}
            drafts={props.drafts}
            handlers={handlers}
            onReuseDraft={reuseDraft}
            onOpenComposer={() => setSubTab('SHOOT')}
          />
        )}
      </View>
    </View>
  );
});

/**
 * Somebody has the last ride, or the driver gives it away himself, and he has not begun to write the next one. A ride that was
 * given away has left the composer: when it stands there, he wants to pass it on again.
 */
function isLastTaken(props: BroadcastProps): boolean {
  const {activeSession, takers, draftText, handoffContent} = props;
  /** The driver gives the ride away himself: one tap here would leave that to the app again. */
  const isByHand = activeSession?.byHand && activeSession.status !== 'stopped';
  // A ride given away by hand may have no taker yet and still belongs on the tracking tab.
  if (!isByHand && listTakers(props).length === 0) return false;
  const isAwaited = isByHand || takers.some(isWaiting);
  // An empty field counts as old. So does one that still holds the sent text, but only while the
  // ride is awaited. Say "A" was sent and still stands there: with a taker waiting it is old, and
  // once nobody waits it is a ride to pass on again.
  const isOld = (text: string, sent = '') => ['', isAwaited ? sent : ''].includes(asSent(text));
  // Both fields have to be old; one begun handoff text is enough to open the composer.
  return isOld(draftText, activeSession?.originalText) && isOld(handoffContent, activeSession?.handoffContent);
}

/** Why what was written and chosen has not gone out. Any change of it makes the reason old. */
interface Failure extends ReturnType<typeof written> {
  text: string;
}

/**
 * Both the copy in a failure and its type come from here, but isUpToDate compares field by field:
 * a field added here has to be added there as well.
 */
const written = ({draftText, handoffContent, selectedGroupIds}: BroadcastProps) => ({
  draftText,
  handoffContent,
  selectedGroupIds,
});

/**
 * The groups are compared by reference, so a new list with the same ids also makes the failure
 * old.
 */
const isUpToDate = (failure: Failure, now: BroadcastProps) =>
  failure.draftText === now.draftText &&
  failure.handoffContent === now.handoffContent &&
  failure.selectedGroupIds === now.selectedGroupIds;

/** Who has chosen no group is offered those of his last broadcast, once. */
function usePreselection({groups, selectedGroupIds, lastBroadcastGroupIds, handlers}: BroadcastProps) {
  const isDone = useRef(false);
  useEffect(() => {
    const last = listedIds(lastBroadcastGroupIds, groups);
    const isChosen = listedIds(selectedGroupIds, groups).length > 0;
    // With neither a choice nor a last broadcast to offer, the mark stays unset, and the effect
    // tries again when groups or ids change.
    if (isDone.current || !(isChosen || last.length > 0)) return;
    // Set even if he has chosen by himself: when he later clears his choice, the old groups do not
    // come back.
    isDone.current = true;
    if (!isChosen) handlers.changeSelectedGroupIds(() => last);
  }, [groups, selectedGroupIds, lastBroadcastGroupIds, handlers]);
}

const useStyles = themed(() => ({
  screen: {flex: 1},
  body: {flex: 1},
  top: {gap: SPACE.sm, paddingHorizontal: SPACE.lg},
  tabs: {marginTop: SPACE.md},
  aside: {width: 330},
}));
