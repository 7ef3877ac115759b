/*
 * Drives readBackendUser with a faked client whose stored session and server answer both follow
 * one mutable `user`, so changing that field switches the user for both. Calls to getUser are
 * counted over the whole test, so each expected total builds on the one before.
 */
import { expect, it, vi } from 'vitest';
import { readBackendUser } from './askBackend';

const backend = vi.hoisted(() => ({ user: 'ana', getUser: vi.fn() }));
vi.mock('./backend', () => ({ getBackend: async () => ({ auth: backend }) }));
vi.mock('./storedSession', () => ({ readStoredUser: () => ({ id: backend.user }) }));

it('asks once for all who want to know at the same time, but anew for the next user and after an answer', async () => {
  backend.getUser.mockImplementation(async () => ({ data: { user: { id: backend.user } }, error: null }));
  const ana = [readBackendUser(), readBackendUser()];
  expect(await Promise.all(ana)).toMatchObject([{ id: 'ana' }, { id: 'ana' }]);
  expect(backend.getUser).toHaveBeenCalledTimes(1);

  const last = readBackendUser();
  // Switched while ana's question is still under way: the stored id no longer matches, so a second
  // question starts and the total goes from 1 to 3.
  backend.user = 'bia';
  const next = readBackendUser();
  await Promise.all([last, next]);
  expect(backend.getUser).toHaveBeenCalledTimes(3);

  // Status 500 lies outside 400 to 428, so it is thrown instead of being read as signed out.
  backend.getUser.mockResolvedValueOnce({ data: { user: null }, error: { status: 500 } });
  await expect(readBackendUser()).rejects.toMatchObject({ status: 500 });
  expect(await readBackendUser(), 'a failed question is no answer for later ones').toMatchObject({
    id: 'bia',
  });
});
