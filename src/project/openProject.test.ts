import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import { describeProperty, emptyPropertyInfo } from '../core/memorial/propertyInfo';
import type { ParsedData, SurveyPoint } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import {
  beginImportedProject,
  beginProject,
  changeSigefData,
  noProject,
  type OpenProject,
  reopenProject,
  toSavedProject,
} from './openProject';
import {
  changePerimeterSelection,
  changePoints,
  changeVertexOrder,
  dropRepeatedVertex,
  matchConfrontantesToRing,
} from './surveyChanges';

const point = (name: string, e: number, n: number) =>
  testPoint(e, n, { id: `man_${name}`, name, solution: 'Manual', source: 'typed' });

const a = point('A', 0, 0);
const b = point('B', 100, 0);
const c = point('C', 100, 100);
const d = point('D', 0, 100);
const e = point('E', 0, 50);
const survey: ParsedData = {
  info: { name: 'Gleba', coordinateSystem: 'SIRGAS 2000 / UTM zone 22S', distanceUnit: 'm' },
  points: [a, b, c, d, e],
  format: 'LS7',
};
const company = {
  nomeEmpresa: 'Topo',
  logoDataUrl: '',
  usarLogoNosDocumentos: false,
  mostrarNomeComLogo: false,
};

const ids = (...points: SurveyPoint[]) => new Set(points.map(({ id }) => id));
const names = (project: OpenProject) => project.orderedVertices.map(({ name }) => name).join('');

function ringProject(): OpenProject {
  const selected = changePerimeterSelection(beginProject(survey, 'manual'), ids(a, b, c, d));
  return { ...selected, confrontantes: ['ab', 'bc', 'cd', 'da'] };
}

describe('the perimeter', () => {
  test('keeps its order when a point leaves, takes new ones at the end, and texts follow their sides', () => {
    const without = changePerimeterSelection(ringProject(), ids(a, c, d));
    expect(names(without)).toBe('ACD');
    expect(without.confrontantes).toEqual(['', 'cd', 'da']);
    expect(names(changePerimeterSelection(without, ids(a, c, d, e)))).toBe('ACDE');
  });

  test.each([
    [1, 'ABD', ['ab', 'cd', 'da']],
    [3, 'ABC', ['ab', 'bc', 'cd']],
  ])('loses with the side %i only the vertex that ends it, and no other neighbour', (side, left, texts) => {
    const project = dropRepeatedVertex(ringProject(), side);
    expect(names(project)).toBe(left);
    expect(project.confrontantes).toEqual(texts);
    expect(project.selectedIds.size).toBe(3);
  });

  test('takes several points at once between those that stand as surveyed', () => {
    const some = changePerimeterSelection(beginProject(survey, 'manual'), ids(a, c, e));
    expect(names(changePerimeterSelection(some, ids(a, b, c, d, e)))).toBe('ABCDE');
    const reordered = changeVertexOrder(some, [a, e, c]);
    expect(names(changePerimeterSelection(reordered, ids(a, b, c, d, e)))).toBe('AECBD');
  });

  test('takes vertices back to their place, with the neighbours of their sides', () => {
    const project = ringProject();
    const all = ids(a, b, c, d);
    const without = changePerimeterSelection(project, ids(a, c, d));
    const retyped = { ...without, confrontantes: ['ac', 'cd', 'novo'] };
    const back = changePerimeterSelection(retyped, all);
    expect([names(back), back.confrontantes]).toEqual(['ABCD', ['ab', 'bc', 'cd', 'novo']]);

    const emptied = changePerimeterSelection(project, new Set());
    const refilled = changePerimeterSelection(emptied, all);
    expect([names(refilled), refilled.confrontantes]).toEqual(['ABCD', ['ab', 'bc', 'cd', 'da']]);
  });

  test.each([
    ['first', [b, d, c], 'BADC'],
    ['second', [a, d, c], 'ADCB'],
    ['last', [a, c, b], 'ADCB'],
  ])('takes its %s vertex back to its place also when it was turned round since', (_, turned, order) => {
    const without = changePerimeterSelection(ringProject(), ids(...turned));
    const back = changePerimeterSelection(changeVertexOrder(without, turned), ids(a, b, c, d));
    expect(names(back)).toBe(order);
  });

  test('walked the other way round, each side keeps its neighbour', () => {
    const turned = changeVertexOrder(ringProject(), [a, d, c, b]);
    expect(turned.confrontantes).toEqual(['da', 'cd', 'bc', 'ab']);
  });

  test('takes over renamed points and keeps the names given to its other vertices', () => {
    const project = changeVertexOrder(ringProject(), [a, b, { ...c, name: 'V3' }, d]);
    const renamed = changePoints(project, [{ ...a, name: 'M-01' }, b, c, d]);
    expect(names(renamed)).toBe('M-01BV3D');
    expect(renamed.parsedData?.points[0]?.name).toBe('M-01');
  });

  test('keeps a neighbour cleared whose side leaves and comes back', () => {
    const boundaries = [
      { fromPointId: a.id, toPointId: b.id, confrontante: 'ab' },
      { fromPointId: b.id, toPointId: c.id, confrontante: 'bc' },
    ];
    const all = ids(a, b, c, d);
    const named = changePerimeterSelection(beginProject({ ...survey, boundaries }, 'import'), all);
    expect(named.confrontantes).toEqual(['ab', 'bc', '', '']);
    const cleared = { ...named, confrontantes: ['', 'bc', '', 'novo'] };
    const without = changePerimeterSelection(cleared, ids(a, c, d));
    expect(changePerimeterSelection(without, all).confrontantes).toEqual(['', 'bc', '', 'novo']);

    // Stored with fewer texts than sides: the others were never filled.
    const saved = toSavedProject({ ...named, confrontantes: ['xy'] }, company, 'result')!;
    expect(reopenProject(saved).project.confrontantes).toEqual(['xy', 'bc', '', '']);
  });

  test('gets one blank neighbour a side only when the counts differ', () => {
    const project = ringProject();
    expect(matchConfrontantesToRing(project)).toBe(project);
    expect(matchConfrontantesToRing({ ...project, confrontantes: ['ab'] }).confrontantes).toEqual([
      '',
      '',
      '',
      '',
    ]);
  });
});

