/*
 * Turns a decoded CAD drawing into the points of one boundary, or into a list of lots for the user
 * to pick from. The drawing is first cleaned and brought to metres, then its lots are rebuilt, and
 * the result is a lot list, a chosen lot or the main boundary. A choice comes back as
 * options.cadParcel in a second import, which rebuilds the same lots and finds the chosen one by
 * id. No state is kept between calls, so the ids must come out equal each time. Failures leave as
 * ImportParseError, and doubts that don't stop the import as warnings.
 */
import type { DrawingUnit } from '../core/drawingUnits';
import { chooseCadBoundary, describeUnreadBlocks, isLargerOutline } from './cadBoundary';
import { buildLotList } from './cadLotList';
import type { CadLot, CadLotReconstruction } from './cadLots';
import { nameCorners } from './cadMarkers';
import { convertToMetres, dropWhatLiesAtOrigin, keepFinitePositions } from './cadPlacement';
import { buildCadPoints, type CadFormat, type CadSource } from './cadPoints';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { choosePropertyOutline, isUprightRectangle, isWithin, listClosedOutlines } from './closedOutlines';
import type { CadLotSkipReason } from './lineNetwork';
import { describeUnreadDatum, findNamedDatum, findUnreadDatum } from './namedSystem';
import { rebuildLots } from './rebuildLots';
import {
  cadMarkersParcelId,
  cadOutlineParcelId,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
} from './results';

/** The points of one boundary, or the lots to choose from. Throws an ImportParseError when there is neither. */
export function convertCadDrawing(
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions = {},
): ImportResult {
  // Positions that aren't finite go first, because the search for the unit and the rebuilding of
  // lots count on finite numbers.
  const { drawing: metric, otherUnit } = convertToMetres(keepFinitePositions(drawing));
  // Follows the conversion, since the limits that tell the origin from surveyed ground are
  // compared with coordinates in metres.
  const source = { drawing: dropWhatLiesAtOrigin(metric), format, options };
  // Asks the drawing as it was read: in the cleaned one the broken corners are already gone and
  // the loss would go unnoticed.
  const isDamaged = drawing.incomplete || hasLostCorners(drawing);
  const result = isDamaged ? convertDamagedDrawing(source) : convertFiniteDrawing(source);
  // General notices stand before those of the conversion. The datum is sought in the original
  // texts, as a legend near the origin may have been dropped from the cleaned drawing.
  const warnings = [
    ...(isDamaged ? [damageNotice] : []),
    ...(otherUnit ? [describeUnit(otherUnit.unit, otherUnit.isConverted)] : []),
    ...noticeUnreadDatum(drawing),
    ...result.warnings,
  ];
  return { ...result, warnings };
}

const damageNotice: ImportIssue = {
  code: 'INCOMPLETE_FILE',
  message: 'O desenho tem partes danificadas que não puderam ser lidas. Confira se não falta nenhum vértice.',
};

/** Where nothing is found in a damaged drawing, the damage is to blame, unless a lot was asked for. */
function convertDamagedDrawing(source: CadSource): ImportResult {
  try {
    return convertFiniteDrawing(source);
  } catch (error) {
    // Whoever asked for a lot needs to hear that this lot wasn't found, so that error passes
    // unchanged.
    if (source.options.cadParcel !== undefined) throw error;
    throw new ImportParseError(
      'CORRUPT_FILE',
      'O desenho está danificado e nenhum vértice pôde ser lido. Copie o arquivo de novo ou salve-o como DXF no seu CAD.',
    );
  }
}

/**
 * Only polylines count here: a text or point without a finite position is dropped without a damage
 * notice.
 */
const hasLostCorners = ({ polylines }: CadDrawing) =>
  polylines.some(({ vertices }) => vertices.some(({ x, y }) => !Number.isFinite(x) || !Number.isFinite(y)));

/**
 * The factor is written with a decimal comma for the Portuguese message: 0.001 becomes "0,001".
 */
const describeUnit = ({ name, metres }: DrawingUnit, isConverted: boolean): ImportIssue => ({
  code: 'CAD_OTHER_UNIT',
  message: isConverted
    ? `O desenho está em ${name}: as coordenadas foram convertidas para metros. Confira a área na prévia.`
    : `O arquivo diz que o desenho está em ${name}, mas as medidas foram lidas como metros. Se ele estiver mesmo em ${name}, aplique no CAD a escala ${String(metres).replace('.', ',')} e importe de novo.`,
});

/**
 * Warns of a datum in the drawing's legend that can't be converted: where the user is asked for the system, it isn't
 * offered.
 */
function noticeUnreadDatum({ texts }: CadDrawing): ImportIssue[] {
  const datums = texts.map(({ content }) => findNamedDatum(content)).filter((each) => each !== undefined);
  // One datum that can be read silences the notice. Without any datum, every() is true but
  // datums[0] is undefined, so nothing is reported either.
  const unread = datums.every((datum) => findUnreadDatum(datum)) ? datums[0] : undefined;
  return unread ? [{ code: 'ZONE_METADATA_IGNORED', message: describeUnreadDatum(unread) }] : [];
}

