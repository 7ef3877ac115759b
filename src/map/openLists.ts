import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Whether a list lies open over the map: one marked `data-unfolded`, or the place search while it has the focus. */
export const isListOpen = () => document.querySelector('[data-unfolded], search:focus-within') !== null;

/** Closes a list at a press outside its frame. */
export function useFoldElsewhere(
  frame: RefObject<HTMLElement | null>,
  isOpen: boolean,
  fold: () => void,
): void {
  const foldOutside = useEffectEvent(({ target }: PointerEvent) => {
    if (!frame.current?.contains(target as Node)) fold();
  });
  useEffect(() => {
    if (!isOpen) return undefined;
    const handle = (event: PointerEvent) => foldOutside(event);
    document.addEventListener('pointerdown', handle);
    return () => document.removeEventListener('pointerdown', handle);
  }, [isOpen]);
}
