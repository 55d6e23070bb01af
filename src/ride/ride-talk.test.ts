/*
 * Runs sentences from ride chats through the functions that interpret them. The first table pins
 * down the fate of the ride together with the full set of questions answered yes, so a changed
 * pattern shows its side effects on the other questions. The second looks at the fate alone,
 * mostly at sentences where a word for cancelling, leaving or being finished is about something
 * else.
 */
import {expect, test} from 'vitest';
import * as talk from './ride-talk';

/**
 * The three functions taken out don't fit the table: readFate gives a fate instead of yes or no,
 * readFateOf wants a parsed clause, and isPolite wants the kinds of one. Whatever else the module
 * exports is called with each sentence, so a new export must take a text and return a boolean, and
 * its name must be added to the rows where it says yes.
 */
const {readFate, readFateOf: _, isPolite: __, ...questions} = talk;
/**
 * Taken from the exports, so a renamed question makes its old name in the rows a type error.
 */
type Question = keyof typeof questions;
const names = Object.keys(questions) as Question[];

/** What becomes of the ride by a sentence, and to which questions about it the answer is yes. */
test.each<[text: string, fate: ReturnType<typeof readFate>, ...yes: Question[]]>([
  ['ok em', undefined, 'saysOk', 'saysYes', 'agrees', 'closesOffer', 'takesRide', 'wantsRide'],
  ['ok em, khách 0912345678', undefined, 'saysOk', 'saysYes', 'agrees', 'closesOffer', 'wantsRide'],
  ['ok 10h em có mặt', undefined, 'saysOk', 'agrees', 'wantsRide'],
  ['xong ạ', undefined, 'saysYes', 'agrees', 'closesOffer', 'takesRide', 'wantsRide'],
  ['xong chưa em', undefined, 'asks', 'saysYes'],
  ['em nhận ạ', undefined, 'saysYes', 'agrees', 'takesRide', 'wantsRide'],
  ['em đi nhé', undefined, 'agrees', 'takesRide', 'wantsRide'],
  ['dạ em nhận, khách mấy người ạ', undefined, 'agrees', 'wantsRide'],
  ['vâng anh', undefined, 'agrees'],
  ['350 em chạy nhé', undefined, 'wantsRide', 'bids'],
  ['còn không chị', undefined, 'asks'],

  ['khách vẫn còn ạ', undefined, 'saysFree'],
  ['chưa ai nhận nhé ae', undefined, 'saysFree', 'seeksTaker'],
  ['còn thiếu 1 người', undefined],
  ['nhận giúp em', undefined, 'saysYes', 'agrees', 'seeksTaker', 'takesRide', 'wantsRide'],
  ['ai đi ib em', undefined, 'callsAll', 'seeksTaker'],
  ['bác kia hỏng xe, ai đi giúp em', undefined, 'seeksTaker'],
  ['khách ở cột 9 nhé', undefined],

  ['em bấm nhầm ạ', undefined, 'declines', 'givesRideBack'],
  ['em bận rồi chị ơi', undefined, 'declines'],
  ['em có khách rồi ạ', undefined, 'declines'],
  ['em đang bận khách khác ạ', undefined, 'declines'],
  ['em có mặt rồi ạ', undefined],
  ['em bận không đi được', undefined, 'declines', 'givesRideBack'],
  ['em không đi được cuốc này', undefined, 'declines', 'givesRideBack'],
  ['em không đi được cuốc này, anh đi nhé', undefined, 'declines', 'givesRideBack'],
  ['bạn em không đi được cuốc này nên em đi', undefined],
  ['em không chạy được, tưởng gần nên em nhận', undefined, 'declines', 'givesRideBack'],
  ['a giao ng khác nhé', undefined, 'declines', 'givesRideBack'],
  ['em không nhận được cuộc gọi của khách', undefined],
  ['a đừng giao ng khác nhé', undefined],
  ['em không bỏ cuốc đâu', undefined],
  ['khách nhờ giao đồ cho người khác', undefined],
  ['lần sau a giao ng khác nhé', undefined],
  ['khách bảo cho ng khác đi cùng', undefined],
  ['khách này a giao ng khác nhé', undefined, 'declines', 'givesRideBack'],
  ['em đi không kịp', undefined, 'declines'],
  ['khách xuống không kịp, em đợi', undefined],
  ['cầu Long Biên không đi được, em vòng 10p', undefined],
  ['chị ơi cầu Long Biên không đi được', undefined],
  ['số khách em không nhận được', undefined],

  ['có người nhận rồi em', 'given', 'mayRefuse'],
  ['em gửi số người nhận rồi', undefined],
  ['có xe', 'given', 'mayRefuse'],
  ['giờ này không có xe', undefined],
  ['giao anh rồi', undefined],
  ['khách huỷ rồi em', 'off', 'mayRefuse'],
  ['khách đòi huỷ thì báo em nhé', undefined],
  ['khách này không bùng đâu em', undefined],
  ['hôm trước khách huỷ nên lần này chị lấy cọc rồi', undefined],

  ['muộn r e ơi', undefined, 'mayRefuse'],
  ['b Tùng lấy trước r', undefined, 'mayRefuse'],
  ['e giao rồi ạ', undefined, 'mayRefuse'],
  ['giao bác Hải rồi em nhé', undefined, 'mayRefuse'],
  ['bạn kia nhanh hơn r e ơi', undefined, 'mayRefuse'],
  ['c từ chối bạn khác r, e chạy nhé', undefined],
  ['c giao cho em r nhé', undefined],
  ['c đưa số khách rồi nhé', undefined],
  ['máy bay trễ rồi, e ra muộn tí', undefined],
  ['muộn rồi em ơi, khách đang giục', undefined],
  ['anh khách nhận phòng rồi', undefined],
])('%s: %s', (text, fate, ...yes) => {
  // Both sides are sorted, so a row may list its questions in any order, but an unexpected yes
  // fails like a missing one. For "350 em chạy nhé", wantsRide strips the fare "350 " and tries
  // the first two to five words; "em chạy" is a claim, so it says yes, while takesRide, which
  // reads the whole text, says no. For "xong chưa em", saysYes holds although it is a question,
  // but agrees checks asks first and says no.
  expect([readFate(text), ...names.filter(name => questions[name](text)).sort()]).toEqual([fate, ...yes.sort()]);
});

