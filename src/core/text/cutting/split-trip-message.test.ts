/*
 * Holds the cutting of chat posts to exact results, going in through splitTripMessage alone, so
 * that both ways of cutting are tried as a post would meet them: by list marks, and by hours,
 * fares or loads that come again. A first table pairs whole posts with the offers they must give.
 * A second sets one closing line below three fixed rides and tells which of them it ends. Two
 * single tests add a long post and accents in decomposed form. No state is shared between cases,
 * so a row can be added or moved without touching the others.
 */
import {expect, test} from 'vitest';
import {splitTripMessage} from './split-trip-message';

// Each row is a name for the report, the post as typed and its offers. toEqual compares text and
// order, so a lost comma or a heading on the wrong side fails: "TIỄN NỘI BÀI" goes behind its
// hours, "Từ NB về:" stays before them. Traced: "HN - HP 5h 1k 250k, 7h bx 800k" has no list
// marks, so splitList gives one offer; 7h is a second hour, so tellsTwice holds and
// splitRidesInARow gives "HN - HP" to both. Posts named "one ride" must come back unchanged;
// several tell two hours, and there splitRidesInARow has to return undefined so that the joined
// offer stands.
test.each<[string, string, string[]]>([
  ['nothing', ' \n\n ', []],
  ['one offer', '1. HN → HP 7h 350k', ['HN → HP 7h 350k']],
  [
    'one offer over several lines',
    'Cần xe 7c\r\nDiêm Điền → HN\n4h30 mai, 1tr3',
    ['Cần xe 7c Diêm Điền → HN 4h30 mai, 1tr3'],
  ],
  [
    'fields',
    'Đón: 45 Hàng Bông\nTrả: Nội Bài\nGiá: 300k\nđã nhận hết',
    ['Đón: 45 Hàng Bông Trả: Nội Bài Giá: 300k đã nhận hết'],
  ],
  [
    'two rides, closed below',
    'HN - HP 7h 800k\nHP - HN 9h 800k\nđã chốt',
    ['HN - HP 7h 800k đã chốt', 'HP - HN 9h 800k đã chốt'],
  ],
  [
    'one ride with numbers that count nothing up',
    'Royal City về Diễn Châu 7h tối thứ 6. Có trẻ con, 2tr6',
    ['Royal City về Diễn Châu 7h tối thứ 6. Có trẻ con, 2tr6'],
  ],
  [
    'ways with their customers alone',
    'Cần gấp\nBãi Cháy - HN 1k\nUông Bí - NB 2k\nđi trong chiều nay',
    ['Bãi Cháy - HN 1k đi trong chiều nay', 'Uông Bí - NB 2k đi trong chiều nay'],
  ],
  [
    'a ride below the name of its group',
    '⚡ NHÓM XE NỘI BÀI - HÀ NỘI 24/7 ⚡\nKhách Long Biên đi Bắc Giang 9h 500k',
    ['Khách Long Biên đi Bắc Giang 9h 500k'],
  ],
  ['fields as paragraphs', 'Đón: HN\n\nTrả: HP\n\nGiá: 700k', ['Đón: HN Trả: HP Giá: 700k']],
  [
    'a numbered list, all taken, thanks',
    'Mai em có:\n1. TB - HN 5h 500k\n👉 2) HN về TB 16h 1tr2\nkhách có 3 vali\n3. 0912 345 678\nĐã nhận hết\nCảm ơn ạ',
    ['TB - HN 5h 500k Đã nhận hết', 'HN về TB 16h 1tr2 khách có 3 vali 0912 345 678 Đã nhận hết'],
  ],
  [
    'offer labels, two rides in one',
    'Thêm cuốc 1: HN - HP 700k; HP - HN 600k\nKÈO 2- NB về HN 250k',
    ['HN - HP 700k', 'HP - HN 600k', 'NB về HN 250k'],
  ],
  [
    'a line for each ride',
    'Chủ nhật gom xe:\n7h Thủ Đức - VT 850\n17h VT - Q7 1tr1\nxe sạch\nlh 0912.345.678\ncuốc 2 chốt xong',
    [
      'Chủ nhật gom xe: 7h Thủ Đức - VT 850 lh 0912.345.678',
      'Chủ nhật gom xe: 17h VT - Q7 1tr1 lh 0912.345.678 cuốc 2 chốt xong',
    ],
  ],
  [
    'times with the rest below',
    'Ngày mai\n7h30 2 khách\nTB sang HN\n1tr2\n9h-10h bao xe\nHN sang TB\n1tr1',
    ['Ngày mai 7h30 2 khách TB sang HN 1tr2', 'Ngày mai 9h-10h bao xe HN sang TB 1tr1'],
  ],
  [
    'paragraphs',
    'HN - HP 7h 350k\n\n0912 345 678\nZalo\n\nNB về HN\n250k\n\nhết cuốc',
    ['HN - HP 7h 350k 0912 345 678 Zalo hết cuốc', 'NB về HN 250k hết cuốc'],
  ],
  [
    'numbers within a line, the last ride closing all',
    '1. hn di nb 300k cuốc 2. nb ve hn 2 khach 250k 3) hp ve hn da co xe 1 cuốc cuốc 4: sg di vt 900k het cuoc',
    ['hn di nb 300k het cuoc', 'nb ve hn 2 khach 250k het cuoc', 'hp ve hn da co xe 1 cuốc', 'sg di vt 900k het cuoc'],
  ],
  [
    'numbers within a line, the last ride with its goods',
    '1. hn di nb 300k 2. nb ve hn 250k nhận cả hàng',
    ['hn di nb 300k', 'nb ve hn 250k nhận cả hàng'],
  ],
  [
    'numbers within a line, all closed',
    '1. hn di nb 5h 2. nb ve hn 9h đã chốt cả',
    ['hn di nb 5h da chot ca', 'nb ve hn 9h đã chốt cả'],
  ],
  [
    'times below their route',
    'Cần xe HN - HP mai:\n5h 1 khách 300k\nkhách có vali\n- 7h sáng bao xe 800\nHP - HN:\n15h 1k 300k',
    [
      'Cần xe HN - HP mai: 5h 1 khách 300k khách có vali',
      'Cần xe HN - HP mai: 7h sáng bao xe 800',
      'HP - HN: 15h 1k 300k',
    ],
  ],
  [
    'times in paragraphs below their route',
    'HN - HP mai\n\n5h 1 khách 300k\n\n7h bao xe 800k\n\nhết cuốc',
    ['HN - HP mai 5h 1 khách 300k hết cuốc', 'HN - HP mai 7h bao xe 800k hết cuốc'],
  ],
  [
    'times below each route',
    'HN - HP\n5h 1 khách 250k\nNB - HN\n21h 1 khách 200k',
    ['HN - HP 5h 1 khách 250k', 'NB - HN 21h 1 khách 200k'],
  ],
  [
    'places below one end of their route',
    'Từ NB về:\nCầu Giấy 22h 200k\nHà Đông 250k',
    ['Từ NB về: Cầu Giấy 22h 200k', 'Từ NB về: Hà Đông 250k'],
  ],
  ['one ride below its route', 'HN - HP\n7h sáng mai\n2 khách 550k', ['HN - HP 7h sáng mai 2 khách 550k']],
  [
    'a heading over lines with routes of their own',
    'TB đi HN mai:\n5h TB - Mỹ Đình 250k\n7h TB - Hà Đông 400k',
    ['5h TB - Mỹ Đình 250k', '7h TB - Hà Đông 400k'],
  ],
  [
    'a heading above a list',
    'SG - VT ngày mai:\n- 5h Q7 - VT 850k\n- 15h VT - TSN 800k',
    ['5h Q7 - VT 850k', '15h VT - TSN 800k'],
  ],
  [
    'a heading above paragraphs',
    'HN - HP tối nay:\n\n19h Mỹ Đình - HP 250k\n\n20h HN - HP 270k',
    ['19h Mỹ Đình - HP 250k', '20h HN - HP 270k'],
  ],
  [
    'a heading with the way of its list',
    'HN - HP mai:\n1. 1 khách 5h 250k\n2. bao xe 7h 800k',
    ['HN - HP mai: 1 khách 5h 250k', 'HN - HP mai: bao xe 7h 800k'],
  ],
  [
    'one fare for all',
    'TSN - VT 5h\nQ7 - VT 7h\ngiá 850k\n0912 345 678\nhết cuốc',
    ['TSN - VT 5h giá 850k 0912 345 678 hết cuốc', 'Q7 - VT 7h giá 850k 0912 345 678 hết cuốc'],
  ],
  [
    'one fare for all times',
    'tb hn\n5h 2 khách\n7h 1 khách\n250k/khách',
    ['tb hn 5h 2 khách 250k/khách', 'tb hn 7h 1 khách 250k/khách'],
  ],
  [
    'one fare for one head above all times',
    'HN - HP 150k/1 khách\n8h 2 khách\n10h 3 khách',
    ['HN - HP 150k/1 khách 8h 2 khách', 'HN - HP 150k/1 khách 10h 3 khách'],
  ],
  ['a fare below its route', 'HN - HP 20h\nGiá 300k đi luôn', ['HN - HP 20h Giá 300k đi luôn']],
  ['there and back', 'SG - VT\n7h đi\n17h về\n2tr5', ['SG - VT 7h đi 17h về 2tr5']],
  ['one fare for both ways', 'HN - HP 7h\nHP - HN 17h\nxe 7c 1tr5', ['HN - HP 7h HP - HN 17h xe 7c 1tr5']],
  ['both ways as fields', 'Đi: HN - HP 7h\nVề: HP - HN 17h\n1tr5', ['Đi: HN - HP 7h Về: HP - HN 17h 1tr5']],
  [
    'terms below each route',
    'Mai em có\n7h HN - HP\n2k 500\nNB - HN 300k\nđón 9h',
    ['Mai em có 7h HN - HP 2k 500', 'Mai em có NB - HN 300k đón 9h'],
  ],
  ['routes alone on their lines', 'HN - HP\n7h\n800k\nNB - HN\n9h\n300k', ['HN - HP 7h 800k', 'NB - HN 9h 300k']],
  [
    'routes below their hours',
    '7h 2 khách\nHà Nội về Thái Bình\n9h 1 khách\nNội Bài về Hải Phòng',
    ['7h 2 khách Hà Nội về Thái Bình', '9h 1 khách Nội Bài về Hải Phòng'],
  ],
  ['times behind their route', 'HN - HP 5h 1k 250k, 7h bx 800k', ['HN - HP 5h 1k 250k', 'HN - HP 7h bx 800k']],
  [
    'one line without a dash',
    'HP - NB 5h 400k\nHN TB 14h 270k\nNB - HN 15h 230\ntất cả xe 4 chỗ',
    ['HP - NB 5h 400k tất cả xe 4 chỗ', 'HN TB 14h 270k tất cả xe 4 chỗ', 'NB - HN 15h 230 tất cả xe 4 chỗ'],
  ],
  ['a fare and a time behind a ride', 'NB - HN 250k, 23h 300k', ['NB - HN 250k, 23h 300k']],
  ['lines without a dash', '7h cầu giấy nb 200\n8h hà đông nb 250', ['7h cầu giấy nb 200', '8h hà đông nb 250']],
  ['one ride in a list', '- Đón HN 7h\n- Trả HP\n- 800k', ['Đón HN 7h Trả HP 800k']],
  ['one ride in paragraphs', 'HN - HP 7h\n\nxe 7 chỗ 1tr\n\n0912 345 678', ['HN - HP 7h xe 7 chỗ 1tr 0912 345 678']],
  ['a list with terms below', '1. HN - HP\n7h 800k\n2. NB - HN\n9h 300k', ['HN - HP 7h 800k', 'NB - HN 9h 300k']],
  ['a sum below', 'HN - HP 800k\nHP - HN 700k\nôm cả 2 1tr4', ['HN - HP 800k', 'HP - HN 700k']],
  ['a sum below a list', '1. HN - HP 800k\n2. HP - HN 700k\nôm cả 2 1tr4', ['HN - HP 800k', 'HP - HN 700k']],
  ['another ride is taken', 'HN - HP 800k\nNB - HN 300k\ncuốc 7h đã có xe', ['HN - HP 800k', 'NB - HN 300k']],
  ['lines with glued dashes', 'HN-HP 7h 800k\nHP-HN 9h 700k', ['HN-HP 7h 800k', 'HP-HN 9h 700k']],
  ['days', 'HN - Sapa:\nngày đi 7h sáng mai\nngày về 15h\n5tr', ['HN - Sapa: ngày đi 7h sáng mai ngày về 15h 5tr']],
  [
    'whole rides in one sentence',
    'HN - HP 7h 700k và HP - HN 700k/ NB về HN 250k',
    ['HN - HP 7h 700k', 'HP - HN 700k', 'NB về HN 250k'],
  ],
  [
    'whole rides between commas',
    'nb-hd 7h 300k, xe 7c, nb-bn 8h 350k. HN về NB 220, ai nhận ib em',
    ['nb-hd 7h 300k, xe 7c', 'nb-bn 8h 350k', 'HN về NB 220, ai nhận ib em'],
  ],
  [
    'a pickup and a drop-off on each line',
    'Đón NB 14h trả Bắc Giang 450k\nĐón NB 15h trả HD 600k',
    ['Đón NB 14h trả Bắc Giang 450k', 'Đón NB 15h trả HD 600k'],
  ],
  [
    'a fare for each in one sentence',
    'Hà Đông - NB 250k 1 khách Mỹ Đình - NB 230k 1 khách',
    ['Hà Đông - NB 250k 1 khách', '1 khách Mỹ Đình - NB 230k'],
  ],
  ['glued markers', '-NB - HD 7h\n-21h NB - HN\n3.HN - HP', ['NB - HD 7h', '21h NB - HN', 'HN - HP']],
  [
    'times of the day below their route',
    'HN - HP thứ 7\ntrưa 12h bao xe 900k\ntối 7h 1 khách 250k',
    ['HN - HP thứ 7 trưa 12h bao xe 900k', 'HN - HP thứ 7 tối 7h 1 khách 250k'],
  ],
  [
    'one fare behind all times',
    'HN - HP: 6h 2 khách; 10h 1 khách, 200k một người',
    ['HN - HP: 6h 2 khách 200k một người', 'HN - HP: 10h 1 khách, 200k một người'],
  ],
  [
    'a place that only one of them names, below their way',
    'TB - HN\n14h 1 khách\n15h30 Vũ Thư 2 khách\n17h 1 khách',
    ['TB - HN 14h 1 khách', 'TB - HN 15h30 Vũ Thư 2 khách', 'TB - HN 17h 1 khách'],
  ],
  [
    'a list in which some are ticked off or crossed out',
    'HN - HP\n7h 1 khách ✅\n9h 2 khách ❌\n11h 1 khách',
    ['HN - HP 7h 1 khách ✅', 'HN - HP 9h 2 khách ❌', 'HN - HP 11h 1 khách'],
  ],
  [
    'lines that tell all of a ride each',
    'Một khách đi Hạ Long lúc 6h từ Mỹ Đình 900k; một về Nam Định 9h từ Giáp Bát 600k',
    ['Một khách đi Hạ Long lúc 6h từ Mỹ Đình 900k', 'một về Nam Định 9h từ Giáp Bát 600k'],
  ],
  [
    'a closed one with a heading of its own',
    'NB về Cầu Giấy 8h30 350k\nđã có xe: NB về Hà Đông 9h 300k',
    ['NB về Cầu Giấy 8h30 350k', 'đã có xe: NB về Hà Đông 9h 300k'],
  ],
  [
    'what is left behind a closed one',
    'HN - HP 14h có xe rồi, còn cuốc 16h 250k',
    ['HN - HP 14h có xe rồi', 'HN - HP còn cuốc 16h 250k'],
  ],
  [
    'another ride behind a closed one',
    'Khách đi Bắc Giang đã có xe, em còn 1 cuốc HP - HN 11h',
    ['Khách đi Bắc Giang đã có xe', 'em còn 1 cuốc HP - HN 11h'],
  ],
  [
    'hours below what all of them lead to',
    'TIỄN NỘI BÀI SÁNG MAI\n4h Linh Đàm 230\n4h45 Ba Đình 200\nƯu tiên xe mới',
    ['SÁNG MAI 4h Linh Đàm 230 TIỄN NỘI BÀI', 'SÁNG MAI 4h45 Ba Đình 200 TIỄN NỘI BÀI'],
  ],
  [
    'fares below where all of them begin',
    'Nội Bài về:\n- Mỹ Đình 200\n- Hà Đông 250\nKhách chờ sẵn',
    ['Nội Bài về: Mỹ Đình 200', 'Nội Bài về: Hà Đông 250'],
  ],
  [
    'a new heading within a list',
    'Tiễn NB mai\n4h Hoàng Mai 220\n5h Hà Đông 250\nĐón NB\n20h về Ba Đình 220\n22h về Tây Hồ 230',
    [
      '4h Hoàng Mai 220 Tiễn NB mai',
      '5h Hà Đông 250 Tiễn NB mai',
      'Đón NB 20h về Ba Đình 220',
      'Đón NB 22h về Tây Hồ 230',
    ],
  ],
  [
    'sentences, and one fare for each',
    'Tb ra hn 4h sáng ghép 2. Hn về tb 11h trưa ghép 3. Đều 250/ghế. Nổ',
    ['Tb ra hn 4h sáng ghép 2. Đều 250/ghế', 'Hn về tb 11h trưa ghép 3. Đều 250/ghế'],
  ],
  [
    'places on both sides',
    'Team Sầm Sơn cần 1 xe 7 chỗ 7h 1tr5 và 1 xe 4 chỗ 13h 1tr3, đều từ Hà Nội',
    ['Team Sầm Sơn cần 1 xe 7 chỗ 7h 1tr5 đều từ Hà Nội', 'Team Sầm Sơn cần 1 xe 4 chỗ 13h 1tr3, đều từ Hà Nội'],
  ],
  [
    'as many hours as it says',
    'SG - VT mai có 2 cuốc: 5h sáng, 8h. Cuốc nào cũng 700k',
    ['SG - VT mai có 2 cuốc: 5h sáng, Cuốc nào cũng 700k', 'SG - VT mai có 2 cuốc: 8h. Cuốc nào cũng 700k'],
  ],
  [
    'hours alone on their lines',
    'NB về Mỹ Đình mai, 220k/cuốc\n- 8h10\n- 9h45',
    ['NB về Mỹ Đình mai, 220k/cuốc 8h10', 'NB về Mỹ Đình mai, 220k/cuốc 9h45'],
  ],
  [
    'the way told by the last',
    '5h Hà Đông, 6h Mỹ Đình ra nb, mỗi cuốc 200',
    ['5h Hà Đông, ra nb, mỗi cuốc 200', '6h Mỹ Đình ra nb, mỗi cuốc 200'],
  ],
  ...[
    'Đón 5h Hà Đông, 5h30 Thanh Xuân, rồi ra Nội Bài, 350k cả 2 khách',
    'Đón Mỹ Đình 5h, đón thêm Cầu Giấy 5h15 ra NB 280k',
    'Đón 2 điểm: Mỹ Đình 1 khách, Trịnh Văn Bô 1 khách, đều về Nam Định, tổng 480k',
    'HN - Nam Định 14h, 1 khách 200k, 2 khách 380k',
    'Khách bay Cần Thơ lúc 8h, đón Long Biên 5h30 ra NB, 190k',
    'HN - Hưng Yên 8h, chờ đến 14h quay lại HN, 900k xe 7 chỗ',
    '5h30 Gia Lâm - Vân Đồn, 3 khách, 1tr3, về 18h cùng ngày thêm 800',
    'HN - HP 7h 2 khách, đón Cầu Giấy 7h30, 500k',
    'HN - HP đi 7h 2 khách, 15h về 1 khách, 1tr5',
    'HN - HP 7h đón, 9h có mặt, 250k',
    'HN đi HP 7h và về 17h, 1tr5',
    'HN - HP 250k/1 khách',
    '1k Vụ Bản, 1k Ý Yên lên HN 7h 400/2k',
    'Mỹ Đình và Cầu Giấy ra NB 300k',
    'HN - HP 250k, bao xe đi riêng 800k',
  ].map((post): [string, string, string[]] => [`one ride: ${post}`, post, [post]]),
  [
    'both ways, each by itself',
    'Ghép 2 chiều: 14h Vinh ra HN 1 khách 250. 19h HN về Vinh 1 khách 250',
    ['Ghép 2 chiều: 14h Vinh ra HN 1 khách 250', 'Ghép 2 chiều: 19h HN về Vinh 1 khách 250'],
  ],
  [
    'ways to places that nobody knows',
    'đón NB 8h40 về xóm đình 230k, 9h20 về xóm chùa 230k',
    ['đón NB 8h40 về xóm đình 230k', 'đón NB 9h20 về xóm chùa 230k'],
  ],
  [
    'a line that the lines around it help to know',
    '4h xóm đình nb 200\n5h15 Royal City nb 230\n6h Tây Hồ nb 180',
    ['4h xóm đình nb 200', '5h15 Royal City nb 230', '6h Tây Hồ nb 180'],
  ],
  [
    'two headings with an emoji that stands for the way',
    'HN 👉🏻 HP\n15h 1k 250\n17h30 3k 700\nHP ✈️ HN\n18h 1k 250',
    ['HN 👉🏻 HP 15h 1k 250', 'HN 👉🏻 HP 17h30 3k 700', 'HP ✈️ HN 18h 1k 250'],
  ],
  [
    'a heading that names the end of them all, below which nobody knows the first place',
    'tiễn sb 4h xóm đình 200, 5h Thái Hà 210',
    ['4h xóm đình 200, tiễn sb', '5h Thái Hà 210 tiễn sb'],
  ],
  [
    'a heading that names where they begin, below which nobody knows the first place',
    'Có 2 khách NB: 10h30 về xóm đình 250, 11h về Nguyễn Trãi 260',
    ['2 khách NB: 10h30 về xóm đình 250', '2 khách NB: 11h về Nguyễn Trãi 260'],
  ],
  [
    'customers who are counted first',
    'HP lên HN trưa nay còn 2 khách lẻ: 1 khách về Mỹ Đình, 1 khách về Gia Lâm, 12h30, 280k/khách',
    [
      'HP lên HN trưa nay 1 khách về Mỹ Đình, 12h30, 280k/khách',
      'HP lên HN trưa nay 1 khách về Gia Lâm, 12h30, 280k/khách',
    ],
  ],
  [
    'two headings with coloured arrows',
    'HN ➡️ HP\n15h 1k 250\n17h30 3k 700\nHP ➡️ HN\n18h 1k 250',
    ['HN ➡️ HP 15h 1k 250', 'HN ➡️ HP 17h30 3k 700', 'HP ➡️ HN 18h 1k 250'],
  ],
  [
    'customers and their car in one sentence',
    'Bến Tre đi TSN 12h, 6 người, xe 7 chỗ, 1tr1. Trà Vinh đi TSN 2h, 3 người, 1tr3',
    ['Bến Tre đi TSN 12h, 6 người, xe 7 chỗ, 1tr1', 'Trà Vinh đi TSN 2h, 3 người, 1tr3'],
  ],
  [
    'a fare for each seat below',
    'Huế → ĐN 7h 2 khách\nĐN → Huế 9h 1 khách\nKhách lẻ 200k/ghế',
    ['Huế → ĐN 7h 2 khách Khách lẻ 200k/ghế', 'ĐN → Huế 9h 1 khách Khách lẻ 200k/ghế'],
  ],
  [
    'a commission below',
    'HN - NB 4h 250k\nNB - HN 5h 250k\nAi đi ib, ck 30k/cuốc',
    ['HN - NB 4h 250k', 'NB - HN 5h 250k'],
  ],
  ['a price list', 'BẢNG GIÁ\nHN - NB 200k\nNB - HN 250k', ['BẢNG GIÁ HN - NB 200k NB - HN 250k']],
  ['semicolons', '🔥 HN - HP 350k; 🔥; NB về HN 250k ; chốt hết', ['HN - HP 350k chốt hết', 'NB về HN 250k chốt hết']],
])('%s', (_, message, offers) => expect(splitTripMessage(message)).toEqual(offers));

