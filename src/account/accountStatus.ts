import { readRecord } from './callProcedure';

export interface AccountStatus {
  blocked: boolean;
  blocked_reason: string | null;
}

/** Whether an administrator has blocked the signed-in account; null when that cannot be told. */
export async function fetchAccountStatus(): Promise<AccountStatus | null> {
  const row = await readRecord<Partial<AccountStatus>>('my_account_status');
  return row && { blocked: row.blocked === true, blocked_reason: row.blocked_reason ?? null };
}

export async function fetchIsAdmin(): Promise<boolean> {
  return (await readRecord('is_admin')) === true;
}