/** The driver may have the ride: he loses it only by a clause that says nothing else. */
test.each([
  ['chú Bình huỷ rồi a ơi', 'off'],
  ['khách nam huỷ r e', 'off'],
  ['khách Hà Đông 14h báo huỷ nhé', 'off'],
  ['dạ khách bên em huỷ xe rồi ạ, em xin lỗi anh nhiều', 'off'],
  ['cô huỷ cuốc này rồi cháu ơi', 'off'],
  ['cuốc này chị cho xe khác rồi nhé', 'given'],
  ['thôi khỏi đón nha em khách đi grab rồi', 'off'],
  ['khách chờ xe rồi em', undefined],
  ['khách xuống hết rồi', undefined],
  ['khách Huy 0912345678', undefined],
  ['ok Huy nhé', undefined],
  ['trả 12 Nguyễn Huy Tưởng', undefined],
  ['trễ là khách huỷ đó em', undefined],
  ['khách có huỷ cũng ck rồi nhé em', undefined],
  ['có huỷ gọi chị nhé', undefined],
  ['khách huỷ grab rồi em ơi, em tới đi', undefined],
  ['khách không huỷ nữa nhé, em cứ đi đón đi', undefined],
  ['khách huỷ rồi, à không, 10h nhé', undefined],
  ['khách lên tàu rồi em', undefined],
  ['khách không ra nữa, đứng trong sảnh', undefined],
  ['hết kẹt xe rồi em', undefined],
  ['hết chỗ rồi em đỗ ngoài', undefined],
  ['chị báo có xe rồi, em cứ đến', undefined],
  ['chị không đi em nhé, khách đi thôi', undefined],
  ['bé không đi nữa em nhé', undefined],
  ['sếp huỷ rồi em', 'off'],
  ['chị huỷ bên bác Tùng rồi nhé', undefined],
  ['người nhà ra đón em rồi nhé', undefined],
  ['người nhà về trước rồi em, khách đợi em', undefined],
  ['em hủy đơn bên kia đi, chạy cho chị', undefined],
])('"%s" makes of his ride: %s', (text, fate) => {
  // One clause by which the ride goes on outweighs a cancellation in another: in "khách huỷ rồi, à
  // không, 10h nhé" the new hour does so. Undefined therefore covers both a ride that goes on and
  // a sentence that tells nothing about it.
  expect(readFate(text)).toBe(fate);
});
