import { useRef } from 'react';
import { normalizeDegrees } from '../core/geometry/normalizeDegrees';

/** The same direction, counted on from the last one: an arrow that passes north must not swing all the way back. */
export function useShortestTurn(angle: number): number {
  const shown = useRef(angle);
  const turn = normalizeDegrees(angle - shown.current + 180) - 180;
  shown.current += turn;
  return shown.current;
}
