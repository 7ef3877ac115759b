/*
 * Writes secrets through the store, then opens its database directly to see what really lies
 * there. Both tests share that database, so the second must first clear the key that the first one
 * left.
 */
import { openDB } from 'idb';
import { expect, test } from 'vitest';
import { readSecret, removeSecret, writeSecret } from './protectedStore';

test('a secret comes back, and stands nowhere as readable text', async () => {
  expect(await readSecret('account')).toBeUndefined();
  expect(await writeSecret('account', 'marco-zero-çã-123')).toBe(true);
  expect(await readSecret('account')).toBe('marco-zero-çã-123');
  expect(JSON.stringify(localStorage)).not.toContain('marco-zero');

  const database = await openDB('velunor-protected-v1');
  const kept = await database.get('secrets', 'account');
  expect(new TextDecoder().decode(kept.data)).not.toContain('marco-zero');
  const key: CryptoKey = await database.get('keys', 'own');
  // The key was generated as not extractable, so even a script that holds it gets no raw bytes.
  await expect(crypto.subtle.exportKey('raw', key)).rejects.toThrow();

  await removeSecret('account');
  expect(await readSecret('account')).toBeUndefined();
});

test('two first secrets, kept at once, can both be read again', async () => {
  await (await openDB('velunor-protected-v1')).clear('keys');
  // Both may find no key and make one; the second must then encrypt with the one stored first.
  await Promise.all([writeSecret('a', 'marco'), writeSecret('b', 'cerca')]);
  expect([await readSecret('a'), await readSecret('b')]).toEqual(['marco', 'cerca']);
});