// Each row is a closing line and the rides it ends, counted from 1. A line picks its rides by
// number, by hour or by place; one that names nothing to pick by ends all three. One that picks
// something no ride has, as 7h or Gia Lai, ends none, and must not fall back to all. What stands
// behind the closing words does not pick: the place in the thanks to "bác Nam Định" and the 7h15
// in "chốt xong 7h15" leave all three ended. In "hết cuốc 1 còn cuốc 2, 3" the numbers behind
// "còn" are still open, so only the first is ended.
test.each([
  ['cuốc 2 chốt xong', [2]],
  ['2 xong', [2]],
  ['cuốc 1 và 3 chốt xong', [1, 3]],
  ['Hà Đông xong', [2]],
  ['9h có xe rồi', [2]],
  ['HN - HP xong', [1]],
  ['xong', [1, 2, 3]],
  ['cuốc 7h đã có xe', []],
  ['khách Hà Đông huỷ', [2]],
  ['8h và 9h xong', [1, 2]],
  ['Mỹ Đình, Hà Đông xong', [2, 3]],
  ['hết cuốc 1 còn cuốc 2, 3', [1]],
  ['Gia Lai xong', []],
  ['đã có xe, cảm ơn bác Nam Định', [1, 2, 3]],
  ['chốt xong 7h15', [1, 2, 3]],
])('"%s" below a list ends the rides %j', (line, ended) => {
  // Hour, fare and first place differ from ride to ride, so a row above that names one of them can
  // mean one ride only. NB is an end of two rides, and a closing line that named it would be
  // ambiguous; no row does. Each ride also tells both ends, an hour and a fare, so none has to
  // borrow from its neighbours and the closing line is all that can change an offer. Changing an
  // hour or a place here changes what the rows above mean.
  const offers = ['HN - HP 8h 300k', 'Hà Đông - NB 9h 200k', 'Mỹ Đình - NB 10h 250k'];
  // The index starts at 0 and the rides in the table at 1, hence i + 1. For "cuốc 2 chốt xong" the
  // second offer becomes "Hà Đông - NB 9h 200k cuốc 2 chốt xong" and the others stay bare. With an
  // empty list all three stay bare: the line has to vanish from the result, not stick to the last
  // offer because it stood right below it.
  const expected = offers.map((offer, i) => (ended.includes(i + 1) ? `${offer} ${line}` : offer));
  // Without marks splitList joins the three rides into one offer. 9h is the second hour, so
  // tellsTwice holds, one offer alone counts as open, and splitRidesInARow makes the cut. No
  // number is typed before a ride here, so "cuốc 2" can only mean the second in order.
  expect(splitTripMessage([...offers, line].join('\n'))).toEqual(expected);
  // The same rides with "1. " to "3. " before them take the other way: splitList parts them by
  // their marks, and since each piece has both ends and a fare of its own, leavesOpen finds
  // nothing open and splitRidesInARow is not asked. The marks are gone from the offers, which is
  // why the same expected texts serve for both forms.
  expect(splitTripMessage([...offers.map((offer, i) => `${i + 1}. ${offer}`), line].join('\n'))).toEqual(expected);
});

