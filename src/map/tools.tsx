import { Check, CircleX, ImagePlus, type LucideIcon, Trash2, Undo2, WifiOff } from 'lucide-react';
import { isFieldMode, toggleFieldMode } from '../platform/fieldMode';
import { nameOfVertex } from './drawnArea';
import type { MapGroups } from './groups';
import { recordMapUsage } from './usage';

/** A button as it stands just now. */
export interface ToolFace {
  /** On the button, in a word or two. */
  text: string;
  /** What it does, for those who can't see it. */
  name?: string;
  title?: string;
  icon: LucideIcon;
  isPressed?: boolean;
  isDisabled?: boolean;
  /** It deletes, or something runs that it ends. */
  isDanger?: boolean;
}

export interface MapTool {
  id: string;
  isShown?: (map: MapGroups) => boolean;
  face: (map: MapGroups) => ToolFace;
  run: (map: MapGroups) => void;
}

/** Buttons in the row under the header, in this order. A new one is a row here. */
export const rowTools: readonly MapTool[] = [
  {
    id: 'field-mode',
    face: ({ network }) => ({
      text: 'Modo campo',
      name: network.fieldMode ? 'Desativar modo campo' : 'Ativar modo campo',
      title: 'Modo campo: prepara o app para uso sem internet',
      icon: WifiOff,
      isPressed: network.fieldMode,
    }),
    run() {
      recordMapUsage('field_mode', isFieldMode() ? 'disable' : 'enable', 'Modo campo');
      toggleFieldMode();
    },
  },
  {
    id: 'plan',
    face: ({ plan: { overlay } }) => ({
      text: overlay ? 'Tirar planta' : 'Planta',
      name: overlay ? 'Remover imagem georreferenciada' : 'Georreferenciar imagem (planta/matrícula)',
      title: 'Sobrepor uma planta/matrícula escaneada para redesenhar',
      icon: ImagePlus,
      isPressed: overlay !== undefined,
    }),
    run({ plan }) {
      recordMapUsage('image_overlay', plan.overlay ? 'remove' : 'open', 'Planta sobreposta');
      if (plan.overlay) plan.remove();
      else plan.picker.current?.click();
    },
  },
];

const hasVertices = ({ area }: MapGroups) => area.vertices.length > 0;

/** Round buttons at the right edge, from top to bottom. A new one is a row here. */
export const columnTools: readonly MapTool[] = [
  {
    id: 'clear',
    isShown: hasVertices,
    face: ({ area }) =>
      area.isClearing
        ? { text: 'Confirmar', name: 'Confirmar limpeza', icon: Check, isDanger: true }
        : { text: 'Limpar', name: 'Limpar todos os pontos', icon: Trash2 },
    run: ({ area }) => area.clear(),
  },
  {
    id: 'delete-vertex',
    isShown: ({ area }) => area.selected !== undefined,
    face: ({ area }) => ({
      text: 'Excluir',
      name: `Excluir P${area.selected! + 1}`,
      title: `Excluir ${nameOfVertex(area.vertices, area.selected!)}`,
      icon: CircleX,
      isDanger: true,
    }),
    run: ({ area }) => area.removeSelected(),
  },
  {
    id: 'undo',
    isShown: hasVertices,
    face: () => ({ text: 'Desfazer', name: 'Desfazer último ponto', icon: Undo2 }),
    run: ({ area }) => area.undo(),
  },
];
