/*
 * Shows how often the tools are used in a chosen period: totals, a ranking, the busiest users and
 * the days. The filter belongs to the parent; each control hands back a changed copy through
 * onFilter, and the new props make useToolUsage read four lists together. The cards draw the last
 * answer that arrived, so for a while they can show figures of an earlier filter, which isOutdated
 * reports. The answer therefore carries the filter it was read with. The three lists share
 * UsageFigures for the contents of a row.
 */
import { missingMark } from '../core/formatText';
import { Card, StatCard, StatRow } from '../ui/Card';
import { useLatestAnswer } from '../ui/hooks/useLatestAnswer';
import { useSettled } from '../ui/hooks/useSettled';
import styles from './AdminConsoleScreen.module.css';
import {
  fetchToolUsageOverview,
  listToolUsageDaily,
  listToolUsageSummary,
  listToolUsageUsers,
  type ToolUsageDailyRow,
  type ToolUsageSummaryRow,
  type ToolUsageUserRow,
} from './adminProcedures';
import { AdminChip, AdminReadFailure, AdminSearchInput, formatAdminDateTime, ShareBar } from './adminWidgets';
import widgets from './adminWidgets.module.css';

/**
 * Each period becomes a chip. One longer than maxDailyPeriodDays shortens the daily list only; the
 * other figures still cover it whole.
 */
const periodsDays = [7, 30, 90];
/**
 * With 90 days chosen, the daily list is asked for Math.min(90, 30) = 30 days, and DaysCard says
 * so.
 */
const maxDailyPeriodDays = 30;

/**
 * A toolId of null means all tools. The search is the text as typed, not yet settled.
 */
interface ToolFilter {
  days: number;
  search: string;
  toolId: string | null;
}

/**
 * The days must be one of periodsDays, or no chip would be shown as chosen at the start.
 */
export const initialToolFilter: ToolFilter = { days: 30, search: '', toolId: null };

interface AdminToolsTabProps {
  filter: ToolFilter;
  onFilter: (filter: ToolFilter) => void;
  refreshCount: number;
  onRetry: () => void;
}

/**
 * Row limits that go with the requests. mostDailyRows is also what describeDailyCut compares with
 * to notice a list that was cut, so both uses must keep the same number.
 */
const mostTools = 120;
const mostUsers = 80;
const mostDailyRows = 120;

/** The figures for a choice. While others are read the last ones stay: with millions of events that takes seconds. */
function useToolUsage({ days, search, toolId }: ToolFilter, refreshCount: number) {
  // The requests use the settled text, while the input goes on showing what is typed.
  const sought = useSettled(search);
  // The list names everything the reading depends on. refreshCount is not used inside; it is there
  // so that a higher count reads the same filter again.
  const answer = useLatestAnswer([days, sought, toolId, refreshCount], async () => {
    // The four answers are kept as one, so the cards never mix two filters. Not every read takes
    // the whole filter: the totals follow the days alone, the ranking ignores the chosen tool so
    // that the others stay there to be picked, and the daily list ignores the search.
    const [overview, summary, users, daily] = await Promise.all([
      fetchToolUsageOverview(days),
      listToolUsageSummary(days, sought, mostTools),
      listToolUsageUsers(days, toolId, sought, mostUsers),
      listToolUsageDaily(Math.min(days, maxDailyPeriodDays), toolId, mostDailyRows),
    ]);
    return { filter: { days, search: sought, toolId }, usage: { overview, summary, users, daily } };
  });
  const read = answer?.filter;
  // Compared with the typed text, not the settled one, so the notice shows from the first
  // keystroke: figures read for "ma" are outdated once "map" is typed. Before the first answer
  // read is undefined, the first comparison is true and the others are not reached.
  const isOutdated = read?.days !== days || read.search !== search || read.toolId !== toolId;
  return { usage: answer?.usage, usageDays: read?.days, isOutdated };
}

