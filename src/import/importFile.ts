import { cleanTexts } from '../core/texts';
import { WorkerLost } from '../platform/workers/openWorker';
import { importFormats, isOfFormat, readFileText, type TextFormat } from './formats';
import { kmlImporter } from './kml/kmlImporter';
import { landstarImporter } from './landstar/landstarImporter';
import { csvImporter } from './list/csvImporter';
import { leastLostCharacters, noticeLostStretch } from './list/listFaults';
import {
  buildFatalImportResult,
  type ImportFormat,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type TextImporter,
} from './results';
import { listWarnings } from './surveyNotices';

const importers: Record<TextFormat, TextImporter> = {
  'landstar-html': landstarImporter,
  kml: kmlImporter,
  'generic-csv': csvImporter,
};

/** Text formats are told apart by their content; the first of equal scores wins. */
export const textImporters: readonly TextImporter[] = Object.values(importers);

/** Reads a picked file. Fails only when the content of a text file cannot be had. */
export async function importFile(file: File, options: ImportOptions = {}): Promise<ImportResult> {
  const { id: format, file: reader } = findFileReader(file) ?? {};
  if (!format || !reader) return importText(await readFileText(file), file.name, options);
  const { maxMegabytes, limitCode, subject, corruptMessage } = reader;
  if (file.size === 0) return buildFatalImportResult('EMPTY_FILE', 'O arquivo está vazio.', format);
  if (file.size > maxMegabytes * 2 ** 20) {
    return buildFatalImportResult(limitCode, `${subject} excede o limite de ${maxMegabytes} MB.`, format);
  }
  try {
    const result = cleanTexts(await reader.read(file, options));
    return { ...result, warnings: listWarnings(result) };
  } catch (error) {
    return failedResult(error, format, corruptMessage);
  }
}

const findFileReader = (file: File) =>
  importFormats.find((format) => format.file && isOfFormat(file, format));

/** Whether a file is read as bytes, by the reader its name or type asks for. */
export function isReadAsBytes(file: File): boolean {
  return findFileReader(file) !== undefined;
}

export function detectImporter(
  text: string,
  fileName: string,
): { parser: TextImporter; format: ImportFormat; confidence: number } {
  return textImporters
    .map((parser) => ({ parser, format: parser.id, confidence: parser.canParse(text, fileName) }))
    .reduce((best, other) => (other.confidence > best.confidence ? other : best));
}

/** Some programs fill the fields of a list up to a fixed width. Longer stretches are what got lost of a file. */
const fieldPadding = new RegExp(`(?<!\\0)\\0{1,${leastLostCharacters - 1}}(?=[;,\\t\\r\\n]|$)`, 'g');
/** How programs of the DOS days end a file. */
const endOfFile = /\x1A\s*$/;

export function importText(fileText: string, fileName: string, options: ImportOptions = {}): ImportResult {
  const text = fileText.replace(fieldPadding, '').replace(endOfFile, '');
  if (!text.trim()) return buildFatalImportResult('EMPTY_FILE', 'O arquivo está vazio.', 'unknown');
  const { parser, confidence } = detectImporter(text, fileName);
  try {
    refuseForeignText(text, fileName);
    const result = cleanTexts(parser.parse(text, fileName, options));
    const warnings = [...noticeLostStretch(text), ...listWarnings(result)];
    // Columns with names of their own, or named by the user, leave nothing to guess.
    const isGuess = confidence < 0.5 && !result.rawHeaders && !options.columnMapping;
    if (isGuess && !result.needsColumnMapping) {
      warnings.push({
        code: 'LOW_CONFIDENCE_FORMAT',
        message:
          'O formato do arquivo não foi reconhecido com certeza. Confira os pontos na prévia antes de continuar.',
      });
    }
    return { ...result, warnings };
  } catch (error) {
    return failedResult(
      error,
      parser.id,
      'Não foi possível ler o arquivo. Verifique se o formato está correto.',
    );
  }
}

function failedResult(error: unknown, format: ImportFormat, corruptMessage: string): ImportResult {
  if (error instanceof ImportParseError) return buildFatalImportResult(error.code, error.message, format);
  // The file is not to blame when its reader didn't come.
  const message = error instanceof WorkerLost ? error.message : corruptMessage;
  return buildFatalImportResult('CORRUPT_FILE', message, format);
}

const mapLayerAdvice =
  'Shapefile e GeoPackage não são lidos, nem compactados. No seu programa de mapas, salve a camada como KML (no mapa, GeoJSON também serve) e importe de novo.';
/** An archive names what it holds in plain letters. */
const hasMapLayer = (archive: string) => archive.startsWith('PK') && /\.(?:shp|gpkg)/i.test(archive);

/** Formats of other programs that surveyors send as they are, and what to do instead. */
const adviceByName: [RegExp, string][] = [
  // Also under the name of the KML that it holds.
  [
    /\.km[zl]$/i,
    'Arquivos KMZ não são lidos. No Google Earth, use "Salvar lugar como" e escolha o tipo KML.',
  ],
  [/\.xlsx?$/i, 'Planilhas do Excel não são lidas. Salve a tabela como CSV ou ODS e importe de novo.'],
  [/\.(shp|shx|dbf|gpkg)$/i, mapLayerAdvice],
  [/\.(zip|rar|7z)$/i, 'O arquivo está compactado. Extraia o levantamento e importe o que estiver dentro.'],
];

const listAdvice = 'exporte a lista de pontos como CSV ou TXT, com E e N, e importe de novo.';

/** Formats of other programs that are text, told by how they begin, and what to do instead. */
const adviceByBeginning: [RegExp, string][] = [
  // GSI, SDR and RW5.
  [
    /^\s*(?:\*?11\d{4}[+-]\w{8}|00NM|JB,NM)/,
    `O arquivo bruto da estação total ou da coletora não é lido. No equipamento ou no programa dele, ${listAdvice}`,
  ],
  [
    /<(?:LandXML|JOBFile)[\s>]/i,
    `Arquivos LandXML e JobXML não são lidos. No programa de origem, ${listAdvice}`,
  ],
  [
    /<gpx[\s>]/i,
    'Arquivos GPX não são lidos. Abra o arquivo no Google Earth, salve como KML e importe de novo.',
  ],
  [
    /^\s*\{[\s\S]*"type"\s*:/,
    'Arquivos GeoJSON com polígonos são lidos no mapa: toque em "Desenhar no Satélite" e importe o arquivo pelas camadas. Se o seu tem pontos ou linhas, salve a camada como KML.',
  ],
];

/** Throws for a text that no reader can take: with what to do instead, where its format is known. */
export function refuseForeignText(text: string, fileName: string): void {
  if (isBinaryText(text)) {
    const advice = hasMapLayer(text)
      ? mapLayerAdvice
      : adviceByName.find(([name]) => name.test(fileName))?.[1];
    throw advice ? new ImportParseError('CORRUPT_FILE', advice) : new Error('no text');
  }
  const start = text.slice(0, 2048);
  const foreignText = adviceByBeginning.find(([beginning]) => beginning.test(start))?.[1];
  if (foreignText) throw new ImportParseError('NO_POINTS_FOUND', foreignText);
}

/** What got lost of a list, which is still a text. */
const lostStretches = new RegExp(`\\0{${leastLostCharacters},}`, 'g');

/** A PDF, an archive or a picture under a text file's name. */
function isBinaryText(text: string): boolean {
  const start = text.slice(0, 4096).replace(lostStretches, '');
  const controls = start.match(/[\0-\x08\x0E-\x1F]/g)?.length ?? 0;
  return start.startsWith('%PDF-') || controls > start.length / 50;
}
