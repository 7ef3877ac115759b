/*
 * Checks in a real browser that TapShield covers the place of the last tap before mounting, leaves
 * other places free and goes away in time.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { TapShield } from './TapShield';

const tapAt = (clientX: number, clientY: number) =>
  window.dispatchEvent(new PointerEvent('pointerdown', { clientX, clientY }));

test('a new screen takes no second half of a double tap, and every tap elsewhere', async () => {
  const screen = (text: string) => (
    <>
      <button type="button" style={{ position: 'fixed', inset: 0 }}>
        {text}
      </button>
      <TapShield />
    </>
  );
  const nameAt = (x: number, y: number) => document.elementFromPoint(x, y)?.textContent;
  // Only setTimeout is faked, which holds the shield in place until the test moves the clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The tap must come before rendering, because the shield reads its place once, on mounting.
  tapAt(60, 60);
  const { rerender } = await render(screen('Abrir'));
  expect(nameAt(60, 60)).toBe('');
  // What arrives while a finger is down draws the screen anew.
  tapAt(200, 200);
  // Without a new key the same shield stays around 60, from 36 to 84, so the tap at 200 meets the
  // button.
  await rerender(screen('Salvar'));
  expect(nameAt(200, 200)).toBe('Salvar');
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  await expect.poll(() => nameAt(60, 60)).toBe('Salvar');
});
