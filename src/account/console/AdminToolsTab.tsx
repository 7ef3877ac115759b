/*
 * Shows how the tools are used: totals, a ranking of tools, the heaviest users and the use by day.
 * One filter of period, search text and tool drives four requests, whose answers arrive as one set
 * together with the filter they were asked for. Until a new set is there the old figures stay on
 * the page, and comparing the two filters tells whether to say that others are loading. Choosing a
 * tool in the ranking narrows the users and the days but not the ranking itself.
 */
import { useState } from 'react';
import { formatDay } from '../../core/dates';
import { missingMark } from '../../core/format/formatText';
import { StatCard, StatRow } from '../../ui/Card';
import { useLatestAnswer } from '../../ui/hooks/useLatestAnswer';
import { useSettled } from '../../ui/hooks/useSettled';
import {
  fetchToolUsageOverview,
  listToolUsageDaily,
  listToolUsageSummary,
  listToolUsageUsers,
  type ToolUsageDailyRow,
} from './adminProcedures';
import { AdminChip, AdminReadFailure, type AdminReading, AdminSearchInput } from './adminWidgets';
import widgets from './adminWidgets.module.css';
import { ToolDaysCard, ToolRankingCard, ToolUsersCard } from './toolUsageCards';

const periodsDays = [7, 30, 90];
/**
 * The daily list covers at most this many days, whatever longer period is chosen.
 */
const maxDailyPeriodDays = 30;
const mostTools = 120;
const mostUsers = 80;
/**
 * Sent as the limit and compared with the number of rows received, to tell whether the list may
 * have been cut.
 */
const mostDailyRows = 120;

interface ToolFilter {
  days: number;
  search: string;
  /**
   * Null stands for every tool.
   */
  toolId: string | null;
}

const firstFilter: ToolFilter = { days: 30, search: '', toolId: null };

export function AdminToolsTab({ refreshCount, onRetry }: AdminReading) {
  const [filter, setFilter] = useState(firstFilter);
  const { days, search, toolId } = filter;
  // Builds on the filter of this render, so parts that change together belong in one call; a
  // second call would undo the first.
  const change = (part: Partial<ToolFilter>) => setFilter({ ...filter, ...part });
  const usage = useToolUsage(filter, refreshCount);
  // The filter the visible figures belong to, which can lag behind the chosen one. The note on the
  // days uses its period, so it fits the rows beside it.
  const shown = usage?.filter;
  // Before the first answer shown is undefined, so the first comparison is already true and the
  // others are not reached.
  const isOutdated = shown?.days !== days || shown.search !== search || shown.toolId !== toolId;
  // Undefined while nothing is read or when this reading failed; the counts then show the missing
  // mark. With an overview that lacks a figure they show 0.
  const overview = usage?.figures.overview.data;
  const summary = usage?.figures.summary.data;
  const daily = usage?.figures.daily.data;
  // Unknown is never zero.
  const showCount = (count: number | undefined) => count ?? (overview ? 0 : missingMark);
  // The id stands in when the tool has no label or is not among the summary rows, for instance
  // because the search left it out.
  const toolLabel = toolId && (summary?.find((row) => row.tool_id === toolId)?.label || toolId);

  return (
    <>
      <AdminSearchInput
        value={search}
        onChange={(text) => change({ search: text })}
        placeholder="Buscar por ferramenta, área, usuário ou e-mail"
      />
      <div className={widgets.chips}>
        {periodsDays.map((period) => (
          <AdminChip key={period} isChosen={period === days} onClick={() => change({ days: period })}>
            {period} dias
          </AdminChip>
        ))}
        {toolId && <AdminChip onClick={() => change({ toolId: null })}>Limpar filtro</AdminChip>}
      </div>
      {isOutdated && (
        <p role="status" className={widgets.small}>
          Carregando…
        </p>
      )}
      {usage && <AdminReadFailure answers={Object.values(usage.figures)} onRetry={onRetry} />}
      <StatRow>
        <StatCard label="Eventos" value={showCount(overview?.total_events)} />
        <StatCard label="Usuários" value={showCount(overview?.unique_users)} />
        <StatCard label="Ferramentas" value={showCount(overview?.unique_tools)} />
      </StatRow>
      <ToolRankingCard
        rows={summary}
        lastEventAt={overview?.last_event_at}
        selectedId={toolId}
        onSelect={(id) => change({ toolId: id })}
      />
      <ToolUsersCard rows={usage?.figures.users.data} toolLabel={toolLabel} />
      <ToolDaysCard rows={daily} note={shown && daily && describeDailyCut(daily, shown.days)} />
    </>
  );
}

/** The figures and what they are for. While others are read these stay: with millions of events that takes seconds. */
function useToolUsage({ days, search: typed, toolId }: ToolFilter, refreshCount: number) {
  // Requests follow the text once typing has paused, not each letter.
  const search = useSettled(typed);
  return useLatestAnswer([days, search, toolId, refreshCount], async () => {
    // The four run side by side and are shown together, so no card is of another filter than its
    // neighbour. The summary is not given the chosen tool, which keeps the others in the ranking
    // to choose from.
    const [overview, summary, users, daily] = await Promise.all([
      fetchToolUsageOverview(days),
      listToolUsageSummary(days, search, mostTools),
      listToolUsageUsers(days, toolId, search, mostUsers),
      listToolUsageDaily(Math.min(days, maxDailyPeriodDays), toolId, mostDailyRows),
    ]);
    // Returns the values the request was made with, not those chosen by the time it ends.
    return { filter: { days, search, toolId }, figures: { overview, summary, users, daily } };
  });
}

/** Which days the rows are of, where they may not be all of the period; the newest day comes first. */
function describeDailyCut(rows: ToolUsageDailyRow[], periodDays: number): string | undefined {
  // A full list cannot be told from a cut one, so 120 rows already count as cut. With 100 rows of
  // 31/12/2026 and 20 of 30/12/2026 the note says "de 30/12/2026 a 31/12/2026".
  if (rows.length >= mostDailyRows) {
    const days = rows.map((row) => formatDay(row.usage_day));
    // Relies on the rows' order; neither end can be missing, as there are at least 120 rows here.
    const [newest, oldest] = [days[0], days.at(-1)];
    const shownDays = oldest === newest ? newest : `de ${oldest} a ${newest}`;
    return `Primeiras ${mostDailyRows} linhas: ${shownDays}.`;
  }
  // A period of 90 days gives "Últimos 30 dias."; 7 and 30 need no note.
  return periodDays > maxDailyPeriodDays ? `Últimos ${maxDailyPeriodDays} dias.` : undefined;
}
