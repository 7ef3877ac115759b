import type { LonLatBox } from '../../core/webMercator';
import { bboxesOverlapStrict, coversBox } from '../boxes';
import { readHeldPackages } from './offlinePackages';
import type { OfflinePackage } from './offlineRecords';

export interface PackageCoverage {
  /** How far the areas of the packages reach, whatever is missing in them; unknown where they can't be read. */
  kind: 'none' | 'edge' | 'full' | 'unknown';
  /** What the packages hold of the area is incomplete. */
  partialPackage: boolean;
}

/** How much of a view the packages hold. Never fails. */
export async function getPackageCoverage(view: LonLatBox): Promise<PackageCoverage> {
  // A device without a database holds none for certain.
  if (typeof indexedDB === 'undefined') return { kind: 'none', partialPackage: false };
  const held = await readHeldPackages().catch(() => undefined);
  if (!held) return { kind: 'unknown', partialPackage: false };
  const packages = held.packages.filter(({ bbox }) => bboxesOverlapStrict(bbox, view));
  if (packages.length === 0) return { kind: 'none', partialPackage: false };
  const coverView = (some: readonly OfflinePackage[]) =>
    coversBox(
      some.map(({ bbox }) => bbox),
      view,
    );
  const complete = packages.filter(({ status }) => status === 'complete');
  if (coverView(complete)) return { kind: 'full', partialPackage: false };
  // A download that broke off covers nothing for certain.
  return {
    kind: coverView(packages) ? 'full' : 'edge',
    partialPackage: complete.length < packages.length,
  };
}
