/*
 * Checks that web addresses are heard as "đường dẫn", while the dots and slashes of places,
 * numbers and times stay.
 */
import {expect, test} from 'vitest';
import {formatSpokenTalk} from './spoken-talk';

// The address of 300 letters must be replaced before the text is cut, or "khách ở cột 9" would be
// lost.
test.each([
  ['Khách đón ở đây em https://maps.app.goo.gl/5xWq8Zk?g_st=iz', 'Khách đón ở đây em đường dẫn'],
  ['https://goo.gl/maps/5xWq, đón 8h.', 'đường dẫn, đón 8h.'],
  ['(HTTP://vi.example/a_(b)/) Đón ở đây', '(đường dẫn) Đón ở đây'],
  ['Vào nhóm zalo.me/g/abc123 nhé\nwww.xe.example/noi-bai', 'Vào nhóm đường dẫn nhé\nđường dẫn'],
  [`https://maps.example/${'x'.repeat(300)} khách ở cột 9`, 'đường dẫn khách ở cột 9'],
  ...[
    'Đón TP.HCM/Vũng Tàu 7h',
    'T1.T2/350k/8h30',
    'sđt 0912.345.678',
    'đặt vé ở vetau.vn nhé',
    'ok.em đón',
    '12.3/4 Phố Huế',
  ].map(text => [text, text]),
])('"%s" is heard as "%s"', (text, spoken) => {
  expect(formatSpokenTalk(text)).toBe(spoken);
});
