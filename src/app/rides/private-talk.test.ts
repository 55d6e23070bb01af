/*
 * Each row starts a new app, sends it one private message from a stranger and compares the alert
 * in the state with the row's flag.
 */
import {expect, test} from 'vitest';
import {pass, startTestApp} from '../testing/start-test-app';

test.each([
  ['Em đi giúp chị 1 khách 5h sáng mai Hà Đông đi Nội Bài 280k nhé', true],
  ['có khách này em chạy không\n20h Nội Bài về Cầu Giấy 350k', true],
  ['con học xong 17h ở Mỹ Đình, bố qua đón con về Hà Đông nhé', false],
  ['tối nay 20h qua nhà Cầu Giấy nhậu, góp 200k nhé', false],
  ['Hà Đông đi Nội Bài dạo này bao nhiêu em', false],
  ['250k nhé em', false],
])('who has never written to him before is shown, and not spoken, if it is a ride: "%s": %s', async (text, isShown) => {
  const t = startTestApp();
  await pass(100);
  t.zalo.receives({msgId: 'm1', text, senderId: '80', senderName: 'Lan', threadType: 'USER', threadId: '80'});
  await pass(1000);
  // An undefined text means that no alert was raised; the spoken list must be empty in both cases.
  expect([t.app.rides.state.getState().recentDmAlert?.text, t.phone.spoken]).toEqual([isShown ? text : undefined, []]);
});
