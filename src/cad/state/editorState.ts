import type { CadEditorDrawing, CadEntity, CadVertex } from '../../core/drawing/drawing';
import type { RingVertex } from '../../core/survey/ringVertex';
import type { SurfaceView } from '../../surface/view';
import { addEntity, createEmptyDrawing, newId, perimeterLayerId } from '../drawing/cadModel';

export type CadToolId =
  'polygon' | 'line' | 'point' | 'circle' | 'arc' | 'text' | 'trimext' | 'stakeout' | 'select' | 'pan';

export interface VertexRef {
  entityId: string;
  index: number;
}

/** What undoing brings back. */
interface Snapshot {
  drawing: CadEditorDrawing;
  draft: readonly CadVertex[];
}

export interface OffsetRequest {
  entityId: string;
  distanceText: string;
  /** 1 to the left of the vertex order, -1 to its right. */
  side: 1 | -1;
}

/** What the first taps of a tool have begun that needs several. */
type BegunFigure =
  | { kind: 'circle'; center: RingVertex }
  | { kind: 'arc'; points: readonly CadVertex[] }
  /** An end that is to reach another line. */
  | { kind: 'end'; end: VertexRef };

/** All that a tool can change. Nothing in it is ever changed in place. */
export interface EditorState extends Snapshot {
  past: readonly Snapshot[];
  /** What stood in the drawing when the editor opened. An entity that was changed since is another record. */
  opened: ReadonlySet<CadEntity>;
  activeLayerId: string;
  tool: CadToolId;
  /** New vertices only on existing ones. */
  snapOnly: boolean;
  selection: readonly string[];
  selectedVertex?: VertexRef;
  begun?: BegunFigure;
  stakeoutTarget?: RingVertex;
  offset?: OffsetRequest;
}

export interface UsageNote {
  toolId: string;
  action: string;
  label: string;
  metadata?: Record<string, unknown>;
}

export interface TextRequest {
  title: string;
  hint: string;
  value: string;
  answer: (text: string) => Command;
}

/** What comes of a command. */
export interface Step {
  /** Left out when it changes nothing. */
  state?: EditorState;
  toast?: string;
  usage?: UsageNote;
  ask?: TextRequest;
  startsGps?: boolean;
}

export type Command = (state: EditorState) => Step;
export type Tap = (state: EditorState, at: TapPlace) => Step;

export interface TapPlace {
  view: SurfaceView;
  x: number;
  y: number;
  /** No picture of the ground lies under the drawing. */
  isBlank?: boolean;
}

/** For a drawing that takes the place of another: whatever was drawn, begun or selected there goes with it. */
export const nothingInHand = {
  begun: undefined,
  draft: [],
  selection: [],
  selectedVertex: undefined,
  offset: undefined,
} satisfies Partial<EditorState>;

const maxSnapshots = 80;

export function createEditorState(
  drawing: CadEditorDrawing = createEmptyDrawing(),
  draft: readonly CadVertex[] = [],
): EditorState {
  return {
    drawing,
    draft,
    past: [],
    opened: new Set(drawing.entities),
    activeLayerId: findKnownLayer(drawing, perimeterLayerId),
    tool: 'polygon',
    snapOnly: false,
    selection: [],
  };
}

/** The state with a change that undoing takes back. */
export function record(state: EditorState, change: Partial<EditorState>): EditorState {
  const { drawing, draft, past } = state;
  return { ...state, past: [...past, { drawing, draft }].slice(-maxSnapshots), ...change };
}

export function recordEntity(state: EditorState, entity: Omit<CadEntity, 'id'>, idPrefix = 'e'): EditorState {
  return record(state, { drawing: addEntity(state.drawing, { id: newId(idPrefix), ...entity }) });
}

export const undoCad: Command = (state) => {
  const usage = { toolId: 'cad_undo', action: 'undo', label: 'Desfazer CAD' };
  const last = state.past.at(-1);
  if (!last) return { usage };
  return {
    usage,
    state: keepKnown({
      ...state,
      ...last,
      past: state.past.slice(0, -1),
      activeLayerId: findKnownLayer(last.drawing, state.activeLayerId),
    }),
  };
};

/** The layer, or the first when the drawing has no such layer. */
export function findKnownLayer({ layers }: CadEditorDrawing, layerId: string): string {
  // No drawing is without layers.
  return layers.some(({ id }) => id === layerId) ? layerId : layers[0]!.id;
}

/** Layers are changed in the snapshots too: undoing takes back what was drawn, not how layers are called. */
export function withLayers(
  state: EditorState,
  change: (layers: CadEditorDrawing['layers']) => CadEditorDrawing['layers'],
): EditorState {
  const changeIn = (drawing: CadEditorDrawing) => ({ ...drawing, layers: change(drawing.layers) });
  return {
    ...state,
    drawing: changeIn(state.drawing),
    past: state.past.map((snapshot) => ({ ...snapshot, drawing: changeIn(snapshot.drawing) })),
  };
}

/** The state without what was selected or begun of entities that its drawing no longer has. */
export function keepKnown(state: EditorState): EditorState {
  const { selection, selectedVertex, begun, offset } = state;
  const end = begun?.kind === 'end' ? begun.end : undefined;
  if (selection.length === 0 && !selectedVertex && !end && !offset) return state;
  const vertexCounts = new Map(state.drawing.entities.map(({ id, vertices }) => [id, vertices.length]));
  const isKnown = ({ entityId, index }: VertexRef) => index < (vertexCounts.get(entityId) ?? 0);
  return {
    ...state,
    selection: selection.filter((id) => vertexCounts.has(id)),
    selectedVertex: selectedVertex && isKnown(selectedVertex) ? selectedVertex : undefined,
    begun: end && !isKnown(end) ? undefined : begun,
    offset: offset && vertexCounts.has(offset.entityId) ? offset : undefined,
  };
}

export function findEntity({ drawing }: EditorState, id: string | undefined): CadEntity | undefined {
  return id === undefined ? undefined : drawing.entities.find((entity) => entity.id === id);
}

/** Whether the sides drawn so far count as a ring. */
export function isDraftClosed({ tool, draft }: Pick<EditorState, 'tool' | 'draft'>): boolean {
  return tool === 'polygon' && draft.length >= 3;
}

/** Leaves what was begun with the former tool. */
export function chooseTool(tool: CadToolId, label: string): Command {
  return (state) => ({
    usage: { toolId: `cad_tool_${tool}`, action: 'select', label },
    state: { ...state, begun: undefined, tool },
  });
}
