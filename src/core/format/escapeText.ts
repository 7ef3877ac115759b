/** One function for each format that outside data enters: without it a name could end a tag, a cell or a formula. */

const markupEntities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export function escapeHtml(value: unknown): string {
  return String(value ?? '').replace(/[&<>"']/g, (character) => markupEntities[character]!);
}

/** For the SIGEF memorial page, which keeps the apostrophes of its angles readable. */
export function escapeMemorialHtml(text: string): string {
  return text.replace(/[&<>"]/g, (character) => markupEntities[character]!);
}

/**
 * Characters that no XML text may hold, escaped or not: word processors paste some of them as line breaks, and a text cut
 * within an emoji ends in half of one.
 */
const forbiddenInXml = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ud800-\udfff\ufffe\uffff]/gu;

export function removeForbiddenXml(value: unknown): string {
  return String(value ?? '').replace(forbiddenInXml, '');
}

/** For every text or attribute value in SVG, KML and other XML. */
export function escapeXml(value: unknown): string {
  return escapeMemorialHtml(removeForbiddenXml(value));
}

export function escapeCdata(value: unknown): string {
  return removeForbiddenXml(value).replaceAll(']]>', ']]]]><![CDATA[>');
}

/** For texts only. A number must not pass here: its minus sign would be taken for the start of a formula. */
export function escapeCsvCell(value: unknown): string {
  const text = String(value ?? '');
  // A spreadsheet would run such a text as a formula.
  const inert = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text;
  return /["\n\r;]/.test(inert) ? `"${inert.replaceAll('"', '""')}"` : inert;
}
