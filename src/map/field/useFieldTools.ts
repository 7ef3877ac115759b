import { useEffect, useRef, useState } from 'react';
import { boxOfPlaces } from '../../core/featureGeometry';
import type { LatLon } from '../../core/records';
import { fieldState, showFieldNotice, useFieldState } from '../../field/fieldState';
import { downloadOfflineSatellite } from '../../field/offlineSatellite';
import { type FollowRequest, followPosition } from '../../field/positionWatch';
import { takeTrackArea } from '../../field/trackArea';
import { openFieldTools, toggleTrackRecording } from '../../field/trackRecording';
import { isFieldMode } from '../../platform/fieldMode';
import { centerInGround, type GroundFrame, measureFreeGround, showBox } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import { centerOn, extentOf } from '../../surface/view';
import type { DrawnArea } from '../drawing/useDrawnArea';
import { recordMapUsage } from '../usage';
import type { MapModeState } from '../useMapMode';
import { mapZoomRange } from '../view/firstView';

export interface FieldTools {
  isLocating: boolean;
  isSearching: boolean;
  isRecording: boolean;
  isSunOpen: boolean;
  toggleSun: () => void;
  /** The coordinates of the view's centre are shown. */
  isReadoutOn: boolean;
  toggleReadout: () => void;
  /** Undefined while nothing is downloaded. */
  downloadPercent?: number;
  /** Downloads the satellite pictures in view, or stops the download. */
  toggleDownload: () => Promise<void>;
  toggleRecording: () => Promise<void>;
  useTrackAsArea: () => void;
}

/** The second half of a double tap must not stop the recording that the first half began. */
const doubleTapMs = 600;

/** After the user moved the map, it follows the position again only after this time. */
const lookAroundMs = 12_000;
const restEveryMs = 3000;

/** The field tools as this map uses them. They belong to the whole program and go on when the map is left. */
export function useFieldTools(
  { surface, area, mode }: { surface: Surface; area: DrawnArea; mode: MapModeState },
  /** Whether the map was opened to show a certain place. */
  hasPlace: () => boolean,
): FieldTools {
  const isLocating = useFieldState((state) => state.isLocating);
  const isSearching = useFieldState((state) => state.isSearching);
  const isRecording = useFieldState((state) => state.isRecording);
  const [isSunOpen, setSunOpen] = useState(false);
  const [isReadoutOn, setReadoutOn] = useState(false);
  const [downloadPercent, setDownloadPercent] = useState<number>();
  const download = useRef<AbortController>(undefined);
  const toggledAtMs = useRef(Number.NEGATIVE_INFINITY);

  useEffect(() => {
    const { lat, lon, zoom } = surface.latest();
    void openFieldTools().then(() => {
      // A map that would show nothing but the whole country opens on the track.
      const now = surface.latest();
      const isUnmoved = now.lat === lat && now.lon === lon && now.zoom === zoom;
      const isPlain =
        isUnmoved && zoom === mapZoomRange.min && !hasPlace() && area.latest().vertices.length === 0;
      const { points } = fieldState().track;
      if (isPlain && points.length) showWhole(surface, points);
    });
    const { follow, stop } = createFollower(surface, () => measureFreeGround(surface.latest(), covers));
    followPosition(follow, hasPlace());
    return () => {
      followPosition(undefined);
      stop();
      download.current?.abort();
    };
  }, [surface, hasPlace, area.latest]);

  return {
    isLocating,
    isSearching,
    isRecording,
    isSunOpen,
    toggleSun() {
      recordMapUsage('sun_compass', isSunOpen ? 'disable' : 'enable', 'Bussola e sol');
      setSunOpen(!isSunOpen);
    },
    isReadoutOn,
    toggleReadout() {
      recordMapUsage('utm_live_readout', isReadoutOn ? 'disable' : 'enable', 'UTM ao vivo');
      setReadoutOn(!isReadoutOn);
    },
    downloadPercent,
    async toggleDownload() {
      if (download.current) return download.current.abort();
      if (isFieldMode()) return showFieldNotice('Desative o modo campo para baixar o satélite desta área.');
      const running = new AbortController();
      download.current = running;
      setDownloadPercent(0);
      const view = surface.latest();
      const outcome = await downloadOfflineSatellite(
        extentOf(view),
        view.zoom,
        ({ done, total }) => setDownloadPercent(Math.floor((done / Math.max(1, total)) * 100)),
        running.signal,
      );
      showFieldNotice(outcome);
      download.current = undefined;
      setDownloadPercent(undefined);
    },
    async toggleRecording() {
      // Not the time of day, which the phone may set back in between.
      const nowMs = performance.now();
      if (nowMs - toggledAtMs.current < doubleTapMs) return;
      toggledAtMs.current = nowMs;
      const finished = await toggleTrackRecording();
      if (finished && finished.length > 1) showWhole(surface, finished);
    },
    useTrackAsArea: () =>
      area.makeRoom(async () => {
        const corners = await takeTrackArea();
        if (!corners) return;
        area.replace(corners);
        mode.set('pan');
        showWhole(surface, corners);
      }),
  };
}

/** Selects everything that covers the ground, also the bars at its foot. */
const covers = '[data-map-control], footer';

function showWhole(surface: Surface, places: readonly LatLon[]): void {
  // One frame later, when the track's panel has its new height.
  requestAnimationFrame(() => showBox(surface, boxOfPlaces(places)));
}

/**
 * Keeps the position in the middle of the free ground, but lets the user look elsewhere for a while. The map moves as
 * if dragged by a finger and comes to rest only every few seconds, since each rest draws and loads anew.
 */
export function createFollower(
  surface: Surface,
  findGround: () => GroundFrame,
): {
  follow: (request: FollowRequest) => void;
  stop: () => void;
} {
  let shown = surface.latest();
  let movedAtMs = Number.NEGATIVE_INFINITY;
  let willRest = false;
  const stop = surface.onFrame(() => {
    if (surface.latest() !== shown) movedAtMs = Date.now();
  });
  let waiting: FollowRequest | undefined;
  const goThere = ({ center, leastZoom }: FollowRequest) => {
    const view = surface.latest();
    // A request with a zoom comes from the user, who wants to see the position now.
    if (!leastZoom && Date.now() - movedAtMs < lookAroundMs) return;
    movedAtMs = Number.NEGATIVE_INFINITY;
    const zoom = Math.max(view.zoom, leastZoom);
    const next = centerInGround({ ...centerOn(view, center), zoom }, findGround());
    if (view.zoom < leastZoom) surface.show(next, zoom);
    else surface.move(next);
    shown = surface.latest();
    if (willRest) return;
    willRest = true;
    setTimeout(() => {
      willRest = false;
      if (surface.latest() === shown) surface.rest();
    }, restEveryMs);
  };
  // The map moves in the next frame, once the panels over it are drawn for the new position. A page out of sight has no
  // frames: of the requests that come meanwhile only the last one counts.
  const follow = (request: FollowRequest) => {
    const isScheduled = waiting !== undefined;
    waiting = { ...request, leastZoom: Math.max(request.leastZoom, waiting?.leastZoom ?? 0) };
    if (isScheduled) return;
    requestAnimationFrame(() => {
      const last = waiting;
      waiting = undefined;
      if (last) goThere(last);
    });
  };
  return { follow, stop };
}
