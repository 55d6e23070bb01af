/*
 * Warns the driver, as an alert, that there is no Internet connection.
 */
import {Notice} from './notice';

export const OfflineNotice = () => (
  <Notice role="alert" tone="warning" text="Không có kết nối Internet — vui lòng bật lại Wi-Fi hoặc 4G" />
);
