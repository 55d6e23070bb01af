/*
 * Leaves out `kvRemove` although reading and writing would work, and checks that the phone's value
 * is neither read nor overwritten. A mixture could bring back values that were removed.
 */
import {expect, test} from 'vitest';
import {createPhoneStorage} from './phone-storage';

test('a phone that cannot remove keeps nothing: all three operations use memory', () => {
  const onPhone = new Map([['key', 'from the phone']]);
  const storage = createPhoneStorage({
    kvGet: key => onPhone.get(key) ?? null,
    kvSet: (key, value) => Boolean(onPhone.set(key, value)),
  });

  expect(storage.get('key')).toBeNull();
  expect(storage.set('key', 'new')).toBe(true);
  expect(storage.get('key')).toBe('new');
  expect(storage.remove('key')).toBe(true);
  expect(storage.remove('key')).toBe(false);
  expect(onPhone.get('key')).toBe('from the phone');
});
