/** Some posters send all their rules, and the next rides wait for the voice. */
const MAX_SPOKEN = 200;

/** "https://maps.app.goo.gl/5xWq", "zalo.me/g/abc". A bare "vetau.vn" is a name that one can listen to. */
const WEB_ADDRESS = /\b(?:https?:\/\/|www\.|(?:[a-z\d-]+\.)+(?:com|vn|net|me|gl|ly|app|page)\/)[!-~]*[\w/]/gi;

/** What somebody has written to the driver, for his ears: an address would be spelled letter by letter. */
export const formatSpokenTalk = (text: string): string =>
  text.replace(WEB_ADDRESS, 'đường dẫn').slice(0, MAX_SPOKEN).trim();
