export interface SampleTestMessage {
  label: string;
  text: string;
}

/** Rides with which the driver tries his filters, as his groups would post them. */
export const SAMPLE_TEST_MESSAGES: readonly SampleTestMessage[] = [
  {
    label: 'Cuốc chuẩn NB→HN',
    text: 'Cần xe 4 chỗ sân bay Nội Bài về Cầu Giấy lúc 8h30, giá 280k, đón nhà ga T2',
  },
  {
    label: 'Cuốc ngược chiều',
    text: 'Mỹ Đình đi sân bay Nội Bài 250k, đón 9h sáng nay',
  },
  {
    label: 'Tin đa cuốc (2 chuyến)',
    text: '1. Bắc Ninh đi Thái Nguyên 400k\n2. Nội Bài về Hoàng Mai 300k lúc 10h15',
  },
  {
    label: 'Tin đã chốt (phải loại)',
    text: 'Sân bay Nội Bài về Cầu Giấy 280k. Đơn này đã chốt rồi, cảm ơn cả nhóm!',
  },
];
