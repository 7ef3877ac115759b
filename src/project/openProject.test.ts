/*
 * Follows a project from its beginning, through changes to its SIGEF answers, into the stored
 * record and back. The helper `saved` turns an open project into that record, and reopening it
 * must give the same state. The projects come from the test kit, whose square perimeter leaves one
 * of five survey points out.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import { describeProperty, emptyPropertyInfo } from '../core/memorial/propertyInfo';
import {
  beginImportedProject,
  beginProject,
  changeSigefData,
  noProject,
  type OpenProject,
  reopenProject,
  toSavedProject,
} from './openProject';
import { a, b, company, point, ringProject, survey } from './openProject.testkit';

test('every figure of a converted survey follows from the coordinates that documents print', () => {
  const corners = [
    [723_344.123_45, 8_616_789.987_65],
    [726_123.456_51, 8_616_800.123_49],
    [726_333.555_55, 8_614_300.444_44],
    [723_200.777_77, 8_614_700.666_66],
  ] as const;
  // 723344.12345 is printed as 723344.123. Beginning the project must round in the same way, or
  // the area and azimuths in a document couldn't be worked out again from its printed coordinates.
  const points = corners.map(([e, n], i) => point(`V${i}`, e, n));
  const asPrinted = corners.map(([e, n], i) => point(`V${i}`, Number(e.toFixed(3)), Number(n.toFixed(3))));
  const project = beginProject({ ...survey, points }, 'import');
  const { area, segments } = buildMemorialModel(project.parsedData!.points, []);
  const checked = buildMemorialModel(asPrinted, []);
  // Compared exactly, without a tolerance: both models must start from identical numbers.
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
  // The file names only the owner, so the property name stays as empty as in a new project.
  expect(project.propertyInfo).toMatchObject({ proprietario: 'Maria', nomeImovel: '' });
  expect(project.sigefProvided).toEqual({
    cns: '06.386-4',
    metodoPosicionamento: '',
    tipoLimite: '',
    sncr: '',
  });
});

test('a project bears the date of its own day, however long the program has been open', () => {
  // Months count from zero, so 4 is May. The modules were loaded before this clock was set: a date
  // fixed on loading would fail here.
  vi.useFakeTimers({ now: new Date(2031, 4, 9) });
  onTestFinished(() => void vi.useRealTimers());
  const [drawn, imported] = [beginProject(survey, 'satellite'), beginImportedProject(survey)];
  // The clock moves on before the date is read, so one worked out on reading would show the 12th.
  vi.setSystemTime(new Date(2031, 4, 12));
  for (const { propertyInfo } of [drawn, imported]) expect(propertyInfo.dataLaudo).toBe('09 de maio de 2031');
});

describe('a saved project', () => {
  const saved = (project: OpenProject, step: string) => toSavedProject(project, company, step)!;

  test('comes back as it was', () => {
    // Choosing the perimeter may fill `past`, which isn't stored; a reopened project starts with
    // the empty one.
    const project = { ...ringProject(), past: noProject.past };
    const back = reopenProject(JSON.parse(JSON.stringify(saved(project, 'result'))));
    // The name was empty and automatic, so saving has put a default name in its place.
    expect(back.project).toEqual({
      ...project,
      meta: { ...project.meta, name: expect.any(String) },
    });
  });

  test('has one INCRA code, which stays cleared', () => {
    // As a lot has it, which takes it over from its tract.
    const project = { ...ringProject(), propertyInfo: { ...emptyPropertyInfo, codigoIncra: '950.1' } };
    // The code stands only in the property data here; reopening copies it into the answers for
    // SIGEF.
    const back = reopenProject(saved(project, 'export')).project;
    expect(back.sigefProvided.sncr).toBe('950.1');
    // Another answer changes while `sncr` stays the same, which must leave the code in the
    // property data alone.
    const otherAnswer = changeSigefData(back, { ...back.sigefProvided, cns: '06.386-4' });
    expect(describeProperty(otherAnswer.propertyInfo, otherAnswer.sigefProvided).codigoIncra).toBe('950.1');
    // Clearing `sncr` has to clear `codigoIncra` too, or reopening would fill the answer from it
    // again.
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
    // Two vertices count as 2, although the survey has five points. Without a perimeter the count
    // falls back to those five.
    expect(saved({ ...project, orderedVertices: [a, b] }, 'result').pointCount).toBe(2);
    expect(saved({ ...project, orderedVertices: [] }, 'points-list').pointCount).toBe(5);
  });
});
