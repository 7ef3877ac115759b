/*
 * Dispatches pointer events in a real browser to check two things: a tap where a button has just
 * vanished doesn't count as a tap on the ground, and the surface is held from a finger's press
 * until it lifts. Both tests use the same surface, so each lifts the finger that it puts down.
 */
import { useRef, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createSurface } from './surface';
import { useGestures } from './useGestures';

const surface = createSurface({ lat: 0, lon: 0, zoom: 4, width: 300, height: 300 }, { min: 4, max: 20 });

/** A button over the ground that goes when it is pressed. */
function GroundWithButton({ onTap }: { onTap: () => void }) {
  const ground = useRef<HTMLDivElement>(null);
  const [isShown, setShown] = useState(true);
  useGestures(ground, surface, { onTap });
  return (
    <>
      <div ref={ground} style={{ position: 'fixed', inset: 0 }} />
      {isShown && (
        <button type="button" style={{ position: 'fixed' }} onPointerUp={() => setShown(false)}>
          Parar
        </button>
      )}
    </>
  );
}

function touch(type: 'pointerdown' | 'pointerup', x: number, y: number) {
  // Looked up anew for each event: once the button is gone, the same point yields the ground
  // beneath it.
  const target = document.elementFromPoint(x, y)!;
  target.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, pointerId: 1, bubbles: true }));
}

function tapAt(x: number, y: number) {
  touch('pointerdown', x, y);
  touch('pointerup', x, y);
}

test('the second tap on a button that the first one took away is no tap on the ground', async () => {
  const onTap = vi.fn();
  await render(<GroundWithButton onTap={onTap} />);
  const button = page.getByRole('button');
  const { x, y } = button.element().getBoundingClientRect();
  tapAt(x + 5, y + 5);
  await expect.element(button).not.toBeInTheDocument();
  tapAt(x + 5, y + 5);
  expect(onTap).not.toHaveBeenCalled();
  // This tap is far from the button's last press, so it counts. It shows that the ground does
  // listen, and that the silence before came from the nearness of the two taps.
  tapAt(x + 200, y + 200);
  expect(onTap).toHaveBeenCalledOnce();
});

test('the ground is held while a finger is down on it', async () => {
  await render(<GroundWithButton onTap={() => {}} />);
  touch('pointerdown', 200, 200);
  expect(surface.isHeld()).toBe(true);
  touch('pointerup', 200, 200);
  expect(surface.isHeld()).toBe(false);
});
