/*
 * Keeps the CAD tools as one constant table that pairs a tool id with its Portuguese name, hint,
 * icon and tap handler. The work of a tap is done in the imported handlers, so the table only
 * routes to them. findCadTool goes from an id to its row by a linear search, and two rows may
 * share a handler, as polygon and line do with addDraftVertex.
 */
import {
  ArrowRightToLine,
  Circle,
  CircleDot,
  Crosshair,
  Hand,
  type LucideIcon,
  MousePointer2,
  Pentagon,
  Slash,
  Spline,
  Type,
} from 'lucide-react';
import type { CadToolId, Tap } from './state/editorState';
import { addDraftVertex } from './tools/outlineTool';
import { selectEntity } from './tools/selectTool';
import { addArc, addCircle, addPoint, addText } from './tools/shapeTools';
import { pickStakeoutTarget } from './tools/stakeoutTool';
import { trimOrExtend } from './tools/trimExtendTool';

interface CadTool {
  /**
   * Must be unique in the table, since findCadTool takes the first match. That result is asserted
   * to exist, so an id added to CadToolId without a row would yield undefined where the type
   * promises a tool.
   */
  id: CadToolId;
  name: string;
  /** For the narrow button. */
  short?: string;
  /**
   * Gives the order of the taps where a tool needs several, such as centre before radius for the
   * circle.
   */
  tip: string;
  icon: LucideIcon;
  /** What a tap does; without it nothing. */
  tap?: Tap;
}

/** In the order of the tool strip. */
export const cadTools: readonly CadTool[] = [
  {
    id: 'polygon',
    name: 'Polígono',
    tip: 'Toque os vértices · "Fechar" pra fechar a área',
    icon: Pentagon,
    tap: addDraftVertex,
  },
  {
    id: 'line',
    name: 'Linha',
    tip: 'Toque 2+ pontos · "Aberta" finaliza a linha',
    icon: Slash,
    tap: addDraftVertex,
  },
  { id: 'point', name: 'Ponto', tip: 'Toque pra cravar um ponto', icon: CircleDot, tap: addPoint },
  {
    id: 'circle',
    name: 'Círculo',
    tip: 'Toque o centro, depois um ponto do raio',
    icon: Circle,
    tap: addCircle,
  },
  { id: 'arc', name: 'Arco', tip: 'Toque início, meio e fim do arco', icon: Spline, tap: addArc },
  { id: 'text', name: 'Texto', tip: 'Toque onde inserir o texto / cota', icon: Type, tap: addText },
  {
    id: 'trimext',
    name: 'Estender / Aparar',
    short: 'Estender',
    tip: 'Toque a PONTA da linha e depois o limite — ESTENDE se faltava, APARA se passava',
    icon: ArrowRightToLine,
    tap: trimOrExtend,
  },
  {
    id: 'stakeout',
    name: 'Locação',
    tip: 'Toque o ponto-alvo pra navegar com o GPS',
    icon: Crosshair,
    tap: pickStakeoutTarget,
  },
  {
    id: 'select',
    name: 'Selecionar',
    tip: 'Toque seleciona · arraste → toca (verde) · ← objeto inteiro (azul)',
    icon: MousePointer2,
    tap: selectEntity,
  },
  { id: 'pan', name: 'Mover', tip: 'Arraste pra navegar o mapa', icon: Hand },
];

/** Each id has its row above. */
export const findCadTool = (id: CadToolId): CadTool => cadTools.find((tool) => tool.id === id)!;
