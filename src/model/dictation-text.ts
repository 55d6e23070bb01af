/** Speech recognisers shout or whisper: " ĐI  SÂN BAY" becomes "Đi sân bay". */
export function formatSttTranscriptCase(transcript: string): string {
  const words = transcript.trim().replace(/\s+/g, ' ').toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** Goes on with what the driver typed: a new sentence where his last one has ended. */
export function appendDictatedText(draft: string, dictated: string): string {
  const words = formatSttTranscriptCase(dictated);
  if (!words) return draft;
  const typed = draft.trimEnd();
  if (!typed) return words;
  return `${typed} ${/[.!?]$/.test(typed) ? words : words.toLowerCase()}`;
}

/** "Hà Nội -- Nội Bài" reads better with a dash. Arrows ("-->") and longer lines stay. */
export const normalizeDoubleHyphenToEnDash = (text: string) => text.replace(/(?<!-)--(?![->])/g, '–');
