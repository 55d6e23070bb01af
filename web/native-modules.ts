// The phone's native modules, played in the browser.

const rideListener = {
  kvGet: (key: string) => localStorage.getItem(key),
  kvSet: (key: string, value: string) => {
    try {
      localStorage.setItem(key, value);
      return true;
    } catch {
      return false; // The browser's storage is full.
    }
  },
  kvRemove: (key: string) => {
    localStorage.removeItem(key);
    return true;
  },
};

/** By name; unit tests run without a page and put their own modules here. */
export const nativeModules: Record<string, object> =
  typeof location === 'undefined' ? {} : {QuillbernRideListener: rideListener, RNSVGSvgViewModule: {}};
