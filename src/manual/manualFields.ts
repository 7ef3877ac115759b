import { locateVertex, type ManualVertex, readTypedVertex } from '../core/manualSurvey';
import type { LatLon } from '../core/records';
import type { ManualDraft } from './manualDraft';

export type VertexTexts = Pick<ManualDraft, 'eastText' | 'northText' | 'nameText'>;

/** A listed vertex whose texts stand in fields again. */
export interface EditedRow {
  index: number;
  texts: VertexTexts;
}

interface ReadFields {
  /** With its place on the globe: without a zone there is neither. */
  vertex?: ManualVertex;
  position?: LatLon;
  problem?: string;
}

export function readVertexFields(
  { eastText, northText, nameText }: VertexTexts,
  zoneLabel: string | undefined,
): ReadFields {
  const read = readTypedVertex(eastText, northText);
  if (typeof read === 'string') return { problem: read };
  const position = read && zoneLabel ? locateVertex(read, zoneLabel) : undefined;
  return position ? { vertex: { ...read!, name: nameText.trim() || undefined }, position } : {};
}

/** The list with the row that is being corrected, or what is wrong with its fields. */
export function takeEditedRow(
  vertices: ManualVertex[],
  edited: EditedRow | undefined,
  zoneLabel: string | undefined,
): ManualVertex[] | string {
  const before = edited && vertices[edited.index];
  if (!before) return vertices;
  const { vertex, problem } = readVertexFields(edited.texts, zoneLabel);
  if (!vertex) return `Vértice ${edited.index + 1}: ${problem ?? 'informe E e N.'}`;
  const { e, n, name } = vertex;
  const isMoved = e !== before.e || n !== before.n;
  if (!isMoved && name === (before.name || undefined)) return vertices;
  // Typed anew, it is no longer where the phone stood.
  return vertices.with(edited.index, { ...before, ...vertex, source: isMoved ? undefined : before.source });
}

/** Whoever goes on takes for entered what still stands in the fields. Answers what keeps it from being so. */
export function takeAllFields(
  draft: ManualDraft,
  edited: EditedRow | undefined,
  zoneLabel: string | undefined,
): ManualVertex[] | string {
  const list = takeEditedRow(draft.vertices, edited, zoneLabel);
  if (typeof list === 'string') return list;
  if (draft.pastedText.trim()) {
    return 'O texto em “Colar lista” ainda não foi importado: importe as coordenadas ou apague-o.';
  }
  if (!draft.eastText.trim() && !draft.northText.trim()) return list;
  const { vertex, problem } = readVertexFields(draft, zoneLabel);
  return vertex ? [...list, vertex] : `Novo vértice: ${problem ?? 'informe E e N ou apague o que digitou.'}`;
}
