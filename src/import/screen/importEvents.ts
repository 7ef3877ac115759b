import { recordToolUsage } from '../../platform/usageLog';
import type { ImportResult } from '../results';

/** What the usage log is told of imports. */

const choiceEvents = [
  ['needsOdsSheetSelection', 'import_needs_ods_sheet', 'Importação pede perímetro ODS'],
  ['needsCadParcelSelection', 'import_needs_cad_parcel', 'Importação pede lote do desenho CAD'],
  ['needsPdfParcelSelection', 'import_needs_pdf_parcel', 'Importação pede parcela do PDF SIGEF'],
  ['needsColumnMapping', 'import_needs_mapping', 'Importação pede mapeamento'],
] as const;

const findChoice = (result: ImportResult) => choiceEvents.find(([need]) => result[need]);

/** Whether the user has to choose something before the file can be read whole. */
export const asksForChoice = (result: ImportResult) => findChoice(result) !== undefined;

export function recordFailure(label: string, metadata: Record<string, unknown>) {
  recordToolUsage('import', 'import_fail', 'error', { label, metadata });
}

/** What the file asks of the user before it can be read whole, or that it was read. */
export function recordResult(result: ImportResult) {
  const format = result.detectedFormat;
  const choice = findChoice(result);
  if (!choice) {
    const metadata = { format, points: result.points.length };
    recordToolUsage('import', 'import_success', 'success', { label: 'Importação com sucesso', metadata });
    return;
  }
  const [need, toolId, label] = choice;
  const metadata = need === 'needsColumnMapping' ? { format } : undefined;
  recordToolUsage('import', toolId, 'open', { label, metadata });
}
