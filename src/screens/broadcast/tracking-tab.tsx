import {isWaiting, listTakers, type Taker} from '../../model/broadcast/broadcast-session';
import {Button} from '../../ui/button';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight} from '../../ui/haptics';
import {BroadcastIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {Section} from '../../ui/section';
import {useOverlayToast} from '../../ui/toast';
import {ClaimerCard} from './claimer-card';
import {DraftList} from './draft-list';
import type {BroadcastHandlers, BroadcastProps} from './props';
import {SessionCard} from './session-card';
import {TwoColumns} from './two-columns';

interface TrackingTabProps extends Pick<BroadcastProps, 'activeSession' | 'takers' | 'drafts' | 'handlers'> {
  onReuseDraft: Parameters<typeof DraftList>[0]['onReuse'];
  onOpenComposer: () => void;
}

/** What has become of the ride. */
export function TrackingTab(props: TrackingTabProps) {
  const {activeSession, drafts, handlers, onReuseDraft, onOpenComposer} = props;
  const isWide = useIsLandscapeWide();
  const takers = listTakers(props);
  const waiting = takers.filter(isWaiting);
  const hasSession = activeSession && activeSession.status !== 'idle';
  const own = takers.filter(({ride}) => ride.id === activeSession?.id);
  const others = takers.filter(taker => !own.includes(taker));
  /** The driver has just heard of the latest one, and looks for him. */
  const isOtherFirst = latestOf(others) > latestOf(own.filter(isWaiting));
  const done = (hasSession ? activeSession.status !== 'running' : takers.length > 0) && (
    <DoneButton
      isThrough={waiting.length === 0 && (own.length > 0 || activeSession?.status === 'stopped')}
      takers={takers.length}
      unmarked={waiting.length}
      onDismissSession={handlers.onDismissSession}
    />
  );
  const earlier = others.length > 0 && <EarlierRides takers={others} onHandOff={handlers.handoffToClaimer} />;
  /** Where the window is low, the taker's own button needs the room. */
  const isDoneBelow = isWide && waiting.length > 0;
  return (
    <TwoColumns
      work={
        hasSession || others.length > 0 ? (
          <>
            {isOtherFirst && earlier}
            {hasSession && (
              <SessionCard session={activeSession} takers={own} handlers={handlers} onOpenComposer={onOpenComposer} />
            )}
            {!isOtherFirst && earlier}
            {isDoneBelow && done}
          </>
        ) : (
          <EmptyState
            icon={BroadcastIcon}
            title="Chưa có cuốc đang chuyển"
            line="Khi bạn bắn cuốc sang các nhóm, tiến độ bắn và danh sách tài xế đăng ký nhận sẽ hiện trực tiếp tại đây."
            actions={[{label: 'Soạn cuốc bắn ngay', look: 'primary', onPress: onOpenComposer}]}
          />
        )
      }
      list={<DraftList drafts={drafts} onReuse={onReuseDraft} onSaveDrafts={handlers.onSaveDrafts} />}
      footer={!isDoneBelow && done}
    />
  );
}

interface EarlierRidesProps extends Pick<BroadcastProps, 'takers'> {
  onHandOff: BroadcastHandlers['handoffToClaimer'];
}

const latestOf = (takers: readonly Taker[]) => Math.max(0, ...takers.map(({claimer}) => claimer.timestampMs));

/** Each with the ride that he wants. The latest first. */
const EarlierRides = ({takers, onHandOff}: EarlierRidesProps) => (
  <Section label={`Cuốc bắn trước đó (${takers.length})`}>
    {[...takers].reverse().map(taker => (
      <ClaimerCard key={keyOf(taker)} taker={taker} showsRide onHandOff={onHandOff} />
    ))}
  </Section>
);

const keyOf = ({ride, claimer}: Taker) => `${ride.id}:${claimer.senderId}`;

interface DoneButtonProps extends Pick<BroadcastHandlers, 'onDismissSession'> {
  /** Nobody waits, or can take the ride any more. */
  isThrough: boolean;
  takers: number;
  /** Those who have claimed a ride and not got it. */
  unmarked: number;
}

function DoneButton({isThrough, takers, unmarked, onDismissSession}: DoneButtonProps) {
  const ask = useAsk();
  const {showToast} = useOverlayToast();

  async function handleConfirmDismissSession() {
    const isSure = await confirmLoss(ask, {
      title: 'Hoàn tất phiên chuyển cuốc?',
      message:
        takers === 0
          ? 'Đóng phiên chuyển cuốc này và xoá SĐT khách đang giữ riêng?'
          : `Vẫn còn ${takers} tài xế đã đăng ký nhận. Hoàn tất sẽ xoá danh sách chờ và SĐT đang giữ riêng.${
              unmarked > 0 ? ` (${unmarked} tài xế chưa đánh dấu đã giao.)` : ''
            }`,
      keep: 'Ở lại',
      lose: 'Hoàn tất',
    });
    if (!isSure) return;
    hapticLight();
    onDismissSession();
    showToast('✓ Đã hoàn tất phiên chuyển cuốc.', 'success');
  }

  return (
    <Button
      big
      look={isThrough ? 'primary' : 'neutral'}
      label="Hoàn tất"
      onPress={() => void handleConfirmDismissSession()}
    />
  );
}
