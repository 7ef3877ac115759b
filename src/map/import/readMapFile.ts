import type { PublicFeature } from '../../core/earth/publicFeature';
import { type KmlShapes, readKmlShapes } from '../../core/files/kmlShapes';
import { hasExtension } from '../../core/format/fileNames';
import { countOf } from '../../core/format/format';
import type { SurveyPoint } from '../../core/records';
import { readCoordinateSystem } from '../../core/systems/coordinateSystem';
import { findNamedSystem } from '../../core/systems/namedSystem';
import { joinWords } from '../../core/texts';
import { importFormatRows, readFileText } from '../../import/formats';
import { importFile } from '../../import/importFile';
import type { ImportIssueCode, ImportOptions, ImportResult } from '../../import/results';
import { isLocalSurvey } from '../../import/screen/systemQuestion';
import {
  buildImportedFeature,
  type LeftOutShapes,
  parseVectorLayerFile,
  vectorLayerExtensions,
} from '../../registries/imported/importedLayers';
import { buildSurveyFeature } from '../../registries/imported/surveyFeature';

/** One of several sheets or parcels of a file. */
export interface ImportChoice {
  file: File;
  kind: 'ods' | 'pdf';
  options: readonly { id: string; name: string; pointCount: number; sub: string }[];
}

/** The areas of a file, with what the user should know of them. */
export interface MapAddition {
  kind: 'areas';
  features: readonly PublicFeature[];
  /** They are one survey instead of a layer. */
  isSurvey: boolean;
  caution?: string;
}

/** What a file brings onto the map, what is still to be chosen, or why nothing can be shown. */
export type FileAnswer =
  MapAddition | { kind: 'choice'; choice: ImportChoice } | { kind: 'refusal'; message: string };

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

/** The outline of a survey that was read from a file, or why the map can't show it. */
export function showSurvey(result: ImportResult, file: File): FileAnswer {
  const obstacle = describeObstacle(result);
  if (obstacle) return { kind: 'refusal', message: obstacle };
  const choice = findChoice(result, file);
  if (choice) return { kind: 'choice', choice };
  if (result.points.length < 3) {
    return {
      kind: 'refusal',
      message: 'O arquivo tem menos de 3 pontos — não forma um polígono para conferência.',
    };
  }
  const system = nameSystem(result);
  const feature = buildSurveyFeature(result, system, file.name);
  if (!feature) return { kind: 'refusal', message: describeUnplaced(system) };
  const doubts = result.warnings.filter(({ code }) => shapeDoubts.includes(code));
  const cautions = [describeAssumedZone(result.points, system), ...doubts.map(({ message }) => message)];
  const caution = cautions.filter(Boolean).join(' ') || undefined;
  return { kind: 'areas', features: [feature], isSurvey: true, caution };
}

/** North of the equator, points of no named zone lie nowhere in the usual one. */
const describeUnplaced = (system: string) =>
  readCoordinateSystem(system).projection === 'UTM'
    ? 'Não foi possível montar o polígono para conferência.'
    : 'O arquivo não informa o fuso, e os pontos não cabem no de costume. Use “Importar” na tela inicial para escolher fuso e hemisfério.';

/** Why the map can't show the file: it is damaged, lies nowhere, or leaves open what only the import screen asks. */
function describeObstacle(result: ImportResult): string | undefined {
  const fatal = result.errors.find((issue) => issue.fatal);
  if (fatal) return fatal.message;
  if (result.needsColumnMapping) {
    return 'Este CSV/TXT precisa de mapeamento de colunas. Use “Importar” na tela inicial para configurar as colunas.';
  }
  if (result.needsAxisOrder) {
    return 'Este CSV/TXT não diz qual coluna é E e qual é N. Use “Importar” na tela inicial para escolher pelo desenho.';
  }
  if (result.needsCoordinateSystem) {
    return 'Informe o datum e o fuso das coordenadas. Use “Importar” na tela inicial.';
  }
  if (result.points.length > 0 && isLocalSurvey(result)) {
    return 'O arquivo tem coordenadas locais, sem posição no mundo: o mapa não sabe onde mostrá-las.';
  }
  return undefined;
}

