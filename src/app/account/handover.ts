import {findOtherDriver, hasOwnThings, hasUnsavedRides, signOut, withoutDriver} from '../../store/account-change';
import {type AccountTools, HAS_SIGNED_OUT} from './account-tools';
import type {Restoring} from './restoring';

/**
 * Drivers share cars and phones: what one of them has left there does not go into the account of the next. This one is
 * asked where rides would be lost, or where his account has nothing to put in their place.
 */
export function createHandover({outside: {ask, toast}, saved}: AccountTools, {put}: Restoring) {
  return async (hasBackup: boolean): Promise<void> => {
    const state = saved.getState();
    const other = findOtherDriver(state);
    if (!other) return;
    const name = other.displayName || 'tài xế trước';
    const isLoss = hasUnsavedRides(state);
    if (hasBackup && !isLoss) return;

    const leave = {label: 'Đăng xuất'};
    const keep = {label: 'Dùng tiếp dữ liệu này'};
    const replace = {
      label: hasBackup ? 'Dùng tài khoản này' : 'Bắt đầu mới',
      look: isLoss ? 'danger' : 'primary',
    } as const;
    const buttons = hasBackup ? [leave, replace] : [leave, keep, replace];
    const message = [
      hasBackup ? 'Dữ liệu của bạn sẽ thay vào đó.' : 'Nếu bạn là tài xế khác, hãy bắt đầu mới.',
      isLoss && `Khi đó cuốc chưa sao lưu của ${name} sẽ mất. Muốn giữ, ${name} cần đăng nhập lại trước.`,
    ];
    const question = {title: `Máy còn dữ liệu của ${name}`, message: message.filter(Boolean).join(' '), buttons};
    const chosen = hasOwnThings(state) ? buttons[(await ask(question)) ?? 0] : replace;
    if (!findOtherDriver(saved.getState())) return; // The login has ended meanwhile.

    if (chosen === leave) {
      saved.change(signOut);
      toast(HAS_SIGNED_OUT, 'warning');
    } else if (!hasBackup) {
      const now = saved.getState();
      put({...(chosen === keep ? now : withoutDriver(now)), lastAccount: null});
    }
  };
}
