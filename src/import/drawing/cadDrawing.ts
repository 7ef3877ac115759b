import {
  cadMarkersParcelId,
  cadOutlineParcelId,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
} from '../results';
import { chooseCadBoundary, describeUnreadBlocks } from './cadBoundary';
import { buildLotList } from './cadLotList';
import type { CadLot } from './cadLots';
import { joinMarkers } from './cadMarkers';
import {
  damageNotice,
  noticeHiddenLayers,
  noticeUnit,
  noticeUnreadDatum,
  noticeUnseparatedLots,
} from './cadNotices';
import {
  convertToMetres,
  dropWhatLiesAtOrigin,
  hasFinitePosition,
  keepFinitePositions,
} from './cadPlacement';
import { buildCadPoints, type CadFormat, type CadSource } from './cadPoints';
import { type CadDrawing, partByLayer } from './cadRecords';
import { findLotsOutline } from './lotsOutline';
import { rebuildLots } from './rebuildLots';

/** The points of one boundary, or the lots to choose from. Throws an ImportParseError when there is neither. */
export function convertCadDrawing(
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions = {},
): ImportResult {
  const { drawing: metric, otherUnit } = convertToMetres(keepFinitePositions(drawing));
  const whole = dropWhatLiesAtOrigin(metric);
  const { shown, hidden } = partByLayer(whole);
  const showsProperty = !hasPlaces(hidden) || (chooseCadBoundary(shown)?.vertices.length ?? 0) >= 3;
  const source = {
    drawing: joinMarkers(showsProperty ? shown : whole),
    hidden: joinMarkers(hidden),
    format,
    options,
  };
  const isDamaged = drawing.incomplete || hasLostCorners(drawing);
  const result = isDamaged ? readDamagedPlan(source) : readPlan(source);
  const warnings = [
    ...(isDamaged ? [damageNotice] : []),
    ...noticeUnit(otherUnit),
    ...noticeUnreadDatum(drawing),
    ...noticeHiddenLayers(showsProperty ? [] : ['a poligonal']),
    ...result.warnings,
  ];
  return { ...result, warnings };
}

const hasPlaces = ({ polylines, points, inserts }: CadDrawing) =>
  polylines.length + points.length + inserts.length > 0;

const hasLostCorners = ({ polylines }: CadDrawing) =>
  polylines.some(({ vertices }) => !vertices.every(hasFinitePosition));

/** Where nothing is found in a damaged drawing, the damage is to blame, unless a lot was asked for. */
function readDamagedPlan(source: CadSource): ImportResult {
  try {
    return readPlan(source);
  } catch (error) {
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
  if (chosen === cadMarkersParcelId) {
    return readBoundary({ ...source, drawing: { ...drawing, polylines: [] } });
  }
  const lots = rebuildLots(drawing);
  const { parcels, skipReason } = lots;
  const outline = parcels.length >= 2 ? findLotsOutline(drawing, lots) : undefined;
  if (chosen !== undefined) {
    const lot = parcels.find(({ id }) => id === chosen);
    const vertices = chosen === cadOutlineParcelId ? outline?.vertices : lot?.vertices;
    if (vertices) return buildCadPoints({ vertices, warnings: [] }, source, lot);
    throw new ImportParseError('NO_POINTS_FOUND', 'O lote selecionado não foi encontrado no desenho.');
  }
  const areLabelled = parcels.filter(({ name }) => name).length >= 2;
  if (outline && (areLabelled || !outline.isDrawn)) return buildLotList(lots, outline, source);

  const result = readBoundary(source, parcels.length === 1 ? parcels[0] : undefined);
  return skipReason
    ? { ...result, warnings: [noticeUnseparatedLots(skipReason), ...result.warnings] }
    : result;
}

/** The points of the boundary that the drawing shows best, perhaps around the only lot that was found. */
function readBoundary(source: CadSource, onlyLot?: CadLot): ImportResult {
  const { drawing } = source;
  const boundary = chooseCadBoundary(drawing, onlyLot);
  if (boundary) return buildCadPoints(boundary, source);
  const advice = drawing.hasHatches
    ? ' As áreas estão desenhadas como hachuras: salve o contorno delas como linhas e importe de novo.'
    : describeUnreadBlocks(drawing);
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `Nenhuma geometria aproveitável (polilinha, ponto ou bloco) foi encontrada no desenho.${advice}`,
  );
}
