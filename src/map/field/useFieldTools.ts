import { useEffect, useRef, useState } from 'react';
import { boxOfPlaces } from '../../core/featureGeometry';
import type { LatLon } from '../../core/records';
import { fieldState, showFieldNotice, useFieldState } from '../../field/fieldState';
import { downloadOfflineSatellite } from '../../field/offlineSatellite';
import { followPosition } from '../../field/positionWatch';
import { takeTrackArea } from '../../field/trackArea';
import { openFieldTools, toggleTrackRecording } from '../../field/trackRecording';
import { isFieldMode } from '../../platform/fieldMode';
import { measureFreeGround, showBox } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import type { DrawnArea } from '../drawing/useDrawnArea';
import { recordMapUsage } from '../usage';
import type { MapModeState } from '../useMapMode';
import { mapZoomRange } from '../view/firstView';
import { createFollower } from './createFollower';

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
