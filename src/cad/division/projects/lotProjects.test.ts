/*
 * Runs the division of a tract from geometry to stored projects: cuts give pieces, the pieces
 * become numbered lots, the lots become drafts with corners and neighbours, and the drafts are
 * saved as projects under one for the tract. Most tests then save once more with other cuts, or
 * after an edit, and check which projects keep their ids, names and written text. Projects, the
 * applied division and the kept drawing go through one stubbed localStorage, which is new before
 * each test, so state carries over only between calls inside a test. Later saves therefore depend
 * on the earlier ones, and their order matters.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sidesOf, valueAround } from '../../../core/geometry/ring';
import { projectRing } from '../../../core/geometry/ringMeasures';
import { computePointSegmentDistance } from '../../../core/geometry/segment';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import { emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import { emptyCompanyInfo, type LatLon, type SurveyPoint } from '../../../core/records';
import type { RingVertex } from '../../../core/survey/ringVertex';
import { buildParsedDataFromLatLon } from '../../../core/survey/surveyFromRing';
import { formatHeight } from '../../../core/survey/vertexHeights';
import { describeVertexSources, vertexSourceOf } from '../../../core/survey/vertexSources';
import { utmToLatLon } from '../../../core/systems/utmCoordinates';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { noteKept } from '../../../platform/store/refusedWrites';
import { reopenProject, toSavedProject } from '../../../project/openProject';
import { listChildProjects, listProjects, loadProject, saveProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { listPendingCloudDeletions } from '../../../project/syncState';
import { createEmptyDrawing } from '../../drawing/cadModel';
import { keepDrawing, loadKeptDrawing } from '../../drawing/keptDrawing';
import { buildSubdivisionLayer, listAppliedLots, surroundingsOf, tractOfLot } from '../appliedLots';
import { divideByCuts, divideByWeights, divideEqual, type SubdivisionResult } from '../cutting/divideTract';
import { recomputeDivision } from '../cutting/recomputeDivision';
import type { SubdivisionLayer } from '../divisionRecords';
import {
  clearSubdivisionLayer,
  loadSubdivisionLayer,
  newLotId,
  saveSubdivisionLayer,
} from '../divisionStore';
import { describeLotsInParts, listPreviewLots } from '../lots';
import { defaultDivisionSettings } from '../panel/divisionSettings';
import { replaceLot } from '../replaceLot';
import { buildLotDrafts, cleanLotRing } from './lotDrafts';
import { describeGround } from './lotGround';
import { createOuterNeighbourFinder } from './lotNeighbours';
import { createLotFinder, renewLotProject, saveSubdivisionProjects } from './lotProjects';

// With spy the real functions still run and their calls are recorded, so that a test can check
// what noteKept was told without changing how storage behaves.
vi.mock('../../../platform/store/refusedWrites', { spy: true });

/**
 * Places are given as metres east and north of a fixed point in zone 22S, so that lengths and
 * areas can be worked out by hand; the code under test gets latitude and longitude.
 */
const at = (e: number, n: number) => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
/**
 * The corners run from the south-west by south-east and north-east to the north-west, so the sides
 * are south, east, north and west in that order. The tract measures 300 m by 200 m, or 60,000 m².
 */
const tract: [LatLon, LatLon, LatLon, LatLon] = [at(0, 0), at(300, 0), at(300, 200), at(0, 200)];
/**
 * The road runs along the whole north side, which strips cut from south to north all touch.
 */
const road = { a: at(0, 200), b: at(300, 200) };

/**
 * The storage gets this very object, so a test that wants less room has to change characters in
 * it. Assigning another object to the variable would not reach a storage that is already built.
 */
let limit: { characters: number };

beforeEach(() => {
  limit = { characters: 5_000_000 };
  vi.stubGlobal('localStorage', new MemoryStorage(limit));
});
afterEach(() => vi.unstubAllGlobals());

/**
 * A division has only pieces; this step gives them the numbers and colours that the drafts and
 * projects take over.
 */
const name = (division: SubdivisionResult) => listPreviewLots(division, defaultDivisionSettings);
/**
 * A tract of which only the outline is known: without sides, points or texts, a draft can name no
 * one beyond the tract.
 */
const unknown = { ring: tract, propertyInfo: emptyPropertyInfo };
/** One of the lots that were saved as projects. */
function lotProject(parentId: string, index: number): SavedProject {
  const lot = listChildProjects(parentId)[index];
  if (!lot) throw new Error(`No lot ${index}`);
  return lot;
}
/**
 * Cuts at azimuth 0 run north to south, so these are three strips of 100 m by 200 m, or 20,000 m²
 * each, numbered from west to east. Each call divides afresh, so tests share no lot objects.
 */
const thirds = () => name(divideEqual(tract, 0, 3));
const info = {
  ...emptyPropertyInfo,
  nomeImovel: ' Sítio Novo ',
  proprietario: 'Ana Souza',
  matricula: '7.001',
};

