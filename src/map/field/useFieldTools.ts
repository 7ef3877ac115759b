import { useEffect, useRef, useState } from 'react';
import type { LatLon } from '../../core/records';
import { fieldState, showFieldNotice, useFieldState } from '../../field/fieldState';
import { downloadOfflineSatellite } from '../../field/offlineSatellite';
import { followPosition } from '../../field/positionWatch';
import { openFieldTools } from '../../field/track/openFieldTools';
import { toggleTrackRecording } from '../../field/track/recordingButtons';
import { takeTrackArea } from '../../field/trackPanel/trackArea';
import { isFieldMode } from '../../platform/network/fieldMode';
import { showPlaces } from '../../surface/frameGround';
import { everyCover, measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { extentOf, isSamePlace } from '../../surface/view';
import type { BaseGroups } from '../baseGroups';
import { recordMapUsage } from '../usage';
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
  download: SatelliteDownload;
  toggleRecording: () => Promise<void>;
  takeTrackAsArea: () => void;
}

type Groups = Pick<BaseGroups, 'surface' | 'area' | 'mode'>;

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
      const finished = await toggleTrackRecording();
      if (finished && finished.length > 1) showNext(surface, finished);
    },
    takeTrackAsArea: () =>
      area.makeRoom(async () => {
        const corners = await takeTrackArea();
        if (!corners) return;
        area.replace(corners);
        mode.set('pan');
        showNext(surface, corners);
      }),
  };
}

export interface SatelliteDownload {
  /** Undefined while nothing is downloaded. */
  percent?: number;
  /** Downloads the satellite pictures in view, or stops the download. */
  toggle: () => Promise<void>;
}

/** Satellite pictures for work without a network. The download ends when the map is left. */
export function useSatelliteDownload(surface: Surface): SatelliteDownload {
  const [percent, setPercent] = useState<number>();
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);
  return {
    percent,
    async toggle() {
      if (running.current) return running.current.abort();
      if (isFieldMode()) return showFieldNotice('Desative o modo campo para baixar o satélite desta área.');
      const { signal } = (running.current = new AbortController());
      setPercent(0);
      const view = surface.latest();
      const outcome = await downloadOfflineSatellite(
        extentOf(view),
        view.zoom,
        ({ done, total }) => setPercent(Math.floor((done / Math.max(1, total)) * 100)),
        signal,
      );
      showFieldNotice(outcome);
      running.current = undefined;
      setPercent(undefined);
    },
  };
}

/** A map that would show nothing but the whole country opens on the track. `hasPlace`: it was opened to show a place. */
export function useTrackInView(
  { surface, area }: Pick<BaseGroups, 'surface' | 'area'>,
  hasPlace: () => boolean,
): void {
  const latestArea = area.latest;
  useEffect(() => {
    const opened = surface.latest();
    void openFieldTools().then(() => {
      const isUnmoved = isSamePlace(opened, surface.latest());
      const isPlain = opened.zoom === mapZoomRange.min && !hasPlace() && latestArea().vertices.length === 0;
      const { points } = fieldState().track;
      if (isUnmoved && isPlain && points.length) showNext(surface, points);
    });
  }, [surface, hasPlace, latestArea]);
}

/** While the surveyor's position is looked for, the map goes along with it. */
export function usePositionInView(surface: Surface, hasPlace: () => boolean): void {
  useEffect(() => {
    const { follow, stop } = createFollower(surface, () => measureFreeGround(surface.latest(), everyCover));
    const leave = followPosition({ follow, isElsewhere: hasPlace() });
    return () => {
      leave();
      stop();
    };
  }, [surface, hasPlace]);
}

/** Shows a track or an area whole. */
function showNext(surface: Surface, places: readonly LatLon[]): void {
  // One frame later, when the track's panel has its new height.
  requestAnimationFrame(() => showPlaces(surface, places));
}
