/*
 * Runs the hook against a stubbed backend whose answers the test swaps between refreshes. It
 * follows the admin flag from true, through a failed call, to an answer of false.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useKnownUser } from './useKnownUser';

const answers = {
  my_account_status: { data: { blocked: false }, error: null as object | null },
  is_admin: { data: true as unknown, error: null as object | null },
};
vi.mock(import('../../platform/backend/backend'), async (original) => ({
  ...(await original()),
  getBackend: () =>
    Promise.resolve({
      auth: { getUser: async () => ({ data: { user: null }, error: null }) },
      // Looks the answer up at each call, so a reassigned entry counts from the next refresh on.
      rpc: async (procedure: keyof typeof answers) => answers[procedure],
    }) as never,
}));

test('only an answer takes an administrator’s rights away, not a call that failed', async () => {
  const { result, act } = await renderHook(() => useKnownUser());
  const refresh = () => act(() => result.current.refreshProfileAndStatus());
  await refresh();
  expect(result.current.isAdmin).toBe(true);
  // The failure has to follow a true answer: the flag starts as false, and a wrong reset would not
  // show.
  answers.is_admin = { data: null, error: { message: 'Failed to fetch' } };
  await refresh();
  expect(result.current.isAdmin).toBe(true);
  answers.is_admin = { data: false, error: null };
  await refresh();
  expect(result.current.isAdmin).toBe(false);
});
