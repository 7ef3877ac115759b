import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Opens a dialog over the whole program. Closed before it leaves the page, it gives the focus back to its opener. */
export function useModal(): RefObject<HTMLDialogElement | null> {
  const ref = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    const dialog = ref.current;
    if (dialog && !dialog.open) dialog.showModal();
    return () => dialog?.close();
  }, []);
  return ref;
}
