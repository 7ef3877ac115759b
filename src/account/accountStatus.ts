import { getBackend } from '../platform/backend';

export interface AccountStatus {
  blocked: boolean;
  blocked_reason: string | null;
}

/** Whether an administrator has blocked the signed-in account; null when that cannot be told. */
export async function fetchAccountStatus(): Promise<AccountStatus | null> {
  try {
    const answer = await (await getBackend())?.rpc('my_account_status');
    if (!answer || answer.error) return null;
    const row = Array.isArray(answer.data) ? answer.data[0] : answer.data;
    return row ? { blocked: row.blocked === true, blocked_reason: row.blocked_reason ?? null } : null;
  } catch {
    return null;
  }
}

export async function fetchIsAdmin(): Promise<boolean> {
  try {
    const answer = await (await getBackend())?.rpc('is_admin');
    return !!answer && !answer.error && answer.data === true;
  } catch {
    return false;
  }
}
