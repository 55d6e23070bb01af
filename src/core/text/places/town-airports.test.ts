import {expect, test} from 'vitest';
import {parseTripSegment} from '../parse-trip-segment';

test.each([
  ['HP đi sb 100k', 'hai_phong', 'san_bay_cat_bi'],
  ['HP đi sb 700k', 'hai_phong', 'noi_bai'],
  ['Đồ Sơn đi sb 250k', 'hai_phong', 'san_bay_cat_bi'],
  ['sân bay HP về Hải Dương 700k', 'san_bay_cat_bi', 'hai_duong'],
  ['Cửa Lò đi sân bay 200k', 'nghe_an', 'nghe_an'],
  ['Thanh Hoá ra sân bay 1tr2', 'thanh_hoa', 'noi_bai'],
  ['Ninh Kiều ra sân bay 100k', 'can_tho', 'can_tho'],
  ['Ninh Kiều lên sân bay 1tr5', 'can_tho', 'tan_son_nhat'],
  ['Thủ Đức đi sân bay 250k', 'tp_hcm', 'tan_son_nhat'],
  ['Hải Châu ra sb 4h', 'da_nang', 'da_nang'],
  // Hà Đông, or Hải Dương.
  ['nb về hd 250k', 'noi_bai', 'ha_dong'],
  ['nb về hd 600k', 'noi_bai', 'hai_duong'],
  ['nb về hd ghép 250k', 'noi_bai', 'hai_duong'],
  ['hn về hd 250k', 'ha_noi', 'hai_duong'],
])('the other end and the fare tell which place is meant: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});