test('every figure of a converted survey follows from the coordinates that documents print', () => {
  const corners = [
    [723_344.123_45, 8_616_789.987_65],
    [726_123.456_51, 8_616_800.123_49],
    [726_333.555_55, 8_614_300.444_44],
    [723_200.777_77, 8_614_700.666_66],
  ] as const;
  const points = corners.map(([e, n], i) => point(`V${i}`, e, n));
  const asPrinted = corners.map(([e, n], i) => point(`V${i}`, Number(e.toFixed(3)), Number(n.toFixed(3))));
  const project = beginProject({ ...survey, points }, 'import');
  const { area, segments } = buildMemorialModel(project.parsedData!.points, []);
  const checked = buildMemorialModel(asPrinted, []);
  expect(area).toBe(checked.area);
  expect(segments.map(({ azimuthDMS }) => azimuthDMS)).toEqual(
    checked.segments.map(({ azimuthDMS }) => azimuthDMS),
  );
});

test('an imported project starts with what its file says', () => {
  const project = beginImportedProject({
    ...survey,
    prefilledInfo: { proprietario: 'Maria' },
    importedSigef: { cns: '06.386-4' },
  });
  expect(project.propertyInfo).toMatchObject({ proprietario: 'Maria', nomeImovel: '' });
  expect(project.sigefProvided).toEqual({
    cns: '06.386-4',
    metodoPosicionamento: '',
    tipoLimite: '',
    sncr: '',
  });
});

test('a project bears the date of its own day, however long the program has been open', () => {
  vi.useFakeTimers({ now: new Date(2031, 4, 9) });
  onTestFinished(() => void vi.useRealTimers());
  const [drawn, imported] = [beginProject(survey, 'satellite'), beginImportedProject(survey)];
  vi.setSystemTime(new Date(2031, 4, 12));
  for (const { propertyInfo } of [drawn, imported]) expect(propertyInfo.dataLaudo).toBe('09 de maio de 2031');
});

describe('a saved project', () => {
  const saved = (project: OpenProject, step: string) => toSavedProject(project, company, step)!;

  test('comes back as it was', () => {
    const project = { ...ringProject(), past: noProject.past };
    const back = reopenProject(JSON.parse(JSON.stringify(saved(project, 'result'))));
    expect(back.project).toEqual({
      ...project,
      meta: { ...project.meta, name: expect.any(String) },
    });
  });

  test('has one INCRA code, which stays cleared', () => {
    // As a lot has it, which takes it over from its tract.
    const project = { ...ringProject(), propertyInfo: { ...emptyPropertyInfo, codigoIncra: '950.1' } };
    const back = reopenProject(saved(project, 'export')).project;
    expect(back.sigefProvided.sncr).toBe('950.1');
    const otherAnswer = changeSigefData(back, { ...back.sigefProvided, cns: '06.386-4' });
    expect(describeProperty(otherAnswer.propertyInfo, otherAnswer.sigefProvided).codigoIncra).toBe('950.1');
    const cleared = reopenProject(
      saved(changeSigefData(back, { ...back.sigefProvided, sncr: '' }), 'export'),
    ).project;
    expect(cleared.sigefProvided.sncr).toBe('');
    expect(describeProperty(cleared.propertyInfo, cleared.sigefProvided).codigoIncra).toBe('');
  });

  test('is named after the property until the user names it, and counts its perimeter', () => {
    const project = ringProject();
    const named = { ...project, propertyInfo: { ...project.propertyInfo, nomeImovel: ' Sítio Alto ' } };
    expect(saved(named, 'result')).toMatchObject({ name: 'Sítio Alto', pointCount: 4 });
    expect(saved(project, 'result').name).toMatch(/^Projeto manual/);
    const renamed = { ...named, meta: { ...named.meta!, autoName: false, name: 'Divisa' } };
    expect(saved(renamed, 'result').name).toBe('Divisa');
    expect(saved({ ...project, orderedVertices: [a, b] }, 'result').pointCount).toBe(2);
    expect(saved({ ...project, orderedVertices: [] }, 'points-list').pointCount).toBe(5);
  });
});