function convertFiniteDrawing(source: CadSource): ImportResult {
  const { drawing, options } = source;
  // Decided before any lots are rebuilt. With the polylines emptied, the boundary has to come from
  // what else the drawing holds, such as points and inserts.
  if (options.cadParcel === cadMarkersParcelId) {
    return convertCadBoundary({ ...source, drawing: { ...drawing, polylines: [] } });
  }
  const lots = rebuildLots(drawing);
  // A single lot has no outline of its own to offer, so asking for the whole then ends in
  // NO_POINTS_FOUND.
  const outline = lots.parcels.length >= 2 ? findOutline(drawing, lots) : undefined;
  if (options.cadParcel !== undefined) {
    const isWhole = options.cadParcel === cadOutlineParcelId;
    const lot = lots.parcels.find(({ id }) => id === options.cadParcel);
    // Both may be undefined, even with an outline at hand, because the rebuilt ring around the
    // lots is optional. There is no fallback to another boundary: the user would get a different
    // area than the one chosen.
    const vertices = isWhole ? outline?.vertices : lot?.vertices;
    if (vertices) return buildCadPoints({ vertices, warnings: [] }, source, lot);
    throw new ImportParseError('NO_POINTS_FOUND', 'O lote selecionado não foi encontrado no desenho.');
  }
  // Two names are enough to take the areas for lots. Five unnamed areas inside a drawn, irregular
  // boundary give that main boundary; with two of them named, or no such line drawn, they give the
  // list.
  const areLabelled = lots.parcels.filter((lot) => lot.name).length >= 2;
  return outline && (areLabelled || !outline.isDrawn)
    ? buildLotList(lots, outline.vertices, source)
    : convertMainBoundary(source, lots);
}

const reconstructionMessages: Record<CadLotSkipReason, string> = {
  too_many_segments:
    'O desenho tem muitas linhas para separar os lotes automaticamente — foi usada a poligonal principal. Confira o resultado.',
  degenerate_mesh:
    'As linhas do desenho não formam uma malha fechada válida para separar os lotes automaticamente — foi usada a poligonal principal. Confira o resultado.',
  no_faces:
    'Não foi possível separar lotes fechados no desenho — foi usada a poligonal principal. Confira o resultado.',
};

function convertMainBoundary(source: CadSource, { parcels, skipReason }: CadLotReconstruction): ImportResult {
  // With several lots none is passed on, as no single one can stand for the property.
  const result = convertCadBoundary(source, parcels.length === 1 ? parcels[0] : undefined);
  if (!skipReason) return result;
  const warning: ImportIssue = {
    code: 'CAD_PARCEL_RECONSTRUCTION_FAILED',
    message: reconstructionMessages[skipReason],
  };
  return { ...result, warnings: [warning, ...result.warnings] };
}

/** The boundary around the lots, and whether the drawing has it as a closed line that is no mere frame. */
function findOutline(
  drawing: CadDrawing,
  { parcels, whole }: CadLotReconstruction,
): { vertices?: readonly BoundaryVertex[]; isDrawn: boolean } {
  const closed = listClosedOutlines(drawing.polylines);
  const property = choosePropertyOutline(closed);
  // A closed line smaller than one of the lots can't surround them all, so the ring rebuilt from
  // the lots takes its place.
  if (!property || parcels.some((lot) => isLargerOutline(lot, property))) {
    return { vertices: whole, isDrawn: false };
  }
  // An upright rectangle may be the frame of the sheet, and a line that leaves a lot outside isn't
  // the property's boundary.
  const isAround =
    !isUprightRectangle(property.vertices) &&
    parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  // The two fields are judged apart: isDrawn looks at all closed lines, so it can be true while
  // the vertices come from the rebuilt ring.
  return {
    vertices: isAround ? nameCorners(property.vertices, drawing) : whole,
    isDrawn: closed.some(({ vertices }) => !isUprightRectangle(vertices)),
  };
}

/** The points of the boundary that the drawing shows best, perhaps around the only lot that was found. */
function convertCadBoundary(source: CadSource, onlyLot?: CadLot): ImportResult {
  const { drawing } = source;
  const boundary = chooseCadBoundary(drawing, onlyLot);
  if (!boundary) {
    // Hatches take precedence over unread blocks, so the message gives one piece of advice at most
    // from these two.
    const advice = drawing.hasHatches
      ? ' As áreas estão desenhadas como hachuras: salve o contorno delas como linhas e importe de novo.'
      : describeUnreadBlocks(drawing);
    throw new ImportParseError(
      'NO_POINTS_FOUND',
      `Nenhuma geometria aproveitável (polilinha, ponto ou bloco) foi encontrada no desenho.${advice}`,
    );
  }
  return buildCadPoints(boundary, source);
}
