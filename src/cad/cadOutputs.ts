import { buildParsedDataFromLatLon } from '../core/geo';
import { buildMemorialModel } from '../core/memorial';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { LatLon, PropertyInfo } from '../core/records';
import { captureProjectSatelliteImage, exportPlanPdf } from '../documents/planPdfs';
import { deliverFile, type FileDelivery } from '../platform/deliverFile';
import { drawingSegments, formatCadArea } from './cadGeometry';
import {
  addEntity,
  type CadEditorDrawing,
  type CadLayer,
  findPerimeterPolygon,
  lotLayerId,
  newId,
  toPosition,
} from './cadModel';
import { encodeDxf, writeDxf } from './dxfR12';
import { type Command, type EditorState, findKnownLayer, record } from './editorState';
import type { DxfImport } from './readDxf';
import { divideEqual, hasCrossingSides } from './subdivision';

/** The outline of the property, or else what is being drawn. */
export function findOutline(
  { drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>,
  lookedAt?: LatLon,
): LatLon[] | undefined {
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

/** Where to look at an imported drawing; none when nothing of it lies on the map. */
export function findFirstPlace({ entities }: CadEditorDrawing): LatLon | undefined {
  for (const { vertices } of entities) {
    const vertex = vertices.find(({ lat }) => lat >= utmLatitudes.south && lat <= utmLatitudes.north);
    if (vertex) return toPosition(vertex);
  }
  return undefined;
}

/** Of a file's drawing, after the sentence that tells what was read. */
export const describeLeftOut = ({ leftOut }: DxfImport) =>
  leftOut.length > 0 ? ` Ficaram de fora: ${leftOut.join(', ')}.` : '';

export function replaceDrawing(result: DxfImport): Command {
  const { drawing, entityCount, zone } = result;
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
    toast: `DXF importado: ${entityCount} entidades (UTM ${zone}).${describeLeftOut(result)}`,
  });
}

// --- Plan ---

/** The plan of the outline alone: nobody has said yet whose property it is. */
export async function exportCadPlanPdf(outline: readonly LatLon[]): Promise<string> {
  try {
    const { points, info } = buildParsedDataFromLatLon(outline);
    const model = buildMemorialModel(points, []);
    const propertyInfo: PropertyInfo = {
      ...emptyPropertyInfo,
      dataLaudo: new Date().toLocaleDateString('pt-BR'),
    };
    const coordSystem = info.coordinateSystem || 'SIRGAS 2000 / UTM';
    const capture = await captureProjectSatelliteImage(model, coordSystem);
    const data = await exportPlanPdf(model, propertyInfo, coordSystem, null, capture);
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
    const { parcels, totalM2 } =
      count < tooManyLots && !hasCrossingSides(perimeter.vertices)
        ? divideEqual(perimeter.vertices, longest.azimuthDeg, count)
        : { parcels: [], totalM2: 0 };
    if (parcels.length === 0) return { usage, toast: 'Não foi possível lotear esse polígono.' };
    const lots = parcels.map(({ ring }, i) => ({
      id: newId('lot'),
      type: 'polygon' as const,
      layerId: lotLayerId,
      closed: true,
      vertices: ring.map((position, k) => ({
        ...position,
        id: newId('v'),
        ...(k === 0 && { name: `L${i + 1}` }),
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
      toast: `${lots.length} lotes de ~${formatCadArea(totalM2 / lots.length)} criados.`,
    };
  };
}
