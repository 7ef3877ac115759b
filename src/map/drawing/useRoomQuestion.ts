import { useState } from 'react';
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
      if (latest().vertices.length < 3) work();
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
