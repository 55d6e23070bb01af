/** When an offer leaves. Minutes are minutes of the day. */
export interface DepartureTime {
  minute: number | null;
  /** Only for a range; smaller than minute when the range passes midnight. */
  endMinute?: number;
  /** Just before the hour: "7h kem". */
  isBeforeHour?: true;
  isImmediate: boolean;
  /** Hours that the driver is to wait. */
  waitHours?: number;
}
