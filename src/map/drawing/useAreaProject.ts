import { useEffect, useRef, useState } from 'react';
import type { LatLon, ParsedData } from '../../core/records';
import { buildParsedDataFromLatLon } from '../../core/survey/surveyFromRing';
import { readElevations } from '../../field/elevation/elevation';
import { releaseTrackOfArea } from '../../field/trackPanel/trackArea';
import { onProjectsChanged } from '../../project/projectChanges';
import { listProjectHeads } from '../../project/projectStore';
import { recordMapUsage } from '../usage';
import { forgetDrawingDraft } from './drawingDraft';
import type { DrawnArea } from './useDrawnArea';

export interface AreaProject {
  isBusy: boolean;
  /** Begins a project from the drawn area. */
  begin: () => Promise<void>;
}

export function useAreaProject(
  area: DrawnArea,
  onImported: (survey: ParsedData) => Promise<void>,
): AreaProject {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const isLeft = useRef(false);
  useEffect(() => {
    isLeft.current = false;
    return () => {
      isLeft.current = true;
    };
  }, []);
  return {
    isBusy,
    async begin() {
      let { vertices } = area.latest();
      if (vertices.length < 3 || isRunning.current) return;
      recordMapUsage('drawn_area_to_project', 'use', 'Usar area desenhada', { vertices: vertices.length });
      isRunning.current = true;
      setBusy(true);
      try {
        let heights = await readElevations(vertices);
        // Corrected while the heights were read: the corrected vertices have others.
        while (vertices !== area.latest().vertices) {
          ({ vertices } = area.latest());
          heights = await readElevations(vertices);
        }
        // A user who has left the map isn't taken to the project; the drawing is still there for the next time.
        if (isLeft.current || vertices.length < 3) return;
        releaseOnceSaved(vertices);
        await onImported(buildParsedDataFromLatLon(vertices, heights));
      } finally {
        isRunning.current = false;
        setBusy(false);
      }
    },
  };
}

/** A new project is stored within this time, unless the device is full. */
const longestSaveMs = 10_000;

/** Deletes the drawing and a walked track once the project that is now made of them is stored. */
function releaseOnceSaved(area: readonly LatLon[]): void {
  const beganAt = Date.now();
  const stop = onProjectsChanged((isElsewhere) => {
    if (isElsewhere || !listProjectHeads().some(({ createdAt }) => createdAt >= beganAt)) return;
    stop();
    forgetDrawingDraft(area);
    void releaseTrackOfArea(area);
  });
  setTimeout(stop, longestSaveMs);
}
