import { type RefObject, useEffect, useEffectEvent } from 'react';

/** What a press elsewhere folds has `data-unfolded` until then; the search for a place goes by its cursor. */
export const isListOpen = () => document.querySelector('[data-unfolded], search:focus-within') !== null;

/** Folds a list at a press outside its frame. */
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
