import type { CadFormat } from './drawing/cadPoints';
import type { CadDrawing } from './drawing/cadRecords';
import type { ImportResult } from './results';

let lastCadDrawing: { key: string; format: CadFormat; drawing: CadDrawing } | undefined;

/** Choosing a lot imports the same file again: its drawing is remembered, so that it is decoded once. */
export async function loadCadDrawingCached(
  file: Pick<File, 'name' | 'size' | 'lastModified'>,
  format: CadFormat,
  read: () => Promise<CadDrawing>,
  convert: (drawing: CadDrawing) => ImportResult,
): Promise<ImportResult> {
  const key = `${file.name}:${file.size}:${file.lastModified}`;
  if (lastCadDrawing?.key === key && lastCadDrawing.format === format) return convert(lastCadDrawing.drawing);
  const drawing = await read();
  lastCadDrawing = { key, format, drawing };
  return convert(drawing);
}
