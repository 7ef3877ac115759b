/*
 * Checks that correcting a typed project keeps what belongs to its vertices. Each test starts from
 * a project with a full ring, a renamed vertex and four neighbours, turns it into a draft, changes
 * that and applies it again. The results are read from the ring, the survey points and the
 * neighbours.
 */
import { expect, test } from 'vitest';
import { buildManualSurvey } from '../core/survey/manualSurvey';
import { beginProject, type OpenProject } from '../project/openProject';
import { changePerimeterSelection } from '../project/surveyChanges';
import { correctTypedVertices, draftOfProject, identifyNewVertices } from './correctTypedVertices';
import type { ManualDraft } from './manualDraft';

/**
 * The third vertex lies 100000 m north of the fourth; the first test corrects it to 8449400.12345.
 */
const typed = [
  { e: 421500, n: 8449800 },
  { e: 421900, n: 8449800 },
  { e: 421900, n: 8549400 },
  { e: 421500, n: 8449400 },
];

function filledProject(): OpenProject {
  const project = beginProject(buildManualSurvey(typed, 23, 'S'), 'manual');
  const all = new Set(project.parsedData!.points.map(({ id }) => id));
  const ring = changePerimeterSelection(project, all);
  // The new name goes to the ring alone and not to the survey point, so the tests can tell whether
  // a correction overwrites it.
  return {
    ...ring,
    orderedVertices: ring.orderedVertices.map((vertex, i) =>
      i === 0 ? { ...vertex, name: 'M-01' } : vertex,
    ),
    confrontantes: ['norte', 'leste', 'sul', 'oeste'],
  };
}

/**
 * Takes the way of the form: draft from the project, change, ids and names for new vertices, then
 * the correction.
 */
const edit = (project: OpenProject, change: (draft: ManualDraft) => Partial<ManualDraft>): OpenProject => {
  const draft = draftOfProject(project)!;
  const next = { ...draft, ...change(draft) };
  return correctTypedVertices(project, { ...next, vertices: identifyNewVertices(next.vertices) });
};
const ringOf = ({ orderedVertices }: OpenProject) => orderedVertices.map(({ name, n }) => `${name} ${n}`);

test('a corrected coordinate keeps its vertex’s place, name and neighbours', () => {
  // The third decimal is the last one kept, so 8449400.12345 is expected as 8449400.123 in ring
  // and point alike.
  const corrected = edit(filledProject(), ({ vertices }) => ({
    vertices: vertices.with(2, { ...vertices[2]!, n: 8449400.12345 }),
  }));
  expect(ringOf(corrected)).toEqual(['M-01 8449800', 'P2 8449800', 'P3 8449400.123', 'P4 8449400']);
  expect(corrected.parsedData?.points[2]).toMatchObject({ id: 'man_2', n: 8449400.123 });
  expect(corrected.confrontantes).toEqual(['norte', 'leste', 'sul', 'oeste']);
});

test('a vertex that was removed by mistake comes back to its place, a new one joins the ring at its end', () => {
  const project = filledProject();
  // The vertex at index 1, with its id, by which it is recognised when it is put back.
  const [removed] = draftOfProject(project)!.vertices.slice(1);
  const without = edit(project, ({ vertices }) => ({ vertices: vertices.toSpliced(1, 1) }));
  // Sides 0 to 1 and 1 to 2 give way to one new side, which has no neighbour yet; "sul" and
  // "oeste" stay with theirs.
  expect(without.confrontantes).toEqual(['', 'sul', 'oeste']);
  const back = edit(without, ({ vertices }) => ({ vertices: vertices.toSpliced(1, 0, removed!) }));
  expect(ringOf(back)).toEqual(ringOf(project));
  expect(back.confrontantes).toEqual(['norte', 'leste', 'sul', 'oeste']);

  const longer = edit(without, ({ vertices }) => ({ vertices: [...vertices, { e: 421400, n: 8449600 }] }));
  // The fourth place suggests P4, which is taken, so the new vertex becomes P5.
  expect(ringOf(longer)).toEqual(['M-01 8449800', 'P3 8549400', 'P4 8449400', 'P5 8449600']);
  // A new vertex must not get the id of the removed one, or it would be taken for it.
  expect(longer.parsedData?.points.map(({ id }) => id)).not.toContain('man_1');
});

test('a vertex whose name was deleted gets one that no other has', () => {
  const without = edit(filledProject(), ({ vertices }) => ({ vertices: vertices.toSpliced(0, 1) }));
  const renamed = edit(without, ({ vertices }) => ({
    vertices: vertices.with(1, { ...vertices[1]!, name: undefined }),
  }));
  // The nameless vertex is second in the list: P2 is taken, so it gets P3.
  expect(renamed.parsedData?.points.map(({ name }) => name)).toEqual(['P2', 'P3', 'P4']);
});

test('the zone is corrected for the whole survey, and half a zone changes nothing', () => {
  const corrected = edit(filledProject(), () => ({ zoneText: '22' }));
  expect(corrected.parsedData?.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  // Neither an empty field nor a single digit counts while typing, so zone 22 stays.
  for (const zoneText of ['', '2']) {
    const half = edit(corrected, () => ({ zoneText }));
    expect(half.parsedData?.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  }
  // The last argument declares the zone complete, so that a single digit counts.
  const seventh = correctTypedVertices(corrected, { ...draftOfProject(corrected)!, zoneText: '7' }, true);
  expect(seventh.parsedData?.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 7S');
});
