import { isRecord } from '../../core/isRecord';
import { readLargeRecord, writeLargeRecord } from '../../platform/largeRecords';
import { noteKept } from '../../platform/refusedWrites';
import { userKey } from '../../platform/userScope';
import type { MapImageOverlay } from './useImageOverlay';

/** Two records: the large picture is written once, its place whenever the user moves it. */
const pictureKey = () => userKey('velunor:map-plan:picture');
const placeKey = () => userKey('velunor:map-plan:place');

type PlanPlace = Omit<MapImageOverlay, 'src'>;

/** Settles once the picture is stored, or refused: its place is of no use without it, and would move the former one. */
let isPictureKept = Promise.resolve(true);

/** The plan that was on the map when it was last used. */
export async function loadKeptPlan(): Promise<MapImageOverlay | undefined> {
  const place = await readLargeRecord(placeKey());
  const src = isPlace(place) ? await readLargeRecord(pictureKey()) : undefined;
  if (!isPlace(place) || typeof src !== 'string') return undefined;
  isPictureKept = Promise.resolve(true);
  return { ...place, src };
}

function isPlace(value: unknown): value is PlanPlace {
  const names = ['lat', 'lon', 'widthM', 'rot', 'opacity', 'aspect'];
  return isRecord(value) && names.every((name) => Number.isFinite(value[name]));
}

export function keepPlan(overlay: MapImageOverlay): Promise<void> {
  isPictureKept = writeLargeRecord(pictureKey(), overlay.src);
  return movePlan(overlay);
}

export async function movePlan({ src: _, ...place }: MapImageOverlay): Promise<void> {
  const isKept = (await isPictureKept) && (await writeLargeRecord(placeKey(), place));
  noteKept('a planta sobreposta', isKept);
}

export async function forgetPlan(): Promise<void> {
  await writeLargeRecord(placeKey(), undefined);
  await writeLargeRecord(pictureKey(), undefined);
  noteKept('a planta sobreposta', true);
}
