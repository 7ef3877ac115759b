/*
 * Holds the elevation profile of an area for its sheet. `reading` goes from undefined (closed) to
 * an empty record (open, still loading) to one with samples. Opening and closing both raise a
 * counter, by which a late answer is recognised and dropped.
 */
import { useMemo, useRef, useState } from 'react';
import type { LatLon } from '../../core/records';
import { type ElevationSample, sampleElevationProfile } from '../../field/elevation/elevationProfile';
import { recordMapUsage } from '../usage';

export interface ProfileReading {
  /** Nothing until they are there. */
  samples?: readonly ElevationSample[];
}

export interface ElevationProfile {
  /** Undefined while the sheet is closed. */
  reading?: ProfileReading;
  /** Reads the ground around an area. */
  open: (vertices: readonly LatLon[]) => Promise<void>;
  close: () => void;
}

export function useElevationProfile(): ElevationProfile {
  const [reading, setReading] = useState<ProfileReading>();
  const latestRead = useRef(0);
  const actions = useMemo(
    () => ({
      async open(vertices: readonly LatLon[]) {
        if (vertices.length < 3) return;
        recordMapUsage('elevation_profile', 'open', 'Perfil de elevacao', { vertices: vertices.length });
        latestRead.current += 1;
        const read = latestRead.current;
        setReading({});
        const samples = await sampleElevationProfile(vertices, { closed: true });
        // If a second area is opened during the first read, the counter is 2 and the answer to
        // read 1 ends here.
        if (read !== latestRead.current) return;
        setReading({ samples });
      },
      close() {
        // Without this, samples that arrive after closing would open the sheet again.
        latestRead.current += 1;
        setReading(undefined);
      },
    }),
    [],
  );
  return { reading, ...actions };
}
