/*
 * Runs typed offers through the place finder and compares what it names with what a reader would.
 * A sentence is first brought into its ride form, then searched together with its typed original,
 * and the hits are reduced to short "id: alias" strings. One test looks at whole hits with their
 * offsets, a long table covers the rules that choose between meanings, and the last one swaps in a
 * smaller dictionary. The cases share only the default dictionary, so their order does not matter.
 */
import {expect, test} from 'vitest';
import {createLocationDictionary, getDefaultLocationDictionary} from '../../places/location-dictionary';
import {normalizeRideText} from '../ride-text';
import {extractLocationHits} from './location-hits';

/**
 * The sentence goes in twice: as ride form, in which the offsets count, and as typed, since
 * accents and capitals are gone from the first. Without the third argument "Nguyễn Tuấn ra nb" and
 * "nguyen tuan ra nb" could not end differently. Only id and alias are kept, so a change to
 * `canonicalName`, `spot`, `isOnlyOnMap` or the offsets goes unnoticed by the tests that use this
 * helper.
 */
const placesOf = (typed: string, dictionary = getDefaultLocationDictionary()) =>
  extractLocationHits(normalizeRideText(typed), dictionary, typed).map(hit => `${hit.locationId}: ${hit.matchedAlias}`);

// Here the text is already in ride form and no typed original is given, so `rawText` falls back to
// an empty string and the default dictionary is used. The strict comparison also rejects keys that
// are present but undefined: a hit without a spot must lack the `spot` key altogether, which the
// conditional spread at the end of `extractLocationHits` sees to.
test('a hit tells the place and the words that name it', () => {
  // Offsets count characters of the ride form, with the end just past the name: "don " takes 0 to
  // 3, "hn" 4 and 5, the underscore 6, and "sb noi bai" 7 to 16, hence `endIndex` 17. The
  // underscore parts two words and belongs to neither place.
  expect(extractLocationHits('don hn_sb noi bai')).toStrictEqual([
    {locationId: 'ha_noi', canonicalName: 'Hà Nội', matchedAlias: 'hn', startIndex: 4, endIndex: 6},
    {locationId: 'noi_bai', canonicalName: 'Sân bay Nội Bài', matchedAlias: 'sb noi bai', startIndex: 7, endIndex: 17},
  ]);
});

