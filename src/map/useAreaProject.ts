/*
 * Turns the drawn area into survey data and hands it to `onImported`. The vertices are read
 * through `area.latest()` when `begin` is called, not when the hook was rendered.
 */
import { useRef, useState } from 'react';
import { buildParsedDataFromLatLon } from '../core/geo';
import type { ParsedData } from '../core/records';
import { recordMapUsage } from './usage';
import type { DrawnArea } from './useDrawnArea';

export interface AreaProject {
  isBusy: boolean;
  /** Begins a project from the drawn area. */
  begin: () => Promise<void>;
}

export function useAreaProject(area: DrawnArea, onImported: (survey: ParsedData) => void): AreaProject {
  const [isBusy, setBusy] = useState(false);
  // A ref changes at once, while `isBusy` waits for a render, so a `begin` called from within
  // `onImported` is already turned away.
  const isRunning = useRef(false);
  return {
    isBusy,
    async begin() {
      const { vertices } = area.latest();
      if (vertices.length < 3 || isRunning.current) return;
      recordMapUsage('drawn_area_to_project', 'use', 'Usar area desenhada', { vertices: vertices.length });
      isRunning.current = true;
      setBusy(true);
      try {
        onImported(buildParsedDataFromLatLon(vertices));
      } finally {
        isRunning.current = false;
        setBusy(false);
      }
    },
  };
}
