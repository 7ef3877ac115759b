/*
 * Feeds damaged records into three places that put them right: the reading of a cloud row,
 * repairProject itself and the reopening of a saved project. Values of the wrong kind are to
 * become usable, entries beyond repair are to go, and lists that refer to each other must still
 * fit together afterwards.
 */
import { expect, test } from 'vitest';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { formatHeight } from '../core/survey/vertexHeights';
import { describeVertexSources } from '../core/survey/vertexSources';
import { reopenProject } from './openProject';
import { repairProject } from './repairProject';
import type { SavedProject } from './savedProject';
import { buildTestProject } from './savedProject.testkit';
import { parseRemoteProjectRow } from './sync/remoteProjects';

const unmeasured = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

/** A row as another device or a newer version may have left it. */
function download(project: object): SavedProject {
  const row = { id: 'r', client_project_id: 'prj_1', revision: 1, schema_version: 1 };
  return parseRemoteProjectRow({ ...row, data: { schemaVersion: 1, project } })!.project!;
}

test('a sound record stays as it is', () => {
  const project = buildTestProject('prj_1');
  expect(repairProject(project)).toEqual(project);
});

test('what is no text, number or time becomes one, and what this version does not know stays', () => {
  const sound = buildTestProject('prj_1');
  const { parsedData, orderedVertices } = sound.snapshot;
  const [first, ...others] = orderedVertices;
  // An updatedAt of 9e15 lies beyond 8.64e15, the last time a Date can hold, so the record falls
  // back to its createdAt of 1000.
  const project = download({
    ...sound,
    updatedAt: 9e15,
    colour: 'blue',
    snapshot: {
      ...sound.snapshot,
      parsedData: {
        ...parsedData,
        info: { name: null, coordinateSystem: null, distanceUnit: 'm' },
        points: [{ ...first, name: 7, h: null, sigmaE: 'x' }, null, { ...first, e: null }],
        boundaries: [null, { fromPointId: 'p_0', toPointId: 'p_1', neighborCns: 123 }],
      },
      propertyInfo: { nomeImovel: 'Sítio São João'.normalize('NFD'), matricula: 1234, comarca: null },
      orderedVertices: [{ ...first, n: null }, ...others],
      confrontantes: ['lost', null, 5],
      selectedIds: ['p_0', null],
    },
  });
  expect(project).toMatchObject({ createdAt: 1000, updatedAt: 1000, colour: 'blue' });
  const { snapshot } = project;
  expect(snapshot.parsedData.info).toEqual({ name: '', coordinateSystem: '', distanceUnit: 'm' });
  // The name 7 becomes text, and the lost height becomes 0 marked with lacksHeight. The null entry
  // and the point without e have no position to keep, so they go.
  expect(snapshot.parsedData.points).toEqual([{ ...first, name: '7', h: 0, lacksHeight: true }]);
  expect(snapshot.parsedData.boundaries).toEqual([
    { fromPointId: 'p_0', toPointId: 'p_1', neighborCns: '123' },
  ]);
  expect(snapshot.propertyInfo).toEqual({
    ...emptyPropertyInfo,
    nomeImovel: 'Sítio São João',
    matricula: '1234',
  });
  // The first vertex lacks its n and goes, and 'lost' goes with it, because these names belong to
  // vertices by position. The null and the 5 keep their places as texts.
  expect([snapshot.orderedVertices, snapshot.confrontantes]).toEqual([others, ['', '5']]);
  expect(snapshot.selectedIds).toEqual(['p_0']);
});

test('a measured point that lost its height has none', () => {
  const saved = buildTestProject('prj_1');
  const [first] = saved.snapshot.orderedVertices;
  const measured = { ...first!, solution: 'Fixo' };
  saved.snapshot.orderedVertices = [
    { ...measured, h: 0 },
    { ...measured, h: null as never },
  ];
  const { orderedVertices } = reopenProject(saved).project;
  // A measured height of 0 is a real value and is shown, so the 0 put in for a lost one needs its
  // mark to appear as a dash.
  expect(orderedVertices.map((vertex) => formatHeight(vertex))).toEqual(['0,000', '—']);
});

test('what names a point finds it, also where its id came as a number', () => {
  const saved = buildTestProject('prj_1');
  const [first, second] = saved.snapshot.parsedData.points;
  saved.snapshot.parsedData = {
    ...saved.snapshot.parsedData,
    points: [
      { ...first!, id: 1 as never },
      { ...second!, id: 2 as never },
    ],
    boundaries: [{ fromPointId: 1 as never, toPointId: 2 as never, confrontante: 'Rio' }],
  };
  saved.snapshot.selectedIds = [1, 2] as never;
  const { parsedData, selectedIds } = repairProject(saved).snapshot;
  // Selection, points and boundaries must change to text together: if one kept the number 1, it
  // would no longer match the id '1'.
  expect([...selectedIds, ...parsedData.points.map(({ id }) => id)]).toEqual(['1', '2', '1', '2']);
  expect(parsedData.boundaries).toEqual([{ fromPointId: '1', toPointId: '2', confrontante: 'Rio' }]);
});

test('a vertex whose source only a newer version knows counts as one of its project', () => {
  const saved = buildTestProject('prj_1', { origin: 'satellite' });
  const [vertex] = saved.snapshot.orderedVertices;
  // Nothing in these values speaks of a measurement, so the description has to follow from the
  // project's satellite origin.
  const unknown = { ...vertex!, ...unmeasured, source: 'drone' as never };
  saved.snapshot.orderedVertices = [unknown];
  expect(describeVertexSources(reopenProject(saved).project.orderedVertices)).toBe(
    'traçadas sobre imagem de satélite, sem medição em campo',
  );
});

test('a record that was stored before it could be put right is so when it is opened', () => {
  // The list must keep its length of three, or 'Rio' would move to another vertex.
  const saved = buildTestProject('prj_1', {}, { confrontantes: [null, 'Rio', null] as unknown as string[] });
  expect(reopenProject(saved).project.confrontantes).toEqual(['', 'Rio', '']);
});