export function AdminToolsTab({ filter, onFilter, refreshCount, onRetry }: AdminToolsTabProps) {
  const { days, search, toolId } = filter;
  // Until something has been read, usageDays falls back to the chosen days.
  const { usage, usageDays = days, isOutdated } = useToolUsage(filter, refreshCount);
  const overview = usage?.overview.data;
  const summary = usage?.summary.data ?? [];
  // The 1 keeps the scale of the bars above zero: without it an empty ranking would give
  // -Infinity. Totals of 40 and 10 give 40.
  const largestTotal = Math.max(1, ...summary.map((row) => row.total_events));
  // Unknown is never zero.
  const showCount = (count: number | undefined) => count ?? (overview ? 0 : missingMark);
  // The chosen tool may be absent from the ranking, for instance when the search leaves it out, or
  // have an empty label; then its id is shown. Without a chosen tool this stays null.
  const toolLabel = toolId && (summary.find((row) => row.tool_id === toolId)?.label || toolId);

  // Every change copies the whole filter and replaces one field, so choosing 7 days keeps the
  // search and the tool. Clicking the selected tool again sets toolId back to null. The sentence
  // for an empty ranking needs a list that was read and has no rows, not one that is absent.
  return (
    <>
      <AdminSearchInput
        value={search}
        onChange={(text) => onFilter({ ...filter, search: text })}
        placeholder="Buscar por ferramenta, área, usuário ou e-mail"
      />
      <div className={widgets.chips}>
        {periodsDays.map((period) => (
          <AdminChip
            key={period}
            isChosen={period === days}
            onClick={() => onFilter({ ...filter, days: period })}
          >
            {period} dias
          </AdminChip>
        ))}
        {toolId && <AdminChip onClick={() => onFilter({ ...filter, toolId: null })}>Limpar filtro</AdminChip>}
      </div>
      {isOutdated && (
        <p role="status" className={widgets.small}>
          Carregando…
        </p>
      )}
      {usage && <AdminReadFailure answers={Object.values(usage)} onRetry={onRetry} />}
      <StatRow>
        <StatCard label="Eventos" value={showCount(overview?.total_events)} />
        <StatCard label="Usuários" value={showCount(overview?.unique_users)} />
        <StatCard label="Ferramentas" value={showCount(overview?.unique_tools)} />
      </StatRow>

      <Card title="Ranking de ferramentas">
        <div className={styles.hint}>
          <p>Clique numa ferramenta para filtrar usuários e dias.</p>
          <span>{formatAdminDateTime(overview?.last_event_at)}</span>
        </div>
        {usage?.summary.data?.length === 0 && (
          <p className={widgets.small}>Nenhum uso registrado ainda. A coleta começa nos apps atualizados.</p>
        )}
        <div>
          {summary.map((row) => (
            <ToolUsageRankRow
              key={`${row.area} ${row.tool_id}`}
              row={row}
              largest={largestTotal}
              isSelected={row.tool_id === toolId}
              onSelect={() => onFilter({ ...filter, toolId: row.tool_id === toolId ? null : row.tool_id })}
            />
          ))}
        </div>
      </Card>

      <UsersCard users={usage?.users.data} toolLabel={toolLabel} />
      <DaysCard rows={usage?.daily.data} periodDays={usageDays} />
    </>
  );
}

interface UsageFiguresProps {
  name: string;
  total: number;
  about: string;
  /** Beside what it is about. */
  extent?: string;
  /** In a line of its own. */
  lastUse?: string;
  /** The most of all rows: a bar shows this row's share of it. */
  largest?: number;
}

/**
 * Returns a fragment, so the caller supplies the element with the usage class around it. Without
 * an extent the description takes the wide class, and without largest there is no bar.
 */
function UsageFigures({ name, total, about, extent, lastUse, largest }: UsageFiguresProps) {
  return (
    <>
      <span className={widgets.name}>{name}</span>
      <strong className={widgets.count}>{total}</strong>
      <span className={extent ? widgets.small : `${widgets.small} ${widgets.wide}`}>{about}</span>
      {extent && <span className={`${widgets.small} ${widgets.count}`}>{extent}</span>}
      {largest !== undefined && <ShareBar value={total} largest={largest} />}
      {lastUse && <span className={`${widgets.small} ${widgets.wide}`}>{lastUse}</span>}
    </>
  );
}

