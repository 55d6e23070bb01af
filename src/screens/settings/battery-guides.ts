/** How a phone's maker lets an app go on in the background. */
export interface OemBatteryGuide {
  oemFamily: string;
  displayName: string;
  /** The maker has a setting of its own that starts apps; `autoStartLabel` names the button that leads there. */
  hasOemAutoStart: boolean;
  autoStartLabel?: string;
  /** Two or three, each with its number. */
  steps: readonly string[];
}

const GENERIC: OemBatteryGuide = {
  oemFamily: 'generic',
  displayName: 'Android chuẩn / Android Box ô tô',
  hasOemAutoStart: false,
  steps: [
    '1. Mở Cài đặt pin → tìm Pelmor → chọn "Không hạn chế" (hoặc "Không tối ưu hóa").',
    '2. Đảm bảo thanh thông báo luôn hiện trạng thái canh cuốc của Pelmor để không bị tắt ngầm.',
  ],
};

export const OEM_BATTERY_GUIDES: ReadonlyMap<string, OemBatteryGuide> = new Map(
  (
    [
      {
        oemFamily: 'honor',
        displayName: 'Honor / Huawei',
        hasOemAutoStart: true,
        autoStartLabel: 'Mở Khởi chạy ứng dụng (Honor/Huawei)',
        steps: [
          '1. Chọn "Không hạn chế" cho Pelmor trong Cài đặt pin.',
          '2. Vào Khởi chạy ứng dụng → tìm Pelmor → tắt "Quản lý tự động".',
          '3. Bật đủ cả 3 công tắc tự khởi chạy & chạy nền hiện ra → bấm OK.',
        ],
      },
      {
        oemFamily: 'xiaomi',
        displayName: 'Xiaomi / Redmi / Poco',
        hasOemAutoStart: true,
        autoStartLabel: 'Mở Tự khởi chạy (Xiaomi)',
        steps: [
          '1. Chọn "Không hạn chế" cho Pelmor trong Cài đặt pin.',
          '2. Bật "Tự khởi chạy" cho Pelmor để máy không tắt ngầm.',
          '3. Trong màn Đa nhiệm, giữ thẻ Pelmor và bấm biểu tượng Ổ khóa để ghim.',
        ],
      },
      {
        oemFamily: 'samsung',
        displayName: 'Samsung Galaxy',
        hasOemAutoStart: false,
        steps: [
          '1. Chọn "Không bị hạn chế" cho Pelmor trong Thông tin ứng dụng → Pin.',
          '2. Trong Cài đặt Pin → Giới hạn sử dụng nền → thêm Pelmor vào "Ứng dụng không bao giờ ngủ".',
        ],
      },
      {
        oemFamily: 'oppo',
        displayName: 'Oppo / Realme / OnePlus',
        hasOemAutoStart: true,
        autoStartLabel: 'Mở Tự khởi chạy (Oppo/Realme)',
        steps: [
          '1. Chọn "Không hạn chế" cho Pelmor trong Cài đặt pin.',
          '2. Bật "Cho phép hoạt động nền" và "Cho phép tự khởi chạy".',
        ],
      },
      {
        oemFamily: 'vivo',
        displayName: 'Vivo / iQOO',
        hasOemAutoStart: true,
        autoStartLabel: 'Mở Khởi động nền (Vivo)',
        steps: [
          '1. Chọn "Không hạn chế" cho Pelmor trong Cài đặt pin.',
          '2. Mở mục Khởi động nền của hãng → bật cho Pelmor và chọn "Cho phép tiêu thụ cao".',
        ],
      },
      GENERIC,
    ] satisfies OemBatteryGuide[]
  ).map(guide => [guide.oemFamily, guide]),
);

/** For a maker that the app does not know, what most phones have. */
export const getOemBatteryGuide = (oemFamily = ''): OemBatteryGuide => OEM_BATTERY_GUIDES.get(oemFamily) ?? GENERIC;
