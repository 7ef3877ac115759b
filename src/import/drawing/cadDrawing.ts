/*
 * Turns a parsed CAD drawing into an import result: the points of one boundary, or a question that
 * lists lots to choose from. Positions are filtered and converted first, then split by layer
 * visibility, and the part taken for the property goes through a single reading path. That path
 * rebuilds the lots, looks for an outline around them and otherwise settles for one boundary. A
 * choice comes back as an id in the options and the reading runs again from the start, so the same
 * drawing has to give the same ids. Doubts travel as warnings beside the result.
 */
import { formatAsHectares } from '../../core/format/format';
import { type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { numberRepeats } from '../../core/lists';
import {
  askUser,
  type CadParcelOption,
  cadMarkersParcelId,
  cadOutlineParcelId,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
} from '../results';
import { chooseCadBoundary, describeUnreadBlocks } from './cadBoundary';
import {
  type CadLotReconstruction,
  closesLand,
  findLotsOutline,
  isOfSheet,
  type LotsOutline,
  rebuildLots,
} from './cadLots';
import { areNamedMarkers, isAtLeastHalf, joinMarkers } from './cadMarkers';
import {
  convertToMetres,
  dropWhatLiesAtOrigin,
  findDrawingSystem,
  hasFinitePosition,
  isGeographicVertexSet,
  keepFinitePositions,
  type MetricDrawing,
  noticeUnreadDatum,
} from './cadPlacement';
import { buildCadPoints, type CadFormat, type CadSource, noticeHiddenLayers } from './cadPoints';
import { type CadDrawing, type CadLot, partByLayer } from './cadRecords';
import { type CornerNames, findCornerNames, listNameTexts } from './cornerNames';
import type { CadLotSkipReason } from './lineNetwork';
import { isSameArea, isUprightRing } from './outlines';

/** The points of one boundary, or the lots to choose from. Throws an ImportParseError when there is neither. */
export function convertCadDrawing(
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions = {},
): ImportResult {
  // Filtering comes before the conversion, so that no coordinate that isn't a number enters the
  // scaling and measuring below.
  const { drawing: metric, otherUnit } = convertToMetres(keepFinitePositions(drawing));
  const whole = dropWhatLiesAtOrigin(metric);
  const { shown, hidden } = partByLayer(whole);
  const propertyLayers = findPropertyLayers(shown, hidden);
  // Hidden layers are read together with the shown ones when the property seems to lie there. In
  // doubt only the shown part is read, and a warning says so.
  const source = {
    drawing: joinMarkers(propertyLayers === 'hidden' ? whole : shown),
    hidden: joinMarkers(hidden),
    format,
    options,
  };
  // Asks the drawing as it was passed in, because the filtered copy can't tell which corners had
  // no finite position.
  const isDamaged = drawing.incomplete || hasLostCorners(drawing);
  const result = isDamaged ? readDamagedPlan(source) : readPlan(source);
  const warnings = [
    ...(isDamaged ? [damageNotice] : []),
    ...noticeUnit(otherUnit),
    ...noticeUnreadDatum(drawing),
    ...noticeHiddenLayers(propertyLayers === 'hidden' ? ['a poligonal'] : []),
    ...(propertyLayers === 'unsure' ? [sheetNotice] : []),
    ...result.warnings,
  ];
  // The combined list has to follow the spread: it already ends with the result's own warnings and
  // replaces them.
  return { ...result, warnings };
}

/** What is hidden isn't the property, unless nothing else is there: a sheet's frame, title block or grid is no land. */
function findPropertyLayers(shown: CadDrawing, hidden: CadDrawing): 'shown' | 'hidden' | 'unsure' {
  // Only polylines, points and inserts count here: hidden layers with nothing but texts leave the
  // answer at 'shown'.
  if (hidden.polylines.length + hidden.points.length + hidden.inserts.length === 0) return 'shown';
  const { vertices = [] } = chooseCadBoundary(shown) ?? {};
  const isDrawn = vertices.length >= 3;
  // A lot may run along the sheet, too: its corners have names.
  const areNamed = () =>
    isAtLeastHalf(findCornerNames(vertices, shown).names.filter(Boolean).length, vertices.length);
  // Corner names are looked up only for an upright outline, and closed land is searched for only
  // when the outline itself doesn't settle the matter. On a rectangle, two named corners of four
  // are enough.
  if ((isDrawn && (!isUprightRing(vertices) || areNamed())) || closesLand(shown)) return 'shown';
  if (!isDrawn) return 'hidden';
  // On a grid of its own a lot mostly runs along the sheet.
  const [isSheet, hidesLand] = [isOfSheet(vertices), closesLand(hidden)];
  // Only an upright outline without enough names gets this far. If it lies at surveyed coordinates
  // and hidden lines close land, both signs point to the hidden layers; a single sign leaves it
  // unsure.
  if (isSheet && hidesLand) return 'hidden';
  return isSheet || hidesLand ? 'unsure' : 'shown';
}

/**
 * A polyline without vertices has lost none.
 */
const hasLostCorners = ({ polylines }: CadDrawing) =>
  polylines.some(({ vertices }) => !vertices.every(hasFinitePosition));

/** Where nothing is found in a damaged drawing, the damage is to blame, unless a lot was asked for. */
function readDamagedPlan(source: CadSource): ImportResult {
  try {
    return readPlan(source);
  } catch (error) {
    // A failed choice keeps its own message, as the user has to pick another lot and not repair
    // the file.
    if (source.options.cadParcel !== undefined) throw error;
    throw new ImportParseError(
      'CORRUPT_FILE',
      'O desenho está danificado e nenhum vértice pôde ser lido. Copie o arquivo de novo ou salve-o como DXF no seu CAD.',
    );
  }
}

/** What the user chose from the list of lots; at first that list, or the boundary of a drawing without lots. */
function readPlan(source: CadSource): ImportResult {
  const { drawing, options } = source;
  const { cadParcel: chosen } = options;
  // Without polylines, only the other geometry can supply the boundary. The lots aren't needed for
  // this, so the choice is handled before they are rebuilt.
  if (chosen === cadMarkersParcelId) {
    return readBoundary({ ...source, drawing: { ...drawing, polylines: [] } });
  }
  const lots = rebuildLots(drawing);
  const { parcels, skipReason } = lots;
  // One lot alone needs no outline around it.
  const outline = parcels.length >= 2 ? findLotsOutline(drawing, lots) : undefined;
  if (chosen !== undefined) {
    // A lot's id is its place in the sorted list, such as 'p3' for the fourth, so a change to the
    // sorting changes what an id means. An outline without vertices ends in the same error as an
    // unknown id.
    const lot = parcels.find(({ id }) => id === chosen);
    const vertices = chosen === cadOutlineParcelId ? outline?.vertices : lot?.vertices;
    if (vertices) return buildCadPoints({ vertices, warnings: [] }, source, lot);
    throw new ImportParseError('NO_POINTS_FOUND', 'O lote selecionado não foi encontrado no desenho.');
  }
  // Two names are enough to ask, even inside a closed line of the drawing's own. Three unnamed
  // lots inside such a line, if it isn't a rectangle, are read as one boundary instead.
  const areLabelled = parcels.filter(({ name }) => name).length >= 2;
  if (outline && (areLabelled || !outline.isDrawn)) return buildLotList(lots, outline, source);

  const result = readBoundary(source, parcels.length === 1 ? parcels[0] : undefined);
  // The boundary stands in for lots that couldn't be separated, so that warning goes first.
  return skipReason
    ? { ...result, warnings: [noticeUnseparatedLots(skipReason), ...result.warnings] }
    : result;
}

/** The points of the boundary that the drawing shows best, perhaps around the only lot that was found. */
function readBoundary(source: CadSource, onlyLot?: CadLot): ImportResult {
  const { drawing } = source;
  const boundary = chooseCadBoundary(drawing, onlyLot);
  if (boundary) return buildCadPoints(boundary, source);
  // Only one piece of advice is given, and hatches go before blocks that weren't read.
  const advice = drawing.hasHatches
    ? ' As áreas estão desenhadas como hachuras: salve o contorno delas como linhas e importe de novo.'
    : describeUnreadBlocks(drawing);
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `Nenhuma geometria aproveitável (polilinha, ponto ou bloco) foi encontrada no desenho.${advice}`,
  );
}

