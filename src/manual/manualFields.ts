import type { LatLon } from '../core/records';
import { locateVertex, type ManualVertex } from '../core/survey/manualSurvey';
import { parseVertexList, readTypedVertex } from '../core/survey/typedVertices';
import { joinWords } from '../core/texts';
import type { ManualDraft } from './manualDraft';

export type VertexTexts = Pick<ManualDraft, 'eastText' | 'northText' | 'nameText'>;

export const emptyVertexTexts: VertexTexts = { eastText: '', northText: '', nameText: '' };

/** A listed vertex that is being corrected, with the texts in its fields. */
export interface EditedRow {
  index: number;
  texts: VertexTexts;
}

/** Asked for where only whole coordinates will do. */
export const coordinatesWanted = 'Informe E e N numéricos com uma zona válida.';
export const invalidZone = 'Zona UTM inválida (1–60).';

/** What the fields of a vertex hold. */
export type ReadFields =
  | { state: 'valid'; vertex: ManualVertex; position: LatLon }
  | { state: 'wrong'; problem: string }
  /** A field is empty, or the zone isn't known. */
  | { state: 'incomplete' };

export function readVertexFields(
  { eastText, northText, nameText }: VertexTexts,
  zoneLabel: string | undefined,
): ReadFields {
  const read = readTypedVertex(eastText, northText);
  if (typeof read === 'string') return { state: 'wrong', problem: read };
  const position = read && zoneLabel ? locateVertex(read, zoneLabel) : undefined;
  if (!read || !position) return { state: 'incomplete' };
  return { state: 'valid', vertex: { ...read, name: nameText.trim() || undefined }, position };
}

/** The list with what stood in the fields, or why that can't be taken over. */
export type TakenList = { isTaken: true; vertices: ManualVertex[] } | { isTaken: false; problem: string };

const taken = (vertices: ManualVertex[]): TakenList => ({ isTaken: true, vertices });
const refused = (problem: string): TakenList => ({ isTaken: false, problem });

/** Why fields that hold no valid vertex aren't taken over; `wanted` asks for what is missing in them. */
function refuseFields(
  place: string,
  fields: Exclude<ReadFields, { state: 'valid' }>,
  zoneLabel: string | undefined,
  wanted: string,
): TakenList {
  if (fields.state === 'wrong') return refused(`${place}: ${fields.problem}`);
  return refused(zoneLabel ? `${place}: ${wanted}` : invalidZone);
}

/** The list with the corrected row; the very same list when nothing was corrected. */
export function takeEditedRow(
  vertices: ManualVertex[],
  edited: EditedRow | undefined,
  zoneLabel: string | undefined,
): TakenList {
  const before = edited && vertices[edited.index];
  if (!before) return taken(vertices);
  const fields = readVertexFields(edited.texts, zoneLabel);
  if (fields.state !== 'valid') {
    return refuseFields(`Vértice ${edited.index + 1}`, fields, zoneLabel, 'informe E e N.');
  }
  const { e, n, name } = fields.vertex;
  const isMoved = e !== before.e || n !== before.n;
  if (!isMoved && name === (before.name || undefined)) return taken(vertices);
  // Corrected coordinates are no longer those that the phone measured.
  const source = isMoved ? undefined : before.source;
  return taken(vertices.with(edited.index, { ...before, e, n, name, source }));
}

/** The list with what still stands in the fields for new vertices. */
export function takeNewVertex(draft: ManualDraft, zoneLabel: string | undefined): TakenList {
  if (draft.pastedText.trim()) {
    return refused('O texto em “Colar lista” ainda não foi importado: importe as coordenadas ou apague-o.');
  }
  if (!draft.eastText.trim() && !draft.northText.trim()) return taken(draft.vertices);
  const fields = readVertexFields(draft, zoneLabel);
  if (fields.state === 'valid') return taken([...draft.vertices, fields.vertex]);
  return refuseFields('Novo vértice', fields, zoneLabel, 'informe E e N ou apague o que digitou.');
}

/** Nothing is taken until all lines are correct: added later, the corrected ones would stand at the ring's end. */
export function takePastedList(text: string): TakenList {
  const { vertices, unreadLines } = parseVertexList(text);
  if (vertices.length === 0) {
    return refused('Nenhuma coordenada reconhecida. Use uma linha por vértice (E N).');
  }
  return unreadLines.length > 0 ? refused(describeUnread(unreadLines)) : taken(vertices);
}

const mostNamedLines = 10;

function describeUnread(lines: readonly number[]): string {
  const [noun, verb] = lines.length === 1 ? ['Linha', 'não reconhecida'] : ['Linhas', 'não reconhecidas'];
  const shown = lines.slice(0, mostNamedLines).map(String);
  if (lines.length > shown.length) shown.push(`mais ${lines.length - shown.length}`);
  return `${noun} ${joinWords(shown)} ${verb}. Corrija no texto (E N em metros UTM) e importe de novo.`;
}
