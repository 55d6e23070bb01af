/*
 * Measures whether a huge error page takes much longer to explain than its beginning.
 */
import {toDriverFriendlyErrorVi} from '../src/base/error-texts';
import type {Comparison} from './harness';

/**
 * Four characters, 250 000 times: a million after the heading.
 */
const page = `Trang không tồn tại${' \n\t('.repeat(250_000)}`;
const start = page.slice(0, 4000);
const explain = (error: string) => toDriverFriendlyErrorVi(error, 'Chưa tải được.');

export default [
  {
    what: 'explain an error page of a million characters',
    run: () => explain(page),
    against: 'its first 4000',
    other: () => explain(start),
    atMost: 2,
  },
] satisfies Comparison[];
