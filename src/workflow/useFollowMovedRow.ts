import { useLayoutEffect, useRef } from 'react';

/**
 * Scrolls with a row that a tap has moved, so that its button stays under the finger and keeps the focus: a
 * vertex goes a long way by tapping on. Call it with the tapped button, which names itself in `data-moves`.
 */
export function useFollowMovedRow(): (button: HTMLButtonElement) => void {
  const tapped = useRef<{ name: string; top: number }>(undefined);
  useLayoutEffect(() => {
    if (!tapped.current) return;
    const { name, top } = tapped.current;
    tapped.current = undefined;
    const button = document.querySelector<HTMLElement>(`[data-moves="${CSS.escape(name)}"]`);
    if (!button) return;
    scrollBy({ top: button.getBoundingClientRect().top - top, behavior: 'instant' });
    button.focus({ preventScroll: true });
  });
  return (button) => {
    tapped.current = { name: button.dataset.moves ?? '', top: button.getBoundingClientRect().top };
  };
}
