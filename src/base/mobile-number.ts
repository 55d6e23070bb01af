/** For a pattern: what stands behind the 0 or the 84, the first digit telling the network. `gap` may part the digits. */
export const mobileDigits = (gap = '') => `[35789](?:${gap}\\d){8}`;

/** "+84 912.345.678" as drivers dial it: "0912345678". */
export const toDialled = (mobileNumber: string) => `0${mobileNumber.replace(/\D/g, '').slice(-9)}`;
