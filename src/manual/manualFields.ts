import { locateVertex, type ManualVertex } from '../core/manualSurvey';
import type { LatLon } from '../core/records';
import { readTypedVertex } from '../core/typedVertices';
import type { ManualDraft } from './manualDraft';

export type VertexTexts = Pick<ManualDraft, 'eastText' | 'northText' | 'nameText'>;

/** A listed vertex that is being corrected, with the texts in its fields. */
export interface EditedRow {
  index: number;
  texts: VertexTexts;
}

interface ReadFields {
  /** Vertex and position are given together, and only with a valid zone. */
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
  if (!read || !zoneLabel) return {};
  const position = locateVertex(read, zoneLabel);
  return position ? { vertex: { ...read, name: nameText.trim() || undefined }, position } : {};
}

/** The list with the corrected row, or a sentence that says what is wrong with its fields. */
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
  // Corrected coordinates are no longer those that the phone measured.
  return vertices.with(edited.index, { ...before, ...vertex, source: isMoved ? undefined : before.source });
}

/** The list with everything that still stands in the fields, or a sentence that says why that can't be taken over. */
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
