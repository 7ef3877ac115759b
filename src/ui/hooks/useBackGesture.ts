import { useEffect, useLayoutEffect, useRef } from 'react';
import { addWayOut } from '../../platform/device/backGesture';

/**
 * The phone's back gesture and the browser's back button do the same as this way out while it is the last one shown.
 * `BackButton` and `Dialog` see to it themselves; whatever else lies over a screen and can be closed calls this.
 */
export function useBackGesture(onBack: (() => void) | undefined, isFallback = false): void {
  const latest = useRef(onBack);
  // Before anything is drawn: whoever sees a screen can already leave it.
  useLayoutEffect(() => {
    latest.current = onBack;
  });
  const isShown = onBack !== undefined;
  useLayoutEffect(
    () => (isShown ? addWayOut(() => latest.current?.(), isFallback) : undefined),
    [isShown, isFallback],
  );
  // Who closes it with a key goes on at the button that opened it; modal dialogs see to that themselves.
  useEffect(() => {
    const opener = isShown && document.activeElement;
    return () => {
      const isFocusLost = document.activeElement === document.body;
      if (isFocusLost && opener instanceof HTMLButtonElement) opener.focus({ preventScroll: true });
    };
  }, [isShown]);
}
