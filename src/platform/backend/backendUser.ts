import type { User } from '@supabase/supabase-js';
import { getBackend } from './backend';

/** The backend's current user; throws when a weak network or a fault of the backend leaves that open. */
export async function readBackendUser(): Promise<User | null> {
  const answer = await (await getBackend())?.auth.getUser();
  const status = answer?.error?.status ?? 0;
  const isRefused = status >= 400 && status < 429;
  if (answer?.error && !isRefused) throw answer.error;
  return answer?.data.user ?? null;
}
