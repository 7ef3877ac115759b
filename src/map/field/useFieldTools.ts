import { useState } from 'react';
import { useFieldState } from '../../field/fieldState';
import { toggleTrackRecording } from '../../field/track/recordingButtons';
import { takeTrackArea } from '../../field/trackArea';
import type { MapGroups } from '../groups';
import { recordMapUsage } from '../usage';
import { showPlaces, usePositionInView, useTrackInView } from './fieldInView';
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

type Groups = Pick<MapGroups, 'surface' | 'area' | 'mode'>;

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
      if (finished && finished.length > 1) showPlaces(surface, finished);
    },
    takeTrackAsArea: () =>
      area.makeRoom(async () => {
        const corners = await takeTrackArea();
        if (!corners) return;
        area.replace(corners);
        mode.set('pan');
        showPlaces(surface, corners);
      }),
  };
}
