/*
 * Checks in a real browser that the ground stays covered when a third picture is requested in the
 * middle of a fade. Single-coloured sources are painted one after another, and the fade is slowed
 * so that the interruption falls within it.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { TileSource } from '../../../platform/tiles/satelliteSource';
import { createSurface } from '../../../surface/surface';
import { CrossfadeImageryLayer } from './CrossfadeImageryLayer';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

async function makeSource(id: string, color: string): Promise<TileSource> {
  const canvas = new OffscreenCanvas(16, 16);
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, 16, 16);
  const picture = URL.createObjectURL(await canvas.convertToBlob());
  // The fragment gives each tile an address of its own, while all of them load the same small
  // picture.
  const tileUrl = (zoom: number, row: number, column: number) => `${picture}#${zoom}/${row}/${column}`;
  return { id, label: id, attribution: '', persistentCache: false, tileUrl };
}

const opacityOf = (element: Element) => Number(getComputedStyle(element).opacity);

/** So slow that it lasts while the test looks, whatever else the machine does. */
function slowFade() {
  const style = document.createElement('style');
  style.textContent = '[data-playback-slot][class*=fading] { transition-duration: 60s !important; }';
  document.head.append(style);
}

test('another picture asked for while one comes over the former leaves no hole', async () => {
  slowFade();
  const surface = createSurface(
    { lat: -2.48, lon: -48.49, zoom: 15, width: 390, height: 500 },
    { min: 4, max: 20 },
  );
  const onDisplayedSource = vi.fn();
  const layer = (source: TileSource, generation: number) => (
    <CrossfadeImageryLayer
      surface={surface}
      offline={false}
      isPlaying
      source={source}
      generation={generation}
      onDisplayedSource={onDisplayedSource}
      onTargetError={() => {}}
    />
  );
  const [first, second] = await Promise.all([makeSource('2014', 'green'), makeSource('2016', 'olive')]);
  // Its tiles don't come while the test looks.
  const third = { ...second, id: '2018', tileUrl: () => 'blob:nothing' };
  const { container, rerender } = await render(layer(first, 1));
  await vi.waitFor(() => expect(onDisplayedSource).toHaveBeenCalledWith('2014', 1));
  await new Promise((resolve) => setTimeout(resolve, 300));
  // The next report resolves this promise with its first argument, the source's id. It is set up
  // before the rerender so that the report can't be missed.
  const shown = new Promise((resolve) => onDisplayedSource.mockImplementation(resolve));
  await rerender(layer(second, 2));
  expect(await shown).toBe('2016');
  // A frame has to pass before the opacity is measured, so that the transition is under way.
  await nextFrame();
  const front = container.querySelector('[data-playback-slot=front]')!;
  // Proves that the fade is unfinished; otherwise the checks below would hold without any
  // interruption.
  expect(opacityOf(front)).toBeLessThan(1);
  await rerender(layer(third, 3));
  // Once the former picture is gone nothing lies beneath the front one, so it must be opaque at
  // once. Its tiles are measured too, because a transparent image would leave a hole in an opaque
  // slot.
  expect(container.querySelector('[data-playback-slot=retiring]')).toBeNull();
  expect([front, ...front.querySelectorAll('img')].map(opacityOf).every((opacity) => opacity === 1)).toBe(
    true,
  );
});
