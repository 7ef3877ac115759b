import { magvar } from 'magvar';
import { useEffect, useState } from 'react';
import { normalizeDegrees } from '../../core/numbers';
import type { LatLon } from '../../core/records';
import { watchDeviceHeading } from '../../platform/device/deviceHeading';

/** The phone's heading in whole degrees from true north, or null while the phone tells none. */
export function useTrueHeading(place: LatLon): number | null {
  const [magneticDeg, setMagneticDeg] = useState<number | null>(null);
  useEffect(() => {
    let latest = 0;
    let frame = 0;
    const stop = watchDeviceHeading((heading) => {
      latest = Math.round(heading);
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        setMagneticDeg(latest);
      });
    });
    return () => {
      stop();
      cancelAnimationFrame(frame);
    };
  }, []);
  return magneticDeg === null ? null : toTrueHeading(magneticDeg, place);
}

/** A phone's compass shows magnetic north, up to 23° beside the true north of maps and bearings in Brazil. */
export function toTrueHeading(magneticDeg: number, { lat, lon }: LatLon): number {
  return Math.round(normalizeDegrees(magneticDeg + magvar(lat, lon))) % 360;
}
