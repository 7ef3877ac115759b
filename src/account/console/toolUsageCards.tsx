/*
 * Draws three cards of tool usage: a ranking of tools, their users and their days. While rows is
 * undefined a card shows neither rows nor the sentence for an empty list, which appears once an
 * empty list has come. The ranking holds no selection itself: it reports a click through onSelect,
 * and its owner hands back selectedId. The rows of all three are laid out by UsageFigures, and
 * where findLargest supplies a maximum they also get a bar.
 */
import { formatDay } from '../../core/dates';
import { Card } from '../../ui/Card';
import type { ToolUsageDailyRow, ToolUsageSummaryRow, ToolUsageUserRow } from './adminProcedures';
import { formatAdminDateTime, ShareBar } from './adminWidgets';
import widgets from './adminWidgets.module.css';
import styles from './toolUsageCards.module.css';

/** How much the tools are used: by tool, by user and by day. As long as the rows aren't read there are none. */

interface ToolRankingCardProps {
  rows?: ToolUsageSummaryRow[];
  lastEventAt?: string | null;
  selectedId: string | null;
  /**
   * Gets null when the selected tool is clicked again, which lifts the filter.
   */
  onSelect: (toolId: string | null) => void;
}

export function ToolRankingCard({ rows, lastEventAt, selectedId, onSelect }: ToolRankingCardProps) {
  // The bars are relative to the rows given here, so a narrower search rescales them.
  const largest = findLargest(rows);
  return (
    <Card title="Ranking de ferramentas">
      <div className={styles.hint}>
        <p>Clique numa ferramenta para filtrar usuários e dias.</p>
        <span>{formatAdminDateTime(lastEventAt)}</span>
      </div>
      {rows?.length === 0 && (
        <p className={widgets.small}>Nenhum uso registrado ainda. A coleta começa nos apps atualizados.</p>
      )}
      <div>
        {rows?.map((row) => (
          <ToolUsageRankRow
            key={`${row.area} ${row.tool_id}`}
            row={row}
            largest={largest}
            isSelected={row.tool_id === selectedId}
            onSelect={() => onSelect(row.tool_id === selectedId ? null : row.tool_id)}
          />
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
 * To assistive technology aria-pressed makes the row a toggle, which matches the second click that
 * deselects it.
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

/**
 * The label names the tool in the title; null leaves the title general. No largest is passed on,
 * so these rows have no bars.
 */
export function ToolUsersCard({ rows, toolLabel }: { rows?: ToolUsageUserRow[]; toolLabel: string | null }) {
  return (
    <Card title={`Usuários que mais usam ${toolLabel ? `- ${toolLabel}` : ''}`}>
      {rows?.length === 0 && <p className={widgets.small}>Nenhum usuário no filtro.</p>}
      <div>
        {rows?.map((row) => (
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

/** The note says which days the rows are of, where these aren't the whole period. */
export function ToolDaysCard({ rows, note }: { rows?: ToolUsageDailyRow[]; note?: string }) {
  // The maximum is taken over all rows, whatever their day or tool, so bars can be compared across
  // days.
  const largest = findLargest(rows);
  return (
    <Card title="Uso por dia">
      {note && <p className={widgets.small}>{note}</p>}
      {rows?.length === 0 && <p className={widgets.small}>Sem uso diário no filtro.</p>}
      <div>
        {rows?.map((row) => (
          <div key={`${row.usage_day} ${row.area} ${row.tool_id}`} className={widgets.usage}>
            <UsageFigures
              name={`${formatDay(row.usage_day)} - ${row.label || row.tool_id}`}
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
 * Without extent, the text before it gets the wide class. The check of largest is against
 * undefined, so a largest of 0 still draws a bar. With a largest of 120, a total of 30 gets a bar
 * of 25%, and a total of 1 gets 4% in place of 1%, the least that ShareBar draws.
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
 * Gives -Infinity for no rows, whether undefined or empty, but then there is no row to draw a bar
 * for. As a const it is set once the module has loaded, in time for the cards, which call it while
 * rendering.
 */
const findLargest = (rows: readonly { total_events: number }[] = []) =>
  Math.max(...rows.map((row) => row.total_events));
