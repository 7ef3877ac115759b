import {
  Check,
  ChevronsRight,
  Download,
  DraftingCompass,
  FilePlus2,
  FileText,
  LayoutGrid,
  Lock,
  LockOpen,
  type LucideIcon,
  PaintBucket,
  Satellite,
  ScrollText,
  Spline,
  Table2,
  Trash2,
  Undo2,
  Upload,
} from 'lucide-react';
import type { Surface } from '../surface/surface';
import type { CadPanels } from './screen/useCadPanels';
import { clearDrawing, deleteCadSelection, toggleSolidFill } from './state/editCommands';
import { type Command, type EditorState, undoCad } from './state/editorState';
import { askForLots } from './state/equalLots';
import { openOffsetSheet } from './state/offsetCommands';
import { finishDraft } from './tools/outlineTool';
import type { CadOutputs } from './useCadOutputs';

/** What an action may look at and change. */
export interface CadActionGround {
  state: EditorState;
  run: (command: Command) => void;
  surface: Surface;
  panels: CadPanels;
  outputs: CadOutputs;
  /** No picture of the ground lies under the drawing. */
  isBlank: boolean;
  chooseDxf: () => void;
}

interface CadAction {
  icon: LucideIcon;
  /** A button that shows only its sign has a name instead. */
  text?: string;
  name?: string;
  isOn?: boolean;
  isMain?: boolean;
  /** The second of two quick taps does nothing. */
  isOnce?: boolean;
  isShown?: boolean;
  run: () => void;
}

/** The buttons under the tools, in this order. A new one is a row here. */
export function listCadActions({
  state,
  run,
  surface,
  panels,
  outputs,
  isBlank,
  chooseDxf,
}: CadActionGround): CadAction[] {
  const { tool, snapOnly, draft } = state;
  const isOutlineTool = tool === 'polygon' || tool === 'line';
  const hasArea = state.drawing.entities.some(({ type, closed }) => type === 'polygon' && closed);
  return [
    { icon: DraftingCompass, text: 'COGO', isShown: isOutlineTool, run: () => panels.open('cogo') },
    {
      icon: snapOnly ? Lock : LockOpen,
      text: snapOnly ? 'Só pontos' : 'Livre',
      isShown: isOutlineTool,
      isOn: snapOnly,
      run: () => run(toggleSnapOnly),
    },
    {
      icon: Check,
      text: 'Fechar',
      isShown: draft.length >= 3,
      isMain: true,
      run: () => run(finishDraft(true)),
    },
    { icon: Spline, text: 'Aberta', isShown: draft.length >= 2, run: () => run(finishDraft(false)) },
    { icon: Undo2, name: 'Desfazer', run: () => run(undoCad) },
    { icon: ChevronsRight, text: 'Offset', run: () => run(openOffsetSheet) },
    { icon: PaintBucket, text: 'Sólido', run: () => run(toggleSolidFill) },
    // The first tap takes a vertex, a second one would take the whole figure.
    { icon: Trash2, name: 'Excluir', isOnce: true, run: () => run(deleteCadSelection) },
    { icon: FilePlus2, text: 'Novo', run: () => run(clearDrawing(isBlank ? surface.latest() : undefined)) },
    { icon: Satellite, text: 'Satélite', isOn: panels.isOpen('map'), run: () => panels.toggle('map') },
    { icon: Table2, text: 'Tabela', run: () => panels.toggle('table') },
    { icon: Upload, text: 'Importar DXF', run: chooseDxf },
    { icon: Download, text: 'Exportar DXF', run: () => void outputs.exportDxf() },
    { icon: LayoutGrid, text: 'Lotear', run: () => run(askForLots(surface.latest())) },
    { icon: FileText, text: 'Planta PDF', run: outputs.exportPlan },
    // What an area is drawn for comes next once it is closed.
    {
      icon: ScrollText,
      text: 'Memorial',
      isMain: hasArea && draft.length === 0,
      run: outputs.goToMemorial,
    },
  ];
}

const toggleSnapOnly: Command = (state) => ({
  state: { ...state, snapOnly: !state.snapOnly },
  usage: {
    toolId: 'cad_snap_only',
    action: state.snapOnly ? 'disable' : 'enable',
    label: 'Snap somente em pontos',
  },
});
