export {fromByteArray as bytesToBase64, toByteArray as base64ToBytes} from 'base64-js';
export {bytesToUtf8, utf8ToBytes} from '../../base/utf8';
