/** All that a broadcast needs. */
interface Readiness {
  isDeviceOnline: boolean;
  zaloConnected: boolean;
  /** What the groups would read. */
  text: string;
  /** Whoever takes the ride gets the customer's number. */
  hasPhone: boolean;
  autoAssign: boolean;
  groupCount: number;
}

interface Missing {
  isMissing(ready: Readiness): boolean;
  text: string;
  toastMs?: number;
  /** Where the driver can help it. */
  where?: 'zalo' | 'ride' | 'groups';
  /** It stands on the screen until it is closed. */
  stays?: true;
}

/** The first thing that keeps the ride from going out. */
export const findMissing = (ready: Readiness): Missing | undefined => NEEDS.find(need => need.isMissing(ready));

const NEEDS: readonly Missing[] = [
  {
    isMissing: ({isDeviceOnline}) => !isDeviceOnline,
    text: 'Không có kết nối Internet — vui lòng bật lại Wi-Fi hoặc 4G rồi thử lại.',
    stays: true,
  },
  {
    isMissing: ({zaloConnected}) => !zaloConnected,
    text: 'Hãy kết nối Zalo trước khi bắn cuốc.',
    where: 'zalo',
  },
  {
    isMissing: ({text}) => !text.trim(),
    text: 'Hãy nhập nội dung cuốc xe trước khi bắn.',
    where: 'ride',
  },
  {
    isMissing: ({autoAssign, hasPhone}) => autoAssign && !hasPhone,
    text: 'Hãy nhập SĐT khách trong “Nội dung giao cuốc” để tự động giao lịch.',
    toastMs: 3600,
  },
  {
    isMissing: ({groupCount}) => groupCount === 0,
    text: 'Hãy chọn ít nhất 1 nhóm Zalo để bắn cuốc.',
    where: 'groups',
  },
];
