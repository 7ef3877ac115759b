import { useEffect, useRef, useState } from 'react';
import { boxOfPlaces } from '../../core/featureGeometry';
import type { LatLon } from '../../core/records';
import { fieldState, useFieldState } from '../../field/fieldState';
import { openFieldTools } from '../../field/openFieldTools';
import { followPosition } from '../../field/positionWatch';
import { toggleTrackRecording } from '../../field/recordingButtons';
import { takeTrackArea } from '../../field/trackArea';
import { measureFreeGround } from '../../surface/freeGround';
import { showBox } from '../../surface/showBox';
import type { Surface } from '../../surface/surface';
import { isSamePlace } from '../../surface/view';
import type { DrawnArea } from '../drawing/useDrawnArea';
import { recordMapUsage } from '../usage';
import type { MapModeState } from '../useMapMode';
import { mapZoomRange } from '../view/firstView';
import { createFollower } from './createFollower';
import { type SatelliteDownload, useSatelliteDownload } from './useSatelliteDownload';

export interface FieldTools {
  isLocating: boolean;
  isSearching: boolean;
  isRecording: boolean;
  isSunOpen: boolean;
  toggleSun: () => void;
  /** The coordinates of the view's centre are shown. */
  isReadoutOn: boolean;
  toggleReadout: () => void;
  download: SatelliteDownload;
  toggleRecording: () => Promise<void>;
  takeTrackAsArea: () => void;
}

interface Groups {
  surface: Surface;
  area: DrawnArea;
  mode: MapModeState;
}

/** The second half of a double tap must not stop the recording that the first half began. */
const doubleTapMs = 600;

/**
 * The field tools as this map uses them. They belong to the whole program and go on when the map is left. `hasPlace`
 * tells whether the map was opened to show a certain place.
 */
export function useFieldTools({ surface, area, mode }: Groups, hasPlace: () => boolean): FieldTools {
  const isLocating = useFieldState((state) => state.isLocating);
  const isSearching = useFieldState((state) => state.isSearching);
  const isRecording = useFieldState((state) => state.isRecording);
  const [isSunOpen, setSunOpen] = useState(false);
  const [isReadoutOn, setReadoutOn] = useState(false);
  const toggledAtMs = useRef(Number.NEGATIVE_INFINITY);
  useTrackInView({ surface, area }, hasPlace);
  usePositionInView(surface, hasPlace);
  const download = useSatelliteDownload(surface);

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
    download,
    async toggleRecording() {
      // Not the time of day, which the phone may set back in between.
      const nowMs = performance.now();
      if (nowMs - toggledAtMs.current < doubleTapMs) return;
      toggledAtMs.current = nowMs;
      const finished = await toggleTrackRecording();
      if (finished && finished.length > 1) showWhole(surface, finished);
    },
    takeTrackAsArea: () =>
      area.makeRoom(async () => {
        const corners = await takeTrackArea();
        if (!corners) return;
        area.replace(corners);
        mode.set('pan');
        showWhole(surface, corners);
      }),
  };
}

/** A map that would show nothing but the whole country opens on the track. */
function useTrackInView({ surface, area }: Pick<Groups, 'surface' | 'area'>, hasPlace: () => boolean): void {
  const latestArea = area.latest;
  useEffect(() => {
    const opened = surface.latest();
    void openFieldTools().then(() => {
      const isUnmoved = isSamePlace(opened, surface.latest());
      const isPlain = opened.zoom === mapZoomRange.min && !hasPlace() && latestArea().vertices.length === 0;
      const { points } = fieldState().track;
      if (isUnmoved && isPlain && points.length) showWhole(surface, points);
    });
  }, [surface, hasPlace, latestArea]);
}

/** Selects everything that covers the ground, also the bars at its foot. */
const covers = '[data-map-control], footer';

/** While the surveyor's position is looked for, the map goes along with it. */
function usePositionInView(surface: Surface, hasPlace: () => boolean): void {
  useEffect(() => {
    const { follow, stop } = createFollower(surface, () => measureFreeGround(surface.latest(), covers));
    followPosition(follow, hasPlace());
    return () => {
      followPosition(undefined);
      stop();
    };
  }, [surface, hasPlace]);
}

function showWhole(surface: Surface, places: readonly LatLon[]): void {
  // One frame later, when the track's panel has its new height.
  requestAnimationFrame(() => showBox(surface, boxOfPlaces(places)));
}
