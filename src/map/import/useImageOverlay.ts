import { type RefObject, useEffect, useMemo, useRef } from 'react';
import { isRecord } from '../../core/checks';
import { computeMetresPerPixel } from '../../core/earth/webMercator';
import type { LatLon } from '../../core/records';
import { loadImageElement, readFileAsDataUrl } from '../../platform/pictures/browserPictures';
import { readLargeRecord, writeLargeRecord } from '../../platform/store/largeRecords';
import { noteKept } from '../../platform/store/refusedWrites';
import { userKey } from '../../platform/store/userScope';
import type { Drag } from '../../surface/useGestures';
import { groundAt, pixelOf, type SurfaceView } from '../../surface/view';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { useSavingTimer } from '../../ui/hooks/useSavingTimer';
import type { GroundGroups } from '../baseGroups';
import { recordMapUsage } from '../usage';

/** A scanned plan laid over the ground, to be traced. */
export interface MapImageOverlay extends LatLon {
  src: string;
  /** Width on the ground. */
  widthM: number;
  /** Degrees clockwise. */
  rot: number;
  opacity: number;
  /** Height over width. */
  aspect: number;
}

interface PlanState {
  overlay?: MapImageOverlay;
  /** There while the panel that places the picture is open, in the place of the mode bar. */
  placing?: {
    /** The picture was just opened, and nobody has placed it yet. */
    isNew: boolean;
    /** One finger moves the picture instead of the map. */
    isDragged: boolean;
  };
}

export interface ImageOverlayState extends PlanState, PlanCommands {
  /** The hidden field that picks the picture. */
  picker: RefObject<HTMLInputElement | null>;
}

interface PlanCommands {
  /** Lays the picked picture over the middle of the view. */
  open: (file: File) => Promise<void>;
  change: (change: Partial<MapImageOverlay>) => void;
  setDragged: (isDragged: boolean) => void;
  openPanel: () => void;
  /** Also locks the picture, so that it can be traced. */
  closePanel: () => void;
  remove: () => void;
  /** What a finger does that goes down now: undefined unless it drags the picture. */
  grab: () => Drag | undefined;
}

const savePauseMs = 300;
/** How a new plan lies on the map. */
const firstOpacity = 0.6;
const firstShareOfView = 0.5;

export function useImageOverlay({
  surface,
  notices,
}: Pick<GroundGroups, 'surface' | 'notices'>): ImageOverlayState {
  const { value, latest, update } = useLatestState<PlanState>(() => ({}));
  const picker = useRef<HTMLInputElement>(null);
  // Dragging changes the place at every frame.
  const saving = useSavingTimer(savePauseMs, savePauseMs);
  useEffect(() => {
    void loadKeptPlan().then((overlay) => {
      if (overlay) update((state) => (state.overlay ? state : { overlay }));
    });
  }, [update]);
  const commands = useMemo((): PlanCommands => {
    const change: PlanCommands['change'] = (changes) => {
      update((state) => (state.overlay ? { ...state, overlay: { ...state.overlay, ...changes } } : state));
      saving.start(() => {
        const { overlay } = latest();
        if (overlay) void movePlan(overlay);
      });
    };
    return {
      change,
      async open(file) {
        recordMapUsage('image_overlay_import', 'import', 'Planta sobreposta', {
          type: file.type || 'unknown',
        });
        const overlay = await readPlan(file, surface.latest());
        if (!overlay) {
          notices.tell('selection', `Não foi possível abrir "${file.name}" como imagem. Use JPG ou PNG.`);
          return;
        }
        update(() => ({ overlay, placing: { isNew: true, isDragged: false } }));
        await keepPlan(overlay);
      },
      setDragged: (isDragged) =>
        update(({ overlay, placing }) => ({ overlay, placing: placing && { ...placing, isDragged } })),
      openPanel: () => update(({ overlay }) => ({ overlay, placing: { isNew: false, isDragged: false } })),
      closePanel: () => update(({ overlay }) => ({ overlay })),
      remove() {
        update(() => ({}));
        void forgetPlan();
      },
      grab() {
        const { overlay, placing } = latest();
        if (!overlay || !placing?.isDragged) return undefined;
        const view = surface.latest();
        const start = pixelOf(view, overlay);
        return { move: (_, { dx, dy }) => change(groundAt(view, start.x + dx, start.y + dy)) };
      },
    };
  }, [surface, notices.tell, latest, update, saving]);
  return { ...value, picker, ...commands };
}

/** The picture over the middle of a view; undefined when the file is none. */
async function readPlan(
  file: File,
  { lat, lon, zoom, width }: SurfaceView,
): Promise<MapImageOverlay | undefined> {
  const src = await readFileAsDataUrl(file);
  const image = src && (await loadImageElement(src));
  if (!src || !image) return undefined;
  return {
    src,
    lat,
    lon,
    widthM: computeMetresPerPixel(lat, zoom) * width * firstShareOfView,
    rot: 0,
    opacity: firstOpacity,
    aspect: image.naturalWidth ? image.naturalHeight / image.naturalWidth : 1,
  };
}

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
