/*
 * Checks the way from a stored ride to the texts of its editor and back to a patch. The first
 * table shows that opening alone changes nothing, though the texts are rounder than the amounts;
 * the second shows how typed texts are read.
 */
import {expect, test} from 'vitest';
import {sanitizePersistedRideHistory} from '../../store/ride-history';
import {type EditorTexts, isEdited, makePatch, openEdit, previewPriceVnd} from './ride-edit';

/**
 * Lays `typed` over the texts but leaves `opened` as it was, so the patch holds just that
 * difference.
 */
function open(ride: object, typed: Partial<EditorTexts> = {}) {
  const [record] = sanitizePersistedRideHistory([{id: 'a', receivedAtMs: 1, ...ride}]);
  if (!record) throw new Error('No ride');
  const edit = openEdit(record);
  return {...edit, typed: {...edit.typed, ...typed}};
}

// These texts would read back as other amounts: "4500" as 4,500,000 and "26" as 26,000. An
// untouched field must therefore stay out of the patch.
test.each([
  [{priceVnd: 4500, commissionVnd: 25_500, note: 'cũ'}, {price: '4500', commission: '26', note: 'cũ'}, 4500],
  [{priceVnd: 12_000_000, commissionVnd: 400}, {price: '12000000', commission: '0', note: ''}, 12_000_000],
  [{priceVnd: 0}, {price: '', commission: '', note: ''}, null],
])('%j opens as %j, and saving that changes nothing', (ride, texts, preview) => {
  const edit = open(ride);
  expect(edit.typed).toEqual(texts);
  expect(previewPriceVnd(edit)).toBe(preview);
  expect(isEdited(edit)).toBe(false);
  expect(makePatch({...edit, typed: {...edit.typed, note: ' khách quen '}})).toEqual({note: 'khách quen'});
});

// Up to 9999 a fare is read in thousands, from 10000 on as it stands. 400 nines are Infinity as a
// number, and the cap still turns them into 50,000,000.
test.each<[Partial<EditorTexts>, object]>([
  [{price: '350'}, {priceVnd: 350_000}],
  [{price: '9999'}, {priceVnd: 9_999_000}],
  [{price: '10000'}, {priceVnd: 10_000}],
  [{price: '9'.repeat(10)}, {priceVnd: 100_000_000}],
  [{price: '0'}, {priceVnd: null}],
  [
    {price: '', note: ' '},
    {priceVnd: null, note: ''},
  ],
  [{commission: '50'}, {commissionVnd: 50_000}],
  [{commission: '9'.repeat(400)}, {commissionVnd: 50_000_000}],
  [{commission: ''}, {commissionVnd: null}],
])('typing %j gives %j', (typed, patch) => {
  expect(makePatch(open({priceVnd: 280_000, commissionVnd: 30_000, note: 'cũ'}, typed))).toEqual(patch);
});
