import type { CadEditorDrawing } from '../core/drawing';
import { countOf } from '../core/format';
import type { LatLon } from '../core/records';
import { isUtmLatitude } from '../core/utmRanges';
import { type Command, type EditorState, findKnownLayer, nothingInHand, record } from './editorState';
import type { DxfImport } from './readDxf';

/** What to look at of an imported drawing; none when nothing of it lies on the map. */
export function listPlaces({ entities }: CadEditorDrawing): LatLon[] {
  return entities.flatMap(({ vertices }) => vertices).filter(({ lat }) => isUtmLatitude(lat));
}

/** What of a file wasn't read, to follow the sentence about what was. */
export const describeLeftOut = ({ leftOut }: DxfImport) =>
  leftOut.length > 0 ? ` Ficaram de fora: ${leftOut.join(', ')}.` : '';

/** Puts the drawing of a file in place of the one in the editor. */
export function replaceDrawing(result: DxfImport): Command {
  const { drawing } = result;
  return (state) => ({
    state: record(state, {
      ...nothingInHand,
      drawing,
      activeLayerId: findKnownLayer(drawing, state.activeLayerId),
    }),
    toast: describeImport(result, state),
  });
}

function describeImport(result: DxfImport, { drawing, draft }: EditorState): string {
  const { entityCount, zone, unit } = result;
  const converted = unit ? ` Estava em ${unit}, e foi convertido para metros.` : '';
  const wayBack = drawing.entities.length + draft.length > 0 ? ' ↶ traz de volta o desenho anterior.' : '';
  return `DXF importado: ${countOf(entityCount, 'entidade')} (UTM ${zone}).${converted}${describeLeftOut(result)}${wayBack}`;
}
