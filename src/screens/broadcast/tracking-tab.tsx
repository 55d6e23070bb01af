import {Button} from '../../ui/button';
import {useAsk} from '../../ui/dialog';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight} from '../../ui/haptics';
import {BroadcastIcon} from '../../ui/icons';
import {useOverlayToast} from '../../ui/toast';
import {type BroadcastSession, claimerKey} from './broadcast-session';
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
  const hasSession = activeSession && (activeSession.status !== 'idle' || activeSession.claimers.length > 0);
  return (
    <TwoColumns
      work={
        hasSession ? (
          <SessionCard session={activeSession} handedOffClaimerKeys={handedOffClaimerKeys} handlers={handlers} />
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
      footer={
        hasSession &&
        activeSession.status !== 'running' && (
          <DoneButton
            session={activeSession}
            handedOffClaimerKeys={handedOffClaimerKeys}
            onDismissSession={handlers.onDismissSession}
          />
        )
      }
    />
  );
}

interface DoneButtonProps
  extends Pick<BroadcastProps, 'handedOffClaimerKeys'>,
    Pick<BroadcastHandlers, 'onDismissSession'> {
  session: BroadcastSession;
}

function DoneButton({session: {status, claimers}, handedOffClaimerKeys, onDismissSession}: DoneButtonProps) {
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const open = claimers.filter(claimer => !handedOffClaimerKeys.includes(claimerKey(claimer))).length;
  const isThrough = open === 0 && (claimers.length > 0 || status === 'stopped');

  async function handleConfirmDismissSession() {
    const answer = await ask({
      title: 'Hoàn tất phiên chuyển cuốc?',
      message:
        claimers.length === 0
          ? 'Đóng phiên chuyển cuốc này và xoá SĐT khách đang giữ riêng?'
          : `Vẫn còn ${claimers.length} tài xế đã đăng ký nhận. Hoàn tất sẽ xoá danh sách chờ và SĐT đang giữ riêng.${
              open > 0 ? ` (${open} tài xế chưa đánh dấu đã giao.)` : ''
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
