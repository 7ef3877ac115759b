/*
 * Runs the account hook in a browser with a simulated sign-in, to check that the company from a
 * user's stored metadata reaches the documents' company profile. The auth listener is caught from
 * a spy and called by hand, once for each of two users.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { followAuthEvents } from '../../account/authSession';
import { readStoredUser } from '../../platform/backend/storedSession';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { emptyAppState } from '../appState';
import { usePersistence } from '../openProject/keeping/usePersistence';
import { useAccount } from './useAccount';

vi.mock(import('../../platform/backend/backend'), async (original) => ({
  ...(await original()),
  // useSession subscribes to auth events only where a backend exists, so this has to answer true
  // although no client is there.
  hasBackend: () => true,
  getBackend: () => undefined,
}));
// Spying keeps the module's real functions while recording their calls.
vi.mock('../../account/authSession', { spy: true });
vi.mock('../../platform/backend/storedSession', { spy: true });

test('documents name the firm of each user, also where the next one works for the same', async () => {
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    useAccount(app, usePersistence(app).switchUserScope, null);
    return app;
  });
  // This is the listener that the hook registered; calling it plays the part of the backend.
  const report = vi.mocked(followAuthEvents).mock.lastCall![0];
  const signIn = (id: string) =>
    act(() => {
      vi.mocked(readStoredUser).mockReturnValue({
        id,
        email: null,
        metadata: { company: 'Agrimensura Sul' },
      });
      report('SIGNED_IN', { user: { id } } as never);
    });
  // Both users have the same company, so the second round fails if the name is written just when
  // the company's text changes. The user's id has to trigger it as well.
  for (const user of ['ana', 'bia']) {
    await signIn(user);
    expect(result.current.value.companyProfile.nomeEmpresa, user).toBe('Agrimensura Sul');
  }
});