// --- What the user has to know of a drawing as a whole ---

export const damageNotice: ImportIssue = {
  code: 'INCOMPLETE_FILE',
  message: 'O desenho tem partes danificadas que não puderam ser lidas. Confira se não falta nenhum vértice.',
};

const sheetNotice: ImportIssue = {
  code: 'CAD_HIDDEN_LAYERS',
  message:
    'O que está visível no desenho parece ser só a moldura da folha, e há camadas congeladas ou desligadas. Se a poligonal está numa delas, ligue a camada no CAD, salve o arquivo e importe de novo.',
};

export function noticeUnit(otherUnit: MetricDrawing['otherUnit']): ImportIssue[] {
  // An empty list lets the caller spread the result without a check.
  if (!otherUnit) return [];
  const { name, metres } = otherUnit.unit;
  // The second text asks for a scale in metres per unit, with a decimal comma: 0.3048 is shown as
  // 0,3048.
  const message = otherUnit.isConverted
    ? `O desenho está em ${name}: as coordenadas foram convertidas para metros. Confira a área na prévia.`
    : `O arquivo diz que o desenho está em ${name}, mas as medidas foram lidas como metros. Se ele estiver mesmo em ${name}, aplique no CAD a escala ${String(metres).replace('.', ',')} e importe de novo.`;
  return [{ code: 'CAD_OTHER_UNIT', message }];
}

