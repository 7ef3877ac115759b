/*
 * Checks how texts typed for vertices become a list of vertices, or a refusal with a sentence for
 * the user. Single fields are read first; the tests for a corrected row, a new vertex and a pasted
 * list then look at a result whose isTaken tells whether it carries vertices or a problem. Several
 * tests share the same two listed vertices, so a function that changed them in place would disturb
 * the later ones.
 */
import { expect, test } from 'vitest';
import type { ManualVertex } from '../core/survey/manualSurvey';
import { emptyManualDraft, type ManualDraft } from './manualDraft';
import {
  type EditedRow,
  readVertexFields,
  takeEditedRow,
  takeNewVertex,
  takePastedList,
} from './manualFields';

const zone = '22S';
/**
 * The comma is read as the decimal mark, giving 8154000.5, and the spaces around the name are
 * trimmed away.
 */
const texts = { eastText: '685000', northText: '8154000,5', nameText: ' M-01 ' };

test.each([
  ['a whole vertex', texts, zone, { state: 'valid', vertex: { e: 685000, n: 8154000.5, name: 'M-01' } }],
  ['no name', { ...texts, nameText: ' ' }, zone, { state: 'valid', vertex: { name: undefined } }],
  ['a northing still to come', { ...texts, northText: '' }, zone, { state: 'incomplete' }],
  ['no zone', texts, undefined, { state: 'incomplete' }],
  ['a letter for a digit', { ...texts, eastText: '68500O' }, zone, { state: 'wrong' }],
])('fields with %s', (_name, fields, zoneLabel, read) => {
  expect(readVertexFields(fields, zoneLabel)).toMatchObject(read);
});

const listed: ManualVertex[] = [
  { id: 'a', e: 685000, n: 8154000, name: 'GPS 1', source: 'walked' },
  { id: 'b', e: 685100, n: 8154000 },
];
/**
 * The default texts equal the first listed vertex, so an empty change means that nothing was
 * corrected.
 */
const editFirst = (change: Partial<EditedRow['texts']>): EditedRow => ({
  index: 0,
  texts: { eastText: '685000', northText: '8154000', nameText: 'GPS 1', ...change },
});

test.each([
  ['renamed', { nameText: 'M-01' }, { name: 'M-01', source: 'walked' }],
  ['moved, and so no longer measured by the phone', { eastText: '685001' }, { e: 685001, source: undefined }],
])('a listed vertex that is %s keeps its id', (_name, change, vertex) => {
  const list = takeEditedRow(listed, editFirst(change), zone);
  expect(list).toEqual({ isTaken: true, vertices: [{ ...listed[0], ...vertex }, listed[1]] });
});

test('a list in which nothing was corrected stays the same one', () => {
  for (const edited of [undefined, editFirst({})]) {
    const list = takeEditedRow(listed, edited, zone);
    // Identity matters: useVertexList compares the lists by reference, and a mere copy would count
    // as changed ground and clear usedBy.
    expect(list.isTaken && list.vertices).toBe(listed);
  }
});

test('a row that is half corrected is not taken over', () => {
  expect(takeEditedRow(listed, editFirst({ northText: '' }), zone)).toEqual({
    isTaken: false,
    problem: 'Vértice 1: informe E e N.',
  });
});

// Pasted text is refused before the fields are looked at; a lone easting counts as incomplete,
// while degrees are read as wrong and bring their own problem.
test.each<[string, Partial<ManualDraft>, string]>([
  ['the new vertex', { eastText: '685000' }, 'Novo vértice: informe E e N ou apague o que digitou.'],
  ['the new vertex, in degrees', { eastText: '-49,2', northText: '-16,6' }, 'Novo vértice: Parecem'],
  ['a pasted list', { pastedText: '1 2' }, 'ainda não foi importado'],
])('what is half done in %s is not left behind unsaid', (_name, draft, problem) => {
  expect(takeNewVertex({ ...emptyManualDraft, vertices: listed, ...draft }, zone)).toEqual({
    isTaken: false,
    problem: expect.stringContaining(problem),
  });
});

// Without a zone even whole numbers read as incomplete, and the refusal then names the zone with
// no vertex in front.
test('a missing zone is named as what keeps a vertex from being taken over', () => {
  const zoneWanted = { isTaken: false, problem: 'Zona UTM inválida (1–60).' };
  expect(takeEditedRow(listed, editFirst({ eastText: '685001' }), undefined)).toEqual(zoneWanted);
  expect(takeNewVertex({ ...emptyManualDraft, ...texts }, undefined)).toEqual(zoneWanted);
});

test('a vertex that still stands in the fields joins the list', () => {
  const draft = { ...emptyManualDraft, ...texts, vertices: listed };
  const list = takeNewVertex(draft, zone);
  expect(list.isTaken && list.vertices.map(({ name }) => name)).toEqual(['GPS 1', undefined, 'M-01']);
});

const good = '700000 8000000';

test.each([
  ['no vertex', 'P1 700000', 'Nenhuma coordenada reconhecida.'],
  ['a slip', `${good}\n700000 80000O0`, 'Linha 2 não reconhecida.'],
  ['two slips', `7x\n${good}\n7x`, 'Linhas 1 e 3 não reconhecidas.'],
  ['many', good + '\n7x'.repeat(12), 'Linhas 2, 3, 4, 5, 6, 7, 8, 9, 10, 11 e mais 2 não reconhecidas.'],
])('a pasted list with %s is corrected before any of it is taken', (_name, text, problem) => {
  expect(takePastedList(text)).toEqual({ isTaken: false, problem: expect.stringContaining(problem) });
});
