/*
 * Checks that a hashed PIN verifies again and that damaged or unknown records are read as null,
 * with the hashing done for real.
 */
import { expect, it } from 'vitest';
import { hashPin, readPinRecord, verifyPin } from './pin-hash';

it('accepts only the PIN that was hashed, under a new salt each time', async () => {
  const [record, again] = await Promise.all([hashPin('1234'), hashPin('1234')]);
  expect(await Promise.all(['1234', '1235', '12345', ''].map((pin) => verifyPin(pin, record)))).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(again.hash).not.toBe(record.hash);
  // The closing quote matters: base64 could hold 1234 by chance, but the salt and the hash end in
  // '=' at these lengths.
  expect(JSON.stringify(record)).not.toContain('1234"');
});

it('takes no record that would accept any PIN, or that it does not know', async () => {
  const record = await hashPin('1234');
  expect(readPinRecord(record)).toEqual(record);
  const damaged = [
    { ...record, hash: '' },
    { ...record, hash: btoa('short') },
    { ...record, salt: '%' },
    { ...record, iterations: 0 },
    { ...record, version: 2 },
    '1234',
    null,
  ];
  expect(damaged.map(readPinRecord)).toEqual(damaged.map(() => null));
});