/**
 * Each text is the first half of a sentence that noticeUnseparatedLots completes after a dash,
 * hence no full stop. The Record type makes a new skip reason without a text fail to compile.
 */
const unseparatedLots: Record<CadLotSkipReason, string> = {
  too_many_segments: 'O desenho tem muitas linhas para separar os lotes automaticamente',
  degenerate_mesh:
    'As linhas do desenho não formam uma malha fechada válida para separar os lotes automaticamente',
  no_faces: 'Não foi possível separar lotes fechados no desenho',
};

export const noticeUnseparatedLots = (reason: CadLotSkipReason): ImportIssue => ({
  code: 'CAD_PARCEL_RECONSTRUCTION_FAILED',
  message: `${unseparatedLots[reason]} — foi usada a poligonal principal. Confira o resultado.`,
});

// --- The list of lots ---

/** The lots of a plan for the user to choose from, with the boundary around them and the markers. */
export function buildLotList(
  { parcels, totalFound }: CadLotReconstruction,
  { vertices: outline, name }: LotsOutline,
  { drawing, format, options }: CadSource,
): ImportResult {
  const outlineArea = outline ? Math.abs(signedRingArea(outline)) : 0;
  // An outline as large as one of the lots is left out, since the list would offer the same land
  // twice.
  const ofOutline = outline &&
    !parcels.some(({ area }) => isSameArea(area, outlineArea)) && {
      id: cadOutlineParcelId,
      name,
      pointCount: outline.length,
      areaLabel: describeLotArea(outline, outlineArea),
    };
  const ofMarkers = areNamedMarkers(drawing.inserts) && {
    id: cadMarkersParcelId,
    name: 'Todos os marcos do desenho',
    pointCount: drawing.inserts.length,
  };
  const truncated: ImportIssue | undefined =
    totalFound === undefined
      ? undefined
      : {
          code: 'CAD_PARCEL_LIST_TRUNCATED',
          message: `O desenho tem ${totalFound} áreas fechadas; a lista mostra as ${parcels.length} primeiras. Se o lote que você procura não aparecer, separe-o num arquivo à parte no CAD.`,
        };
  // Filtered once here, and not again for each lot in the loop.
  const texts = listNameTexts(drawing.texts);
  const lots = parcels.map((lot, position) => {
    const { names } = findCornerNames(lot.vertices, { ...drawing, texts });
    return buildCadLotOption(lot, position, names);
  });
  // One lot in geographic coordinates is enough to stop asking for a coordinate system.
  const isGeographic = parcels.some((lot) => isGeographicVertexSet(lot.vertices));
  const cadParcelOptions = [
    ...(ofOutline ? [ofOutline] : []),
    ...numberDuplicateLotNames(lots),
    ...(ofMarkers ? [ofMarkers] : []),
  ];
  // The system is suggested from the northing of the first lot's first corner; NaN stands in when
  // there is no such corner.
  return askUser(
    format,
    { needsCadParcelSelection: true, cadParcelOptions },
    {
      needsCoordinateSystem: !isGeographic && options.coordSystem === undefined,
      suggestedSystem: findDrawingSystem(drawing, parcels[0]?.vertices[0]?.y ?? Number.NaN),
      warnings: truncated ? [truncated] : [],
    },
  );
}

const describeLotArea = (vertices: readonly PlanePoint[], area: number) =>
  isGeographicVertexSet(vertices) ? undefined : formatAsHectares(area);

/**
 * An unnamed lot is called after its place in the list, which can repeat a label: after 'Lote 2'
 * and 'Lote 3', the third lot becomes 'Lote 3' as well. Repeats are therefore numbered only once
 * all the options exist.
 */
function buildCadLotOption(
  { id, name, vertices, area }: CadLot,
  position: number,
  names: CornerNames['names'],
): CadParcelOption {
  return {
    id,
    name: name ?? `Lote ${position + 1}`,
    pointCount: vertices.length,
    areaLabel: describeLotArea(vertices, area),
    vertices: vertices.map(({ x, y }, i) => ({ e: x, n: y, name: names[i] })),
  };
}

function numberDuplicateLotNames(options: readonly CadParcelOption[]): CadParcelOption[] {
  const names = options.map(({ name }) => name);
  const distinct = numberRepeats(names, (name, occurrence) => `${name} (${occurrence})`);
  // Relies on one name coming back for each one passed in, in the same order.
  return options.map((option, i) => ({ ...option, name: distinct[i]! }));
}
