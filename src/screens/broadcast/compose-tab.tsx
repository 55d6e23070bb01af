/*
 * Draws the composer of a broadcast and sends the ride, once or as a repeating session. The draft
 * and the chosen groups live with the parent and change through handlers, while the rest of the
 * input sits in the form. Each render derives the phone preview and the ids that are still listed,
 * and findMissing judges these, so a press on the button either explains what is missing or sends.
 * After the send is awaited, the outcome goes to a toast, to onFail or on to the tracking view,
 * depending on whether the screen is still shown.
 */
import {useCallback, useMemo, useRef} from 'react';
import type {LayoutChangeEvent, ScrollView, TextInput} from 'react-native';
import {attemptAsync} from '../../base/attempt';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {BroadcastResult} from '../../model/broadcast/broadcast-request';
import {buildBroadcastPhonePreview, closeNumberGaps, listPhones} from '../../model/broadcast/phone-mask';
import {MAX_BROADCAST_DRAFTS} from '../../store/broadcast-records';
import {Button} from '../../ui/button';
import {hapticMedium, hapticSuccess, hapticWarning} from '../../ui/haptics';
import {SendIcon} from '../../ui/icons';
import {SPACE} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {useIsShown} from '../../ui/use-is-shown';
import {ComposeCard} from './compose-card';
import type {ChangeForm, Form} from './form';
import {listedIds} from './group-choice';
import {GroupSets} from './group-sets';
import type {BroadcastProps} from './props';
import {findMissing} from './readiness';
import {RepeatCard} from './repeat-card';
import {RunningStrip} from './running-strip';
import {TargetGroups} from './target-groups';
import {TwoColumns} from './two-columns';

interface ComposeTabProps extends BroadcastProps {
  form: Form;
  onChangeForm: ChangeForm;
  /** Without a text nothing is wrong any more. */
  onFail: (text?: string) => void;
  onOpenTracking: () => void;
}

