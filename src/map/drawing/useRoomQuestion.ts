import { useState } from 'react';
import { isTractStored } from '../../cad/division/formerLots';
import { projectRing } from '../../core/ringMeasures';
import type { AreaDrawing } from './drawnArea';

/** Whatever replaces a drawing asks for its room first. */
export interface RoomQuestion {
  /** Runs what will replace the drawing: at once, or, for a polygon that is no project yet, when the user agrees. */
  makeRoom: (work: () => void) => void;
  /** There while the user is being asked whether the drawing may be replaced. */
  answerForRoom?: (isAgreed: boolean) => void;
}

export function useRoomQuestion(latest: () => AreaDrawing): RoomQuestion {
  const [waiting, setWaiting] = useState<{ work: () => void }>();
  return {
    makeRoom(work) {
      const { vertices } = latest();
      // A divided tract stays on the map when it and its lots have become projects.
      if (vertices.length < 3 || isTractStored(projectRing(vertices))) work();
      else setWaiting({ work });
    },
    answerForRoom:
      waiting &&
      ((isAgreed) => {
        setWaiting(undefined);
        if (isAgreed) waiting.work();
      }),
  };
}