/** The warnings that concern the polygon's shape or place. */
const shapeDoubts: readonly ImportIssueCode[] = [
  'INCOMPLETE_FILE',
  'CAD_MULTIPLE_BOUNDARIES',
  'CAD_BOUNDARY_FALLBACK',
  'CAD_CURVES_STRAIGHTENED',
  'ZONE_METADATA_IGNORED',
  'DEGREES_MAY_BE_PACKED',
  'COORD_OUTSIDE_BRAZIL',
];

/** A text like "Fuso 23" is enough to place the points, though it isn't the full name that documents need. */
function nameSystem({ coordSystem, info, points }: ImportResult): string {
  const text = coordSystem ?? info?.coordinateSystem ?? '';
  if (readCoordinateSystem(text).projection !== 'UNKNOWN') return text;
  return findNamedSystem(text, points[0]?.n ?? Number.NaN) ?? text;
}

/** A warning for plane coordinates without a zone: in the wrong one the points lie hundreds of kilometres off. */
function describeAssumedZone([point]: readonly SurveyPoint[], systemText: string): string | undefined {
  const { projection, zone } = readCoordinateSystem(systemText);
  if (projection === 'UTM' || !point || Math.abs(point.e) <= 180) return undefined;
  return `O arquivo não informa o fuso: os pontos foram colocados no fuso ${zone}. Se for outro, use “Importar” na tela inicial.`;
}

function findChoice(result: ImportResult, file: File): ImportChoice | undefined {
  if (result.needsOdsSheetSelection) {
    return {
      file,
      kind: 'ods',
      options: result.odsSheetOptions.map(({ name, pointCount, layout }) => ({
        id: name,
        name,
        pointCount,
        sub: layout === 'sigef' ? 'Modelo SIGEF' : 'Planilha de pontos',
      })),
    };
  }
  if (result.needsPdfParcelSelection) {
    const options = result.pdfParcelOptions.map((option) => ({ ...option, sub: 'Memorial SIGEF' }));
    return { file, kind: 'pdf', options };
  }
  return undefined;
}

/** The areas of a file, and what it has beside them. */
export interface FileAreas {
  features: readonly PublicFeature[];
  leftOut: LeftOutShapes;
}

/** The areas of a KML. Undefined when it has none, or is the drawing of one survey, which is read as such. */
export function readKmlAreas(text: string): FileAreas | undefined {
  const shapes = readKmlShapes(text);
  if (!shapes || isOneSurvey(shapes)) return undefined;
  const { areas, points, lineCount } = shapes;
  const features = areas.flatMap(({ name, data, polygons }) => {
    const geometry =
      polygons.length === 1
        ? { type: 'Polygon', coordinates: polygons[0] }
        : { type: 'MultiPolygon', coordinates: polygons };
    const properties = name ? { ...data, nome: name } : data;
    return buildImportedFeature({ type: 'Feature', geometry, properties }, { layerName: name }) ?? [];
  });
  if (features.length === 0) return undefined;
  return {
    features,
    leftOut: { points: points.length, lines: lineCount, unread: areas.length - features.length },
  };
}

/**
 * Whether a KML has one outline, alone or with a pin at each corner: read as a survey its vertices keep their names.
 */
function isOneSurvey({ areas, points, lineCount }: KmlShapes): boolean {
  const [ring, ...others] = areas.flatMap(({ polygons }) => polygons.flat());
  if (!ring || others.length > 0 || lineCount > 0) return false;
  const corners = ring.slice(0, -1).map(([lon, lat]) => [lon, lat]);
  return points.length === 0 || String(points) === String(corners);
}
