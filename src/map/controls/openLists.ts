import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Whether a list lies open over the map: one marked `data-unfolded`, or the place search while it has the focus. */
export const isListOpen = () => document.querySelector('[data-unfolded], search:focus-within') !== null;

/** Closes a list at a press outside its frame, and when the keyboard goes on to what may lie under it. */
export function useFoldElsewhere(
  frame: RefObject<HTMLElement | null>,
  isOpen: boolean,
  fold: () => void,
): void {
  const foldOutside = useEffectEvent(({ target }: Event) => {
    if (!frame.current?.contains(target as Node)) fold();
  });
  useEffect(() => {
    if (!isOpen) return undefined;
    const handle = (event: Event) => foldOutside(event);
    const occasions = ['pointerdown', 'focusin'];
    for (const occasion of occasions) document.addEventListener(occasion, handle);
    return () => {
      for (const occasion of occasions) document.removeEventListener(occasion, handle);
    };
  }, [isOpen]);
}
