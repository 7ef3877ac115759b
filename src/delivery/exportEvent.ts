import { removeAccents } from '../core/texts';

/** The usage id of a download row, such as "export_memorial_descritivo_pdf". */
export function buildExportEventId(label: string): string {
  const slug = removeAccents(label)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
  return `export_${slug || 'arquivo'}`;
}
