import {View} from 'react-native';
import {type BroadcastSession, findOwner, listHeldPhones} from '../../model/broadcast/broadcast-session';
import {redactPhonePreview} from '../../model/broadcast/phone-mask';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticWarning} from '../../ui/haptics';
import {CheckCircleIcon, PhoneIcon, SendIcon, StopSquareIcon} from '../../ui/icons';
import {Section} from '../../ui/section';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {ClaimerCard} from './claimer-card';
import {Countdown} from './countdown';
import type {BroadcastHandlers, BroadcastProps} from './props';

interface SessionCardProps extends Pick<BroadcastProps, 'takers'> {
  session: BroadcastSession;
  handlers: BroadcastHandlers;
  onOpenComposer: () => void;
}

/** How the ride fares, who has taken it, and what was sent. */
export function SessionCard({session, takers, handlers, onOpenComposer}: SessionCardProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {status, stopReason, byHand, autoAssign, autoAssigned, handoffContent, broadcastText, nextSendAtMs} = session;
  const isRunning = status === 'running';
  const isClaimed = status === 'claimed';
  const isGiven = takers.some(({given}) => given);
  /** Whoever has the ride, or was promised it by the app, stands first. */
  const owner = findOwner({activeSession: session, takers});
  const isWaited = takers.length === 0 || (byHand && !isGiven && status !== 'stopped');
  /** Somebody has the ride, or has had it. */
  const hasLeftComposer = isGiven || autoAssigned || stopReason === 'manual';
  /** Its taker has given the ride back. */
  function writeAgain() {
    handlers.replaceRide(session.originalText);
    handlers.changeHandoffContent(handoffContent);
    onOpenComposer();
  }
  const heldPhones = listHeldPhones(session);
  const held = handoffContent
    ? `Nội dung giao: ${handoffContent}`
    : heldPhones.length > 0 && `SĐT giữ riêng: ${heldPhones.map(redactPhonePreview).join(' · ')}`;
  return (
    <>
      <Card style={[styles.head, isRunning && styles.running, isClaimed && styles.claimed]}>
        {isClaimed && <CheckCircleIcon size={24} color={colors.emerald} filled />}
        <View style={styles.grow}>
          <Txt kind="label" tone={isRunning ? 'accent' : isClaimed ? 'good' : 'plain'}>
            {describeStatus(session)}
          </Txt>
          <Txt kind="note" tone="soft">
            {nextSendAtMs === null ? (
              describeProgress(session, isGiven)
            ) : (
              <>
                Lượt tiếp theo sau <Countdown key={nextSendAtMs} nextSendAtMs={nextSendAtMs} /> giây ·{' '}
                {session.targetGroupIds.length} nhóm
              </>
            )}
          </Txt>
        </View>
        {isRunning && <StopButton onStop={handlers.onStopRepeatSession} />}
      </Card>
      <Section
        label={`Tài xế nhận cuốc (${takers.length}) · ${autoAssign && !byHand ? 'Tự động giao: Bật' : 'Giao thủ công'}`}
      >
        {isWaited && (
          <Card style={styles.part}>
            <Txt tone="soft">{describeWait(session)}</Txt>
          </Card>
        )}
        {[...takers]
          .sort((one, other) => Number(other === owner) - Number(one === owner))
          .map(taker => (
            <ClaimerCard
              key={`${taker.claimer.senderId}:${taker.given?.offers.join()}`}
              taker={taker}
              isAnswered={taker === owner}
              onHandOff={handlers.handoffToClaimer}
            />
          ))}
        <Card style={[styles.part, styles.sent]}>
          <Txt lines={3}>{broadcastText}</Txt>
          {held && (
            <View style={styles.held}>
              <PhoneIcon size={18} color={colors.textMuted} />
              <Txt kind="note" tone="soft" lines={2} style={styles.grow}>
                {held}
              </Txt>
            </View>
          )}
          {hasLeftComposer && <Button look="neutral" icon={SendIcon} label="Soạn lại cuốc này" onPress={writeAgain} />}
        </Card>
      </Section>
    </>
  );
}

function describeWait({status, byHand, toldTo}: BroadcastSession): string {
  if (status === 'stopped') return 'Cuốc này không chờ ai nhận nữa.';
  if (byHand === 'spoken' || toldTo)
    return 'Bạn vừa nhắn với người có thể nhận cuốc, nên bạn tự giao: ai nhận, app sẽ báo.';
  if (byHand) return 'Bạn tự giao cuốc này: ai nhận, app sẽ báo.';
  return 'Đang chờ tài xế đầu tiên nhắn đúng cú pháp “ok” trong các nhóm đã bắn...';
}

function StopButton({onStop}: {onStop: () => void}) {
  const ask = useAsk();
  async function handleConfirmStopRepeat() {
    const isSure = await confirmLoss(ask, {
      title: 'Dừng bắn lặp cuốc này?',
      message: 'Hệ thống sẽ ngừng gửi các lượt tiếp theo. Bạn vẫn có thể xem các tài xế đã đăng ký nhận.',
      keep: 'Tiếp tục bắn',
      lose: 'Dừng ngay',
    });
    if (!isSure) return;
    hapticWarning();
    onStop();
  }
  return <Button look="danger" icon={StopSquareIcon} label="Dừng" onPress={() => void handleConfirmStopRepeat()} />;
}

function describeStatus({status, roundsSent, maxRounds}: BroadcastSession): string {
  const rounds = `${roundsSent}/${maxRounds}`;
  if (status === 'running') return `Đang bắn lặp · Lượt ${rounds}`;
  if (status === 'claimed') return 'Đã tự dừng — Có tài xế nhận cuốc!';
  return status === 'stopped' ? 'Đã dừng / Đã chuyển cuốc' : `Đã bắn xong ${rounds} lượt`;
}

function describeProgress(session: BroadcastSession, isGiven: boolean): string {
  const {status, roundsSent, maxRounds, targetGroupIds} = session;
  const [groups, phones] = [targetGroupIds.length, isGiven ? 0 : listHeldPhones(session).length];
  if (status !== 'stopped') {
    return phones > 0 ? `Đang giữ riêng ${phones} SĐT khách để giao qua tin riêng` : `Đã gửi tới ${groups} nhóm`;
  }
  return phones > 0
    ? `Đã gửi ${roundsSent}/${maxRounds} lượt · giữ riêng ${phones} SĐT khách`
    : `Đã dừng sau ${roundsSent}/${maxRounds} lượt · ${groups} nhóm`;
}

const useStyles = themed(colors => ({
  head: {
    minHeight: 76,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    marginBottom: SPACE.lg,
    paddingVertical: SPACE.md,
    paddingLeft: SPACE.lg,
    paddingRight: SPACE.md,
  },
  running: {borderWidth: 1.5, borderColor: colors.gold},
  claimed: {borderWidth: 1, borderColor: colors.emeraldBorder, backgroundColor: colors.emeraldSoft},
  grow: {flex: 1},
  part: {gap: SPACE.sm, padding: SPACE.lg},
  sent: {marginTop: SPACE.xs},
  held: {flexDirection: 'row', gap: SPACE.sm},
}));
