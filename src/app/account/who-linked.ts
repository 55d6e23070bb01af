import type {AccountTools} from './account-tools';

/**
 * A phone is handed on, and its driver is still signed in: the rides and filters of whoever links his own messenger there
 * would take the place of the other one's.
 *
 * `messengerId`: the account that was linked until now.
 */
export const createWhoLinked =
  ({outside: {ask}, saved, login}: AccountTools, signOut: () => void) =>
  async (messengerId: string) => {
    const [{cloudSession}, current] = [saved.getState(), login()];
    if (!cloudSession) {
      saved.change(state => ({...state, accountRead: 'nothing'})); // What is changed from now on may be another driver's.
      return;
    }
    const name = cloudSession.user.displayName || cloudSession.user.phone;
    const answer = await ask({
      title: `Bạn có phải là ${name}?`,
      message: `Máy vẫn đăng nhập tài khoản Pelmor của ${name}. Nếu bạn là tài xế khác, hãy đăng xuất để cuốc và bộ lọc của hai người không lẫn nhau.`,
      buttons: [{label: `Tôi là ${name}`}, {label: 'Đăng xuất', look: 'neutral'}],
    });
    if (answer !== 1 || login() !== current) return;
    signOut();
    saved.change(({lastAccount, ...state}) => ({
      ...state,
      accountRead: 'nothing',
      lastAccount: lastAccount && {...lastAccount, messengerId},
    }));
  };
