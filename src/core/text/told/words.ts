/**
 * The words of people who talk about a ride, by what they tell: a row for each kind, with an example. `clauses.ts` finds them, and
 * says who reads which kind.
 *
 * They stand here with all their accents. Whoever types in a hurry leaves some out, but types no others: "chờ xe" is no "cho xe".
 * A star says that the same letters are another everyday word without them: such a word counts only as it stands here. "đi|bay"
 * is either word, and "(nữa)" may be missing. Where several phrases fit, the longest counts.
 */
export const TOLD_WORDS: readonly (readonly [kind: Listed, example: string, ...phrases: string[]])[] = [
  // Is there still somebody to drive?
  [
    'off',
    'khách huỷ rồi em',
    '(báo|xin|bị) huỷ|cancel|bùng*|bom|boom (xe|chuyến|cuốc|lịch|kèo|đơn) (này), off, hoãn rồi, bể kèo|cuốc',
    'không đi|bay|về|cần|đặt|đón (xe|đón|được) nữa (đâu|mô), không phải|cần (qua|đến|tới) đến|tới|đón nữa (đâu|mô)',
    'khách|họ (báo) (bận|ốm|mệt) không đi|bay|về được, khỏi đi|đón (nữa)',
    'nghỉ cuốc|chuyến này, trả|nhả|rút|pass (lại) cuốc|chuyến|lịch|kèo',
  ],
  ['drop', 'cuốc 15h bỏ nhé', 'bỏ* (xe)'],
  [
    'taken',
    'có xe rồi em',
    'có xe|lái|tài (khác) rồi, hết cuốc|kèo|lịch|khách',
    'có xe|người|tài|bác|anh|bạn|ông (khác|kia) (gần) (hơn) nhận|lấy|đón|chạy|nhặt|hốt (trước)',
    'xe|người|tài|bác|anh|bạn|ông khác|kia nhận|lấy|đón|chạy|đi (trước), cho xe đón*',
    'đi|đặt|gọi|bắt|thuê|kêu xe khác, đi|đặt|gọi|bắt|thuê|kêu taxi|grab|be|bus',
  ],
  [
    'given',
    'em giao người khác rồi',
    'giao|cho|để|nhường|chuyển|đưa|pass|lấy (cho) xe|người|tài|bác|anh|bạn|ông|bên khác|quen|nhà (nhận|đón|chạy|đi)',
  ],
  ['none', 'hết nhé', 'hết, có xe (khác)'],
  ['back', 'em không chạy được', 'không lấy|nhận|chạy|đi|đón|làm (được) (kịp), không kịp, (bấm|ấn|nhận|chốt) nhầm|lộn'],
  ['gives', 'em giao rồi ạ', 'giao|nhường|chuyển|pass (cho)'],
  ['takes', 'bác Tùng lấy trước rồi', 'nhận|lấy (trước), chốt trước'],
  ['other', 'bạn kia nhanh hơn', 'anh|bác|bạn|tài|lái|xe|người khác|kia'],
  [
    'on',
    'em cứ đến nhé',
    'vẫn, cứ đi|đến|tới|ra|qua|đón|chạy|chờ|đợi, à không, nhầm, còn|thêm 1|2|3|4|5 khách|người',
    'chuyển|đổi|giao|ghép (cho) em|anh|chị|bác|bạn khách khác',
  ],

  // Who?
  [
    'customer',
    'khách 0912…',
    'khách|họ|đoàn|tây (nó) (bảo|báo|xin|nói|kêu), khách|đoàn này, khách hàng, người (ta), công ty, gia đình, guest',
  ],
  ['self', 'gọi chị 0912…', 'em, anh, chị, bạn, bác, cô, chú, cháu, con, dì, thím, mình, tôi, tui, mi, o'],
  ['title', 'Mr Kim', 'bạn em|anh|mình, mr, ms, mrs, miss, mister, madam, thầy, bé, tên, ông, bà, cụ, cậu, sếp'],
  ['all', 'xong rồi cả nhà', 'cả nhà, mọi người, mn, ae, anh em, bà con, các anh|bác|bạn|cháu'],
  ['ride', 'cuốc này', 'cuốc|chuyến|lịch|kèo|tour|đơn* (này|đó)'],
  ['of', 'khách của em', 'của, bên, nhà*'],
  ['is', 'số đó là chị', 'là'],

  // When, and why?
  ['when', 'khách vừa huỷ', 'đã, đang, vừa, mới, lỡ, hãy, lúc, khoảng, tầm, chừng, phút chót'],
  ['part', 'khách tối', '(hôm|bữa|sáng|trưa|chiều|tối|đêm) nay, sáng*, trưa, chiều, tối, đêm'],
  [
    'day',
    'khách mai',
    '(ngày|sáng|trưa|chiều|tối|đêm) mai|mốt, ngày|sáng|chiều|tối kia, thứ hai|ba|tư|năm|sáu|bảy|2|3|4|5|6|7, chủ nhật, cn, t4|t5|t6|t7',
  ],
  ['past', 'khách hôm qua', 'hôm|bữa|lần|đợt qua|trước|kia, tối|chiều|sáng qua'],
  [
    'reason',
    'khách bận huỷ',
    '(có|bận|lỡ|vì) việc (bận|gấp|riêng), bận|kẹt|vướng (khách|lịch|việc) (khác), ốm, mệt, đột xuất, hỏng|hư xe, xe em|mình|tôi hỏng|hư, mưa, bão, đổi ý|lịch, lỡ máy bay, không chờ|đợi được',
    'khỏi|đừng ra|tới|đến|qua|chạy (nữa)',
  ],

  // What ends a clause, what begins one, and what is only polite.
  ['end', '… rồi em nhé', 'nhé, nha, nhá, nhen, nghen, nghe, hen, hí, hỉ, hè, hấy, hầy, ạ, ơi, nè, nhở, nên'],
  ['why', 'khách huỷ vì …', 'vì, do, tại, để'],
  [
    'polite',
    'dạ, chị xin lỗi',
    'rồi (đó|đấy), được, dạ, vâng, ok, thôi, luôn, lại, thêm, mất, đi mất (tiêu), thế, coi như, như cũ, tiếc quá',
    'buồn quá, hic, huhu, (cho) xin lỗi, xin phép, xl, sorry, cảm|cám ơn, thông cảm',
    'giúp|giùm|dùm|hộ (em|anh|chị|cô|chú|bác|con|mình)',
  ],

  // At which hour?
  ['pickup', '15h đón em nhé', 'đón, có mặt, xuất phát, khởi hành'],
  ['go', 'khách 15h mới đi', 'đi, ra, tới, đến, qua, ghé, chạy, trả phòng, check out'],
  [
    'move',
    'khách dời 15h',
    'dời*|đổi|lùi|lui|đẩy*|hoãn|chốt|hẹn|sửa (lịch|giờ) (lại) (sang|qua|lên|xuống|thành)',
    'chuyển (lịch|giờ) sang|qua|lên, sang',
  ],
  ['not', '15h chứ không phải 14h', '(chứ) không phải, chứ không'],
  ['late', 'bay trễ 1 tiếng', 'delay, trễ, muộn*, chậm'],
  ['early', 'sớm hơn 15p', 'sớm (hơn|lên)'],
  ['flight', 'khách bay 23h', '(chuyến|máy) bay, hạ (cánh), đáp, cất cánh, check in, cập bến, land'],

  // Whose number?
  ['call', 'có gì gọi chị 0912…', 'gọi|alo|điện|lh|ib|nhắn|zalo|phone (cho), liên hệ'],
  ['number', 'số chị 0912…', 'số (máy|đt) (của|là), sđt, đt, điện thoại'],
  [
    'account',
    'ck vào momo 0912…',
    'ck, stk, tk, momo, zalopay, vcb, mb, tcb, bidv, acb, vib, agribank, techcombank, vietcombank, vietinbank, tpbank',
    'vpbank, sacombank, bank, chuyển khoản, tài khoản, ngân hàng',
  ],
  ['incase', 'có gì alo 0912…', 'có|cần (việc|chuyện) gì'],
  ['person', 'gọi bảo vệ 0912…', 'bảo vệ, lễ tân, khách sạn, ks, thợ, tài (xế), lái xe, điều xe, quản lý, chủ nhà'],
  ['again', 'nhầm số, 0912… mới đúng', '(gửi|ghi) nhầm|sai|lộn|thiếu (số), đổi|thay số, số mới, mới đúng'],
  ['next', 'mai 6h có khách', 'có|còn|thêm khách|cuốc|chuyến'],
];

