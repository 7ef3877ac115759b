import { useEffect, useState } from 'react';

const doubleTapMs = 350;
const fingerPx = 48;

const lastTap = { x: -fingerPx, y: -fingerPx };
window.addEventListener(
  'pointerdown',
  ({ clientX, clientY }) => Object.assign(lastTap, { x: clientX, y: clientY }),
  { capture: true, passive: true },
);

/**
 * Lies under the finger for a moment after the screen changed. It catches the second half of a double tap, which would
 * otherwise press whatever the new screen has there.
 */
export function TapShield() {
  const [isOver, setOver] = useState(false);
  // Only the place of the first tap is covered: a tap anywhere else is meant.
  const [place] = useState(() => ({ left: lastTap.x - fingerPx / 2, top: lastTap.y - fingerPx / 2 }));
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), doubleTapMs);
    return () => clearTimeout(timer);
  }, []);
  if (isOver) return null;
  return (
    <div
      style={{
        ...place,
        position: 'fixed',
        width: fingerPx,
        height: fingerPx,
        zIndex: 'var(--layer-blocked)',
      }}
    />
  );
}
