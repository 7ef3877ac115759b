import { callProcedure } from '../platform/backend/askBackend';

export interface AccountStatus {
  blocked: boolean;
  blocked_reason: string | null;
}

/** Whether an administrator has blocked the signed-in account; null when that cannot be told. */
export async function fetchAccountStatus(): Promise<AccountStatus | null> {
  const answer = await callProcedure('my_account_status');
  if (!answer || answer.error) return null;
  // A table of one row, or of none.
  const [row] = [answer.data].flat() as (Partial<AccountStatus> | null | undefined)[];
  return row ? { blocked: row.blocked === true, blocked_reason: row.blocked_reason ?? null } : null;
}

/** Whether the signed-in user is an administrator; null when that cannot be told. */
export async function fetchIsAdmin(): Promise<boolean | null> {
  const answer = await callProcedure('is_admin');
  // Only `true` itself counts, not a record that contains it.
  return answer && !answer.error ? answer.data === true : null;
}
