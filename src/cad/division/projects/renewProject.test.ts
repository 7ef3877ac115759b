/*
 * Divides a small tract, edits the stored project as a user would, divides again and checks what
 * the renewal took over and what it left. Everything runs through `saveSubdivisionProjects` and a
 * storage in memory, so finding the former project by its ground is tested too. The order matters:
 * the edit has to be saved before the second division reads the project.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { projectRing } from '../../../core/geometry/ringMeasures';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import { emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import { emptyCompanyInfo, type LatLon, type PlaneVertex } from '../../../core/records';
import { utmToLatLon } from '../../../core/systems/utmCoordinates';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { listChildProjects, loadProject, saveProject } from '../../../project/projectStore';
import type { ProjectSnapshot, SavedProject } from '../../../project/savedProject';
import { divideEqual } from '../cutting/divideTract';
import { listPreviewLots } from '../lots';
import { defaultDivisionSettings } from '../panel/divisionSettings';
import { saveSubdivisionProjects } from './lotProjects';
import { hasDividedOutline } from './renewProject';

// A new storage for each test, or a division would find the tract of the test before and renew
// that.
beforeEach(() => vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 })));
afterEach(() => void vi.unstubAllGlobals());

/**
 * Corners are written as metres from a fixed point in zone 22S, so distances and areas can be read
 * off the numbers.
 */
const at = (e: number, n: number) => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
/**
 * 300 by 200 metres. The corner at (150, 0) lies on a straight side, so taking it away leaves the
 * area at 60,000 m².
 */
const ring = [at(0, 0), at(150, 0), at(300, 0), at(300, 200), at(0, 200)];
/**
 * Each name belongs to the side that starts at the corner of the same index: "Rio" runs from (300,
 * 0) to (300, 200).
 */
const neighbours = ['Ana', 'Bia', 'Rio', 'Caio', 'Davi'];

/** Divides the tract into two lots and answers its project. */
function divide(tract: LatLon[]): SavedProject {
  const saved = saveSubdivisionProjects({
    tract: { ring: tract, propertyInfo: { ...emptyPropertyInfo, nomeImovel: 'Sítio' } },
    lots: listPreviewLots(divideEqual(tract, 0, 2), defaultDivisionSettings),
    road: undefined,
    companyInfo: emptyCompanyInfo,
  });
  return loadProject(saved.ok ? saved.parentId : '')!;
}

/**
 * The later `updatedAt` is what makes the project count as edited. A fixed step is used because
 * the clock may still show the millisecond of its creation.
 */
function edit(project: SavedProject, change: Partial<ProjectSnapshot>): void {
  const snapshot = { ...project.snapshot, ...change };
  saveProject({ ...project, snapshot, updatedAt: project.updatedAt + 5000 });
}

const placesOf = (corners: readonly PlaneVertex[]) => corners.map(({ e, n }) => [e, n]);
const areaOf = ({ snapshot }: SavedProject) => buildMemorialModel(snapshot.orderedVertices, []).area;
const areaOfLots = ({ id }: SavedProject) => listChildProjects(id).reduce((sum, lot) => sum + areaOf(lot), 0);

// A corner added on the side of "Rio" splits it, so the name appears twice; without the corner
// between "Ana" and "Bia" their sides merge and the names are joined.
it.each([
  ['a corner was pulled', ring.with(3, at(310, 200)), neighbours],
  ['the first corner was pulled', ring.with(0, at(-9, 0)), neighbours],
  ['two corners were pulled', ring.with(2, at(310, 0)).with(3, at(310, 200)), neighbours],
  ['a corner was added', ring.toSpliced(3, 0, at(310, 90)), ['Ana', 'Bia', 'Rio', 'Rio', 'Caio', 'Davi']],
  ['a corner was taken away', ring.toSpliced(1, 1), ['Ana e Bia', 'Rio', 'Caio', 'Davi']],
])('a tract gets the outline of its lots and keeps what was written where %s', (_, changed, expected) => {
  const tract = divide(ring);
  const propertyInfo = { ...tract.snapshot.propertyInfo, proprietario: 'Rui Lima' };
  edit(tract, { propertyInfo, confrontantes: neighbours });

  const renewed = divide(changed);
  const { propertyInfo: written, orderedVertices, parsedData, confrontantes } = renewed.snapshot;
  expect(renewed.id).toBe(tract.id);
  expect(written.proprietario).toBe('Rui Lima');
  expect(placesOf(orderedVertices)).toEqual(placesOf(projectRing(changed)));
  expect(confrontantes).toEqual(expected);
  // Compared as sets, since the order of the points is free; a corner that left the outline must
  // not remain among them.
  expect(new Set(parsedData.points)).toEqual(new Set(orderedVertices));
  // Pulling (300, 200) to (310, 200), for example, makes 61,000 m², and the two lots must add up
  // to the same within 0.05 m².
  expect(areaOf(renewed)).toBeCloseTo(areaOfLots(renewed), 1);
});

it('a surveyed corner stays among the points when the outline leaves it, and the ring runs as the user had it', () => {
  const tract = divide(ring);
  const vertices = tract.snapshot.orderedVertices.map((point, i) =>
    i === 3 ? { ...point, name: 'M-03', h: 312, source: 'measured' as const } : point,
  );
  const parsedData = { ...tract.snapshot.parsedData, points: vertices };
  // Reversed, the ring begins at (0, 200) and runs the other way. It still counts as the divided
  // outline, so the renewal goes ahead.
  edit(tract, { parsedData, orderedVertices: vertices.toReversed(), confrontantes: neighbours });

  const changed = ring.with(3, at(310, 200));
  const { snapshot } = divide(changed);
  expect(placesOf(snapshot.orderedVertices)).toEqual(placesOf(projectRing(changed.toReversed())));
  expect(snapshot.confrontantes).toEqual(neighbours);
  // Five corners of the new outline and the measured "M-03", which is no longer selected.
  expect(snapshot.parsedData.points).toHaveLength(6);
  expect(snapshot.parsedData.points).toContainEqual(vertices[3]);
  expect(snapshot.selectedIds).not.toContain(vertices[3]?.id);
});

it('a perimeter that was changed in the project stays, and is known as another', () => {
  const tract = divide(ring);
  expect(hasDividedOutline(tract)).toBe(true);
  // Dropping the corner on the straight side keeps the area, yet the perimeter is no longer the
  // one that was divided.
  const orderedVertices = tract.snapshot.orderedVertices.toSpliced(1, 1);
  edit(tract, { orderedVertices });
  const kept = divide(ring.with(3, at(310, 200)));
  // The project is found by the corners noted at the division, not by its edited vertices.
  expect(kept.id).toBe(tract.id);
  expect(kept.snapshot.orderedVertices).toEqual(orderedVertices);
  expect(hasDividedOutline(kept)).toBe(false);
});
