import type {PickedImageResult} from '../src/zalo/phone/native-bridge';
import {bytesToBase64} from '../src/zalo/wire/bytes';

const MAX_BYTES = 2.5 * 1024 * 1024;

export async function pickImage(): Promise<PickedImageResult> {
  const file = await chooseFile();
  if (!file) return {ok: false, cancelled: true};
  if (file.size > MAX_BYTES) return {ok: false, error: 'IMAGE_TOO_LARGE'};
  try {
    const {width, height} = await createImageBitmap(file);
    const bytes = new Uint8Array(await file.arrayBuffer());
    const {name: fileName, size: byteLength, type: mimeType} = file;
    return {ok: true, base64: bytesToBase64(bytes), width, height, fileName, byteLength, mimeType};
  } catch {
    return {ok: false, error: 'IMAGE_DECODE_FAILED'};
  }
}

const chooseFile = () =>
  new Promise<File | undefined>(resolve => {
    const input = Object.assign(document.createElement('input'), {type: 'file', accept: 'image/*'});
    input.onchange = () => resolve(input.files?.[0]);
    input.oncancel = () => resolve(undefined);
    input.click();
  });
