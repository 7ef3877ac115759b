import { useCallback, useRef, useState } from 'react';
import { useTimer } from '../../ui/hooks/useTimer';

const toastMs = 2800;
/** Reading what a DXF left out takes longer than a glance. */
const readingMsPerLetter = 60;

export interface Toast {
  toast?: string;
  say: (text: string) => void;
}

/** The editor's one message, which leaves by itself. */
export function useToast(): Toast {
  const [toast, setToast] = useState<string>();
  const shown = useRef<string>(undefined);
  const timer = useTimer(toastMs);
  const say = useCallback(
    (text: string) => {
      if (text === shown.current) return;
      const show = (next: string | undefined) => {
        shown.current = next;
        setToast(next);
      };
      show(text);
      timer.start(() => show(undefined), Math.max(toastMs, text.length * readingMsPerLetter));
    },
    [timer],
  );
  return { toast, say };
}