// A row lists all hits in text order, so a surplus one fails as much as a lost one, and an empty
// list guards against finding places in plain talk. Repeats stay: "hà đông, hd, hd" gives three
// hits. The alias is the dictionary's spelling, not the typed one, as "TPNĐ" comes out as "tp nam
// dinh". Many rows work in pairs, where a neighbour changes the answer: "vt - hn" is `vu_thu`, but
// with "- sg" behind it `vung_tau`. In "Thái Hà Đông Anh" the outer names hold their characters,
// so "ha dong" across them is no hit. Change such rows together.
test.each([
  ['', []],
  ['Em nhận nhé', []],
  // A town by itself, or the "town of".
  ['TP Hà Nội', ['ha_noi: ha noi']],
  ['tp đi hn', ['thai_binh: tp', 'ha_noi: hn']],
  ['tp 250k', ['thai_binh: tp']],
  ['tp. Sông Công', ['thai_nguyen: song cong']],
  ['tp bao xe', ['thai_binh: tp']],
  ['hà đông về tp nđ', ['ha_dong: ha dong', 'nam_dinh: nd']],
  ['TPNĐ đi hn', ['nam_dinh: tp nam dinh', 'ha_noi: hn']],
  ['tp bao la', []],
  ['hn về đón hđ, trả tp 250k', ['ha_noi: hn', 'ha_dong: hd', 'thai_binh: tp']],
  ['tt về SG', ['tp_hcm: sg']],
  ['hn tt 14h30', ['ha_noi: hn', 'thai_thuy: tt']],
  ['sg ct 8h30', ['tp_hcm: sg', 'can_tho: ct']],
  // Glued names.
  ['tphcm - hnoi', ['tp_hcm: tphcm', 'ha_noi: hnoi']],
  ['linhdam - NộiBài', ['hoang_mai: linh dam', 'noi_bai: noi bai']],
  ['hn1, vf5', []],
  ['Oceanpark1, Times City2', ['gia_lam: ocean park', 'hoang_mai: times city']],
  // The first letter and the last word; "thuê" is no Huế, "lan" no Long An, "vtrí" no Việt Trì.
  ['hphòng - nbai', ['hai_phong: hai phong', 'noi_bai: noi bai']],
  ['lan thuê xe, gửi vtrí', []],
  ['tbình - TSN', ['tan_son_nhat: tsn']], // Tân Bình
  // Names that meet each other, or a word of the offer.
  ['Đón Hà Đông trả Giảng Võ', ['ha_dong: ha dong', 'ba_dinh: giang vo']],
  ['Nội Bài chạy về Hà Đông Hoàng Mai', ['noi_bai: noi bai', 'ha_dong: ha dong', 'hoang_mai: hoang mai']],
  ['mai Đông Hà tiễn Huế', ['quang_tri: dong ha', 'hue: hue']],
  ['Thái Hà Đông Anh', ['dong_da: thai ha', 'dong_anh: dong anh']],
  ['Hà Đông anh em nào chạy', ['ha_dong: ha dong']],
  ['Hải Dương Hà Nội', ['hai_duong: hai duong', 'ha_noi: ha noi']],
  ['Thanh Hóa Vinh', ['thanh_hoa: thanh hoa', 'nghe_an: vinh']],
  ['Đông Trà đi Bãi Cháy', ['tien_hai: dong tra', 'quang_ninh: bai chay']],
  // Numbered districts.
  ['Q10, q.3, quận 12', ['tp_hcm: quan 10', 'tp_hcm: quan 3', 'tp_hcm: quan 12']],
  ['toà Q2, quận 15', []],
  ['Văn Quán 1 khách về Nho Quan 2', ['ha_dong: van quan', 'ninh_binh: nho quan']],
  // "The airport" of a town.
  ['sân bay HP về Hải Dương', ['san_bay_cat_bi: san bay', 'hai_phong: hp', 'hai_duong: hai duong']],
  ['HP - sb', ['hai_phong: hp', 'noi_bai: sb']],
  ['sân bay HP', ['san_bay_cat_bi: san bay', 'hai_phong: hp']],
  // Shared names.
  ['th 250k', ['tien_hai: th']],
  ['th - sầm sơn', ['thanh_hoa: th', 'thanh_hoa: sam son']],
  ['huế - th', ['hue: hue', 'thanh_hoa: th']],
  ['trường th', []],
  ['vt 1tr', ['vung_tau: vt']],
  ['vt - hn', ['vu_thu: vt', 'ha_noi: hn']],
  ['vt - hn - sg', ['vung_tau: vt', 'ha_noi: hn', 'tp_hcm: sg']],
  ['hn - hd', ['ha_noi: hn', 'hai_duong: hd']],
  ['Văn Khê hd', ['ha_dong: van khe', 'ha_dong: hd']],
  ['nb - HĐ', ['noi_bai: nb', 'ha_dong: hd']],
  ['hà đông, hd, hd', ['ha_dong: ha dong', 'ha_dong: hd', 'ha_dong: hd']],
  ['hn - Tây Ninh', ['ha_noi: hn']],
  ['sg - Tây Ninh', ['tp_hcm: sg', 'tay_ninh: tay ninh']],
  // Namesakes and everyday words.
  ['An Vinh qp', ['quynh_phu: an vinh', 'quynh_phu: qp']],
  ['kcn Quang Minh kx', ['kcn_quang_minh: kcn quang minh', 'kien_xuong: kx']],
  ['Quang Minh kx', ['kien_xuong: kx']],
  ['nội thành Sài Gòn', ['tp_hcm: sai gon']],
  ['Đội Cấn 50k', ['ba_dinh: doi can']],
  ['đợi  cần xe, hn', ['ha_noi: hn']],
  ['ống đường kính lớn', []],
  ['Dương Kính', ['hai_phong: duong kinh']],
  ['Vĩnh Tuy - HN', ['hai_ba_trung: vinh tuy', 'ha_noi: hn']],
  ['Vĩnh Tuy - Vinh', ['hai_ba_trung: vinh tuy', 'nghe_an: vinh']],
  ['An Nhơn về Quy Nhơn', ['quy_nhon: an nhon', 'quy_nhon: quy nhon']],
  ['An Dương Vương đi HP', ['hai_phong: hp']],
  ['xa lộ Hà Nội, Thủ Đức', ['tp_hcm: thu duc']],
  ['Nguyễn Trãi Q5 - TSN', ['tp_hcm: quan 5', 'tan_son_nhat: tsn']],
  ['Nguyễn Trãi - NB', ['thanh_xuan: nguyen trai', 'noi_bai: nb']],
  ['từ Sơn La về HN', ['moc_chau: son la', 'ha_noi: hn']],
  ['Từ Sơn về HN', ['bac_ninh: tu son', 'ha_noi: hn']],
  ['từ Tân Phú đến Hưng Hà', ['hung_ha: hung ha']],
  ['đón bác Giang, cô Linh, chị Huệ đi ăn cưới ở Thái Bình', ['thai_binh: thai binh']],
  ['bác Giang về Bắc Giang', ['bac_giang: bac giang']],
  ['Dỉ An có 2 khách ra tsn', ['binh_duong: di an', 'tan_son_nhat: tsn']],
  ['Mường Thanh Hạ Long', ['quang_ninh: ha long']],
  ['anh Vinh về Vinh', ['nghe_an: vinh']],
  ['Quán Bà Sáu đi HN', ['ha_noi: hn']],
  ['quan ba ve tsn', ['tan_son_nhat: tsn']],
  ['hn - hp ai đi nt em', ['ha_noi: hn', 'hai_phong: hp']],
  ['đón chị Linh ở Hà Nội', ['ha_noi: ha noi']],
  ['đi Linh Đàm', ['hoang_mai: linh dam']],
  ['Trà Vinh - SG', ['tp_hcm: sg']],
  ['ĐN - QN, bh', ['da_nang: dn']],
  ['Phù Yên - Phú Thọ', ['moc_chau: phu yen', 'phu_tho: phu tho']],
  ['hh 50k', ['hung_ha: hh']],
  ['350k hh 50k', []],
  ['hh 50k, xe 350k', []],
  ['hh: 10', []],
  ['hh 10%', []],
  ['chung cư hh 2a', []],
  ['HH Linh Đàm, Eco park', ['hoang_mai: linh dam', 'hung_yen: ecopark']],
  ['hn - ct', ['ha_noi: hn']],
  ['sg - ct', ['tp_hcm: sg', 'can_tho: ct']],
  ['vịnh Hạ Long, đường Thùy Vân', ['quang_ninh: ha long']],
  ['Thụy Vân về Vinh, báo giá lại', ['thai_thuy: thuy van', 'nghe_an: vinh']],
  // Streets, estates and towns that the dictionary lacks, and what only looks like them.
  ['Xuân thuỷ ra nb', ['cau_giay: xuan thuy', 'noi_bai: nb']],
  ['nguyen tuan ra nb', ['thanh_xuan: nguyen tuan', 'noi_bai: nb']],
  ['Nguyễn Tuấn ra nb', ['noi_bai: nb']],
  ['anh Nguyễn Tuân ra nb', ['noi_bai: nb']],
  ['Gấp Hàng Khay ra nb', ['hoan_kiem: hang khay', 'noi_bai: nb']],
  ['@Hùng Hà Nội ra nb', ['ha_noi: ha noi', 'noi_bai: nb']],
  ['1 trẻ em Vinh ra nb', ['nghe_an: vinh', 'noi_bai: nb']],
  ['Đại Từ - nb', ['hoang_mai: dai tu', 'noi_bai: nb']],
  ['cau thanh tri tac dai tu 17h', ['hoang_mai: cau thanh tri']],
  ['mai lam, tien duong', []],
  ['hn - Đại Từ, Thái Nguyên', ['ha_noi: hn', 'thai_nguyen: dai tu', 'thai_nguyen: thai nguyen']],
  ['Nguyễn Văn Cừ - nb', ['long_bien: nguyen van cu', 'noi_bai: nb']],
  ['Xuân Thủy - tsn', ['tan_son_nhat: tsn']],
  // Streets of both cities, and of many towns.
  ['Nguyễn Văn Cừ - tsn', ['tp_hcm: nguyen van cu', 'tan_son_nhat: tsn']],
  ['Nguyễn Trãi về Q7', ['tp_hcm: nguyen trai', 'tp_hcm: quan 7']],
  ['Lê Lợi Gò Vấp ra tsn', ['tp_hcm: go vap', 'tan_son_nhat: tsn']],
  ['Nguyễn Huệ - VT', ['vung_tau: vt']],
  ['hn ve thai binh chieu nay', ['ha_noi: hn', 'thai_binh: thai binh']],
  ['Nguyễn Huệ ra sb', ['noi_bai: sb']],
  ['nb về Long Biên, cầu Chương Dương cấm nên đi Vĩnh Tuy', ['noi_bai: nb', 'long_bien: long bien']],
  // The airport of the region.
  ['khách bay SG 9h, đón Cầu Giấy ra sb', ['cau_giay: cau giay', 'noi_bai: sb']],
  ['khách bay Nội Bài 9h, đón Cầu Giấy', ['noi_bai: noi bai', 'cau_giay: cau giay']],
  ['bay Đà Nẵng', ['da_nang: da nang']],
  ['Đón T1 10h về Long Biên', ['noi_bai: t1', 'long_bien: long bien']],
  ['Cầu Giấy - T1', ['cau_giay: cau giay', 'noi_bai: t1']],
  ['T1 về Ba Đình, Đống Đa', ['noi_bai: t1', 'ba_dinh: ba dinh', 'dong_da: dong da']],
  ['Láng Hạ Ba Đình đi T1', ['dong_da: lang ha', 'ba_dinh: ba dinh', 'noi_bai: t1']],
  ['T1 về Trần Hưng Đạo', ['noi_bai: t1', 'hoan_kiem: tran hung dao']],
  ['Xóm Đình ra T2', ['noi_bai: t2']],
  ['Cầu Giấy - Hà Đông t2', ['cau_giay: cau giay', 'ha_dong: ha dong']],
  ['Cầu Giấy - Hà Đông sáng t2', ['cau_giay: cau giay', 'ha_dong: ha dong']],
  ['đón sb', ['noi_bai: sb']],
  ['đón sanbay', ['noi_bai: san bay']],
  ['sb về Quận 7', ['tan_son_nhat: sb', 'tp_hcm: quan 7']],
  ['sb về nb', ['noi_bai: nb']],
  ['Phan Thiết đi sb', ['phan_thiet: phan thiet']],
  ['Cần Thơ lên sb', ['can_tho: can tho', 'tan_son_nhat: sb']],
  ['sb Vinh về Cửa Lò', ['nghe_an: sb', 'nghe_an: vinh', 'nghe_an: cua lo']],
  ['Khách hạ T2 lúc 15h, 2 bác về Khương Đình', ['noi_bai: t2', 'thanh_xuan: khuong dinh']],
  ['Hạ cánh 21h về Hải Phòng', ['hai_phong: hai phong']],
  ['Láng Hạ 5h về Hưng Yên', ['dong_da: lang ha', 'hung_yen: hung yen']],
  ['T2 -> Cầu Giấy', ['noi_bai: t2', 'cau_giay: cau giay']],
  ['thứ T2 về Cầu Giấy', ['cau_giay: cau giay']],
  ['hp t2 về', ['hai_phong: hp']],
  ['hp, sảnh t2', ['hai_phong: hp', 'noi_bai: t2']],
  // The hospital.
  ['đi 108', ['hai_ba_trung: 108']],
  ['bv 108', ['hai_ba_trung: bv 108']],
  ['đi số 108', []],
  ['đi 108 km', []],
])('%j names %j', (typed, places) => expect(placesOf(typed)).toEqual(places));

// Rules for airports, the hospital and shared short names carry ids of their own, and a custom
// dictionary need not know them. A leaked id would not throw, because `canonicalName` falls back
// to the id; it would just turn up as one more hit, which this list catches.
test('places that a dictionary lacks take no part', () => {
  // Keeps the places that lie in no other, so a rule that would answer with a district has nothing
  // to point to.
  const locations = getDefaultLocationDictionary().entries.filter(({parentId}) => parentId === undefined);
  // `noi_bai` is taken out by its id on top of that, to leave "sb" without its usual northern
  // answer. Both filters make new arrays, so the default dictionary keeps its full list for the
  // other tests.
  const dictionary = createLocationDictionary({version: '1', locations: locations.filter(({id}) => id !== 'noi_bai')});
  // With the full dictionary "đón sb" gives `noi_bai` and "đi 108" gives `hai_ba_trung`, as the
  // table shows. Here both fall silent instead of settling on some other place, while "hn" and
  // "th" still find theirs.
  expect(placesOf('hn, th, sb, đi 108', dictionary)).toEqual(['ha_noi: hn', 'thanh_hoa: th']);
});