describe('lots as drafts', () => {
  it('have no repeated vertices, and no closing one', () => {
    const [a, b, c] = [
      { lat: -15, lon: -50 },
      { lat: -15, lon: -49.9 },
      { lat: -15.1, lon: -49.9 },
    ];
    // This corner is 0.00000005 degrees from b, about 5 mm on the ground, and counts as the same
    // corner although its numbers differ.
    const near = { lat: -15.00000005, lon: -49.9 };
    expect(cleanLotRing([a!, b!, near, c!, a!])).toEqual([a, b, c]);
    // An outline that shrinks to a single place comes back as that one vertex, not as an empty
    // list.
    expect(cleanLotRing([a!, a!, a!])).toEqual([a]);
  });

  it('know the road and the numbers of their neighbours', () => {
    const access = 'Estrada / via de acesso';
    // Neighbours are sorted before they are compared, because this test is about who they are and
    // not about the side at which a ring begins.
    const drafts = buildLotDrafts(thirds(), unknown, road);
    // The first and the last have a side of the tract that runs like the cuts, with somebody else beyond it.
    expect(drafts.map(({ confrontantes }) => [...confrontantes].sort())).toEqual([
      ['', '', access, 'Lote 2'],
      ['', access, 'Lote 1', 'Lote 3'],
      ['', '', access, 'Lote 2'],
    ]);
    // The same strips without a road show that the name comes from the road passed in and is not
    // assumed for a free side.
    const withoutRoad = buildLotDrafts(thirds(), unknown, undefined);
    expect(withoutRoad.flatMap(({ confrontantes }) => confrontantes)).not.toContain(access);
  });

  it('keep who lives beyond the tract', () => {
    const [south, east, north] = ['José Lima', 'Rio Caeté', 'Ana Reis'];
    const neighbours = [south, east, north];
    // There are three names for four sides, so the west side gets an empty one. That is the blank
    // which the first lot is expected to have.
    const sides = sidesOf(tract).map(([from, to], i) => ({ from, to, confrontante: neighbours[i] ?? '' }));
    const drafts = buildLotDrafts(thirds(), { ...unknown, sides }, undefined);
    expect(drafts.map(({ confrontantes }) => [...confrontantes].sort())).toEqual([
      ['', north, south, 'Lote 2'].sort(),
      [north, south, 'Lote 1', 'Lote 3'].sort(),
      [north, south, 'Lote 2', east].sort(),
    ]);
  });

  // The tract is L-shaped, and the halving cut falls on or near its inner side. At 0.25 m the area
  // is 40,025 m², so an exact half of 20,012.5 m² ends at 100.0625 m, which is 0.1875 m west of
  // that side. The expected lists leave no sliver there: the second lot has four sides.
  it.each([0, 0.04, 0.25])('keep them where a cut goes on along a side, or %f m beside it', (besideM) => {
    const inner = 100 + besideM;
    const corner = [at(0, 0), at(300, 0), at(300, 100), at(inner, 100), at(inner, 200), at(0, 200)];
    const sides = sidesOf(corner).map(([from, to], i) => ({ from, to, confrontante: `Confrontante ${i}` }));
    const lots = name(divideEqual(corner, 0, 2));
    // Were the strip beside the inner side left to the second lot, that lot could hang together
    // only by a sliver, so first it is checked that no lot is in parts.
    expect(describeLotsInParts(lots)).toBeUndefined();
    const drafts = buildLotDrafts(lots, { ...unknown, ring: corner, sides }, undefined);
    // Here the order is compared as well: each name has to stand at the index of its own side,
    // since the projects keep neighbours by side.
    expect(drafts.map(({ confrontantes }) => confrontantes)).toEqual([
      ['Confrontante 0', 'Lote 2', 'Confrontante 3', 'Confrontante 4', 'Confrontante 5'],
      ['Confrontante 0', 'Confrontante 1', 'Confrontante 2', 'Lote 1'],
    ]);
  });

  it('keep them on the ground of a bay over which another lot is in parts', () => {
    const arms = [
      [0, 0],
      [300, 0],
      [300, 300],
      [200, 300],
      [200, 100],
      [100, 100],
      [100, 300],
      [0, 300],
    ];
    const ring = arms.map(([e, n]) => at(e!, n!));
    const sides = sidesOf(ring).map(([from, to], i) => ({ from, to, confrontante: `Confrontante ${i}` }));
    // Cuts at azimuth 90 are counted from the north, as a share of the depth: two thirds of 300 m
    // is 200 m, which puts the cut at 100 m north, level with the bottom of the bay. Lote 1 is
    // then the two arms, and the second lot is the bar below them.
    const lots = name(divideByCuts(ring, 90, [2 / 3]));
    const [, bar] = buildLotDrafts(lots, { ...unknown, ring, sides }, undefined);
    // The bar touches Lote 1 under each arm, hence twice. Between the arms lies the bottom of the
    // bay, side 4 of the tract, which must keep its own neighbour although the same straight line
    // belongs to Lote 1 on either hand.
    expect(bar?.confrontantes.filter((neighbour) => neighbour === 'Lote 1')).toHaveLength(2);
    expect(bar?.confrontantes).toContain('Confrontante 4');
  });

  it('know them also beyond two metres of a long side', () => {
    // The first side climbs 100 m over 800 m, so 2 m along it stands at 0.25 m north. The asked
    // end at 0.251 m is about a millimetre off, which on so short a piece already turns its
    // direction noticeably.
    const sides = [
      { from: at(0, 0), to: at(800, 100), confrontante: 'Rio Caeté' },
      { from: at(800, 100), to: at(800, 400), confrontante: 'Ana Reis' },
    ];
    // The end of a cut stands up to a millimetre beside the side.
    expect(createOuterNeighbourFinder(sides)([at(0, 0), at(2, 0.251)]).confrontante).toBe('Rio Caeté');
  });

  it('get the corner between the lots of a neighbour that was divided again', () => {
    const settings = { ...defaultDivisionSettings, parts: 2 };
    const layer = buildSubdivisionLayer(tract, divideEqual(tract, 0, 2), settings);
    const [before, other] = layer.parcels;
    // The cut at azimuth 80 is slanted, so it meets the side shared with the first lot at a place
    // where neither lot had a corner. The surroundings tell the division what lies around the lot
    // that is cut.
    const second = divideEqual(other?.ring ?? [], 80, 2, surroundingsOf(layer, 1));
    const lots = listAppliedLots(replaceLot(layer, 1, second, settings));
    const [first] = buildLotDrafts(lots, unknown, undefined);
    expect(first?.confrontantes.filter(Boolean).sort()).toEqual(['Lote 2', 'Lote 3']);
    // Corners are compared as objects, so this also requires that those which the first lot
    // already had are passed on and not rebuilt.
    const gained = lots[0]?.ring.filter((corner) => !before?.ring.includes(corner)) ?? [];
    expect(gained).toHaveLength(1);
    // The new corner must have the same values in all three outlines; otherwise a gap or an
    // overlap would open between the lots.
    for (const { ring } of lots) expect(ring).toContainEqual(gained[0]);
    // A corner put into a straight side can stand slightly beside it, so the area may change by a
    // trace, but by less than 0.2 m².
    expect(Math.abs(Number(lots[0]?.areaM2) - Number(before?.areaM2))).toBeLessThan(0.2);
    expect(new Set(lots.map(({ color }) => color)).size).toBe(3);
  });

  it('keep their number when one has no outline, and what is known of owner and place', () => {
    const drafts = buildLotDrafts(
      name(divideByWeights(tract, 0, [1, 0, 1])),
      { ring: tract, propertyInfo: info },
      undefined,
    );
    // Name and owner pass to the lots, the name without its outer spaces. The matricula belongs to
    // the undivided tract and is left blank in them.
    expect(drafts.map(({ propertyInfo }) => propertyInfo)).toMatchObject([
      { nomeImovel: 'Sítio Novo — Lote 1', proprietario: 'Ana Souza', matricula: '' },
      { nomeImovel: 'Sítio Novo — Lote 3', proprietario: 'Ana Souza', matricula: '' },
    ]);
  });
});