/** The ride, the groups that are to read it, and the button that sends it. */
export function ComposeTab(props: ComposeTabProps) {
  const {draftText, handoffContent, autoAssign, dictation, groups, presets, drafts, sending, activeSession} = props;
  const {selectedGroupIds, lastBroadcastGroupIds, handlers, form, onChangeForm, onFail, onOpenTracking} = props;
  const {maskPhone, repeats, repeatIntervalSec, maxRounds} = form;
  const {showToast} = useOverlayToast();
  const [workRef, listRef, fieldRef] = [useRef<ScrollView>(null), useRef<ScrollView>(null), useRef<TextInput>(null)];
  // A ref, because nothing drawn depends on it and a new layout needs no new render. It is 0 until
  // the groups are laid out.
  const groupsTop = useRef(0);
  const noteGroupsTop = useCallback((event: LayoutChangeEvent) => {
    groupsTop.current = event.nativeEvent.layout.y;
  }, []);
  const isShown = useIsShown();

  // The same preview goes to the card, to findMissing and, as hasPhones, to the sets, so the check
  // judges the text that the card is given.
  const preview = useMemo(
    () => buildBroadcastPhonePreview(closeNumberGaps(draftText), maskPhone),
    [draftText, maskPhone],
  );
  // The selection may hold groups that have left the list. Count, request and saved set all use
  // this narrowed form: with g0 to g2 listed, "g2, left, g0, g2" counts as two groups, g2 and g0.
  const chosenIds = useMemo(() => listedIds(selectedGroupIds, groups), [selectedGroupIds, groups]);
  const lastGroupIds = useMemo(() => listedIds(lastBroadcastGroupIds, groups), [lastBroadcastGroupIds, groups]);
  // A preset without id and name. It keeps its identity while the driver types, so that the
  // memoised GroupSets can skip drawing.
  const currentSet = useMemo(
    () => ({groupIds: chosenIds, maskPhoneDefault: maskPhone, repeatIntervalSec, maxRounds}),
    [chosenIds, maskPhone, repeatIntervalSec, maxRounds],
  );
  // The change gets the listed ids, not the raw ones, so unlisted ids drop out of the selection
  // with the first change. If "left, g1" is stored and g0 is added, "g1, g0" remains.
  const changeChosen = useCallback(
    (change: (ids: readonly string[]) => readonly string[]) =>
      handlers.changeSelectedGroupIds(ids => change(listedIds(ids, groups))),
    [handlers, groups],
  );

  // A number in either the ride's text or the handoff content is enough for hasPhone.
  const missing = findMissing({
    isDeviceOnline: props.isDeviceOnline,
    zaloConnected: props.zaloConnected,
    text: preview.effectiveText,
    hasPhone: preview.extractedPhones.length + listPhones(handoffContent).length > 0,
    autoAssign,
    groupCount: chosenIds.length,
  });

  // Tells the driver what is missing and takes him to the place where he can mend it. The ride and
  // the groups hang on different scroll views, hence the two refs.
  function explainMissing({text, toastMs, where, stays}: NonNullable<typeof missing>) {
    hapticWarning();
    showToast(text, 'warning', toastMs);
    // The toast goes away by itself; a text marked as staying is also handed to onFail.
    if (stays) onFail(text);
    if (where === 'zalo') handlers.onOpenZaloTab();
    // Leaves a small gap above the groups. The clamp matters near the top, where the difference
    // would be negative.
    if (where === 'groups') listRef.current?.scrollTo({y: Math.max(0, groupsTop.current - SPACE.md), animated: true});
    if (where === 'ride') {
      workRef.current?.scrollTo({y: 0, animated: true});
      fieldRef.current?.focus();
    }
  }

  async function handlePrimarySubmit() {
    if (missing) return explainMissing(missing);
    // Without a text this clears the failure of an earlier try before the new one begins.
    onFail();
    hapticMedium();
    const request = {targetGroupIds: chosenIds, maskPhone};
    // Both ways share the groups and the masking; a repeating session also needs the interval and
    // the number of rounds.
    const {ok, error, isCalledOff} = await attemptAsync<BroadcastResult>(
      () =>
        repeats
          ? handlers.onStartRepeatSession({...request, repeatIntervalSec, maxRounds})
          : handlers.onSendToGroups(request),
      {ok: false, error: 'Chưa gửi được cuốc tới các nhóm đã chọn. Hãy kiểm tra lại kết nối Zalo rồi thử lại.'},
    );
    // Called off is neither success nor failure, so it ends before any toast, haptic or change of
    // view.
    if (isCalledOff) return;
    const reason = toDriverFriendlyErrorVi(error, repeats ? NOT_STARTED : NOT_SENT, 'zalo');
    if (!ok && !repeats) showToast(reason, 'error'); // Also to a driver who has opened another tab meanwhile.
    // Read after the await, so it tells where the driver is now, not where he was when he pressed.
    // Without it a late answer would open the tracking view over whatever he has turned to.
    if (!isShown.current) return;
    if (ok) {
      hapticSuccess();
      onOpenTracking();
    } else {
      hapticWarning();
      onFail(reason);
    }
  }

  function handleSaveDraft() {
    const text = draftText.trim();
    if (!text) {
      hapticWarning();
      showToast('Nhập nội dung cuốc trước khi lưu nháp.', 'warning');
      return;
    }
    // One reading of the clock serves both the id and the time, so the two agree.
    const createdAtMs = Date.now();
    // The title is the first line, cut to 48 characters. The s flag lets the dot run across line
    // breaks: "A\nB\nC" gives "A", where without it "\nC" would stay behind.
    const title = text.replace(/\n.*/s, '').trim().slice(0, 48);
    const draft = {id: `bd_${createdAtMs}`, title, text: text.slice(0, 1200), maskPhone, createdAtMs};
    // The new draft goes in front, so with a full store the last one in the list drops out.
    handlers.onSaveDrafts([draft, ...drafts].slice(0, MAX_BROADCAST_DRAFTS));
    hapticSuccess();
    showToast('✓ Đã lưu vào kho nháp cuốc.', 'success');
  }

  return (
    <TwoColumns
      workRef={workRef}
      listRef={listRef}
      work={
        <>
          {activeSession?.status === 'running' && <RunningStrip session={activeSession} onPress={onOpenTracking} />}
          <ComposeCard
            ref={fieldRef}
            draftText={draftText}
            handoffContent={handoffContent}
            autoAssign={autoAssign}
            dictation={dictation}
            preview={preview}
            onChangeForm={onChangeForm}
            onSaveDraft={handleSaveDraft}
            handlers={handlers}
          />
        </>
      }
      list={
        <>
          <GroupSets
            groups={groups}
            presets={presets}
            lastGroupIds={lastGroupIds}
            currentSet={currentSet}
            hasPhones={preview.extractedPhones.length > 0}
            presetName={form.presetName}
            onChangeForm={onChangeForm}
            handlers={handlers}
          />
          <TargetGroups
            groups={groups}
            watchedGroups={props.watchedGroups}
            chosenIds={chosenIds}
            onChange={changeChosen}
            search={form.search}
            isExpanded={form.isExpanded}
            onChangeForm={onChangeForm}
            onLayout={noteGroupsTop}
            onOpenZaloGroups={handlers.onOpenZaloGroups}
          />
          <RepeatCard
            repeats={repeats}
            repeatIntervalSec={repeatIntervalSec}
            maxRounds={maxRounds}
            onChange={onChangeForm}
          />
        </>
      }
      footer={
        // The button answers also when something is missing, and says what.
        <Button
          big
          look={missing && !sending ? 'neutral' : 'primary'}
          icon={SendIcon}
          busy={sending !== null}
          label={describeSubmit(sending, repeats, chosenIds.length)}
          haptic={false}
          onPress={() => void handlePrimarySubmit()}
        />
      }
    />
  );
}

const NOT_STARTED = 'Chưa bắt đầu được lịch bắn lặp. Hãy kiểm tra lại kết nối Zalo rồi thử lại.';
const NOT_SENT = 'Chưa bắn được sang nhóm đã chọn, kiểm tra lại kết nối Zalo.';

/**
 * With sent 3 and total 12 the label reads 3/12. With a total of 0 there is no progress to show,
 * so it names the count of chosen groups instead.
 */
function describeSubmit(sending: BroadcastProps['sending'], repeats: boolean, count: number): string {
  if (sending) {
    return sending.total > 0 ? `Đang gửi ${sending.sent}/${sending.total} nhóm...` : `Đang gửi tới ${count} nhóm...`;
  }
  return repeats ? `Bắt đầu bắn lặp (${count} nhóm)` : `Bắn cuốc tới ${count} nhóm`;
}
