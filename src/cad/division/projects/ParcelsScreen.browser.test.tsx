/*
 * Checks in a real browser that the screen of lots tells what a second division left behind. The
 * test divides a tract, edits the stored tract and one lot, divides nearly the same ground again
 * and reads the notices.
 */
import '../../../ui/tokens.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import { emptyCompanyInfo, type LatLon } from '../../../core/records';
import { utmToLatLon } from '../../../core/systems/utmCoordinates';
import { listChildProjects, loadProject, saveProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { divideEqual } from '../cutting/divideTract';
import { listPreviewLots } from '../lots';
import { defaultDivisionSettings } from '../panel/divisionSettings';
import { saveSubdivisionProjects } from './lotProjects';
import { ParcelsScreen } from './ParcelsScreen';

/**
 * Offsets in metres from a fixed point of zone 22S, so the rings below read as plain plane
 * coordinates.
 */
const at = (e: number, n: number) => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');

function divide(ring: LatLon[], parts: number): string {
  const saved = saveSubdivisionProjects({
    tract: { ring, propertyInfo: { ...emptyPropertyInfo, nomeImovel: 'Sítio' } },
    lots: listPreviewLots(divideEqual(ring, 0, parts), defaultDivisionSettings),
    road: undefined,
    companyInfo: emptyCompanyInfo,
  });
  return saved.ok ? saved.parentId : '';
}

const show = (parentId: string) =>
  render(<ParcelsScreen parentId={parentId} onOpen={() => {}} onBack={() => {}} />);

test('after another division the user reads what of his own work the lots did not take over', async () => {
  localStorage.clear();
  // The second corner lies in the middle of a straight side: taking it out later changes the list
  // of corners but not the 300 × 200 m of ground.
  const ring = [at(0, 0), at(150, 0), at(300, 0), at(300, 200), at(0, 200)];
  const parentId = divide(ring, 2);
  const first = await show(parentId);
  await expect.element(first.getByText('Sítio · 2 lotes')).toBeVisible();
  expect(first.getByRole('alert').query()).toBeNull();
  expect(first.getByRole('status').query()).toBeNull();
  await first.unmount();

  // Without a second argument the outline stays as it was and only the time moves, by five
  // seconds.
  const edit = (project: SavedProject, orderedVertices = project.snapshot.orderedVertices) =>
    saveProject({
      ...project,
      snapshot: { ...project.snapshot, orderedVertices },
      updatedAt: project.updatedAt + 5000,
    });
  const tract = loadProject(parentId)!;
  edit(tract, tract.snapshot.orderedVertices.toSpliced(1, 1));
  edit(listChildProjects(parentId)[1]!);
  // Moving one corner by 10 m adds 1,000 m² to 60,000, so the tract is nearly the same ground,
  // while three lots in place of two give each lot another outline.
  const second = await show(divide(ring.with(3, at(310, 200)), 3));
  await expect.element(second.getByRole('alert')).toHaveTextContent('“Sítio” não é o dos lotes');
  await expect.element(second.getByRole('status')).toHaveTextContent('Sítio — Lote 2 (divisão anterior)');
});
