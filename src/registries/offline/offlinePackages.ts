import type { LonLatBox } from '../../core/records';
import { holdWindowLock } from '../../platform/store/windowRecords';
import { bboxesOverlapStrict, coversBox } from '../boxes';
import { loadPublishedManifest } from '../datasets/datasetManifests';
import type { DatasetId } from '../datasets/datasets';
import { offlineEntryKey } from '../datasets/publishedFiles';
import type { HeldPackages, OfflinePackage, OfflinePackageSource } from './offlineRecords';
import { getOfflineStore } from './offlineStore';

/** What a package takes along. */
export const packageBases: readonly DatasetId[] = ['car', 'sigef', 'basemap', 'ambiental'];

/**
 * Held while a package is downloaded. When nobody holds it, a package marked as downloading was left behind by a
 * program that ended.
 */
const downloadLock = (id: string) => `velunor:offline-package:${id}`;
const runningHere = new Set<string>();

/** Lists call the package "downloading" until the function is called that this answers. */
export async function holdDownload(id: string): Promise<() => void> {
  runningHere.add(id);
  const release = await holdWindowLock(downloadLock(id), { wait: true });
  return () => {
    runningHere.delete(id);
    release?.();
  };
}

/** The newest first, each with what it is worth now. */
export async function listOfflinePackages(): Promise<OfflinePackage[]> {
  return judgePackages(await getOfflineStore().listPackages());
}

/** The same for a screen, which may say "none" only when the device answered. */
export async function readHeldPackages(): Promise<HeldPackages> {
  const held = await getOfflineStore().readPackages();
  return { ...held, packages: await judgePackages(held.packages) };
}

function judgePackages(packages: readonly OfflinePackage[]): Promise<OfflinePackage[]> {
  return Promise.all(packages.map(async (held) => ({ ...held, status: await judgeStatus(held) })));
}

async function judgeStatus({ id, status, sources }: OfflinePackage): Promise<OfflinePackage['status']> {
  if (status === 'downloading') return (await isDownloading(id)) ? status : 'interrupted';
  if (status !== 'complete') return status;
  // An earlier version kept its files under other names: they are there, and nothing reads them.
  const areHeld = await Promise.all(
    sources
      .filter(({ layers }) => layers?.length)
      .map(({ baseId, generatedAt }) =>
        getOfflineStore().hasEntry(offlineEntryKey(baseId, generatedAt, 'manifest.json')),
      ),
  );
  return areHeld.every(Boolean) ? 'complete' : 'partial';
}

async function isDownloading(id: string): Promise<boolean> {
  if (runningHere.has(id)) return true;
  const release = await holdWindowLock(downloadLock(id), { wait: false });
  release?.();
  return !release;
}

/** Deletes the package and the files that no other package holds. */
export async function deletePackage(id: string): Promise<void> {
  const store = getOfflineStore();
  // The record first: a running download notices that it is gone.
  await store.deletePackage(id);
  await store.deleteLookupIndex(id);
  for (const key of await store.listEntryKeys(id)) await store.releaseEntry(key, id);
}

/** Ids of the packages built from a publication that has been replaced. */
export async function findOutdatedPackages(): Promise<Set<string>> {
  const packages = await listOfflinePackages();
  if (packages.length === 0) return new Set();
  const manifests = await Promise.all(packageBases.map(loadPublishedManifest));
  const isOutdated = ({ baseId, generatedAt }: OfflinePackageSource) => {
    const published = manifests[packageBases.indexOf(baseId)];
    return published !== undefined && published.generatedAt !== generatedAt;
  };
  return new Set(packages.filter(({ sources }) => sources.some(isOutdated)).map(({ id }) => id));
}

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
