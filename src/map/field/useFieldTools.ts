import { useEffect, useMemo, useRef, useState } from 'react';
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
  /** The centre's coordinates stand on the map. */
  isReadoutOn: boolean;
  toggleReadout: () => void;
  /** Undefined while nothing is downloaded. */
  downloadPercent?: number;
  /** Downloads the ground in view, or ends that. */
  toggleDownload: () => Promise<void>;
  toggleRecording: () => Promise<void>;
  useTrackAsArea: () => void;
}

/** A second tap of the same finger must not end what the first began. */
const doubleTapMs = 600;

/** After the user moved the map it is left alone for so long, also while a recording follows the way. */
const lookAroundMs = 12_000;
const restEveryMs = 3000;

/** What the field tools, which belong to the whole program, do on this map. */
export function useFieldTools(
  surface: Surface,
  area: DrawnArea,
  mode: MapModeState,
  /** A place that the map was opened for. */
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
      // A map that has nothing to show but the whole country begins where the track is.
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

  return useMemo(
    () => ({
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
    }),
    [surface, area, mode, isLocating, isSearching, isRecording, isSunOpen, isReadoutOn, downloadPercent],
  );
}

/** All that lies over the ground, also the bars at its foot. */
const covers = '[data-map-control], footer';

function showWhole(surface: Surface, places: readonly LatLon[]): void {
  // The track's panel has another height now, once it is drawn.
  requestAnimationFrame(() => showBox(surface, boxOfPlaces(places)));
}

/**
 * Keeps the position in the middle of the free ground, but lets the user look elsewhere for a while. The map moves on as under a
 * finger and rests only now and then, since every rest draws and loads anew.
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
    // With a zoom the user asked to be shown where he stands.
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
  // What the new position changes above the ground is drawn first. Out of view there are no frames: the last one counts.
  const follow = (request: FollowRequest) => {
    const leastZoom = Math.max(request.leastZoom, waiting?.leastZoom ?? 0);
    if (!waiting) {
      requestAnimationFrame(() => {
        const next = waiting!;
        waiting = undefined;
        goThere(next);
      });
    }
    waiting = { ...request, leastZoom };
  };
  return { follow, stop };
}