export type Listed =
  | ('off' | 'drop' | 'taken' | 'given' | 'none' | 'back' | 'gives' | 'takes' | 'other' | 'on')
  | ('customer' | 'self' | 'all' | 'title' | 'ride' | 'of' | 'is')
  | ('when' | 'part' | 'day' | 'past' | 'reason' | 'end' | 'why' | 'polite')
  | ('pickup' | 'go' | 'move' | 'not' | 'late' | 'early' | 'flight')
  | ('call' | 'number' | 'account' | 'incase' | 'person' | 'again' | 'next');

/** As people write the commonest words in a hurry. */
export const SHORT_FORMS = new Map(
  (
    'e em, a anh, c chị, b bạn, k không, ko không, kg không, khg không, hok không, hổng không, hong không, kô không, r rồi, ' +
    'rùi rồi, kh khách, dc được, đc được, nx nữa, hủy huỷ, oke ok, okie ok, oki ok, ng người, sdt sđt, dt đt, nhe nhé'
  )
    .split(', ')
    .map(pair => pair.split(' ') as [short: string, word: string]),
);

/** Names that people type without a capital letter: "chị hoa huỷ rồi". */
export const GIVEN_NAMES = new Set(
  (
    'an bình cường chi chiến chung công cúc dung dũng duy dương đạt đức giang hà hải hằng hạnh hiền hiếu hoa hoà hoàng hồng ' +
    'hùng huệ hương hường huyền khánh khoa kiên kim lan liên linh loan long lộc lý mai mạnh minh my nam nga ngân ngọc nguyên ' +
    'nhàn nhung oanh phong phú phúc phương quân quang quỳnh sơn tâm tân thảo thắng thanh thành thịnh thoa thu thuỷ thương ' +
    'tiến toàn trang trinh trung tú tuấn tùng tuyết uyên vân việt vinh vy xuân yến'
  ).split(' '),
);
