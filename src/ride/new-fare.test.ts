/*
 * Checks that withNewFare puts a fare named below an offer into its text, and gives undefined
 * where the words or the post leave doubt.
 */
import {expect, test} from 'vitest';
import {withNewFare} from './new-fare';

const OFFER = '4h45 Định Công đi NB 170k, khách gấp';

// A bare "190" gets its "k" first; the same fare again, or two rides in one post, gives undefined.
test.each([
  [OFFER, '190 nhé ae', '4h45 Định Công đi NB 190k, khách gấp'],
  [OFFER, 'lên 220k luôn, ai đi ib', '4h45 Định Công đi NB 220k, khách gấp'],
  ['Nội Bài - Sa Pa 7 chỗ 1tr8', 'tăng 2tr2 nhé', 'Nội Bài - Sa Pa 7 chỗ 2tr2'],
  [OFFER, '170k nhé ae', undefined],
  [OFFER, 'thu khách 300k nhé', undefined],
  [OFFER, 'khách 2 người, 2 vali', undefined],
  [OFFER, 'đón 150 Định Công nhé', undefined],
  [`${OFFER}\n6h NB về Hà Đông 250k`, 'lên 300 nhé', undefined],
])('%s; below it "%s": %s', (offer, said, corrected) => expect(withNewFare(offer, said)).toBe(corrected));
