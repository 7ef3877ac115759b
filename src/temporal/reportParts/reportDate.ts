/** Writes a day or an instant as DD/MM/YYYY, in the device's own time zone. Any other text stays as it is. */
export function formatReportDate(text: string | undefined): string {
  const given = text?.trim();
  if (!given) return 'não informada';
  const [, ...day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(given) ?? [];
  if (day.length > 0) return day.reverse().join('/');
  // `Date` makes a date out of almost any text with a number: only real instants are given to it.
  const date = new Date(/^\d{4}-\d{2}-\d{2}T/.test(given) ? given : Number.NaN);
  if (Number.isNaN(date.getTime())) return given;
  return [date.getDate(), date.getMonth() + 1, date.getFullYear()]
    .map((part) => String(part).padStart(2, '0'))
    .join('/');
}