describe('corners of a divided tract', () => {
  const measured = { solution: 'Fixo', pdop: 1.2, hrms: 0.011, vrms: 0.02, h: 412.5 };
  // One line for each corner holds its name, source and height, sorted so that the direction and
  // start of a ring do not matter. A corner without height shows a dash.
  const describeCorners = (points: readonly SurveyPoint[]) =>
    points.map((point) => `${point.name} ${vertexSourceOf(point)} ${formatHeight(point)}`).sort();

  it('stay what they were, and each new one has one name in all lots', () => {
    const ring: RingVertex[] = [
      { ...tract[0], source: 'walked' },
      ...tract.slice(1, 3),
      { ...tract[3], source: 'registry' },
    ];
    // Two of the points stand on corners of the tract and bring their names and measurements
    // along. The third is inside, at 90 m east and 40 m north, and so turns up in no lot.
    const points = [
      { ...tract[1], ...measured, name: 'M-01' },
      { ...tract[2], ...measured, name: 'P1' },
      { ...at(90, 40), ...measured, name: 'P2' },
    ];
    const saved = saveSubdivisionProjects({
      tract: { ring, points, propertyInfo: emptyPropertyInfo },
      lots: name(divideEqual(tract, 0, 2)),
      road: undefined,
      companyInfo: emptyCompanyInfo,
    });
    const parentId = saved.ok ? saved.parentId : '';
    const [west, east] = listChildProjects(parentId).map(({ snapshot }) => snapshot.orderedVertices);
    // Names are given over the whole division: D1 and D2 go to the two unnamed corners of the
    // tract, D3 and D4 to the ends of the cut. The last two appear in both lots with the same
    // name, so that the memorials agree on the shared side.
    expect(describeCorners(west!)).toEqual(['D1 walked —', 'D2 registry —', 'D3 divided —', 'D4 divided —']);
    expect(describeCorners(east!)).toEqual([
      'D3 divided —',
      'D4 divided —',
      'M-01 measured 412,500',
      'P1 measured 412,500',
    ]);
    // The project of the tract keeps its four corners only; the ends of the cut belong to the
    // lots.
    expect(describeCorners(loadProject(parentId)!.snapshot.orderedVertices)).toEqual([
      'D1 walked —',
      'D2 registry —',
      'M-01 measured 412,500',
      'P1 measured 412,500',
    ]);
    expect(describeVertexSources(east!)).toMatch(
      /^em parte calculadas .* e em parte obtidas por levantamento/,
    );
  });

  it('keep the measurement that they have on the map, where no project tells of them', () => {
    // The height stands beside the measurement on a vertex of the map, whereas a survey point
    // holds both in one flat record. The test takes them apart here and expects them joined again.
    const { h, ...measurement } = measured;
    const corner = { name: 'M-07', source: 'measured' as const, h, measurement };
    const whole = { ring: tract.map((place) => ({ ...place, ...corner })), propertyInfo: emptyPropertyInfo };
    const [first] = buildLotDrafts(thirds(), whole, undefined);
    // The id and the projected coordinates are computed for each survey, so they are set aside
    // before the rest is compared.
    const { id, e, n, ...known } = first!.parsedData.points.find(({ name }) => name === 'M-07')!;
    expect(known).toEqual({ ...measured, name: 'M-07', source: 'measured' });
  });

  it.each([
    ['none has a name', []],
    ['a sketch has a project of its own', buildParsedDataFromLatLon(tract).points],
  ])('are numbered in each lot where %s', (_, points) => {
    // Without id, e and n the points look like those of a survey that was read in; their places
    // come from the corners of the tract, taken round the ring by index.
    const known = points.map(({ id, e, n, ...point }, i) => ({ ...point, ...valueAround(tract, i) }));
    const [first] = buildLotDrafts(thirds(), { ...unknown, points: known }, undefined);
    // The points of a sketch have only running numbers for names, so these do not bind the lots:
    // the first one counts P1 to P4 round its own ring.
    expect(describeCorners(first?.parsedData.points ?? [])).toEqual([
      'P1 traced —',
      'P2 divided —',
      'P3 divided —',
      'P4 traced —',
    ]);
  });
});

