/** A day as written; an instant as its day where the device is. */
export function formatReportDate(text: string | undefined): string {
  const given = text?.trim();
  if (!given) return 'não informada';
  const [, ...day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(given) ?? [];
  if (day.length > 0) return day.reverse().join('/');
  // The platform reads a year out of almost any text.
  const date = new Date(/^\d{4}-\d{2}-\d{2}T/.test(given) ? given : Number.NaN);
  if (Number.isNaN(date.getTime())) return given;
  return [date.getDate(), date.getMonth() + 1, date.getFullYear()]
    .map((part) => String(part).padStart(2, '0'))
    .join('/');
}
