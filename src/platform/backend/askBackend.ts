import type { User } from '@supabase/supabase-js';
import { getBackend } from './backend';
import { readStoredUser } from './storedSession';

/** The question that is under way, and whose session it is about. */
let asked: { userId: string | undefined; answer: Promise<User | null> } | undefined;

/**
 * The backend's current user; throws when a weak network or a fault of the backend leaves that open. Whoever asks while
 * the same question is under way gets its answer: at the start identity, profile and sync do.
 */
export function readBackendUser(): Promise<User | null> {
  const userId = readStoredUser()?.id;
  if (asked && asked.userId === userId) return asked.answer;
  const question = { userId, answer: askForUser() };
  asked = question;
  const end = () => {
    if (asked === question) asked = undefined;
  };
  question.answer.then(end, end);
  return question.answer;
}

async function askForUser(): Promise<User | null> {
  const answer = await (await getBackend())?.auth.getUser();
  const status = answer?.error?.status ?? 0;
  const isRefused = status >= 400 && status < 429;
  if (answer?.error && !isRefused) throw answer.error;
  return answer?.data.user ?? null;
}

interface ProcedureAnswer {
  data: unknown;
  error: { code?: string } | null;
}

/** The procedure's answer; null without a backend. A call that throws reads as an error. */
export async function callProcedure(
  procedure: string,
  args?: Record<string, unknown>,
): Promise<ProcedureAnswer | null> {
  try {
    const backend = await getBackend();
    return backend ? await backend.rpc(procedure, args) : null;
  } catch {
    return { data: null, error: {} };
  }
}
