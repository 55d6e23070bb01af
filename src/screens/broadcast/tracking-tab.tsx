import {type BroadcastClaimer, claimerKey, type LateTaker, listWaiting} from '../../model/broadcast/broadcast-session';
import {Button} from '../../ui/button';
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

interface TrackingTabProps
  extends Pick<BroadcastProps, 'activeSession' | 'handedOffClaimerKeys' | 'lateTakers' | 'drafts' | 'handlers'> {
  onReuseDraft: Parameters<typeof DraftList>[0]['onReuse'];
  onOpenComposer: () => void;
}

/** What has become of the ride. */
export function TrackingTab(props: TrackingTabProps) {
  const {activeSession, handedOffClaimerKeys, lateTakers, drafts, handlers, onReuseDraft, onOpenComposer} = props;
  const isWide = useIsLandscapeWide();
  const hasSession = activeSession && (activeSession.status !== 'idle' || activeSession.claimers.length > 0);
  const claimers = activeSession?.claimers ?? [];
  const ownWaiting = claimers.filter(one => !handedOffClaimerKeys.includes(claimerKey(one)));
  const waiting = listWaiting(props).length;
  /** The driver has just heard of the latest one, and looks for him. */
  const isLateFirst = latestOf(lateTakers.map(({claimer}) => claimer)) > latestOf(ownWaiting);
  const done = (hasSession ? activeSession.status !== 'running' : lateTakers.length > 0) && (
    <DoneButton
      isThrough={waiting === 0 && (claimers.length > 0 || activeSession?.status === 'stopped')}
      takers={claimers.length + lateTakers.length}
      unmarked={ownWaiting.length + lateTakers.length}
      onDismissSession={handlers.onDismissSession}
    />
  );
  const late = lateTakers.length > 0 && <LateTakers takers={lateTakers} onHandOff={handlers.handoffToClaimer} />;
  /** Where the window is low, the taker's own button needs the room. */
  const isDoneBelow = isWide && waiting > 0;
  return (
    <TwoColumns
      work={
        hasSession || lateTakers.length > 0 ? (
          <>
            {isLateFirst && late}
            {hasSession && (
              <SessionCard session={activeSession} handedOffClaimerKeys={handedOffClaimerKeys} handlers={handlers} />
            )}
            {!isLateFirst && late}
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

interface LateTakersProps {
  takers: readonly LateTaker[];
  onHandOff: BroadcastHandlers['handoffToClaimer'];
}

const latestOf = (takers: readonly BroadcastClaimer[]) => Math.max(0, ...takers.map(({timestampMs}) => timestampMs));

/** Each with the ride that he takes: it may be another one than that which stands beside them. The latest first. */
const LateTakers = ({takers, onHandOff}: LateTakersProps) => (
  <Section label={`Nhận cuốc bắn trước đó (${takers.length})`}>
    {[...takers].reverse().map(({rides, claimer}) => (
      <ClaimerCard
        key={[...rides.map(({id}) => id), claimerKey(claimer), claimer.text].join(':')}
        claimer={{...claimer, text: [claimer.text, ...rides.map(({broadcastText}) => broadcastText)].join('\n')}}
        lines={4}
        isHandedOff={false}
        isNext
        hasHandoff={rides.some(({handoffContent, extractedPhones}) => handoffContent || extractedPhones.length > 0)}
        onHandOff={() => onHandOff(claimer, rides)}
      />
    ))}
  </Section>
);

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
    const answer = await ask({
      title: 'Hoàn tất phiên chuyển cuốc?',
      message:
        takers === 0
          ? 'Đóng phiên chuyển cuốc này và xoá SĐT khách đang giữ riêng?'
          : `Vẫn còn ${takers} tài xế đã đăng ký nhận. Hoàn tất sẽ xoá danh sách chờ và SĐT đang giữ riêng.${
              unmarked > 0 ? ` (${unmarked} tài xế chưa đánh dấu đã giao.)` : ''
            }`,
      buttons: [{label: 'Ở lại'}, {label: 'Hoàn tất', look: 'danger'}],
    });
    if (answer !== 1) return;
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