// Forty is a long post that still lies below MOST_RIDES, which is 60. Beyond that limit
// splitRidesInARow gives up and the whole post would come back as one joined offer, so a limit set
// below forty fails here.
test('a dispatcher has forty rides to the airport in one morning', () => {
  // The hours run from 4h to 11h and then start again: i = 7 gives "11h Hà Đông 207k", i = 8 gives
  // "4h Hà Đông 208k". The place is the same throughout and hours return, but the fares climb from
  // 200k to 239k, so no two rides are the same text.
  const rides = Array.from({length: 40}, (_, i) => `${4 + (i % 8)}h Hà Đông ${200 + i}k`);
  // The other end stands once, in the heading, and each ride names only Hà Đông. The heading has
  // no hour or fare that could come again, so it must not count as a forty-first ride. Only the
  // number of offers is checked; how such a heading is joined to its rides is held by the table
  // above.
  expect(splitTripMessage(['Tiễn NB sáng mai', ...rides].join('\n'))).toHaveLength(40);
  // Now each line carries its own NB, behind the fare, and no heading stands above. The count must
  // stay at forty: the dash between fare and place may not open a ride of its own.
  expect(splitTripMessage(rides.map(ride => `${ride} - NB`).join('\n'))).toHaveLength(40);
});

// In decomposed form an accent is a character of its own behind its letter. readLines looks for
// inline numbers in the text as typed, before normalizeRideText or joinAccents have touched it, so
// the labels have to be found in this form, too.
test('accents typed as characters of their own', () => {
  // Both rides stand on one line, so only their labels can part them, and both labels have an
  // accented letter in the middle of a word. Each ride has two ends and a fare, so the pieces from
  // splitList stand as they are.
  const message = 'cuốc 1: HN đi HP 350k kèo 2: NB về HN 250k';
  // The offers may keep the form in which the post was typed, so they are composed again before
  // the comparison, which goes by code units: the "ề" in "về" is one when composed and three when
  // not. What is held here is where the cuts fall, not the form of the accents returned.
  expect(splitTripMessage(message.normalize('NFD')).map(offer => offer.normalize())).toEqual([
    'HN đi HP 350k',
    'NB về HN 250k',
  ]);
});
