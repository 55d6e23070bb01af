const mayHoldLargeIds = /(?:^|[[:,])\s*-?\d{16}/;
const largeInteger = /(?<![\d.eE+-])-?[1-9]\d{15,}(?![\d.eE])/g;

/** Parses JSON; integers beyond an exact double come as their decimal text. */
export function parseJsonPreservingLargeIds(json: string): unknown {
  if (!mayHoldLargeIds.test(json)) return JSON.parse(json);
  const parts: string[] = [];
  for (let from = 0; from < json.length; ) {
    const quote = json.indexOf('"', from);
    const until = quote < 0 ? json.length : quote;
    parts.push(json.slice(from, until).replace(largeInteger, asText));
    from = quote < 0 ? until : endOfText(json, quote);
    parts.push(json.slice(until, from));
  }
  return JSON.parse(parts.join(''));
}

const asText = (digits: string) => (Number.isSafeInteger(Number(digits)) ? digits : `"${digits}"`);

function endOfText(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end > 0; end = json.indexOf('"', end + 1)) {
    let backslashes = 0;
    while (json[end - 1 - backslashes] === '\\') backslashes++;
    if (backslashes % 2 === 0) return end + 1;
  }
  return json.length;
}
