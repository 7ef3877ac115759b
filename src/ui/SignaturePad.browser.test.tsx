/*
 * Draws on the signature pad with dispatched pointer events and compares the PNG data URLs it
 * saves. Equal strings stand for equal pictures, so undoing and clearing are checked without
 * reading pixels.
 */
import { beforeEach, expect, test, vi } from 'vitest';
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
 * Places count from the canvas's corner and are turned into client coordinates here. The pointer
 * id is the same throughout, so that moves and lifts belong to the stroke that was begun.
 */
function touch(type: 'pointerdown' | 'pointermove' | 'pointerup', [x, y]: Place) {
  const canvas = document.querySelector('canvas')!;
  const { left, top } = canvas.getBoundingClientRect();
  const place = { clientX: left + x, clientY: top + y };
  canvas.dispatchEvent(new PointerEvent(type, { ...place, pointerId: 1, bubbles: true }));
}

function draw(from: Place, to: Place) {
  touch('pointerdown', from);
  touch('pointermove', to);
  touch('pointerup', to);
}

/**
 * Saving leaves the strokes as they are, so a test can save, draw on and save again.
 */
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
  // This stroke repeats the first one. Once the two finished strokes are cleared, it alone must
  // give the same picture as `first`.
  touch('pointerdown', [20, 20]);
  await press('Limpar');
  touch('pointermove', [80, 60]);
  touch('pointerup', [80, 60]);
  expect(await savedPicture()).toBe(first);
});
