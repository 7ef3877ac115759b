import { type DxfRecord, dxfGroupText } from './dxfRecords';

const cadSigns: Record<string, string> = { '%': '%', d: '°', p: '±', c: '⌀' };

/** A text as it is drawn: "%%uLOTE 1%%u" is underlined, and "\\U+00C1" is one letter. */
export function decodeCadText(text: string): string {
  return text
    .replace(/\\U\+([0-9a-f]{4})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))
    .replace(/%%(\d{3}|[%a-z])/gi, (_, code: string) =>
      /\d/.test(code) ? String.fromCharCode(Number(code)) : (cadSigns[code.toLowerCase()] ?? ''),
    );
}

/** What stands one over the other: a fraction, or with one half blank a raised or lowered sign as in "m2". */
function joinStacked(text: string): string {
  const halves = text.split(/[#^/]/).map((half) => half.trim());
  return halves.filter(Boolean).join('/');
}

/**
 * The codes within a multi-line text: a character that would else begin or enclose one; a blank; stacked characters; lines
 * under, over and through the letters, which no semicolon ends; all other formatting; its bounds.
 */
const mtextCode = /\\([\\{}])|(\\[P~])|\\S([^;{}\\]*);|\\[LlOoKk]|\\[A-Za-z][^;{}\\]*;|[{}]/g;

/** The words of a multi-line text on one line, without formatting codes. */
export function cleanMtext(text: string): string {
  return decodeCadText(text)
    .replace(mtextCode, (_, character?: string, blank?: string, stacked?: string) =>
      blank ? ' ' : (character ?? joinStacked(stacked ?? '')),
    )
    .trim();
}

/** What a TEXT or MTEXT says. The latter's long texts are cut into several groups, the last of them with code 1. */
export function readDxfText({ type, codes }: DxfRecord): string {
  if (type !== 'MTEXT') return decodeCadText(codes.find(({ code }) => code === 1)?.val ?? '');
  const parts = codes.filter(({ code }) => code === 1 || code === 3);
  return cleanMtext(parts.map(({ val }) => val).join(''));
}

/** The first value and the last tag count: embedded texts repeat the groups. */
export function readDxfAttribute(record: DxfRecord): { tag: string; value: string } {
  return {
    tag: record.codes.findLast(({ code }) => code === 2)?.val ?? '',
    value: dxfGroupText(record, 1),
  };
}

/** What a text, or an attribute of a title block, tells; empty for any other record. */
export function readDxfRemark(record: DxfRecord): string {
  if (record.type === 'TEXT' || record.type === 'MTEXT') return readDxfText(record);
  if (record.type !== 'ATTRIB') return '';
  const { tag, value } = readDxfAttribute(record);
  return `${tag}: ${decodeCadText(value)}`;
}
