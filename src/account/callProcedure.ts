import { getBackend } from '../platform/backend';

interface Answer {
  data: unknown;
  error: { code?: string } | null;
}

/** The procedure's answer; null without a backend. A call that throws reads as an error. */
export async function callProcedure(
  procedure: string,
  args?: Record<string, unknown>,
): Promise<Answer | null> {
  try {
    const backend = await getBackend();
    return backend ? await backend.rpc(procedure, args) : null;
  } catch {
    return { data: null, error: {} };
  }
}
