/**
 * The words of people who talk about a ride, by what they tell: a row for each kind, with an example. `clauses.ts` finds them.
 *
 * They stand here with all their accents. Whoever types in a hurry leaves some out, but types no others: "chờ xe" is no "cho xe".
 * A star says that the same letters are another everyday word without them: such a word counts only as it stands here. "đi|bay"
 * is either word, and "(nữa)" may be missing. Where several phrases fit, the longest counts, and then the first.
 */
export const TOLD_WORDS = {
  // What becomes of the ride? Read in `ride-talk.ts`, of posters and of drivers.

  /** "Khách huỷ rồi em" */
  off: [
    '(báo) huỷ|cancel|bùng*|boom (xe|chuyến|cuốc|lịch|kèo|đơn) (này), bể kèo|cuốc, nghỉ cuốc|chuyến này',
    'khách|đoàn hoãn rồi, hoãn|dời*|lùi (sang|qua) tuần|tháng sau|tới',
    'không đi|bay|về|đặt (xe|được) nữa (đâu|mô), không cần xe nữa (đâu|mô), khách|họ (báo) bận không đi|bay|về được',
  ],
  /** "Em khỏi đón nữa nhé": only if that is all. */
  spare: [
    '(chuyến) bay (bị) huỷ, không cần nữa (đâu|mô)',
    'khỏi đi|đón (nữa), khỏi|đừng (ra|tới|đến|qua) đón nữa, không cần|phải (ra|tới|đến|qua) đón nữa (đâu)',
    'khỏi tới|đến nữa, không cần|phải tới|đến nữa (đâu)',
  ],
  /** "Cuốc 15h bỏ nhé" */
  drop: ['bỏ* (xe)'],
  /** "Có xe rồi em" */
  taken: [
    'có xe|người|tài|bác|anh|bạn|ông (khác|kia) (gần) (hơn) nhận|lấy|đón|chạy|nhặt|hốt (trước)',
    'xe|người|tài|bác|anh|bạn|ông khác|kia nhận|lấy|đón (trước), người|tài|bác|anh|bạn|ông khác chạy|đi, cho xe đón*',
    'người nhà (khách) (ra|lên|qua|tới|đến) đón*, đi|lên|đặt|gọi|bắt|thuê|kêu xe khác, đi|đặt|gọi|bắt|thuê|kêu taxi|grab',
  ],
  /** "Em giao người khác rồi" */
  given: [
    'giao|cho|để*|nhường|chuyển|đưa|pass (cho) xe|người|tài|bác|anh|bạn|ông|bên khác|quen|nhà* (nhận|đón|chạy|đi)',
  ],
  /** "Hết em ơi" */
  none: ['hết (cuốc|kèo|lịch|khách), có xe|lái|tài (khác)'],
  /** "Em không chạy được", "em trả lại cuốc nhé": so speaks a driver. */
  back: [
    'không lấy|nhận|chạy|đi|đón|làm (được|kịp) (nữa), không kịp, bấm|ấn|nhận|chốt nhầm|lộn',
    'trả|nhả|rút|pass (lại) cuốc|chuyến|lịch|kèo',
  ],
  /** "Em giao rồi ạ" */
  gives: ['giao|nhường|pass (cho), chuyển cho'],
  /** "Bác Tùng lấy trước rồi" */
  takes: ['nhận|lấy (trước), chốt trước'],
  /** "Bạn kia nhanh hơn rồi" */
  other: ['anh|bác|bạn|tài|lái|xe|người khác|kia'],
  /** "Em cứ đến nhé" */
  on: [
    'vẫn, cứ đi|đến|tới|ra|qua|đón|chạy|chờ|đợi, à không, đặt lại, lại đi|bay|đặt, còn|thêm 1|2|3|4|5 khách|người',
    'chuyển|đổi|giao|ghép (cho) em|anh|chị|bác|bạn khách khác',
  ],

  // Who, when and why? Such words may stand beside all others.

  /** "Khách 0912…" */
  customer: [
    'khách|họ|đoàn|tây* (nó) (bảo*|báo*|xin|nói|kêu), khách|đoàn này, khách hàng, người (ta), công ty, gia đình, guest',
  ],
  /** "Gọi chị 0912…" */
  self: ['em, anh, chị, bạn*, bác, cô, chú, cháu, con, dì*, thím, mình, tôi*, tui, mi, o'],
  /** "Mr Kim" */
  title: ['bạn em|anh|mình, mr, ms, mrs, miss, mister, madam, thầy, bé*, tên, ông, bà*, cụ, cậu, sếp'],
  /** "Xong rồi cả nhà" */
  all: ['cả nhà, mọi người, mn, ae, anh em, bà con, các anh|bác|bạn|cháu'],
  /** "Cuốc này" */
  ride: ['cuốc|chuyến|lịch|kèo|tour|đơn* (này|đó)'],
  /** "Khách của em" */
  of: ['của, bên, nhà*'],
  /** "Số đó là chị" */
  is: ['là'],
  /** "Khách vừa huỷ" */
  when: ['đã*, đang, tự, vừa, mới, lỡ*, hãy*, lúc, khoảng, tầm, cỡ*, canh*, chừng, phút chót'],
  /** "Khách tối" */
  part: ['(hôm|bữa|sáng|trưa|chiều|tối|đêm) nay, sáng*, trưa, chiều, tối*, đêm'],
  /** "Khách mai" */
  day: [
    '(ngày|sáng|trưa|chiều|tối|đêm) mai|mốt, ngày|sáng|chiều|tối kia',
    'thứ hai|ba|tư|năm|sáu|bảy|2|3|4|5|6|7, chủ nhật, cn, t4|t5|t6|t7',
  ],
  /** "Khách hôm qua" */
  past: ['hôm|bữa|lần|đợt qua|trước|kia, tối|chiều|sáng qua'],
  /** "Khách bận huỷ" */
  reason: [
    '(có|bận|lỡ|vì) việc (bận|gấp|riêng), bận*|kẹt|vướng (khách|lịch|việc) (khác), ốm, mệt, đột xuất, mưa, bão*',
    'hỏng|hư xe, xe em|mình|tôi hỏng|hư, đổi ý, lỡ máy bay, không chờ|đợi được',
    'khỏi|đừng ra|tới|đến|qua|chạy (nữa), không cần|phải ra|tới|đến|qua|chạy (nữa) (đâu)',
  ],
  /** "Khách huỷ vì mưa": it begins a clause. */
  why: ['vì*, tại*, để*'],
  /** "… rồi em nhé": it ends a clause. */
  end: ['nhé, nha, nhá, nhen, nghen, nghe, hen, hí, hỉ, hè, hấy*, hầy*, ạ, ơi, nè, nhở, nên'],
  /** "Có xe rồi" */
  done: ['rồi (đó|đấy), mất (tiêu), đi mất (tiêu)'],
  /** "Dạ, chị xin lỗi" */
  polite: [
    'được, nữa, dạ*, vâng, ok, thôi, luôn, lại, thêm, thế, coi như, như cũ, tiếc quá, buồn quá, hic, huhu',
    '(cho) xin lỗi, xin (phép), xl, sorry, cảm|cám ơn, thông cảm, giúp|giùm|dùm|hộ* (em|anh|chị|cô|chú|bác|con|mình)',
  ],

  // At which hour? Read in `moved-pickup.ts`.

  /** "15h đón em nhé" */
  pickup: ['đón, có mặt'],
  /** "Khách 15h mới đi" */
  go: ['đi, ra, tới, đến, qua, ghé, chạy, trả phòng, check out'],
  /** "13h em đi là vừa": then he isn't with his customer yet. */
  start: ['em|anh|bác|chú|cháu đi|chạy'],
  /** "Khách về Hà Đông huỷ rồi" */
  home: ['về'],
  /** "Khách dời 15h" */
  move: [
    'dời*|đổi|lùi|lui|đẩy*|hoãn|chốt|hẹn|sửa (lịch|giờ) (lại) (sang|qua|lên|xuống|thành)',
    'chuyển (lịch|giờ) sang|qua|lên, sang',
  ],
  /** "15h chứ không phải 14h" */
  not: ['(chứ) không phải, chứ không'],
  /** "Bay trễ 1 tiếng" */
  late: ['delay, trễ, muộn*, chậm'],
  /** "Sớm hơn 15p" */
  early: ['sớm (hơn|lên)'],
  /** "Khách bay 23h" */
  flight: ['(chuyến|máy) bay, hạ (cánh), đáp, cất cánh, check in, cập bến, land'],

  // Whose number? Read in `model/rides/told-numbers.ts`.

  /** "Có gì gọi chị 0912…" */
  call: ['gọi|alo|điện|lh|ib|nhắn|zalo|phone (cho), liên hệ'],
  /** "Số chị 0912…" */
  number: ['số (máy|đt) (của|là), sđt, đt, điện thoại'],
  /** "Ck vào 0912…" */
  pay: ['ck, chuyển khoản, gửi phí, gửi|chuyển vào'],
  /** "Momo 0912…" */
  account: [
    'stk, tk, momo, zalopay, vcb, mb, tcb, bidv, acb, vib, agribank, techcombank, vietcombank, vietinbank, tpbank',
    'vpbank, sacombank, bank, tài khoản, ngân hàng',
  ],
  /** "Có gì alo 0912…" */
  incase: ['có|cần (việc|chuyện) gì'],
  /** "Gọi bảo vệ 0912…" */
  person: [
    'bảo vệ, lễ tân, thợ, tài* (xế), lái xe, nhà xe, điều xe|hành, tổng đài, hotline, quản lý, chủ nhà, chồng|vợ chị|em|anh',
  ],
  /** "Khách sạn 0236…" */
  hotel: ['khách sạn, ks'],
  /** "Nhầm số, 0912… mới đúng" */
  again: ['(gửi|ghi) nhầm|sai|lộn|thiếu (số|sđt), đổi|thay số|sđt, số|sđt mới, mới đúng'],
  /** "Mai 6h có khách" */
  next: ['có|còn|thêm khách|cuốc|chuyến'],
} satisfies Record<string, readonly string[]>;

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
    'hùng huệ huy hương hường huyền khánh khoa kiên kim lan liên linh loan long lộc lý mai mạnh minh my nam nga ngân ngọc ' +
    'nguyên nhàn nhung oanh phong phú phúc phương quân quang quỳnh sơn tâm tân thảo thắng thanh thành thịnh thoa thu thuỷ ' +
    'thương tiến toàn trang trinh trung tú tuấn tùng tuyết uyên vân việt vinh vy xuân yến'
  ).split(' '),
);
