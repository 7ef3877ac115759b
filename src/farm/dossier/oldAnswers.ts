import { dayMs, formatDay, formatShortDate, hourMs, isYoungerThan } from '../../core/dates';
import type { DossierCacheEntry } from '../dossierCache';
import type { ClimateSummary } from '../sources/climate';

/**
 * Until when an answer counts that isn't fresh any more; none for a fresh one. Screen and paper give an all-clear only
 * where this is none: an old answer tells nothing of the time after it.
 */

/** Of a source that is renewed every day. */
export const oldAnswerDay = (fetchedAt: number): string | undefined =>
  isYoungerThan(dayMs, fetchedAt) ? undefined : formatShortDate(fetchedAt);

/** The last day with figures, which is earlier than the day of the answer. */
export function endOfOldClimate({ data, fetchedAt }: DossierCacheEntry<ClimateSummary>): string | undefined {
  const lastDay = oldAnswerDay(fetchedAt) && data.dias.at(-1)?.date;
  return lastDay ? formatDay(lastDay) : undefined;
}

/** When the 48 hours ended in which fires were counted. */
export function endOfOldFirePeriod(fetchedAt: number): string | undefined {
  if (isYoungerThan(hourMs, fetchedAt)) return undefined;
  const day = formatShortDate(fetchedAt);
  if (!isYoungerThan(48 * hourMs, fetchedAt)) return day;
  return `${day} ${new Date(fetchedAt).toLocaleTimeString('pt-BR', { timeStyle: 'short' })}`;
}
