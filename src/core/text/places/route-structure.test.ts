/*
 * Checks which place a sentence makes the pickup, which the drop-off and which a stop between. It
 * runs the two real steps in a row, finding the places and then giving them roles, so a failure
 * may come from either one. A null end means that the words leave it open.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {extractLocationHits} from './location-hits';
import {extractRouteStructure} from './route-structure';

// Near-twins show which words decide. In "hp đi 7h hn, đón nb" the "đi" leads on to `ha_noi`; in
// "hp 7h-9h sáng hn, đón nb" the dash and "sáng" belong to the clock time, so nothing leads to hn
// and the first place other than the pickup, `hai_phong`, is the end. Without any cue, "hn hp thái
// bình" goes from first to last with the middle as a stop. "hà nội đi hn" is a trip within one
// town because its two names differ, while "hn đi hn" leaves the pickup null.
test.each([
  ['không có gì', null, null, []],
  // One place.
  ['về Hà Nội', null, 'ha_noi', []],
  ['đón Hà Nội', 'ha_noi', null, []],
  ['ghé Hà Nội', 'ha_noi', null, []],
  ['Trả: Hà Nội', null, 'ha_noi', []],
  ['Trả: ga T2 Nội Bài', null, 'noi_bai', []],
  ['về Kiến Xương, Thái Bình', null, 'kien_xuong', []],
  ['đi Thái Bình Kiến Xương', null, 'kien_xuong', []],
  ['Kiến Xương Thái Bình', 'kien_xuong', 'thai_binh', []],
  // "tối" and "sáng" tell the time, "tới" and "sang" the way.
  ['8h tối Nội Bài về Hà Nội', 'noi_bai', 'ha_noi', []],
  ['8h toi noi bai', 'noi_bai', null, []],
  ['8h tới Nội Bài', null, 'noi_bai', []],
  ['tối Nội Bài về Hà Nội', 'noi_bai', 'ha_noi', []],
  ['sang Nội Bài', null, 'noi_bai', []],
  ['buổi sáng Nội Bài', 'noi_bai', null, []],
  // Cues.
  ['đón Mỹ Đình đi Nội Bài', 'my_dinh', 'noi_bai', []],
  ['đi Mỹ Đình về Nội Bài', 'my_dinh', 'noi_bai', []],
  ['7h30 - Hà Đông đi Nội Bài', 'ha_dong', 'noi_bai', []],
  ['Xóm Đình - Hà Nội, đón hp', 'hai_phong', 'ha_noi', []],
  ['Cầu Giấy đi Đại Từ Thái Nguyên', 'cau_giay', 'thai_nguyen', []],
  ['Huế vô Đà Nẵng', 'hue', 'da_nang', []],
  ['đón 2 vợ Nội Bài, trả hn', 'noi_bai', 'ha_noi', []],
  ['đi Mỹ Đình đi Nội Bài', null, 'noi_bai', ['my_dinh']],
  ['Cần xe đi HN - HP', 'ha_noi', 'hai_phong', []],
  ['Cần xe đi Hà Nội Hải Phòng', 'ha_noi', 'hai_phong', []],
  ['khách ở Hà Đông, đón NB', 'noi_bai', 'ha_dong', []],
  ['đi Thái Bình - Tiền Hải, đón Mỹ Đình', 'my_dinh', 'tien_hai', []],
  ['ra Nội Bài đón khách về Hà Đông', 'noi_bai', 'ha_dong', []],
  ['qua Mỹ Đình đón khách ra Nội Bài', 'my_dinh', 'noi_bai', []],
  ['hn về Thái Bình qua Hưng Yên đón 1 khách', 'ha_noi', 'thai_binh', ['hung_yen']],
  ['Long Xuyên qua Cần Thơ', 'an_giang', 'can_tho', []],
  ['Bình Thạnh qua Quận 7', 'tp_hcm', 'tp_hcm', []],
  ['Hà Đông qua Cầu Giấy đón khách', 'ha_dong', null, ['cau_giay']],
  ['Huế đi Đà Nẵng, ghé Lăng Cô', 'hue', 'da_nang', []],
  ['HN ghé Phủ Lý đi Nam Định', 'ha_noi', 'nam_dinh', ['ha_nam']],
  ['tới Nội Bài, đón hn', 'ha_noi', 'noi_bai', []],
  ['hp 1 khách nên hn, đón nb', 'noi_bai', 'ha_noi', []],
  ['hp không nên hn, đón nb', 'noi_bai', 'hai_phong', []],
  ['hp đi 7h hn, đón nb', 'noi_bai', 'ha_noi', []],
  ['hp 7h-9h sáng hn, đón nb', 'noi_bai', 'hai_phong', []],
  ['Tiễn Nội Bài 5h Mỹ Đình', 'my_dinh', 'noi_bai', []],
  ['Tiễn 5h Mỹ Đình', 'my_dinh', 'noi_bai', []],
  ['tien 5h my dinh', 'my_dinh', 'noi_bai', []],
  ['sb mai nhé, 5h xóm đình, đi tiễn', null, 'noi_bai', []],
  ['tien chuyen 5h my dinh', 'my_dinh', null, []],
  ['5h Mỹ Đình, tiện ai đi', 'my_dinh', null, []],
  ['đi sân bay quốc tế Nội Bài', null, 'noi_bai', []],
  ['về quê Thái Bình', null, 'thai_binh', []],
  ['đi gấp Thái Bình', 'thai_binh', null, []],
  ['NB 7h trả ở Mỹ Đình', 'noi_bai', 'my_dinh', []],
  ['em vừa trả khách ở Mỹ Đình', 'my_dinh', null, []],
  ['đón Mỹ Đình, Hà Đông ra NB', 'my_dinh', 'noi_bai', ['ha_dong']],
  ['NB về Mỹ Đình và Hà Đông', 'noi_bai', 'ha_dong', ['my_dinh']],
  ['ga đến Nội Bài 21h Hà Đông', 'noi_bai', 'ha_dong', []],
  ['21h hạ cánh về Royal City, NB', 'noi_bai', 'thanh_xuan', []],
  // Behind a place that nobody knows.
  ['xóm đình- hn 5h', null, 'ha_noi', []],
  ['Hoà Khánh sb đn 4h', 'da_nang', 'da_nang', []],
  // Hours between them.
  ['hn 5h hp đi 250k', 'ha_noi', 'hai_phong', []],
  ['Thái Bình đi Cát Bi: 5h - Tiền Hải', 'tien_hai', 'san_bay_cat_bi', []],
  ['HN - QN 9h 2 khách Móng Cái', 'ha_noi', 'mong_cai', []],
  ['nb: 5h Mỹ Đình đi Hà Đông 180k', 'noi_bai', 'ha_dong', []],
  ['HN - HP 7h, đang ở Kiến An', 'ha_noi', 'hai_phong', []],
  // Order of mention.
  ['hn thái bình', 'ha_noi', 'thai_binh', []],
  ['hn kiến xương thái bình', 'ha_noi', 'kien_xuong', []],
  ['hn hp thái bình', 'ha_noi', 'thai_binh', ['hai_phong']],
  ['hà nội đi hn', 'ha_noi', 'ha_noi', []],
  ['đón Bình Thạnh về Quận 7', 'tp_hcm', 'tp_hcm', []],
  ['đón Hà Nội hn', 'ha_noi', null, []],
  ['hn đi hn', null, 'ha_noi', []],
  // Only mentioned.
  ['hn hp 350k gần Mỹ Đình', 'ha_noi', 'hai_phong', []],
  ['hn hp tiện đường Mỹ Đình', 'ha_noi', 'hai_phong', []],
])('%j goes from %s to %s by %j', (typed, originId, destId, waypointIds) => {
  // Both steps need this same string, since the hits' offsets are used to cut out the words
  // between places.
  const text = normalizeRideText(typed);
  // The ids come from the hits alone: in "Tiễn 5h Mỹ Đình" the drop-off `noi_bai` is a hit too,
  // though no airport is written. A route with `comesBack` set would fail here, so the rows also
  // state that none of these rides returns to its start. Waypoints are compared in order.
  expect(extractRouteStructure(text, extractLocationHits(text, undefined, typed), typed)).toEqual({
    originId,
    destId,
    waypointIds,
  });
});
