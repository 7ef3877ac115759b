import { isRecord } from '../../core/isRecord';
import { readLargeRecord, writeLargeRecord } from '../../platform/largeRecords';
import { noteKept } from '../../platform/refusedWrites';
import { userKey } from '../../platform/userScope';
import type { MapImageOverlay } from './useImageOverlay';

/** Two records: the large picture is written once, its place whenever the user moves it. */
const pictureKey = () => userKey('velunor:map-plan:picture');
const placeKey = () => userKey('velunor:map-plan:place');

type PlanPlace = Omit<MapImageOverlay, 'src'>;

/** The plan that was on the map when it was last used. */
export async function loadKeptPlan(): Promise<MapImageOverlay | undefined> {
  const place = await readLargeRecord(placeKey());
  const src = isPlace(place) ? await readLargeRecord(pictureKey()) : undefined;
  return isPlace(place) && typeof src === 'string' ? { ...place, src } : undefined;
}

function isPlace(value: unknown): value is PlanPlace {
  const names = ['lat', 'lon', 'widthM', 'rot', 'opacity', 'aspect'];
  return isRecord(value) && names.every((name) => Number.isFinite(value[name]));
}

export async function keepPlan({ src, ...place }: MapImageOverlay): Promise<void> {
  const isKept = (await writeLargeRecord(pictureKey(), src)) && (await writeLargeRecord(placeKey(), place));
  noteKept('a planta sobreposta', isKept);
}

export async function movePlan({ src: _, ...place }: MapImageOverlay): Promise<void> {
  noteKept('a planta sobreposta', await writeLargeRecord(placeKey(), place));
}

export async function forgetPlan(): Promise<void> {
  await writeLargeRecord(placeKey(), undefined);
  await writeLargeRecord(pictureKey(), undefined);
  noteKept('a planta sobreposta', true);
}
