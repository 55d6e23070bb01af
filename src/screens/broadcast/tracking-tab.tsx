import {type BroadcastSession, claimerKey} from '../../model/broadcast/broadcast-session';
import {Button} from '../../ui/button';
import {useAsk} from '../../ui/dialog';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight} from '../../ui/haptics';
import {BroadcastIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {useOverlayToast} from '../../ui/toast';
import {DraftList} from './draft-list';
import type {BroadcastHandlers, BroadcastProps} from './props';
import {SessionCard} from './session-card';
import {TwoColumns} from './two-columns';

interface TrackingTabProps
  extends Pick<BroadcastProps, 'activeSession' | 'handedOffClaimerKeys' | 'drafts' | 'handlers'> {
  onReuseDraft: Parameters<typeof DraftList>[0]['onReuse'];
  onOpenComposer: () => void;
}

/** What has become of the ride. */
export function TrackingTab(props: TrackingTabProps) {
  const {activeSession, handedOffClaimerKeys, drafts, handlers, onReuseDraft, onOpenComposer} = props;
  const isWide = useIsLandscapeWide();
  const hasSession = activeSession && (activeSession.status !== 'idle' || activeSession.claimers.length > 0);
  const waiting = activeSession?.claimers.filter(one => !handedOffClaimerKeys.includes(claimerKey(one))).length ?? 0;
  const done = hasSession && activeSession.status !== 'running' && (
    <DoneButton session={activeSession} waiting={waiting} onDismissSession={handlers.onDismissSession} />
  );
  /** Where the window is low, the taker's own button needs the room. */
  const isDoneBelow = isWide && waiting > 0;
  return (
    <TwoColumns
      work={
        hasSession ? (
          <>
            <SessionCard session={activeSession} handedOffClaimerKeys={handedOffClaimerKeys} handlers={handlers} />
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

interface DoneButtonProps extends Pick<BroadcastHandlers, 'onDismissSession'> {
  session: BroadcastSession;
  /** Those who have claimed the ride and not got it yet. */
  waiting: number;
}

function DoneButton({session: {status, claimers}, waiting, onDismissSession}: DoneButtonProps) {
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const isThrough = waiting === 0 && (claimers.length > 0 || status === 'stopped');

  async function handleConfirmDismissSession() {
    const answer = await ask({
      title: 'Hoàn tất phiên chuyển cuốc?',
      message:
        claimers.length === 0
          ? 'Đóng phiên chuyển cuốc này và xoá SĐT khách đang giữ riêng?'
          : `Vẫn còn ${claimers.length} tài xế đã đăng ký nhận. Hoàn tất sẽ xoá danh sách chờ và SĐT đang giữ riêng.${
              waiting > 0 ? ` (${waiting} tài xế chưa đánh dấu đã giao.)` : ''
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
