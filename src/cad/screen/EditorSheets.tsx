import type { LatLon } from '../../core/records';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import { applyOffset, cancelOffset, changeOffset, flipOffset } from '../state/offsetCommands';
import { settleAt } from '../state/placement';
import type { Editor } from '../state/useEditor';
import { addTypedVertex } from '../tools/outlineTool';
import type { CadOutputs } from '../useCadOutputs';
import { CogoEntrySheet } from './CogoEntrySheet';
import { TextPromptSheet } from './EntryForm';
import { OffsetSheet } from './OffsetSheet';
import { PaperSheet } from './PaperSheet';
import type { CadPanels } from './useCadPanels';

/** Moves the view to a typed vertex that lies outside of it. */
function showVertex(surface: Surface, position: LatLon): void {
  const [west, south, east, north] = extentOf(surface.latest());
  const { lat, lon } = position;
  if (lat < south || lat > north || lon < west || lon > east) surface.show(position);
}

interface EditorSheetsProps {
  surface: Surface;
  editor: Editor;
  panels: CadPanels;
  outputs: CadOutputs;
}

/** What is typed for the drawing. */
export function EditorSheets({ surface, editor, panels, outputs }: EditorSheetsProps) {
  const { state, run, request } = editor;
  const { offset, draft } = state;
  return (
    <>
      {offset && (
        <OffsetSheet
          offset={offset}
          onDistanceChange={(distanceText) => run(changeOffset({ distanceText }))}
          onFlip={() => run(flipOffset)}
          onConfirm={() => run(applyOffset)}
          onCancel={() => run(cancelOffset)}
        />
      )}
      {outputs.question && <PaperSheet surface={surface} question={outputs.question} />}
      {panels.isOpen('cogo') && (
        <CogoEntrySheet
          last={draft.at(-1)}
          lookedAt={surface.latest()}
          onClose={() => panels.close('cogo')}
          onAdd={(position, isCoordinate) => {
            run(addTypedVertex(position));
            if (isCoordinate) run(settleAt(position));
            panels.close('cogo');
            showVertex(surface, position);
          }}
        />
      )}
      {request && (
        <TextPromptSheet
          key={request.title}
          {...request}
          onClose={editor.closeRequest}
          onAnswer={(text) => run(request.answer(text))}
        />
      )}
    </>
  );
}
