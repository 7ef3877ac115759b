/*
 * Reads DXF text in two steps: the text becomes a CadDrawing, which a second call converts to an
 * import result, so one extracted drawing can be converted again with other options.
 */
import { type ImportOptions, ImportParseError, type ImportResult } from '../results';
import { convertCadDrawing } from './cadDrawing';
import type { CadDrawing } from './cadRecords';
import { DamagedDxfError, extractDxfDrawing } from './dxfDrawing';

/** Throws an ImportParseError for a binary or damaged file. */
export function getDxfDrawing(text: string): CadDrawing {
  try {
    return extractDxfDrawing(text);
  } catch (error) {
    // Other errors pass unchanged, so a programming fault isn't reported as a damaged file.
    if (!(error instanceof DamagedDxfError)) throw error;
    throw new ImportParseError(
      'CORRUPT_FILE',
      'Não foi possível ler o arquivo DXF. Verifique se ele está íntegro (formato ASCII).',
    );
  }
}

export function parseDxfDrawing(drawing: CadDrawing, options: ImportOptions = {}): ImportResult {
  return convertCadDrawing(drawing, 'dxf', options);
}
