import { useState } from 'react';
import { isTractStored } from '../../cad/division/projects/lotProjects';
import { projectRing } from '../../core/ringMeasures';
import type { AreaDrawing } from './drawnArea';

/** Whatever replaces a drawing asks for its room first. */
export interface RoomQuestion {
  /**
   * Runs what will replace the drawing: at once, or, for a polygon that is no project yet, when the user agrees. With a
   * reason the user is always asked.
   */
  makeRoom: (work: () => void, reason?: string) => void;
  /** There while the user is being asked whether the drawing may be replaced. */
  roomAsked?: { reason?: string; answer: (isAgreed: boolean) => void };
}

export function useRoomQuestion(latest: () => AreaDrawing): RoomQuestion {
  const [waiting, setWaiting] = useState<{ work: () => void; reason?: string }>();
  return {
    makeRoom(work, reason) {
      const { vertices } = latest();
      // A divided tract stays on the map when it and its lots have become projects.
      if (!reason && (vertices.length < 3 || isTractStored(projectRing(vertices)))) work();
      else setWaiting({ work, reason });
    },
    roomAsked: waiting && {
      reason: waiting.reason,
      answer(isAgreed) {
        setWaiting(undefined);
        if (isAgreed) waiting.work();
      },
    },
  };
}
