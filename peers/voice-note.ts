/**
 * A short sound that can be played, and carries its words in the file's comment field: the local server reads
 * them back when it is asked what a recording says.
 */
export function makeVoiceNote(words: string): Buffer {
  const samples = Buffer.from(hum(voiceNoteMs(words)));
  const comment = Buffer.concat([Buffer.from('INFO'), chunk('ICMT', Buffer.from(words))]);
  const body = [Buffer.from('WAVE'), chunk('fmt ', FORMAT), chunk('LIST', comment), chunk('data', samples)];
  return chunk('RIFF', Buffer.concat(body));
}

export const voiceNoteMs = (words: string): number => words.trim().split(/\s+/).length * WORD_MS;

/** Undefined: a sound that was not made here. */
export function readVoiceNote(bytes: Uint8Array): string | undefined {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (file.toString('latin1', 0, 4) !== 'RIFF' || file.toString('latin1', COMMENT, COMMENT + 4) !== 'ICMT')
    return undefined;
  const start = COMMENT + 8;
  return file.toString('utf8', start, start + file.readUInt32LE(COMMENT + 4));
}

const WORD_MS = 200;
const RATE = 8000;
/** One channel of plain samples, a byte each. */
const FORMAT = Buffer.from(Uint32Array.of(0x0001_0001, RATE, RATE, 0x0008_0001).buffer);
/** Where it stands behind the heads and the format. */
const COMMENT = 48;

/** A soft tone for each word. */
const hum = (ms: number) =>
  Uint8Array.from({length: (RATE * ms) / 1000}, (_, at) => {
    const word = (at * 1000) / RATE / WORD_MS;
    const pitch = 150 + ((Math.floor(word) * 37) % 60);
    return 128 + 40 * Math.sin(Math.PI * (word % 1)) * Math.sin((2 * Math.PI * pitch * at) / RATE);
  });

/** Each begins at an even place. */
function chunk(name: string, body: Buffer): Buffer {
  const size = Buffer.alloc(4);
  size.writeUInt32LE(body.length);
  return Buffer.concat([Buffer.from(name), size, body, Buffer.alloc(body.length % 2)]);
}