describe('lots as projects', () => {
  // Saves a division of the standard tract with the road in the north. Since the tract is the
  // same, a second call in one test meets the projects of the first.
  const save = (parentName: string, lots = thirds()) =>
    saveSubdivisionProjects({
      tract: { ring: tract, propertyInfo: { ...emptyPropertyInfo, nomeImovel: parentName } },
      lots,
      road,
      companyInfo: emptyCompanyInfo,
    });

  it('are saved under one for the tract, each with a memorial of its share', () => {
    const saved = save('Sítio Novo');
    expect(saved.ok).toBe(true);
    const parent = loadProject(saved.ok ? saved.parentId : '')!;
    const lots = listChildProjects(parent.id);
    expect(parent).toMatchObject({
      name: 'Sítio Novo',
      autoName: false,
      pointCount: 4,
      snapshot: { step: 'result' },
    });
    expect(parent.subdivision!.childIds).toEqual(lots.map(({ id }) => id));
    // Opening and saving the tract again must not lose its list of lots, or the lots would no
    // longer be found under it.
    const reopened = toSavedProject(reopenProject(parent).project, emptyCompanyInfo, 'result');
    expect(reopened!.subdivision).toEqual(parent.subdivision);
    expect(lots.map(({ parcel }) => parcel!.color)).toEqual(thirds().map(({ color }) => color));
    expect(lots.map(({ name, autoName, origin }) => [name, autoName, origin])).toEqual([
      ['Sítio Novo — Lote 1', true, 'subdivision'],
      ['Sítio Novo — Lote 2', true, 'subdivision'],
      ['Sítio Novo — Lote 3', true, 'subdivision'],
    ]);
    for (const { snapshot, parcel } of lots) {
      const { area } = buildMemorialModel(snapshot.orderedVertices, snapshot.confrontantes);
      // The first check allows half a square metre against the intended share, the second half a
      // hundredth against the area shown for the lot. The memorial and the lot list must therefore
      // agree far more closely with each other than with the round number.
      expect(area).toBeCloseTo(20_000, 0);
      expect(area).toBeCloseTo(parcel!.areaM2, 2);
    }
  });

  it('have in their memorials the area that was asked for, as near as millimetres on the sides allow', () => {
    const ring = [
      { lat: -14.99912, lon: -48.00243 },
      { lat: -14.99931, lon: -47.99996 },
      { lat: -15.00087, lon: -48.00017 },
      { lat: -15.00109, lon: -48.00222 },
    ];
    // A division by a single weight measures the whole ring. Taking 32,000 m² from that makes the
    // three weights add up to the total, so each weight is an area in square metres.
    const rest = divideByWeights(ring, 90, [1]).totalM2 - 32_000;
    const saved = saveSubdivisionProjects({
      tract: { ring, propertyInfo: emptyPropertyInfo },
      lots: name(divideByWeights(ring, 90, [20_000, 12_000, rest])),
      road: undefined,
      companyInfo: emptyCompanyInfo,
    });
    const areas = listChildProjects(saved.ok ? saved.parentId : '').map(({ snapshot }) =>
      buildMemorialModel(snapshot.orderedVertices, []).area.toFixed(2),
    );
    expect(Math.abs(Number(areas[0]) - 20_000)).toBeLessThan(0.2);
    expect(Math.abs(Number(areas[1]) - 12_000)).toBeLessThan(0.2);
    const { snapshot } = loadProject(saved.ok ? saved.parentId : '')!;
    const tractArea = buildMemorialModel(snapshot.orderedVertices, []).area;
    // The areas are added as printed, with two decimals, because a reader adds the printed figures
    // and expects those of the tract.
    expect(areas.reduce((sum, area) => sum + Number(area), 0).toFixed(2)).toBe(tractArea.toFixed(2));
    expect(tractArea).toBeCloseTo(rest + 32_000, 1);
  });

  it.each([
    ['22S', undefined],
    ['23S', '23S'],
  ])('print a corner alike on both sides of the edge of a UTM zone, in %s', (expected, zone) => {
    // The edge between zones 22 and 23 is at 48° west, and this ring lies across it. Projected
    // each in its own zone, the lots would print different coordinates for one shared corner; a
    // zone on a single vertex decides for the tract and for all its lots.
    const ring = [
      { lat: -15.01, lon: -48.012 },
      { lat: -15.01, lon: -47.988 },
      { lat: -15.03, lon: -47.991 },
      { lat: -15.03, lon: -48.011, zone },
    ];
    const settings = { ...defaultDivisionSettings, parts: 4 };
    const layer = buildSubdivisionLayer(ring, divideEqual(ring, 0, 4), settings);
    const again = divideEqual(tractOfLot(layer, 3), 0, 2, surroundingsOf(layer, 3));
    const lots = listAppliedLots(replaceLot(layer, 3, again, settings));
    const saved = saveSubdivisionProjects({
      tract: { ring, propertyInfo: emptyPropertyInfo },
      lots,
      road: undefined,
      companyInfo: emptyCompanyInfo,
    });
    const parentId = saved.ok ? saved.parentId : '';
    const surveys = [loadProject(parentId)!, ...listChildProjects(parentId)].map(({ snapshot }) => snapshot);
    expect(new Set(surveys.map(({ parsedData }) => parsedData.info.coordinateSystem))).toEqual(
      new Set([`SIRGAS 2000 / UTM zone ${expected}`]),
    );
    const corners = surveys.flatMap(({ orderedVertices }) => orderedVertices.map(({ e, n }) => `${e} ${n}`));
    // Distinct pairs are counted: 4 corners of the tract, 2 ends for each of 3 cuts and 2 for the
    // cut through the fourth lot make 12. A corner printed in two ways would raise the number.
    expect(new Set(corners).size).toBe(12);
    // Areas are rounded to whole hundredths of a square metre, so that the sum is one of integers
    // and can be compared exactly.
    const [tractM2, ...lotsM2] = surveys.map(({ orderedVertices }) =>
      Math.round(100 * buildMemorialModel(orderedVertices, []).area),
    );
    expect(lotsM2.reduce((sum, areaM2) => sum + areaM2, 0)).toBe(tractM2);
  });

  it('make room for those of another division of the same tract', () => {
    const first = save('Sítio');
    const parentId = first.ok ? first.parentId : '';
    const [second, third] = [lotProject(parentId, 1), lotProject(parentId, 2)];
    // The later updatedAt stands for a change made after the lots were saved. It is what sets this
    // lot apart from its untouched neighbours when the division is replaced.
    saveProject({ ...second, name: 'Terra do Rui', autoName: false, updatedAt: second.updatedAt + 5000 });
    expect(save('Sítio', name(divideEqual(tract, 0, 2)))).toEqual(first);
    expect(listChildProjects(parentId)).toHaveLength(2);
    const names = listProjects().map((project) => project.name);
    // Halves match none of the thirds. The untouched thirds are gone, while the edited one stays
    // as a project of its own with a note after its name, so nothing that was written is lost.
    expect(names.sort()).toEqual([
      'Sítio',
      'Sítio — Lote 1',
      'Sítio — Lote 2',
      'Terra do Rui (divisão anterior)',
    ]);

    // In another window one of the former lots was open.
    saveProject({ ...third, updatedAt: third.updatedAt + 5000 });
    expect(listChildProjects(parentId)).toHaveLength(2);

    // On returning to the thirds, the project that was set aside takes its place again by its
    // ground: same id, and its name without the note. Four projects in all means that no copies
    // remain.
    expect(save('Sítio')).toEqual(first);
    const restored = listChildProjects(parentId).map(({ id, name }) => [id, name]);
    expect(restored[1]).toEqual([second.id, 'Terra do Rui']);
    expect(listProjects()).toHaveLength(4);
  });

  it('stay when a part of the tract is divided alone, and come along with what was written there', () => {
    const whole = save('Sítio');
    const settings = { ...defaultDivisionSettings, parts: 3 };
    const layer = buildSubdivisionLayer(tract, divideEqual(tract, 0, 3), settings);
    const ring = tractOfLot(layer, 2);
    const halves = divideEqual(ring, 90, 2, surroundingsOf(layer, 2));
    // The last strip is divided as a tract in its own right and gets a parent of its own, so the
    // three lots of the whole stay as they are.
    const part = saveSubdivisionProjects({
      tract: { ring, propertyInfo: emptyPropertyInfo },
      lots: name(halves),
      road: undefined,
      companyInfo: emptyCompanyInfo,
    });
    expect(part).not.toEqual(whole);
    expect(listChildProjects(whole.ok ? whole.parentId : '')).toHaveLength(3);
    const half = lotProject(part.ok ? part.parentId : '', 0);
    saveProject({ ...half, name: 'Terra do Rui', autoName: false, updatedAt: half.updatedAt + 5000 });

    // Now the whole tract is saved with the same two halves inside. The edited half is recognised
    // and moves under this parent with its typed name, while the other lots are named by their new
    // numbers.
    expect(save('Sítio', listAppliedLots(replaceLot(layer, 2, halves, settings)))).toEqual(whole);
    const lots = listChildProjects(whole.ok ? whole.parentId : '');
    expect(lots.map((lot) => lot.name)).toEqual([
      'Sítio — Lote 1',
      'Sítio — Lote 2',
      'Terra do Rui',
      'Sítio — Lote 4',
    ]);
  });

  it('are opened again with what was changed in them, and renewed where the lots are others', () => {
    const lotsOf = (parentId: string) => listChildProjects(parentId).map((lot) => [lot.id, lot.name]);
    const first = save('Sítio');
    const parentId = first.ok ? first.parentId : '';
    const before = lotsOf(parentId);
    expect(save('Sítio')).toEqual(first);
    expect(lotsOf(parentId)).toEqual(before);
    const [, second] = buildLotDrafts(thirds(), unknown, undefined);
    // A draft alone is enough to find its project, so a lot can be opened without saving the
    // division again.
    expect(second && createLotFinder()(second)?.id).toBe(before[1]?.[0]);

    const edit = (index: number, confrontante: string) => {
      const lot = lotProject(parentId, index);
      const { propertyInfo, confrontantes } = lot.snapshot;
      // Gives an owner and fills the blank sides only, so sides that already name a lot or the
      // road remain as they were saved.
      const snapshot = {
        ...lot.snapshot,
        propertyInfo: { ...propertyInfo, proprietario: 'Rui Lima' },
        confrontantes: confrontantes.map((name) => name || confrontante),
      };
      saveProject({ ...lot, snapshot, updatedAt: lot.updatedAt + 5000 });
    };
    edit(1, 'Ribeirão');
    edit(2, 'Ana Souza');
    const settings = { ...defaultDivisionSettings, parts: 3 };
    const layer = buildSubdivisionLayer(tract, divideEqual(tract, 0, 3), settings);
    const saveAgain = (index: number) => {
      // The cut is made in the original three strips on each call, so the second call does not
      // build on the first: it brings back the first strip whole and halves the middle one.
      const again = replaceLot(layer, index, divideEqual(tractOfLot(layer, index), 90, 2), settings);
      const propertyInfo = { ...emptyPropertyInfo, nomeImovel: 'Sítio' };
      const lots = listAppliedLots(again);
      return saveSubdivisionProjects({
        tract: { ring: tract, propertyInfo },
        lots,
        road: undefined,
        companyInfo: emptyCompanyInfo,
      });
    };

    const selectedBefore = lotProject(parentId, 1).snapshot.selectedIds;
    // The first lot becomes two, so that the others have new numbers and neighbours.
    expect(saveAgain(0)).toEqual(first);
    const renewed = listChildProjects(parentId);
    expect(renewed.map(({ name }) => name)).toEqual([1, 2, 3, 4].map((number) => `Sítio — Lote ${number}`));
    // Halving the first strip shifts the others from 2 and 3 to 3 and 4. Their projects keep their
    // ids, since ground and not number tells which is which.
    expect(renewed.slice(2).map(({ id }) => id)).toEqual(before.slice(1).map(([id]) => id));
    const edited = lotProject(parentId, 2);
    expect(edited.snapshot.propertyInfo.proprietario).toBe('Rui Lima');
    // The west side now meets two lots, so it is split in two. The typed neighbour stays, and so
    // does the road, although this save passes none.
    expect([...edited.snapshot.confrontantes].sort()).toEqual(
      ['Estrada / via de acesso', 'Lote 1', 'Lote 2', 'Lote 4', 'Ribeirão'].sort(),
    );
    const { parsedData, orderedVertices, selectedIds } = edited.snapshot;
    expect(edited.pointCount).toBe(5);
    // The points, the selection and the order of corners are kept separately in a snapshot, so the
    // new corner has to be entered in each of them.
    expect(parsedData.points.map(({ id }) => id).sort()).toEqual([...selectedIds].sort());
    expect(new Set(orderedVertices.map(({ name }) => name)).size).toBe(5);
    const corners = renewed.slice(0, 2).map(({ snapshot }) => describeGround(snapshot.orderedVertices));
    const gained = orderedVertices.filter(({ id }) => !selectedBefore.includes(id));
    expect(gained).toHaveLength(1);
    for (const lot of corners) expect(lot).toContain(describeGround(gained));
    expect(listProjects()).toHaveLength(5);

    // What was written for a lot that is no more stays in a project of its own.
    saveAgain(1);
    // The halves of the first strip are replaced without trace, as nobody wrote in them. The
    // middle strip was edited while it was number 3, so it leaves the tract under that name.
    expect(listChildProjects(parentId)).toHaveLength(4);
    expect(listProjects().flatMap((lot) => (lot.parentId || lot.subdivision ? [] : lot.name))).toEqual([
      'Sítio — Lote 3 (divisão anterior)',
    ]);
  });

  it('keep a neighbour beyond the tract who is called like one of the lots', () => {
    const sides = sidesOf(tract).map(([from, to]) => ({ from, to, confrontante: 'José Lima' }));
    const divide = () =>
      saveSubdivisionProjects({
        tract: { ...unknown, sides },
        lots: thirds(),
        road: undefined,
        companyInfo: emptyCompanyInfo,
      });
    const first = divide();
    const parentId = first.ok ? first.parentId : '';
    const lot = lotProject(parentId, 0);
    // The typed name has the form that the program itself gives to lots. It stands on the outer
    // edge, where no lot lies, and must not be taken for an outdated reference.
    const confrontantes = lot.snapshot.confrontantes.map((name) => (name === 'José Lima' ? 'Lote 3' : name));
    saveProject({ ...lot, snapshot: { ...lot.snapshot, confrontantes }, updatedAt: lot.updatedAt + 5000 });
    divide();
    expect(lotProject(parentId, 0).snapshot.confrontantes).toEqual(confrontantes);
  });

  it('learn the corner that a neighbour got without losing what was edited in them, and give it back', () => {
    const first = save('Sítio');
    const parentId = first.ok ? first.parentId : '';
    const west = () => lotProject(parentId, 0);
    const { id, snapshot, updatedAt } = west();
    // Turned round, with one corner measured anew, and a neighbour who was typed beside the second lot.
    const measured = snapshot.orderedVertices.find(({ source }) => source === 'traced')!;
    // Moving the corner by 0.4 m is far more than rounding, so the project is no longer exactly
    // the lot of the division and must still be recognised as that lot.
    const orderedVertices = snapshot.orderedVertices
      .map((point) => (point === measured ? { ...point, name: 'M-1', e: point.e - 0.4, h: 312 } : point))
      .reverse();
    const edited = {
      ...snapshot,
      orderedVertices,
      parsedData: { ...snapshot.parsedData, points: orderedVertices },
      confrontantes: orderedVertices.map((_, side) => snapshot.confrontantes.at(2 - side) || 'Ana Reis'),
    };
    saveProject({ ...west(), snapshot: edited, updatedAt: updatedAt + 5000 });
    const before = west().snapshot;

    const settings = { ...defaultDivisionSettings, parts: 3 };
    const layer = buildSubdivisionLayer(tract, divideEqual(tract, 0, 3), settings);
    const middle = divideEqual(tractOfLot(layer, 1), 90, 2);
    save('Sítio', listAppliedLots(replaceLot(layer, 1, middle, settings)));
    const learned = west().snapshot;
    expect(west().id).toBe(id);
    // Without names of their own all corners are numbered anew.
    const describe = ({ id, e, n, h }: SurveyPoint) => [id, e, n, h];
    // Only corners that were there before are compared. The measured place and height must
    // survive, not be drawn back to the calculated outline.
    expect(
      learned.orderedVertices
        .filter((corner) => before.orderedVertices.some((a) => a.id === corner.id))
        .map(describe),
    ).toEqual(before.orderedVertices.map(describe));
    expect(learned.confrontantes.toSorted()).toEqual(
      [...before.confrontantes.filter((name) => name !== 'Lote 2'), 'Lote 2', 'Lote 3'].toSorted(),
    );
    // In the order in which the user has the corners, Lote 2 lies in the north.
    const corner = learned.orderedVertices.findIndex(({ id }) => !before.selectedIds.includes(id));
    const [from, to] = learned.orderedVertices.slice(corner).map(({ n }) => n);
    const northward = Number(to) > Number(from);
    // The entry at an index names the neighbour on the side from that corner to the next, so the
    // right name depends on the direction of the ring.
    expect(learned.confrontantes[corner]).toBe(northward ? 'Lote 2' : 'Lote 3');

    save('Sítio');
    const { parsedData, ...rest } = west().snapshot;
    // With the middle strip whole again the extra corner goes and the two names become one, which
    // leaves the snapshot just as the user had it.
    expect({ ...rest, points: parsedData.points }).toEqual({
      ...before,
      parsedData: undefined,
      points: before.parsedData.points,
    });
    const { updatedAt: lastChange } = west();
    save('Sítio');
    // Saving without any difference must leave the time alone, since a later one counts as an
    // edit.
    expect(west().updatedAt).toBe(lastChange);
  });

  it.each([
    ['an earlier version only said that one does', 'Lote vizinho (subdivisão)'],
    ['there were three', 'Lote 1, Lote 2 e Lote 3'],
  ])('learn which lot lies beside them where %s', (_, formerName) => {
    const first = save('Sítio');
    const second = lotProject(first.ok ? first.parentId : '', 1);
    // Without ground and corners in its record, the lot has to be recognised from its snapshot,
    // and the names on its sides have to be worked out again.
    const { ground: _ground, corners: _corners, ...parcel } = second.parcel!;
    const confrontantes = second.snapshot.confrontantes.map((name) =>
      name.startsWith('Lote ') ? formerName : name,
    );
    const snapshot = { ...second.snapshot, confrontantes };
    saveProject({ ...second, parcel, snapshot, updatedAt: second.updatedAt + 5000 });
    expect(save('Sítio')).toEqual(first);
    expect(loadProject(second.id)!.snapshot.confrontantes).toEqual(second.snapshot.confrontantes);
  });

  it('are known again with the coordinates of earlier versions, a millimetre beside', () => {
    const first = save('Sítio');
    const parentId = first.ok ? first.parentId : '';
    const second = lotProject(parentId, 1);
    const { ground: _ground, corners: _corners, ...parcel } = second.parcel!;
    const move = ({ parsedData, ...snapshot }: SavedProject['snapshot']) => {
      const points = parsedData.points.map((point) => ({ ...point, n: point.n - 0.001 }));
      return { ...snapshot, parsedData: { ...parsedData, points }, orderedVertices: points };
    };
    // Every named side gets the old text, the one on the road too, while blank sides stay blank.
    // The save must tell road and lots apart by where they lie.
    const confrontantes = second.snapshot.confrontantes.map((name) => name && 'Lote vizinho (subdivisão)');
    const snapshot = { ...move(second.snapshot), confrontantes };
    saveProject({ ...second, parcel, snapshot, updatedAt: second.updatedAt + 5000 });
    const tractProject = loadProject(parentId)!;
    // The tract is moved by the same millimetre, so both parent and lot have to be matched by
    // nearness and not by equal numbers.
    saveProject({ ...tractProject, snapshot: move(tractProject.snapshot) });

    expect(buildLotDrafts(thirds(), unknown, undefined).map((lot) => createLotFinder()(lot)?.id)).toContain(
      second.id,
    );
    expect(save('Sítio')).toEqual(first);
    // One tract and three lots: had the shifted ones not been recognised, copies would have been
    // added.
    expect(listProjects()).toHaveLength(4);
    expect(loadProject(second.id)!.snapshot.confrontantes).toEqual(second.snapshot.confrontantes);
  });

  it('are all left out when the device has no room for the last of them', () => {
    save('');
    const used = JSON.stringify(listProjects()).length;
    expect(listProjects().find(({ subdivision }) => subdivision)).toMatchObject({
      name: 'Área subdividida',
      autoName: true,
    });
    // A quarter more than the present list is enough to begin with but not for the whole new
    // division, so the save fails after part of the work.
    limit.characters = used * 1.25;
    const before = listProjects();
    const answer = save('Outra', name(divideEqual(tract, 90, 3)));
    expect(answer).toMatchObject({ ok: false, message: expect.stringContaining('armazenamento cheio') });
    // The former projects must all be back, unchanged, and no deletion may stay queued for
    // projects that are still listed.
    expect(listProjects()).toEqual(before);
    expect(listPendingCloudDeletions()).toEqual([]);
  });

  it('are opened with their new corners also when the device has no room for these, and the user is told', () => {
    const first = save('Sítio');
    const west = lotProject(first.ok ? first.parentId : '', 0);
    const settings = { ...defaultDivisionSettings, parts: 3 };
    const layer = buildSubdivisionLayer(tract, divideEqual(tract, 0, 3), settings);
    const lots = listAppliedLots(replaceLot(layer, 1, divideEqual(tractOfLot(layer, 1), 90, 2), settings));
    const division = { tract: unknown, lots, road: undefined, companyInfo: emptyCompanyInfo };
    const before = listProjects();
    // The limit equals the length of the present list, so the corner that the first lot gains from
    // the halved middle strip cannot be stored.
    limit.characters = JSON.stringify(before).length;

    const [draft] = buildLotDrafts(lots, unknown, undefined);
    const { id, updatedAt, pointCount } = west;
    // The renewed project is returned and can be opened even so. Its updatedAt stays, because a
    // corner learned from a neighbour is no edit by the user.
    expect(renewLotProject(division, draft!)).toMatchObject({ id, updatedAt, pointCount: pointCount + 1 });
    expect(noteKept).toHaveBeenLastCalledWith('os novos vértices dos lotes', false);
    expect(listProjects()).toEqual(before);

    // With twice the room the same call stores the corner as well, and the note that was given
    // about the refusal is taken back by a call with true.
    limit.characters *= 2;
    expect(renewLotProject(division, draft!)).toMatchObject({ id, pointCount: pointCount + 1 });
    expect(noteKept).toHaveBeenLastCalledWith('os novos vértices dos lotes', true);
    expect(loadProject(id)).toMatchObject({ pointCount: pointCount + 1 });
  });
});

