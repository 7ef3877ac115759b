import { useEffect, useState } from 'react';
import { createTaskLimiter, type TaskLimiter } from '../../core/taskLimiter';

/** How many tiles are loaded at the same time, in a narrow window and in a wide one. */
const [fewTiles, moreTiles] = [4, 6];
const narrowWindow = '(max-width: 640px)';

/** Limits how many tiles are loaded at once, so that playing through the years doesn't flood the archive. */
export function useTileScheduler(): TaskLimiter {
  const [scheduler] = useState(() => createTaskLimiter(limitFor(matchMedia(narrowWindow))));
  useEffect(() => {
    const width = matchMedia(narrowWindow);
    const adapt = () => scheduler.setLimit(limitFor(width));
    width.addEventListener('change', adapt);
    return () => width.removeEventListener('change', adapt);
  }, [scheduler]);
  return scheduler;
}

const limitFor = ({ matches: isNarrow }: Pick<MediaQueryList, 'matches'>) =>
  isNarrow ? fewTiles : moreTiles;
