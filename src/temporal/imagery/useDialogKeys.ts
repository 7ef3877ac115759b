import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useBackGesture } from '../../ui/hooks/useBackGesture';

/**
 * Gives the focus to a button when the panel opens, and back to what had it when it closes; Escape and "back" close it.
 */
export function useDialogKeys(button: RefObject<HTMLButtonElement | null>, close: () => void): void {
  useBackGesture(close);
  useEffect(() => {
    const opener = document.activeElement;
    const focus = (element: Element | null) =>
      requestAnimationFrame(() => element instanceof HTMLElement && element.focus({ preventScroll: true }));
    const frame = focus(button.current);
    return () => {
      cancelAnimationFrame(frame);
      focus(opener);
    };
  }, [button]);
  const closeOnEscape = useEffectEvent(({ key }: KeyboardEvent) => {
    // A dialog over the panel closes itself, and the panel stays.
    if (key === 'Escape' && !document.querySelector('dialog[open]')) close();
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => closeOnEscape(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}
