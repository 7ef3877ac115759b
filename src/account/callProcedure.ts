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

/** The one row or value that the procedure answers; null when there is none or the call failed. */
export async function readRecord<Row>(
  procedure: string,
  args?: Record<string, unknown>,
): Promise<Row | null> {
  const answer = await callProcedure(procedure, args);
  const data = answer && !answer.error ? answer.data : null;
  return ((Array.isArray(data) ? data[0] : data) as Row | null | undefined) ?? null;
}
