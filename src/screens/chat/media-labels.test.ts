/*
 * Checks the three label makers on ordinary, missing and borderline values.
 */
import {expect, test} from 'vitest';
import {formatFileExtensionBadge, formatFileSize, formatMediaDuration} from './media-labels';

test('durations, sizes and kinds of files', () => {
  expect([400, 65_000, 3_600_000, 0, undefined].map(formatMediaDuration)).toEqual(['0:01', '1:05', '60:00', '', '']);
  // One byte short of a megabyte still rounds to 1024 KB.
  const sizes = [1, 1024, 1536, 1_048_575, 1_048_576, 0].map(formatFileSize);
  expect(sizes).toEqual(['1 B', '1 KB', '2 KB', '1024 KB', '1.0 MB', '']);
  const badge = (fileName: string, extension?: string) =>
    formatFileExtensionBadge({url: 'https://f.example', fileName, ...(extension && {extension})});
  expect(badge('x', '.pdf')).toBe('PDF');
  // An extension of eight letters is too long for a badge, so the ending of the name is used.
  expect(badge('bao-gia.final.docx', 'x'.repeat(8))).toBe('DOCX');
  expect(['.env', 'a.', 'x.abcdefg'].map(name => badge(name))).toEqual(['TỆP', 'TỆP', 'TỆP']);
});
