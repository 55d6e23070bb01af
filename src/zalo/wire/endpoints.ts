/** The owner's to replace, together with the allowed domains below. */
export const ZALO_WEB_ENDPOINTS = {
  /** Login with a QR code. */
  idBase: 'https://id.zalo.example',
  /** Requests name the web chat as the page that they come from. */
  chatOrigin: 'https://chat.zalo.example',
  /** Login and server information, and every service that the login gives no address for. */
  wpaBase: 'https://wpa.zalo.example',
  stickerBase: 'https://sticker.zalo.example',
  wsBase: 'wss://ws1.zalo.example',
} as const;

/** Lead out of this app into the messenger's own. */
export const ZALO_LINKS = {
  /** Followed by the digits of somebody's phone number. */
  phonePage: 'https://zalo.example/',
  app: 'zalo-example://',
} as const;

/** With their subdomains, the only places that the driver's session is ever sent to. */
export const ALLOWED_ZALO_DOMAINS = ['zalo.example'];

/** Links that lead there open without a question: profiles and short links, photos and files, the app's own pages. */
export const TRUSTED_MESSENGER_DOMAINS = ['zalo.example'];

export const ZALO_DESKTOP_CHROME_UA =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/146.0.0.0 Safari/537.36';
export const ZALO_DEFAULT_API_TYPE = 30;
export const ZALO_DEFAULT_API_VERSION = 695;

/** Whether the app reads the groups through the web chat's own socket as well. */
export const ZALO_WEB_DEFAULT_ENABLED = false;
