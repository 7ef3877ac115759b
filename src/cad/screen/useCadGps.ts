import { useEffect, useRef, useState } from 'react';
import type { LatLon } from '../../core/records';
import { locationRefusals, watchGpsPosition } from '../../platform/device/geolocation';
import { classifyGpsFix, type PositionFix } from '../../platform/device/positionFix';
import type { Surface } from '../../surface/surface';
import type { UsageNote } from '../state/editorState';

const closeZoom = 18;
const stalenessCheckMs = 5000;

export interface GpsMarker {
  position: LatLon;
  /** Metres; none when the receiver gives none. */
  accuracy: number | null;
  /** Neither old nor too vague to say who stands where. */
  isUsable: boolean;
  /** How far it can be trusted. */
  label: string;
}

export interface CadGps {
  marker?: GpsMarker;
  /** Begins to follow the position, unless it is followed already. */
  follow: () => void;
  /** Begins to follow the position, or looks at it again. */
  locate: () => void;
}

/** The user's position on the drawing, from the first time it is asked for until the editor closes. */
export function useCadGps(
  surface: Surface,
  say: (text: string) => void,
  onUse: (usage: UsageNote) => void,
): CadGps {
  const [marker, setMarker] = useState<GpsMarker>();
  const latest = useRef<PositionFix>(undefined);
  const stopWatch = useRef<() => void>(undefined);
  useEffect(() => () => stopWatch.current?.(), []);
  useEffect(() => {
    // A receiver that fell silent keeps its last position on the drawing.
    const timer = setInterval(() => {
      const fix = latest.current;
      const quality = fix && classifyGpsFix(fix);
      if (!fix || !quality?.stale) return;
      const { label } = quality;
      setMarker((shown) =>
        shown?.label === label
          ? shown
          : { position: fix.coord, accuracy: fix.accuracy, isUsable: false, label },
      );
    }, stalenessCheckMs);
    return () => clearInterval(timer);
  }, []);

  const lookAt = (place: LatLon) => surface.show(place, Math.max(closeZoom, surface.latest().zoom));
  const follow = () => {
    if (stopWatch.current) return;
    onUse({ toolId: 'cad_gps_location', action: 'start', label: 'GPS no CAD' });
    say('Buscando sinal GPS… pode levar até 1 min em área aberta.');
    let hasUsableFix = false;
    stopWatch.current = watchGpsPosition(
      (fix) => {
        const { showable, usable, label } = classifyGpsFix(fix);
        if (!showable) return say(label);
        latest.current = fix;
        setMarker({ position: fix.coord, accuracy: fix.accuracy, isUsable: usable, label });
        if (!usable || hasUsableFix) return;
        hasUsableFix = true;
        lookAt(fix.coord);
        say(label);
      },
      (error) => {
        if (error !== 'denied') return say('GPS indisponível. Vá para área aberta.');
        say(locationRefusals.drawing.denied);
        // Once it is allowed the button begins anew.
        stopWatch.current?.();
        stopWatch.current = undefined;
      },
    );
  };
  const locate = () => {
    if (!stopWatch.current) return follow();
    onUse({ toolId: 'cad_gps_location', action: 'focus', label: 'GPS no CAD' });
    if (latest.current) lookAt(latest.current.coord);
  };
  return { marker, follow, locate };
}
