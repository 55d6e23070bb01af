import {expect, test, vi} from 'vitest';

test('texts survive the way through bytes, also where the engine has no decoder', async () => {
  const text = 'Đón 5h ở Nội Bài 🚕, £20 — 越南\u0000\u{10ffff}';
  for (const decoder of [TextDecoder, undefined]) {
    vi.stubGlobal('TextDecoder', decoder);
    vi.resetModules();
    const {bytesToUtf8, utf8ToBytes} = await import('./utf8');
    expect(bytesToUtf8(utf8ToBytes(text))).toBe(text);
    // A character that was cut through takes none of its neighbours along.
    const broken = [0xc4, 0x22, 0xf0, 0x9f, 0x9a, 0x22, 0x95, 0x7d, 0xe1, 0xbb];
    expect(bytesToUtf8(new Uint8Array(broken))).toBe('\ufffd"\ufffd"\ufffd}\ufffd');
  }
  vi.unstubAllGlobals();
});
