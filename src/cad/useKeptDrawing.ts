import { useEffect, useEffectEvent } from 'react';
import { onAppLeaving } from '../platform/appLeaving';
import { longestUnsavedMs, useTimer } from '../ui/hooks/useTimer';
import type { EditorState } from './editorState';
import { type KeptDrawing, keepDrawing } from './keptDrawing';

const saveDelayMs = 800;

/** Writes the drawing down a moment after each change, and at once when the program leaves the screen. */
export function useKeptDrawing({ drawing, draft }: EditorState, read: () => KeptDrawing): void {
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const keep = useEffectEvent(() => keepDrawing(read()));
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each change of what is drawn
  useEffect(() => timer.start(() => keep()), [timer, drawing, draft]);
  useEffect(() => onAppLeaving(timer.flush), [timer]);
}
