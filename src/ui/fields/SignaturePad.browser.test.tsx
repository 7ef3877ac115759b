/*
 * Draws on the real pad in a browser by sending pointer events to its canvas, then compares the
 * pictures it saves. Two equal data URLs mean the same ink, so undoing, clearing and dots are
 * checked without looking at strokes. The turned phone is checked by reading the canvas pixels
 * instead.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SignaturePad } from './SignaturePad';

const save = vi.fn<(picture: string) => void>();

beforeEach(async () => {
  save.mockClear();
  await render(<SignaturePad open onCancel={() => {}} onSave={save} />);
});

const press = (name: string) => page.getByRole('button', { name }).click();

type Place = [x: number, y: number];

/**
 * Places count from the canvas corner, which is added here because the pad subtracts it again.
 */
function touch(type: 'pointerdown' | 'pointermove' | 'pointerup', [x, y]: Place) {
  const canvas = document.querySelector('canvas')!;
  const { left, top } = canvas.getBoundingClientRect();
  const place = { clientX: left + x, clientY: top + y };
  // React hears events at its root, so one that didn't bubble would never reach the pad's
  // handlers.
  canvas.dispatchEvent(new PointerEvent(type, { ...place, pointerId: 1, bubbles: true }));
}

function draw(from: Place, to: Place) {
  touch('pointerdown', from);
  touch('pointermove', to);
  touch('pointerup', to);
}

async function savedPicture(): Promise<string> {
  await press('Salvar neste documento');
  return save.mock.lastCall![0];
}

test('the last stroke is taken back by itself', async () => {
  draw([20, 20], [80, 60]);
  const first = await savedPicture();
  draw([90, 20], [120, 90]);
  expect(await savedPicture()).not.toBe(first);
  await press('Desfazer');
  expect(await savedPicture()).toBe(first);
});

test('a stroke goes on while those before it are cleared', async () => {
  draw([20, 20], [80, 60]);
  const first = await savedPicture();
  draw([90, 20], [120, 90]);
  touch('pointerdown', [20, 20]);
  // Empties the finished strokes only: the running one is the drawing area's own state and joins
  // the list at pointerup.
  await press('Limpar');
  touch('pointermove', [80, 60]);
  touch('pointerup', [80, 60]);
  expect(await savedPicture()).toBe(first);
});

test('a finger that only touches leaves a dot', async () => {
  touch('pointerdown', [20, 20]);
  touch('pointerup', [20, 20]);
  const dot = await savedPicture();
  await press('Limpar');
  draw([20, 20], [20, 20]);
  expect(await savedPicture()).toBe(dot);
});

test('what was signed on a turned phone is whole after it is turned back', async () => {
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(844, 390);
  const canvas = document.querySelector('canvas')!;
  const turnedWidth = canvas.clientWidth;
  draw([turnedWidth - 30, 20], [turnedWidth - 10, 60]);
  await page.viewport(390, 844);
  // The resize observer redraws some time after the turn, so the new buffer width is waited for.
  await expect.poll(() => canvas.width).toBe(Math.round(canvas.clientWidth * devicePixelRatio));
  // Unscaled, the whole stroke would now lie beyond the right edge.
  expect(canvas.clientWidth).toBeLessThan(turnedWidth - 30);
  const { width, height } = canvas;
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, width, height);
  // An emptied canvas holds only zeros, so one larger value proves ink.
  expect(data.some((value) => value > 0)).toBe(true);
});
