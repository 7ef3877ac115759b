import type { CadEditorDrawing, CadLayer } from '../core/drawing';
import { drawingSegments } from '../core/drawingGeometry';
import { encodeDxf, writeDxf } from '../core/dxfWriter';
import { countOf, formatCadArea } from '../core/format';
import { buildMemorialModel } from '../core/memorial';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { LatLon, PropertyInfo } from '../core/records';
import { buildParsedDataFromLatLon, type RingVertex } from '../core/surveyFromRing';
import { captureProjectSatelliteImage, exportPlanPdf } from '../documents/exportPlans';
import { deliverFile, type FileDelivery } from '../platform/deliverFile';
import { beginProject } from '../project/openProject';
import { addEntity, findPerimeterPolygon, lotLayerId, newId, toPosition } from './cadModel';
import { hasCrossingSides } from './division/crossingSides';
import { divideEqual, type SubdivisionResult } from './division/divideTract';
import { describeLotsInParts } from './division/lots';
import { describeLotRing } from './division/tractCorners';
import { type Command, type EditorState, findKnownLayer, record } from './editorState';
import type { DxfImport } from './readDxf';

/** The outline of the property, or else what is being drawn. */
export function findOutline(
  { drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>,
  lookedAt?: LatLon,
): RingVertex[] | undefined {
  const vertices = findPerimeterPolygon(drawing, lookedAt)?.vertices ?? draft;
  return vertices.length >= 3 ? vertices.map(toPosition) : undefined;
}

export function countDrawn({ drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>) {
  return { entities: drawing.entities.length, draft: draft.length };
}

// --- DXF ---

/** The drawing with what is being drawn as one more entity. */
export function withDraft({ drawing, draft, activeLayerId }: EditorState): CadEditorDrawing {
  if (draft.length < 2) return drawing;
  const closed = draft.length >= 3;
  const type = closed ? 'polygon' : 'polyline';
  return addEntity(drawing, { id: newId(), type, layerId: activeLayerId, vertices: draft, closed });
}

async function deliver(file: FileDelivery, doneText: string): Promise<string> {
  const { ok, error } = await deliverFile(file);
  return ok ? doneText : `Falha: ${error}`;
}

/** Answers what became of it. */
export async function exportDxfFile(state: EditorState): Promise<string> {
  const drawing = withDraft(state);
  if (drawing.entities.length === 0) return 'Desenhe algo antes de exportar.';
  const { dxf, zone } = writeDxf(drawing);
  return deliver(
    { filename: `projeto-cad-${Date.now()}.dxf`, mimeType: 'application/dxf', data: encodeDxf(dxf) },
    `DXF exportado (UTM ${zone}).`,
  );
}

/** North and south of these no UTM coordinates are in use: such a vertex was read in the wrong zone or is a stray. */
const utmLatitudes = { south: -80, north: 84 };

/** What to look at of an imported drawing; none when nothing of it lies on the map. */
export function listPlaces({ entities }: CadEditorDrawing): LatLon[] {
  return entities
    .flatMap(({ vertices }) => vertices)
    .filter(({ lat }) => lat >= utmLatitudes.south && lat <= utmLatitudes.north);
}

/** What of a file wasn't read, to follow the sentence about what was. */
export const describeLeftOut = ({ leftOut }: DxfImport) =>
  leftOut.length > 0 ? ` Ficaram de fora: ${leftOut.join(', ')}.` : '';

export function replaceDrawing(result: DxfImport): Command {
  const { drawing, entityCount, zone, unit } = result;
  return (state) => ({
    state: record(state, {
      drawing,
      draft: [],
      selection: [],
      selectedVertex: undefined,
      adjustedEnd: undefined,
      offset: undefined,
      activeLayerId: findKnownLayer(drawing, state.activeLayerId),
    }),
    toast: `DXF importado: ${countOf(entityCount, 'entidade')} (UTM ${zone}).${
      unit ? ` Estava em ${unit}, e foi convertido para metros.` : ''
    }${describeLeftOut(result)}${
      state.drawing.entities.length + state.draft.length > 0 ? ' ↶ traz de volta o desenho anterior.' : ''
    }`,
  });
}

// --- Plan ---

/** The plan of the outline alone: nobody has said yet whose property it is. */
export async function exportCadPlanPdf(outline: readonly RingVertex[]): Promise<string> {
  try {
    // As a project has them: the figures on the paper follow from the coordinates that it prints.
    const { parsedData } = beginProject(buildParsedDataFromLatLon(outline), 'satellite');
    const { points, info } = parsedData!;
    const model = buildMemorialModel(points, []);
    const propertyInfo: PropertyInfo = {
      ...emptyPropertyInfo,
      dataLaudo: new Date().toLocaleDateString('pt-BR'),
    };
    const coordinateSystem = info.coordinateSystem || 'SIRGAS 2000 / UTM';
    const capture = await captureProjectSatelliteImage(model, coordinateSystem);
    const data = await exportPlanPdf(model, propertyInfo, coordinateSystem, null, capture);
    if (data.length === 0) return planFailedText;
    return await deliver(
      { filename: `planta-${Date.now()}.pdf`, mimeType: 'application/pdf', data },
      'Planta (PDF) gerada.',
    );
  } catch {
    return planFailedText;
  }
}

const planFailedText = 'Não foi possível gerar a planta.';

// --- Lots ---

const tooManyLots = 10_000;
const lotLayer: CadLayer = { id: lotLayerId, name: 'Lotes', color: '#10b981', visible: true, locked: false };

export function askForLots(lookedAt: LatLon): Command {
  return (state) => {
    const usage = {
      toolId: 'cad_lotear',
      action: 'open',
      label: 'Lotear no CAD',
      metadata: { entities: state.drawing.entities.length },
    };
    if (!findPerimeterPolygon(state.drawing)) {
      return { usage, toast: 'Feche um polígono de perímetro antes de lotear.' };
    }
    return {
      usage,
      ask: {
        title: 'Lotear (área igual)',
        hint: 'Número de lotes',
        value: '4',
        answer: (text) => subdivideEqualAreas(text, lookedAt),
      },
    };
  };
}

/** Strips of equal area along the longest side of the perimeter. */
export function subdivideEqualAreas(countText: string, lookedAt?: LatLon): Command {
  return (state) => {
    const { drawing } = state;
    const perimeter = findPerimeterPolygon(drawing, lookedAt);
    const count = Number.parseInt(countText, 10);
    if (!perimeter || !(count >= 2)) return { toast: 'Informe 2 ou mais lotes.' };
    const usage = {
      toolId: 'cad_lotear',
      action: 'apply',
      label: 'Aplicar loteamento CAD',
      metadata: { lots: count },
    };
    const longest = drawingSegments(perimeter).reduce((a, b) => (b.distM > a.distM ? b : a));
    const isDivisible = count < tooManyLots && !hasCrossingSides(perimeter.vertices);
    const division = isDivisible && divideWhole(perimeter.vertices, longest.azimuthDeg, count);
    if (!division || division.parcels.length === 0) {
      return { usage, toast: 'Não foi possível lotear esse polígono.' };
    }
    const { parcels, totalM2 } = division;
    const named = parcels.map((parcel, i) => ({ ...parcel, name: `L${i + 1}` }));
    const lots = beginAtCornersApart(named).map(({ ring, name }) => ({
      id: newId('lot'),
      type: 'polygon' as const,
      layerId: lotLayerId,
      closed: true,
      vertices: describeLotRing(ring, perimeter.vertices).map((position, k) => ({
        ...position,
        id: newId('v'),
        ...(k === 0 && { name }),
      })),
    }));
    const hasLayer = drawing.layers.some(({ id }) => id === lotLayerId);
    return {
      usage,
      state: record(state, {
        drawing: {
          ...drawing,
          layers: hasLayer ? drawing.layers : [...drawing.layers, lotLayer],
          entities: [...drawing.entities, ...lots],
        },
      }),
      toast: [
        `${lots.length} lotes de ~${formatCadArea(totalM2 / lots.length)} criados.`,
        describeLotsInParts(named, 'divida no mapa, com outro azimute'),
      ]
        .filter(Boolean)
        .join(' '),
    };
  };
}

/** Along the longest side, or across it where only that leaves each lot in one piece. */
function divideWhole(ring: readonly LatLon[], azimuthDeg: number, count: number): SubdivisionResult {
  const isWhole = ({ parcels }: SubdivisionResult) => parcels.every(({ isInParts }) => !isInParts);
  const along = divideEqual(ring, azimuthDeg, count);
  if (isWhole(along)) return along;
  const across = divideEqual(ring, azimuthDeg + 90, count);
  return isWhole(across) ? across : along;
}

/** A lot's name stands at its first corner: where two lots had the same one, only one name could be read. */
function beginAtCornersApart<Lot extends { ring: readonly LatLon[] }>(lots: readonly Lot[]): Lot[] {
  const taken = new Set<string>();
  const keyOf = ({ lat, lon }: LatLon) => `${lat} ${lon}`;
  return lots.map((lot) => {
    const { ring } = lot;
    const start = ring.find((corner) => !taken.has(keyOf(corner)));
    if (!start) return lot;
    taken.add(keyOf(start));
    const first = ring.indexOf(start);
    return { ...lot, ring: [...ring.slice(first), ...ring.slice(0, first)] };
  });
}
