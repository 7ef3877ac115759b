import { notInformedText } from './format/formatText';

const monthNames = [
  'janeiro',
  'fevereiro',
  'março',
  'abril',
  'maio',
  'junho',
  'julho',
  'agosto',
  'setembro',
  'outubro',
  'novembro',
  'dezembro',
];

export function formatTodayLong(): string {
  return formatLongDate(new Date());
}

export function formatLongDatePtBr(value: string | number | Date | null | undefined): string {
  if (value == null) return notInformedText;
  // A day without a time would be read as UTC midnight: the day before in Brazil.
  const isDayOnly = typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);
  const date = new Date(isDayOnly ? `${value}T00:00` : value);
  return Number.isNaN(date.getTime()) ? notInformedText : formatLongDate(date);
}

function formatLongDate(date: Date): string {
  return `${String(date.getDate()).padStart(2, '0')} de ${monthNames[date.getMonth()]} de ${date.getFullYear()}`;
}

export function formatShortDate(time: number): string {
  return new Date(time).toLocaleDateString('pt-BR', { day: '2-digit', month: '2-digit', year: 'numeric' });
}

/** "2026-12-27", also with a time behind it, as "27/12/2026"; any other text stays as it is. */
export function formatDay(isoDay: string): string {
  return isoDay.replace(/^(\d{4})-(\d\d)-(\d\d).*/s, '$3/$2/$1');
}

/** "2026-12-27", as outside services write a day; in UTC. */
export const toIsoDay = (time: number | Date): string => new Date(time).toISOString().slice(0, 10);

/** The day and the time to the second. */
export function formatDateTime(time: string | Date): string {
  return new Date(time).toLocaleString('pt-BR');
}

/** Lengths of time are in milliseconds. */
export const hourMs = 3_600_000;
export const dayMs = 24 * hourMs;

/** A time ahead of the clock was written while the clock was wrong: nobody knows how old that is. */
export function isYoungerThan(lifetimeMs: number, time: number): boolean {
  const ageMs = Date.now() - time;
  return ageMs >= 0 && ageMs < lifetimeMs;
}
