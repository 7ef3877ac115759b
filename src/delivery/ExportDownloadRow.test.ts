/*
 * Pins the usage ids, which analytics group by: no accents, no underscore at the end, and a
 * fallback where a label has neither letters nor digits.
 */
import { expect, test } from 'vitest';
import { buildExportEventId } from './ExportDownloadRow';

test.each([
  ['Memorial Descritivo (PDF)', 'export_memorial_descritivo_pdf'],
  ['Relatório de Qualidade GNSS/RTK (PDF)', 'export_relatorio_de_qualidade_gnss_rtk_pdf'],
  ['—', 'export_arquivo'],
])('the usage id of %s', (label, id) => {
  expect(buildExportEventId(label)).toBe(id);
});
