import { type RefObject, useEffect, useRef, useState } from 'react';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { settings } from '../../platform/settings';
import { useTimer } from '../../ui/hooks/useTimer';
import styles from './floatingButtons.module.css';

/** Opens the support chat with a message already written. `context` is the step it is pressed on. */
export function SupportButton({ context = '' }: { context?: string }) {
  const openChat = () => {
    recordToolUsage('support', 'whatsapp_fab', 'open', { label: 'Suporte WhatsApp', metadata: { context } });
    window.open(supportChatAddress(), '_blank', 'noopener');
  };
  const ref = useRef<HTMLButtonElement>(null);
  const isInTheWay = useIsInTheWay(ref);
  return (
    <button
      ref={ref}
      type="button"
      className={isInTheWay ? `${styles.support} ${styles.aside}` : styles.support}
      onClick={openChat}
      aria-label="Falar com o suporte no WhatsApp"
    >
      <svg width="32" height="32" viewBox="0 0 24 24" fill="none" aria-hidden="true">
        <path
          d="M12 3a9 9 0 0 0-7.75 13.57L3 21l4.53-1.2A9 9 0 1 0 12 3z"
          stroke="currentColor"
          strokeWidth="1.8"
          strokeLinejoin="round"
        />
        <path
          d="M9.3 7.5c.35 0 .5.13.63.45l.66 1.6c.1.25.06.47-.1.68l-.6.74a6 6 0 0 0 3.1 2.72l.78-.83c.2-.2.42-.26.68-.14l1.56.75c.3.15.43.32.38.67-.17 1.25-1.1 1.96-2.3 1.94-3.25-.1-6.85-3.6-7.02-6.6-.05-1.1.83-1.98 2.23-1.98z"
          fill="currentColor"
        />
      </svg>
    </button>
  );
}

/** The page is looked at once it has not moved for this long. */
const restMs = 120;

/** Looks again whenever the page rests after it moved or grew. */
function useIsInTheWay(ref: RefObject<HTMLElement | null>): boolean {
  const [isInTheWay, setInTheWay] = useState(false);
  const timer = useTimer(restMs);
  useEffect(() => {
    const look = () => ref.current && setInTheWay(coversControl(ref.current));
    const lookAtRest = () => timer.start(look);
    look();
    const sizes = new ResizeObserver(lookAtRest);
    sizes.observe(document.body);
    window.addEventListener('scroll', lookAtRest, { passive: true });
    return () => {
      sizes.disconnect();
      window.removeEventListener('scroll', lookAtRest);
    };
  }, [ref, timer]);
  return isInTheWay;
}

const controls = 'button, a, input, select, textarea, label, summary';

/** The points that are tested lie this far within the button's edge. */
const insetPx = 2;

/** Whether a control of the screen lies under the button, where a tap would miss it. */
function coversControl(button: HTMLElement): boolean {
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const xs = [left + insetPx, (left + right) / 2, right - insetPx];
  const ys = [top + insetPx, (top + bottom) / 2, bottom - insetPx];
  const controlsAt = (x: number, y: number) =>
    document.elementsFromPoint(x, y).map((element) => element.closest(controls));
  return xs.some((x) =>
    ys.some((y) => controlsAt(x, y).some((control) => control !== null && control !== button)),
  );
}

/** The chat of the support line; a base address that ends its query with "=" takes the number as the value. */
export const supportChatLink = `${settings.supportChatBaseUrl}${
  settings.supportChatBaseUrl.endsWith('=') ? '' : '/'
}${settings.supportPhone}`;

export const supportChatText = 'Olá! Vim pelo app Velunor Mobile e preciso de ajuda.';

/** The chat address that opens with the message already written. */
export function supportChatAddress(chatLink = supportChatLink): string {
  return `${chatLink}${chatLink.includes('?') ? '&' : '?'}text=${encodeURIComponent(supportChatText)}`;
}
