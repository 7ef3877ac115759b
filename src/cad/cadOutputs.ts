import type { CadEditorDrawing } from '../core/drawing';
import { encodeDxf, writeDxf } from '../core/dxfWriter';
import { buildMemorialModel } from '../core/memorialModel';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { ParsedData, PropertyInfo } from '../core/records';
import { captureProjectSatelliteImage, exportPlanPdf } from '../documents/exportPlans';
import { deliverFile, type FileDelivery } from '../platform/deliverFile';
import { logClientError } from '../platform/errorLog';
import { failureText } from '../platform/failureText';
import { beginProject } from '../project/openProject';
import { addEntity } from './drawing/cadModel';
import type { EditorState } from './state/editorState';
import { toFigure } from './tools/outlineTool';

export function countDrawn({ drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>) {
  return { entities: drawing.entities.length, draft: draft.length };
}

/** The drawing with what is being drawn as one more entity. */
export function withDraft(state: EditorState): CadEditorDrawing {
  const { drawing, draft } = state;
  return draft.length < 2 ? drawing : addEntity(drawing, toFigure(state, draft.length >= 3));
}

/** What the user reads of a file's way. */
async function deliver(file: FileDelivery, doneText: string): Promise<string> {
  const result = await deliverFile(file);
  return result.ok ? doneText : `Falha: ${result.error}`;
}

/** Answers what the user should read of it. */
export async function exportDxfFile(state: EditorState): Promise<string> {
  const drawing = withDraft(state);
  if (drawing.entities.length === 0) return 'Desenhe algo antes de exportar.';
  const { dxf, zone } = writeDxf(drawing);
  return deliver(
    { filename: `projeto-cad-${Date.now()}.dxf`, mimeType: 'application/dxf', data: encodeDxf(dxf) },
    drawing.unplacedAt
      ? 'DXF exportado. O desenho ainda não tem lugar no terreno: as coordenadas são provisórias.'
      : `DXF exportado (UTM ${zone}).`,
  );
}

/** The plan of an outline alone: nobody has said yet whose property it is. */
export async function exportCadPlanPdf(survey: ParsedData): Promise<string> {
  try {
    // As a project has them: the figures on the paper follow from the coordinates that it prints.
    const { points, info } = beginProject(survey, 'satellite').parsedData;
    const model = buildMemorialModel(points, []);
    const propertyInfo: PropertyInfo = {
      ...emptyPropertyInfo,
      dataLaudo: new Date().toLocaleDateString('pt-BR'),
    };
    const { coordinateSystem } = info;
    const capture = await captureProjectSatelliteImage(model, coordinateSystem);
    const data = await exportPlanPdf(model, propertyInfo, coordinateSystem, null, capture);
    if (data.length === 0) throw new Error('sem conteúdo');
    return await deliver(
      { filename: `planta-${Date.now()}.pdf`, mimeType: 'application/pdf', data },
      'Planta (PDF) gerada.',
    );
  } catch (error) {
    logClientError(`planta do CAD falhou: ${failureText(error)}`);
    return 'Não foi possível gerar a planta.';
  }
}
