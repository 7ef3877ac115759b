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
 * The second half of a double tap would land on whatever the next screen has under the finger: for a moment this lies
 * there. Each step has its own, also one that is left and opened again within that moment.
 */
export function TapShield() {
  const [isOver, setOver] = useState(false);
  // It stays where the first tap was: a finger that comes down elsewhere meanwhile means what it taps.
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
