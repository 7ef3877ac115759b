/*
 * Builds the question that lets the user pick one lot of a plan, with the outline and the markers
 * as further choices where they add something. Each lot becomes an option with named corners for
 * the preview, and only then are repeated names told apart. The ids are passed through unchanged,
 * because the answer is matched against them later.
 */
import { formatAsHectares } from '../../core/format';
import { type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { numberRepeats } from '../../core/numberRepeats';
import {
  askUser,
  type CadParcelOption,
  cadMarkersParcelId,
  cadOutlineParcelId,
  type ImportIssue,
  type ImportResult,
} from '../results';
import type { CadLot, CadLotReconstruction } from './cadLots';
import { areNamedMarkers } from './cadMarkers';
import { findDrawingSystem } from './cadNotices';
import { isGeographicVertexSet } from './cadPlacement';
import type { CadSource } from './cadPoints';
import { isSameArea } from './compareAreas';
import { type CornerNames, findCornerNames, listNameTexts } from './cornerNames';
import type { LotsOutline } from './lotsOutline';

/** The lots of a plan for the user to choose from, with the boundary around them and the markers. */
export function buildLotList(
  { parcels, totalFound }: CadLotReconstruction,
  { vertices: outline, name }: LotsOutline,
  { drawing, format, options }: CadSource,
): ImportResult {
  // The ring's direction decides the sign of its area, so the sign is dropped before comparing.
  const outlineArea = outline ? Math.abs(signedRingArea(outline)) : 0;
  const ofOutline = outline &&
    !parcels.some(({ area }) => isSameArea(area, outlineArea)) && {
      id: cadOutlineParcelId,
      name,
      pointCount: outline.length,
      areaLabel: describeLotArea(outline, outlineArea),
    };
  // Markers enclose no area of their own, so this option carries no area label.
  const ofMarkers = areNamedMarkers(drawing.inserts) && {
    id: cadMarkersParcelId,
    name: 'Todos os marcos do desenho',
    pointCount: drawing.inserts.length,
  };
  // The total is present only when the list was cut: of 101 lots, 100 are shown and the message
  // names both numbers.
  const truncated: ImportIssue | undefined =
    totalFound === undefined
      ? undefined
      : {
          code: 'CAD_PARCEL_LIST_TRUNCATED',
          message: `O desenho tem ${totalFound} áreas fechadas; a lista mostra as ${parcels.length} primeiras. Se o lote que você procura não aparecer, separe-o num arquivo à parte no CAD.`,
        };
  const texts = listNameTexts(drawing.texts);
  const lots = parcels.map((lot, position) => {
    const { names } = findCornerNames(lot.vertices, { ...drawing, texts });
    return buildCadLotOption(lot, position, names);
  });
  const isGeographic = parcels.some((lot) => isGeographicVertexSet(lot.vertices));
  // The outline comes first and the markers last. Both stay out of the numbering, which covers the
  // lots alone.
  const cadParcelOptions = [
    ...(ofOutline ? [ofOutline] : []),
    ...numberDuplicateLotNames(lots),
    ...(ofMarkers ? [ofMarkers] : []),
  ];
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

/**
 * Coordinates in degrees give no area in square metres, so the label is left out.
 */
const describeLotArea = (vertices: readonly PlanePoint[], area: number) =>
  isGeographicVertexSet(vertices) ? undefined : formatAsHectares(area);

function buildCadLotOption(
  { id, name, vertices, area }: CadLot,
  position: number,
  names: CornerNames['names'],
): CadParcelOption {
  // Names are matched to vertices by index, so both lists must keep the same order. East is x and
  // north is y.
  return {
    id,
    name: name ?? `Lote ${position + 1}`,
    pointCount: vertices.length,
    areaLabel: describeLotArea(vertices, area),
    vertices: vertices.map(({ x, y }, i) => ({ e: x, n: y, name: names[i] })),
  };
}

/**
 * Copies the options with their new names and leaves the ones passed in as they were.
 */
function numberDuplicateLotNames(options: readonly CadParcelOption[]): CadParcelOption[] {
  const names = options.map(({ name }) => name);
  const distinct = numberRepeats(names, (name, occurrence) => `${name} (${occurrence})`);
  return options.map((option, i) => ({ ...option, name: distinct[i]! }));
}
