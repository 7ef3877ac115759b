import type { CadEditorDrawing } from '../core/drawing';
import { encodeDxf, writeDxf } from '../core/dxfWriter';
import { buildMemorialModel } from '../core/memorial';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { LatLon, PropertyInfo } from '../core/records';
import { buildParsedDataFromLatLon, type RingVertex } from '../core/surveyFromRing';
import { captureProjectSatelliteImage, exportPlanPdf } from '../documents/exportPlans';
import { deliverFile, type FileDelivery } from '../platform/deliverFile';
import { beginProject } from '../project/openProject';
import { addEntity, findPerimeterPolygon, newId, toPosition } from './cadModel';
import type { EditorState } from './editorState';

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
