/*
 * Writes in the web chat under several names, answers a message, opens a private chat and signs in
 * again by QR code. The steps build on each other: the messages sent early on are what the list
 * must still show after the new login.
 */
import {expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import {phone, steer} from './phone';

const open = phone();

test('anybody can write and answer in the web chat, and comes back to it with a QR code', async () => {
  const page = await open();
  await steer(page, 'reset');
  await page.goto(new URL('/peer/zalo/chat', page.url()).href);
  const [group, lan] = [groups[0], people[0]];
  await page.getByRole('button', {name: group?.name ?? ''}).click();

  const write = async (name: string, text: string) => {
    await page.getByLabel('Viết với tên').selectOption({label: name});
    await page.getByLabel('Tin nhắn', {exact: true}).fill(text);
    await page.getByRole('button', {name: 'Gửi'}).click();
  };
  await write(lan?.name ?? '', 'Nội Bài về Cầu Giấy 350k');
  // The answer goes out with the next write, under another name.
  await page.getByTitle('Trả lời tin này').click();
  await write('Minh Tài Xế (tôi)', 'Em nhận');
  // The button's name joins the sender, the quoted text and the answer, which shows that the quote
  // arrived with it.
  await page.getByRole('button', {name: 'Lan Điều Xe Nội Bài về Cầu Giấy 350k Em nhận'}).waitFor();

  const leaveChat = () => page.getByRole('button', {name: 'Về danh sách nhóm'}).click();
  await leaveChat();
  await steer(page, 'post', {to: lan?.id, text: 'Cho em xin số khách'});
  await page.getByRole('button', {name: /Bạn: Cho em xin số khách/}).click();
  await write(lan?.name ?? '', 'Khách 0912345678 nhé');
  await page.getByRole('button', {name: 'Lan Điều Xe Khách 0912345678 nhé'}).waitFor();
  await leaveChat();
  await page.getByRole('button', {name: 'Đăng xuất'}).click();
  await page.getByRole('img', {name: 'Mã QR đăng nhập'}).waitFor();
  await page.getByRole('button', {name: 'Quét mã'}).click();
  await page.getByRole('button', {name: 'Xác nhận'}).click();
  await page.getByText('Bạn: Em nhận').waitFor();
  // One entry more than there are groups: the private chat.
  expect(await page.getByRole('list').first().getByRole('button').count()).toBe(groups.length + 1);
});
