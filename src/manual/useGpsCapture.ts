import { useCallback, useEffect, useRef, useState } from 'react';
import type { PlaneVertex } from '../core/records';
import { inferUtmZone, latLonToUtm } from '../core/systems/utmCoordinates';
import { isEasting } from '../core/systems/utmZones';
import { locationRefusals, measuredNow, watchGpsPosition } from '../platform/device/geolocation';
import { classifyGpsFix } from '../platform/device/positionFix';

/** The short buzz that confirms a new vertex. */
export function vibrate(): void {
  navigator.vibrate?.(8);
}

/** Captures one position by GPS, as soon as a good one comes. Leaving the screen or changing the zone ends the wait. */
export function useGpsCapture(
  zoneLabel: string | undefined,
  onError: (message: string | undefined) => void,
  onCapture: (point: PlaneVertex) => void,
) {
  const [isCapturing, setCapturing] = useState(false);
  const stopWatch = useRef<(() => void) | undefined>(undefined);
  const stop = useCallback(() => {
    stopWatch.current?.();
    stopWatch.current = undefined;
    setCapturing(false);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the position must not be converted to another zone
  useEffect(() => stop, [stop, zoneLabel]);

  const toggle = () => {
    if (isCapturing) return stop();
    if (!zoneLabel) return onError('Defina uma zona UTM válida (1–60) antes de capturar o GPS.');
    onError(undefined);
    setCapturing(true);
    vibrate();
    let isDone = false;
    const end = () => {
      isDone = true;
      stop();
    };
    const stopThis = watchGpsPosition(
      (fix) => {
        if (isDone || !classifyGpsFix(fix).usable) return;
        end();
        const { lat, lon } = fix.coord;
        const { e, n } = latLonToUtm(lat, lon, zoneLabel);
        // This far from the middle of the zone UTM stretches lengths by several per cent, and areas with them.
        if (!isEasting(e)) {
          return onError(
            `Você está na zona ${inferUtmZone(lon, lat)}, longe da zona ${zoneLabel}. Corrija a zona UTM e capture de novo.`,
          );
        }
        onCapture({ e: Number(e.toFixed(2)), n: Number(n.toFixed(2)) });
      },
      (reason) => {
        if (reason !== 'denied' && reason !== 'unsupported') return;
        onError(locationRefusals.vertex[reason]);
        end();
      },
      measuredNow,
    );
    // The watch may have ended before it could hand over its stop function.
    if (isDone) stopThis();
    else stopWatch.current = stopThis;
  };
  return { isCapturing, toggle };
}
