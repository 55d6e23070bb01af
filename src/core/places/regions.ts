/** What people call several places together, folded, and the names of these. */
export const REGIONS: ReadonlyMap<string, readonly string[]> = new Map(
  Object.entries({
    'mien tay':
      'Long An, Tiền Giang, Bến Tre, Trà Vinh, Vĩnh Long, Đồng Tháp, An Giang, Kiên Giang, Cần Thơ, Hậu Giang, Sóc Trăng, Bạc Liêu, Cà Mau',
    'tay nguyen': 'Kon Tum, Gia Lai, Đắk Lắk, Đắk Nông, Lâm Đồng',
    'tay bac': 'Hòa Bình, Sơn La, Điện Biên, Lai Châu, Lào Cai, Yên Bái',
    'tu liem': 'Nam Từ Liêm, Bắc Từ Liêm',
  }).map(([region, names]) => [region, names.split(', ')]),
);
