/*
 * Asks the backend's admin procedures for accounts, client errors and tool usage, and blocks or
 * deletes accounts. Reads go through read, which gives either the data or a sentence ready for the
 * screen. The two actions give an AdminActionResult instead, whose short reason describeRefusal
 * turns into a sentence. Nothing is kept between calls. The row types describe what the backend is
 * expected to send; answers are cast to them and not checked, so the field names must match the
 * backend's.
 */
import { callProcedure } from '../../platform/backend/askBackend';

/** A refusal names its reason, if the backend gives one. */
export type AdminActionResult = { ok: true } | { ok: false; reason?: string };

interface AdminOverview {
  total_users?: number;
}

export interface AdminAccount {
  user_id: string;
  email: string | null;
  full_name: string | null;
  blocked: boolean;
  city: string | null;
  uf: string | null;
  last_ip_masked: string | null;
  last_seen: string | null;
}

export interface ClientErrorRow {
  id: string | number;
  message: string;
  version: string | null;
  /** Missing when nobody was signed in. */
  email: string | null;
  platform: string | null;
  occurred_at: string | null;
  stack: string | null;
  trace: string[] | null;
}

interface ToolUsageOverview {
  total_events?: number;
  unique_users?: number;
  unique_tools?: number;
  last_event_at?: string | null;
}

export interface ToolUsageSummaryRow {
  area: string;
  tool_id: string;
  label: string | null;
  total_events: number;
  unique_users: number;
  active_days: number;
  last_used_at: string | null;
}

export interface ToolUsageUserRow {
  full_name: string | null;
  email: string | null;
  tool_id: string;
  label: string | null;
  total_events: number;
  active_days: number;
  last_used_at: string | null;
}

export interface ToolUsageDailyRow {
  /** YYYY-MM-DD. */
  usage_day: string;
  area: string;
  tool_id: string;
  label: string | null;
  unique_users: number;
  total_events: number;
}

/** What a read answered; one that failed has a sentence in place of data, and is no empty list. */
export type AdminAnswer<Data> = { data: Data; failure?: undefined } | { data?: undefined; failure: string };

/** The backend's code for a procedure that it doesn't have. */
const missingProcedure = 'PGRST202';
const notInstalled = 'Função ainda não instalada no banco';

/** By the code that a read failed with. */
const failureTexts: Record<string, string> = {
  /** The database ends each statement after some seconds. */
  '57014': 'O banco de dados interrompeu a consulta porque ela demorou demais.',
  [missingProcedure]: `${notInstalled}: aplique as migrações que faltam.`,
};

async function read<Data>(procedure: string, args?: Record<string, unknown>): Promise<AdminAnswer<Data>> {
  const answer = await callProcedure(procedure, args);
  // An empty list is truthy and counts as data, so a search without hits is a success. A null
  // answer without an error is a failure, as is a falsy result of callProcedure.
  if (answer && !answer.error && answer.data) return { data: answer.data as Data };
  // There is no code when nothing was answered. That, like a code that failureTexts doesn't list,
  // ends in the general sentence.
  const code = answer?.error?.code ?? '';
  return { failure: failureTexts[code] ?? 'Não foi possível ler os dados do servidor.' };
}

/** By the reason that an action on an account is refused for. */
const refusalTexts: Record<string, string> = {
  cannot_delete_self: 'Você não pode excluir a própria conta por aqui.',
  cannot_delete_owner: 'A conta do dono não pode ser excluída.',
  missing_rpc: `${notInstalled} — aplique a migração 0012 e tente de novo.`,
  not_found: 'Registro não encontrado.',
};

/**
 * The reasons no_backend and error, which the actions below set themselves, have no entry of their
 * own and get the general sentence, as does a refusal without a reason.
 */
export const describeRefusal = (reason = ''): string =>
  refusalTexts[reason] ?? 'Não foi possível concluir a ação.';

/**
 * Blank input becomes null, so that spaces are never searched for: '  soja ' is sent as 'soja', '
 * ' as null.
 */
function toSearchText(text: string): string | null {
  return text.trim() || null;
}

export function fetchAdminOverview(): Promise<AdminAnswer<AdminOverview>> {
  return read('admin_overview');
}

export function listAdminAccounts(search: string): Promise<AdminAnswer<AdminAccount[]>> {
  return read('admin_list_accounts', { search_text: toSearchText(search) });
}

export async function setAccountBlocked(
  userId: string,
  blocked: boolean,
  reason: string | null = null,
): Promise<AdminActionResult> {
  const args = { p_user: userId, p_blocked: blocked, p_reason: reason };
  const answer = await callProcedure('admin_set_account_blocked', args);
  if (!answer) return { ok: false, reason: 'no_backend' };
  // No error means success here; the data isn't looked at, unlike in deleteAccountAsAdmin.
  return answer.error ? { ok: false, reason: 'error' } : { ok: true };
}

export async function deleteAccountAsAdmin(userId: string): Promise<AdminActionResult> {
  const answer = await callProcedure('admin_delete_account', { target_user_id: userId });
  if (!answer) return { ok: false, reason: 'no_backend' };
  // Must come before the general error check, which would otherwise swallow this code and with it
  // the hint about the migration.
  if (answer.error?.code === missingProcedure) return { ok: false, reason: 'missing_rpc' };
  if (answer.error || !answer.data) return { ok: false, reason: 'error' };
  // The procedure itself can refuse, with ok false and a reason such as cannot_delete_owner; that
  // goes to the caller unchanged.
  return answer.data as AdminActionResult;
}

export function listClientErrors(search: string, limit = 100): Promise<AdminAnswer<ClientErrorRow[]>> {
  return read('admin_list_client_errors', { search_text: toSearchText(search), limit_count: limit });
}

export function fetchToolUsageOverview(days = 30): Promise<AdminAnswer<ToolUsageOverview>> {
  return read('admin_tool_usage_overview', { p_days: days });
}

export function listToolUsageSummary(
  days = 30,
  search = '',
  limit = 100,
): Promise<AdminAnswer<ToolUsageSummaryRow[]>> {
  return read('admin_tool_usage_summary', {
    p_days: days,
    search_text: toSearchText(search),
    limit_count: limit,
  });
}

export function listToolUsageUsers(
  days = 30,
  toolId: string | null = null,
  search = '',
  limit = 100,
): Promise<AdminAnswer<ToolUsageUserRow[]>> {
  return read('admin_tool_usage_users', {
    p_days: days,
    p_tool_id: toolId,
    search_text: toSearchText(search),
    limit_count: limit,
  });
}

export function listToolUsageDaily(
  days = 14,
  toolId: string | null = null,
  limit = 200,
): Promise<AdminAnswer<ToolUsageDailyRow[]>> {
  // A row stands for one tool on one day, so the limit counts rows and not days: 20 tools used on
  // each of 14 days make 280 rows, more than the default 200.
  return read('admin_tool_usage_daily', { p_days: days, p_tool_id: toolId, limit_count: limit });
}
