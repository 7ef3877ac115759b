import { useEffect, useRef, useState } from 'react';
import { showFieldNotice } from '../../field/fieldState';
import { downloadOfflineSatellite } from '../../field/offlineSatellite';
import { isFieldMode } from '../../platform/fieldMode';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';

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