/**
 * Users that are undefined have not been read, so neither rows nor the empty sentence appear. A
 * user can have a row for each tool, hence the tool id in the key.
 */
function UsersCard({ users, toolLabel }: { users?: ToolUsageUserRow[]; toolLabel: string | null }) {
  return (
    <Card title={`Usuários que mais usam ${toolLabel ? `- ${toolLabel}` : ''}`}>
      {users?.length === 0 && <p className={widgets.small}>Nenhum usuário no filtro.</p>}
      <div>
        {users?.map((row) => (
          <div key={`${row.email} ${row.tool_id}`} className={widgets.usage}>
            <UsageFigures
              name={row.full_name || row.email || 'usuário sem e-mail'}
              total={row.total_events}
              about={`${row.email || '-'} - ${row.label || row.tool_id}`}
              extent={`${row.active_days} dia(s)`}
              lastUse={`Último uso ${formatAdminDateTime(row.last_used_at)}`}
            />
          </div>
        ))}
      </div>
    </Card>
  );
}

/**
 * Works on the text alone, so no time zone can shift the day: "2024-03-05T00:00:00" becomes
 * "05/03/2024".
 */
const formatUsageDay = (day: string) => day.slice(0, 10).split('-').reverse().join('/');

/** Which days the rows are of, where they may not be all of the period; the newest day comes first. */
function describeDailyCut(rows: ToolUsageDailyRow[], periodDays: number): string | null {
  // A full list is taken as cut, even if it happens to end exactly at the limit. This note goes
  // before the one about the period, as the rows may reach back less far than that.
  if (rows.length >= mostDailyRows) {
    const days = rows.map((row) => formatUsageDay(row.usage_day));
    // Relies on the order of the rows: the first is the newest and the last the oldest. Nothing is
    // sorted here.
    const [newest, oldest] = [days[0], days.at(-1)];
    const shownDays = oldest === newest ? newest : `de ${oldest} a ${newest}`;
    return `Primeiras ${mostDailyRows} linhas: ${shownDays}.`;
  }
  // A period of 90 gives "Últimos 30 dias."; 7 and 30 need no note.
  return periodDays > maxDailyPeriodDays ? `Últimos ${maxDailyPeriodDays} dias.` : null;
}

function DaysCard({ rows, periodDays }: { rows?: ToolUsageDailyRow[]; periodDays: number }) {
  const largest = Math.max(1, ...(rows ?? []).map((row) => row.total_events));
  // periodDays belongs to the rows on display, not to a chip pressed since, so the note matches
  // what is shown.
  const cut = rows && describeDailyCut(rows, periodDays);
  return (
    <Card title="Uso por dia">
      {cut && <p className={widgets.small}>{cut}</p>}
      {rows?.length === 0 && <p className={widgets.small}>Sem uso diário no filtro.</p>}
      <div>
        {rows?.map((row) => (
          <div key={`${row.usage_day} ${row.area} ${row.tool_id}`} className={widgets.usage}>
            <UsageFigures
              name={`${formatUsageDay(row.usage_day)} - ${row.label || row.tool_id}`}
              total={row.total_events}
              about={`${row.area} - ${row.unique_users} usuário(s)`}
              largest={largest}
            />
          </div>
        ))}
      </div>
    </Card>
  );
}

interface ToolUsageRankRowProps {
  row: ToolUsageSummaryRow;
  largest: number;
  isSelected: boolean;
  onSelect: () => void;
}

/**
 * The whole row is one button, and aria-pressed tells assistive technology whether its tool is the
 * current filter.
 */
export function ToolUsageRankRow({ row, largest, isSelected, onSelect }: ToolUsageRankRowProps) {
  return (
    <button type="button" className={widgets.usage} aria-pressed={isSelected} onClick={onSelect}>
      <UsageFigures
        name={row.label || row.tool_id}
        total={row.total_events}
        about={`${row.area} - ${row.tool_id}`}
        extent={`${row.unique_users} usuário(s)`}
        lastUse={`${row.active_days} dia(s) ativo(s) - último uso ${formatAdminDateTime(row.last_used_at)}`}
        largest={largest}
      />
    </button>
  );
}
