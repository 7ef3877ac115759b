import type { SurveyFormat } from '../core/records';
import type { CadDrawing } from './cadRecords';
import { csvImporter } from './csvImporter';
import { kmlImporter } from './kmlImporter';
import { landstarImporter } from './landstarImporter';
import { readFileBytes, readFileText } from './pickedFile';
import type { ImportFormat, ImportIssueCode, ImportOptions, ImportResult, TextImporter } from './results';

/** Reads a format that is told by the file's name or type; its parser is loaded when such a file is picked. */
interface FileReader {
  accepts(file: File): boolean;
  maxMegabytes: number;
  limitIssue: [code: ImportIssueCode, message: string];
  corruptMessage: string;
  read(file: File, options: ImportOptions): Promise<ImportResult>;
}

interface ImportFormatRow {
  /** Told after "Formato:" once a file was read. */
  label: string;
  /** What documents call the file that a survey came from. */
  fileKind: string;
  /** How stored projects name a survey's source; every other file is an "LS7". */
  surveyFormat?: SurveyFormat;
  extensions: readonly string[];
  /** The line in the list of supported formats; a format without one is told in another's. */
  hint?: [lead: string, text: string];
  text?: TextImporter;
  file?: FileReader;
}

const hasExtension = (extension: string) => (file: File) => file.name.toLowerCase().endsWith(extension);

export function isPdfFile(file: Pick<File, 'name' | 'type'>): boolean {
  return /\.pdf$/i.test(file.name) || file.type.toLowerCase().split(';')[0]!.trim() === 'application/pdf';
}

/** Every file that a survey can come from, a row each. */
const rows: Record<Exclude<ImportFormat, 'unknown'>, ImportFormatRow> = {
  ods: {
    label: 'Planilha ODS (pontos/SIGEF)',
    fileKind: 'ODS',
    surveyFormat: 'ODS',
    extensions: ['.ods'],
    hint: ['ODS:', 'Planilha de pontos ou modelo oficial SIGEF'],
    file: {
      accepts: hasExtension('.ods'),
      maxMegabytes: 20,
      limitIssue: ['ODS_LIMIT_EXCEEDED', 'A planilha ODS excede o limite de 20 MB.'],
      corruptMessage: 'Não foi possível ler a planilha ODS. Verifique se o arquivo está íntegro.',
      async read(file, options) {
        const { importOds } = await import('./odsImporter');
        return importOds(await readFileBytes(file), file.name, options);
      },
    },
  },
  'sigef-pdf': {
    label: 'Memorial SIGEF (PDF)',
    fileKind: 'PDF SIGEF',
    surveyFormat: 'SIGEF_PDF',
    extensions: ['.pdf'],
    hint: ['PDF:', 'Memorial descritivo oficial SIGEF com texto selecionável'],
    file: {
      accepts: isPdfFile,
      maxMegabytes: 20,
      limitIssue: ['PDF_LIMIT_EXCEEDED', 'O PDF SIGEF excede o limite de 20 MB.'],
      corruptMessage: 'Não foi possível ler o PDF SIGEF. Verifique se o arquivo está íntegro.',
      async read(file, options) {
        const { parseSigefPdf } = await import('./sigefPdfImporter');
        return parseSigefPdf(await readFileBytes(file), file.name, options);
      },
    },
  },
  'landstar-html': {
    label: 'LandStar 7/8 (HTML)',
    fileKind: 'LandStar',
    extensions: landstarImporter.extensions,
    hint: ['LandStar 7/8:', 'Relatório HTML da coletora'],
    text: landstarImporter,
  },
  'generic-csv': {
    label: 'CSV/TXT genérico',
    fileKind: 'CSV',
    extensions: csvImporter.extensions,
    hint: ['CSV / TXT / DAT / ASC:', 'Arquivos com coordenadas'],
    text: csvImporter,
  },
  kml: {
    label: 'KML',
    fileKind: 'KML',
    extensions: kmlImporter.extensions,
    hint: ['KML:', 'Arquivo KML com pontos GPS'],
    text: kmlImporter,
  },
  dxf: {
    label: 'Desenho CAD (DXF)',
    fileKind: 'DXF',
    extensions: ['.dxf'],
    hint: ['DXF / DWG:', 'Desenho CAD (AutoCAD e similares) com a poligonal'],
    file: {
      accepts: hasExtension('.dxf'),
      maxMegabytes: 30,
      limitIssue: ['CAD_LIMIT_EXCEEDED', 'O arquivo DXF excede o limite de 30 MB.'],
      corruptMessage: 'Não foi possível ler o arquivo DXF. Verifique se o arquivo está íntegro.',
      async read(file, options) {
        const { getDxfDrawing, parseDxfDrawing } = await import('./dxfImporter');
        return loadCadDrawingCached(
          file,
          'dxf',
          async () => getDxfDrawing(await readFileText(file)),
          (drawing) => parseDxfDrawing(drawing, options),
        );
      },
    },
  },
  dwg: {
    label: 'Desenho CAD (DWG)',
    fileKind: 'DWG',
    extensions: ['.dwg'],
    file: {
      accepts: hasExtension('.dwg'),
      maxMegabytes: 30,
      limitIssue: ['CAD_LIMIT_EXCEEDED', 'O arquivo DWG excede o limite de 30 MB.'],
      corruptMessage: 'Não foi possível ler o arquivo DWG. Salve como DXF no seu CAD e tente de novo.',
      async read(file, options) {
        const { getDwgDrawing, parseDwgDrawing } = await import('./dwgImporter');
        return loadCadDrawingCached(
          file,
          'dwg',
          async () => getDwgDrawing(await readFileBytes(file)),
          (drawing) => parseDwgDrawing(drawing, options),
        );
      },
    },
  },
};

/** In the order in which the file dialog's extensions are shown. */
export const importFormats = Object.entries(rows).map(([id, row]) => ({ ...row, id: id as ImportFormat }));

export const findImportFormat = (id: ImportFormat): ImportFormatRow | undefined =>
  importFormats.find((format) => format.id === id);

let lastCadDrawing: { key: string; format: 'dxf' | 'dwg'; drawing: CadDrawing } | undefined;

/** Choosing a lot imports the same file again: its drawing is remembered, so that it is decoded once. */
export async function loadCadDrawingCached(
  file: Pick<File, 'name' | 'size' | 'lastModified'>,
  format: 'dxf' | 'dwg',
  read: () => Promise<CadDrawing>,
  convert: (drawing: CadDrawing) => ImportResult,
): Promise<ImportResult> {
  const key = `${file.name}:${file.size}:${file.lastModified}`;
  if (lastCadDrawing?.key === key && lastCadDrawing.format === format) return convert(lastCadDrawing.drawing);
  const drawing = await read();
  lastCadDrawing = { key, format, drawing };
  return convert(drawing);
}
