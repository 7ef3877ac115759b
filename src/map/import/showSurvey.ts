import { readCoordinateSystem } from '../../core/coordinateSystem';
import type { SurveyPoint } from '../../core/records';
import { findNamedSystem } from '../../import/namedSystem';
import type { ImportIssueCode, ImportResult } from '../../import/results';
import { isLocalSurvey } from '../../import/screen/systemQuestion';
import { buildSurveyFeature } from '../../registries/surveyFeature';
import type { FileAnswer, ImportChoice } from './fileAnswer';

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
