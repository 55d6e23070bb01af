import {changeWriter, findOtherDriver, lookAtLeft, signOut, withoutDriver} from '../../store/account-change';
import {type AccountTools, HAS_SIGNED_OUT} from './account-tools';
import type {Restoring} from './restoring';
import {createTurns} from './turns';

export type Handover = ReturnType<typeof createHandover>;

/**
 * Drivers share cars and phones: what one of them has left there does not go into the account of the next. This one is
 * asked where rides would be lost, or where his account has nothing to put in their place.
 */
export function createHandover(
  {outside: {ask, toast}, saved, life, login, nav, zalo, filters, broadcast}: AccountTools,
  {put}: Restoring,
) {
  const inTurn = createTurns(); // The driver is asked once, whatever needs to know.

  /** The messenger is no part of the account: rides may be answered in the last driver's name. */
  function tellOfMessenger() {
    if (!zalo.state.getState().hasSavedZaloSession) return;
    const text = filters.acceptForNobody()
      ? 'Zalo của người trước? Đã tắt tự nhận. Đổi ở mục Tin nhắn.' // More would be cut off on a small phone.
      : 'Zalo vẫn là của người trước? Đổi ở mục Tin nhắn.';
    toast(text, 'warning', 7000);
  }

  async function handOver(hasBackup: boolean) {
    const [state, current] = [saved.getState(), login()];
    const other = findOtherDriver(state);
    if (!other) return;
    const name = other.displayName || 'tài xế trước';
    const {isAny, hasUnsavedRides} = lookAtLeft(state, other);

    const leave = {label: 'Đăng xuất'};
    const keep = {label: 'Dùng tiếp dữ liệu này'};
    const replace = {
      label: hasBackup ? 'Dùng tài khoản này' : 'Bắt đầu mới',
      look: hasUnsavedRides ? 'danger' : 'primary',
    } as const;
    const buttons = hasBackup ? [leave, replace] : [leave, keep, replace];
    const message = [
      hasBackup ? 'Dữ liệu của bạn sẽ thay vào đó.' : 'Nếu bạn là tài xế khác, hãy bắt đầu mới.',
      hasUnsavedRides && `Khi đó cuốc chưa sao lưu của ${name} sẽ mất. Muốn giữ, ${name} cần đăng nhập lại trước.`,
    ];
    const question = {title: `Máy còn dữ liệu của ${name}`, message: message.filter(Boolean).join(' '), buttons};
    const isAsked = hasUnsavedRides || (isAny && !hasBackup);
    const chosen = isAsked ? buttons[(await ask(question)) ?? 0] : replace;
    if (login() !== current) return; // It has ended meanwhile.

    if (chosen === leave) {
      saved.change(signOut);
      toast(HAS_SIGNED_OUT, 'warning');
    } else {
      const now = saved.getState();
      if (chosen === replace) {
        broadcast.forgetDriver();
        put({...changeWriter(withoutDriver(now, other), other), lastAccount: null});
        if (!hasBackup) nav.restartOnboarding(); // Nobody knows the next driver's car.
        // By then the next driver has his filters, and has read what else there is to say of his login.
        if (state.acceptsAs === other.messengerId) life.after(4000, tellOfMessenger);
      } else {
        put({...now, lastAccount: null});
        filters.acceptForDriver(); // The same driver, with a new account.
      }
    }
  }

  return (hasBackup: boolean) => inTurn(() => handOver(hasBackup));
}
