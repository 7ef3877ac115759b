import { decodeText } from '../core/files/decodeText';
import { hasExtension } from '../core/format/fileNames';
import type { SurveyFormat } from '../core/records';
import type { CadFormat } from './drawing/cadPoints';
import type { CadDrawing } from './drawing/cadRecords';
import type { ImportFormat, ImportIssueCode, ImportOptions, ImportResult } from './results';

/** Reads a format that is told by the file's name or type; its parser is loaded when such a file is picked. */
interface FileReader {
  /** The readers of ODS and PDF files have limits of their own against files that unpack to much more. */
  maxMegabytes: number;
  limitCode: ImportIssueCode;
  /** Begins the sentence that refuses a larger file. */
  subject: string;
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
  /** In lower case. */
  extensions: readonly string[];
  mediaType?: string;
  /** The line in the list of supported formats; a format without one is told in another's. */
  hint?: [lead: string, text: string];
  /** Asks for its lot and zone on the import screen: the map doesn't offer it. */
  isDrawing?: true;
  /** All others are texts, told apart by their content: `importFile.ts` has their importers. */
  file?: FileReader;
}

/** Every file that a survey can come from, a row each. */
export const importFormatRows = {
  ods: {
    label: 'Planilha ODS (pontos/SIGEF)',
    fileKind: 'ODS',
    surveyFormat: 'ODS',
    extensions: ['.ods'],
    hint: ['ODS:', 'Planilha de pontos ou modelo oficial SIGEF'],
    file: {
      maxMegabytes: 20,
      limitCode: 'ODS_LIMIT_EXCEEDED',
      subject: 'A planilha ODS',
      corruptMessage: 'Não foi possível ler a planilha ODS. Verifique se o arquivo está íntegro.',
      async read(file, options) {
        const { importOds } = await import('./sheets/odsImporter');
        return importOds(await readFileBytes(file), file.name, options);
      },
    },
  },
  'sigef-pdf': {
    label: 'Memorial SIGEF (PDF)',
    fileKind: 'PDF SIGEF',
    surveyFormat: 'SIGEF_PDF',
    extensions: ['.pdf'],
    mediaType: 'application/pdf',
    hint: ['PDF:', 'Memorial descritivo oficial SIGEF com texto selecionável'],
    file: {
      maxMegabytes: 20,
      limitCode: 'PDF_LIMIT_EXCEEDED',
      subject: 'O PDF SIGEF',
      corruptMessage: 'Não foi possível ler o PDF SIGEF. Verifique se o arquivo está íntegro.',
      async read(file, options) {
        const { parseSigefPdf } = await import('./sigefPdf/sigefPdfImporter');
        return parseSigefPdf(await readFileBytes(file), file.name, options);
      },
    },
  },
  'landstar-html': {
    label: 'LandStar 7/8 (HTML)',
    fileKind: 'LandStar',
    extensions: ['.html', '.htm'],
    hint: ['LandStar 7/8:', 'Relatório HTML da coletora'],
  },
  'generic-csv': {
    label: 'CSV/TXT genérico',
    fileKind: 'CSV',
    extensions: ['.csv', '.txt', '.dat', '.asc'],
    hint: ['CSV / TXT / DAT / ASC:', 'Arquivos com coordenadas'],
  },
  kml: {
    label: 'KML',
    fileKind: 'KML',
    extensions: ['.kml'],
    hint: ['KML:', 'Arquivo KML com pontos GPS'],
  },
  dxf: {
    label: 'Desenho CAD (DXF)',
    fileKind: 'DXF',
    extensions: ['.dxf'],
    isDrawing: true,
    hint: ['DXF / DWG:', 'Desenho CAD (AutoCAD e similares) com a poligonal'],
    file: {
      maxMegabytes: 30,
      limitCode: 'CAD_LIMIT_EXCEEDED',
      subject: 'O arquivo DXF',
      corruptMessage: 'Não foi possível ler o arquivo DXF. Verifique se o arquivo está íntegro.',
      async read(file, options) {
        const { getDxfDrawing, parseDxfDrawing } = await import('./drawing/dxfImporter');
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
    isDrawing: true,
    file: {
      maxMegabytes: 30,
      limitCode: 'CAD_LIMIT_EXCEEDED',
      subject: 'O arquivo DWG',
      corruptMessage: 'Não foi possível ler o arquivo DWG. Salve como DXF no seu CAD e tente de novo.',
      async read(file, options) {
        const { getDwgDrawing, parseDwgDrawing } = await import('./drawing/dwgImporter');
        return loadCadDrawingCached(
          file,
          'dwg',
          async () => getDwgDrawing(await readFileBytes(file)),
          (drawing) => parseDwgDrawing(drawing, options),
        );
      },
    },
  },
} satisfies Record<Exclude<ImportFormat, 'unknown'>, ImportFormatRow>;

/** The formats that are read as text. */
export type TextFormat = {
  [Id in keyof typeof importFormatRows]: (typeof importFormatRows)[Id] extends { file: FileReader }
    ? never
    : Id;
}[keyof typeof importFormatRows];

/** In the order in which the file dialog's extensions are shown. */
export const importFormats = Object.entries<ImportFormatRow>(importFormatRows).map(([id, row]) => ({
  ...row,
  id: id as ImportFormat,
}));

export const findImportFormat = (id: ImportFormat): ImportFormatRow | undefined =>
  importFormats.find((format) => format.id === id);

/** What a file dialog offers, as its `accept` has it. */
export const listFileTypes = (formats: readonly ImportFormatRow[]): string =>
  formats
    .flatMap(({ extensions, mediaType }) => [...extensions, ...(mediaType ? [mediaType] : [])])
    .join(',');

type NamedFile = Pick<File, 'name' | 'type'>;

export const isOfFormat = ({ name, type }: NamedFile, { extensions, mediaType }: ImportFormatRow): boolean =>
  hasExtension(name, extensions) ||
  (mediaType !== undefined && type.toLowerCase().replace(/;.*/s, '').trim() === mediaType);

export const isPdfFile = (file: NamedFile): boolean => isOfFormat(file, importFormatRows['sigef-pdf']);

// --- The drawing that was read last ---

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

// --- Picked files ---

export const readFileBytes = async (file: File) => new Uint8Array(await file.arrayBuffer());

/** The text of a picked file, whatever encoding its program wrote. */
export async function readFileText(file: File): Promise<string> {
  return decodeText(await readFileBytes(file));
}
