import { hasExtension } from '../../core/fileNames';
import { countOf } from '../../core/format';
import { joinWords } from '../../core/texts';
import { importFormatRows, readFileText } from '../../import/formats';
import { importFile } from '../../import/importFile';
import type { ImportOptions } from '../../import/results';
import {
  type LeftOutShapes,
  parseVectorLayerFile,
  vectorLayerExtensions,
} from '../../registries/importedLayers';
import type { FileAnswer, ImportChoice, MapAddition } from './fileAnswer';
import { type FileAreas, readKmlAreas } from './kmlAreas';
import { showSurvey } from './showSurvey';

const noPolygons =
  'O arquivo não tem polígonos que o mapa saiba posicionar. Exporte a camada como polígonos em SIRGAS 2000 (EPSG:4674).';

const brokenFile = 'O arquivo termina no meio ou está danificado. Copie-o de novo do lugar de onde veio.';

export async function readMapFile(file: File): Promise<FileAnswer> {
  try {
    return (await readLayer(file)) ?? showSurvey(await importFile(file), file);
  } catch {
    return { kind: 'refusal', message: `Não foi possível ler "${file.name}".` };
  }
}

export async function readChosenPart({ file, kind }: ImportChoice, id: string): Promise<FileAnswer> {
  const options: ImportOptions = kind === 'ods' ? { odsSheet: id } : { pdfParcel: id };
  try {
    return showSurvey(await importFile(file, options), file);
  } catch {
    return { kind: 'refusal', message: 'Erro ao ler a seleção do arquivo.' };
  }
}

/** Reads a file of areas; undefined when it has none and may be a survey. */
async function readLayer(file: File): Promise<FileAnswer | undefined> {
  if (hasExtension(file.name, vectorLayerExtensions)) {
    const text = await readFileText(file);
    const { features, leftOut, isBroken } = parseVectorLayerFile(text, file.name);
    if (features.length > 0) return showAreas({ features, leftOut });
    if (isBroken) return { kind: 'refusal', message: brokenFile };
    // JSON without polygons is no survey either.
    if (/^\uFEFF?\s*\{/.test(text)) return { kind: 'refusal', message: noPolygons };
  }
  if (!hasExtension(file.name, importFormatRows.kml.extensions)) return undefined;
  const areas = readKmlAreas(await readFileText(file));
  return areas && showAreas(areas);
}

function showAreas({ features, leftOut }: FileAreas): MapAddition {
  return { kind: 'areas', features, isSurvey: false, caution: describeLeftOutShapes(leftOut) };
}

/** Names what the file has beside its areas; undefined when the map shows all of it. */
function describeLeftOutShapes({ points, lines, unread }: LeftOutShapes): string | undefined {
  const kinds = [
    [lines, 'linha', 'linhas'],
    [points, 'ponto', 'pontos'],
    [unread, 'área ou objeto sem contorno legível', 'áreas ou objetos sem contorno legível'],
  ] as const;
  const named = kinds.flatMap(([count, one, many]) => (count > 0 ? [countOf(count, one, many)] : []));
  return named.length > 0
    ? `O arquivo também tem ${joinWords(named)}; o mapa mostra só as áreas.`
    : undefined;
}
