import { useEffect, useEffectEvent, useState } from 'react';
import { onAppLeaving } from '../platform/appLeaving';
import { getUserScope } from '../platform/userScope';
import type { Surface } from '../surface/surface';
import { longestUnsavedMs, useTimer } from '../ui/hooks/useTimer';
import type { CadState } from './cadModel';
import { type KeptDrawing, keepDrawing } from './keptDrawing';
import type { Editor } from './useEditor';

const saveDelayMs = 800;

/**
 * Writes the drawing down a moment after each change, and at once when the program leaves the screen or the editor
 * closes, which hands it to `onPersist`. A project takes its outline and nothing else, so it stays after that, too.
 */
export function useKeptDrawing(
  surface: Surface,
  { state: { drawing, draft }, latest }: Editor,
  onPersist: ((state: CadState) => void) | undefined,
): void {
  const read = (): KeptDrawing => {
    const { lat, lon, zoom } = surface.latest();
    const { drawing, draft } = latest();
    return { drawing, draft, center: { lat, lon }, zoom };
  };
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const keep = useEffectEvent(() => keepDrawing(read()));
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each change of what is drawn
  useEffect(() => timer.start(() => keep()), [timer, drawing, draft]);
  useEffect(() => onAppLeaving(timer.flush), [timer]);

  const [owner] = useState(getUserScope);
  const handOver = useEffectEvent(() => {
    // Signing out closes the editor: the next user must not find this drawing.
    if (getUserScope() !== owner) return;
    void keepDrawing(read());
    onPersist?.(read());
  });
  useEffect(() => () => handOver(), []);
}