/** The same numbers at each run. */
function createDice(seed: number) {
  let state = seed;
  const roll = () => {
    // The product stays under about 1.04e14, well within exact integers. The state never becomes 0
    // from a seed between 1 and the modulus, so rolls lie strictly between 0 and 1. Seed 7919
    // gives 382,258,049 and a first roll of about 0.178.
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
  // Both ends are included: between(2, 5) with a roll of 0.178 gives 2 + floor(0.712) = 2, and a
  // roll just under 1 gives 5.
  return { roll, between: (least: number, most: number) => least + Math.floor(roll() * (most - least + 1)) };
}

describe('the corners of any tract that is divided, divided again and corrected', () => {
  type Corner = { e: number; n: number };
  // The distance in metres from a corner to the nearest side of a ring, with both in the same
  // projected coordinates.
  const besideM = (corner: Corner, ring: readonly Corner[]) =>
    Math.min(
      ...sidesOf(ring).map(([from, to]) =>
        computePointSegmentDistance(corner.e, corner.n, from.e, from.n, to.e, to.n),
      ),
    );

  it.each(Array.from({ length: 12 }, (_, i) => i + 1))('stand in all lots that they touch: %i', (seed) => {
    const { roll, between } = createDice(seed * 7919);
    // Sizes are spread evenly by ratio from 40 m to about 1,600 m, so small tracts come up as
    // often as large ones; a roll of 0.178 gives about 77 m.
    const size = 40 * 10 ** (1.6 * roll());
    const count = between(3, 9);
    const ring = Array.from({ length: count }, (_, i) => {
      // Each corner moves at most half a step within its own sector, so the angles keep rising and
      // the outline cannot cross itself, however uneven the radii are.
      const [radius, angle] = [size * (0.6 + 0.4 * roll()), ((i + 0.5 * roll()) / count) * 2 * Math.PI];
      return at(radius * Math.cos(angle), radius * Math.sin(angle));
    });
    const choose = () => ({
      ...defaultDivisionSettings,
      parts: between(2, 5),
      rows: between(1, 3),
      az: between(0, 179),
    });
    const divide = (tract: RingVertex[]) => {
      const settings = choose();
      let layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
      // Two random lots in turn are divided again, and the second may be a piece of the first. The
      // dice are rolled in a fixed order; another order would give other shapes for the same seed.
      for (let times = 0; times < 2; times++) {
        const [index, again] = [between(0, layer.parcels.length - 1), choose()];
        const { preview } = recomputeDivision(tractOfLot(layer, index), again, surroundingsOf(layer, index));
        layer = replaceLot(layer, index, preview, again);
      }
      return layer;
    };
    const check = (tract: RingVertex[]) => {
      const saved = saveSubdivisionProjects({
        tract: { ring: tract, propertyInfo: emptyPropertyInfo },
        lots: listAppliedLots(divide(tract)),
        road: undefined,
        companyInfo: emptyCompanyInfo,
      });
      const lots = listChildProjects(saved.ok ? saved.parentId : '').map(
        (lot) => lot.snapshot.orderedVertices,
      );
      const outline = projectRing(tract);
      const corners = lots.flat();
      // Corners within 2 cm of the outline are taken to belong on it, and then have to be within a
      // millimetre. The wider net is what catches an end of a cut that misses its side by a few
      // millimetres.
      const onTract = corners.map((corner) => besideM(corner, outline)).filter((metres) => metres < 0.02);
      // More corners than the tract has itself must be found there, so that the check on the
      // largest distance cannot pass for want of ends of cuts.
      expect(onTract.length).toBeGreaterThan(tract.length);
      expect(Math.max(...onTract)).toBeLessThan(0.001);
      for (const lot of lots) {
        const names = new Set(lot.map(({ e, n }) => `${e} ${n}`));
        const touching = corners.filter((corner) => besideM(corner, lot) < 0.001);
        // A corner of one lot that lies on the edge of another must be a corner there too, with
        // exactly equal coordinates; nearness alone would still print two different numbers.
        expect(touching.filter(({ e, n }) => !names.has(`${e} ${n}`))).toEqual([]);
      }
    };
    check(ring);
    // The first corner is corrected by roughly 0.7 m and the tract is divided anew. The projects
    // of the first round are still stored, so the corners must also agree where older lots might
    // be matched.
    check(ring.map(({ lat, lon }, i) => (i === 0 ? { lat: lat + 4e-6, lon: lon + 5e-6 } : { lat, lon })));
  });
});

describe('the applied division', () => {
  // Only what reading and writing need is filled in, and the cast skips the rest. The two lists
  // must be there, since a record without them is read as none.
  const layer = {
    parentVertices: tract,
    parcels: [],
    params: {},
    createdAt: 1,
  } as unknown as SubdivisionLayer;

  it('stays until it is cleared', () => {
    saveSubdivisionLayer(layer);
    expect(loadSubdivisionLayer()).toEqual(layer);
    clearSubdivisionLayer();
    expect(loadSubdivisionLayer()).toBeUndefined();
  });

  // In turn: valid JSON that is no object, text that cannot be parsed, a record without parcels,
  // and one whose outline is not a list. Reading gives undefined for each and does not throw.
  it.each(['null', '{', '{"parentVertices":[]}', '{"parcels":[],"parentVertices":{}}'])(
    'is none in %s',
    (text) => {
      localStorage.setItem('velunor:subdivision:v1', text);
      expect(loadSubdivisionLayer()).toBeUndefined();
    },
  );

  it('has lots with ids of their own', () => {
    // The form is a fixed prefix, a part of any length in digits and small letters, and four more
    // such characters.
    expect(newLotId()).toMatch(/^lt_[0-9a-z]+_[0-9a-z]{4}$/);
  });
});

describe('a drawing that was left behind', () => {
  const center = at(0, 0);
  const vertices = tract.map((place, i) => ({ ...place, id: `v${i}` }));
  const drawing = createEmptyDrawing();

  it('comes back with the figure that was being drawn', () => {
    // The drawing itself is empty here, so it is the unfinished figure alone that makes it worth
    // keeping.
    keepDrawing({ drawing, center, zoom: 17, draft: vertices });
    expect(loadKeptDrawing()).toEqual({ drawing, center, zoom: 17, draft: vertices });
    // With neither a drawing nor a figure there is nothing to keep, and the entry from the call
    // before must go too, or the old figure would come back.
    keepDrawing({ drawing, center, zoom: 17, draft: [] });
    expect(loadKeptDrawing()).toBeUndefined();
  });

  it('is none when it is damaged', () => {
    localStorage.setItem(
      'velunor:cad:drawing:v1:local',
      '{"drawing":{"entities":[{}],"layers":[{}]},"zoom":3}',
    );
    expect(loadKeptDrawing()).toBeUndefined();
  });
});
