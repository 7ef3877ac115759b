import type { Page } from 'playwright-core';
import type { Report } from '../index';
import { watchFrames } from './frames';
import { beginMapAt, slowDown, slowdown } from './setting';

const farm = { lat: -2.4788, lon: -48.4861, zoom: 15 };
const firstRelease = /^Release 120\./;

/**
 * Frames in which some place of the view shows no whole picture, and how many pictures were shown. A tile counts once
 * it is opaque; so does the former picture while the next one comes over it.
 */
async function countHoles(page: Page, action: () => Promise<void>) {
  const holes = await page.evaluateHandle(() => {
    const places = [20, 130, 260, 370].flatMap((x) => [80, 220, 360, 500].map((y) => ({ x, y })));
    const holes = { frames: 0, pictures: new Set<string | undefined>(), request: 0 };
    const isOpaque = (element: Element | null) =>
      element !== null && Number(getComputedStyle(element).opacity) === 1;
    const look = () => {
      const boxes = [
        ...document.querySelectorAll<HTMLImageElement | SVGElement>('[data-playback-slot] :is(img, svg)'),
      ]
        .filter(
          (image) =>
            (image instanceof SVGElement || (image.complete && image.naturalWidth > 0)) &&
            isOpaque(image) &&
            isOpaque(image.closest('[data-playback-slot]')),
        )
        .map((image) => image.getBoundingClientRect());
      const isShown = ({ x, y }: (typeof places)[number]) =>
        boxes.some(({ left, right, top, bottom }) => left <= x && right >= x && top <= y && bottom >= y);
      if (!places.every(isShown)) holes.frames += 1;
      holes.pictures.add(document.querySelector<HTMLElement>('[data-playback-slot=front]')?.dataset.sourceId);
      holes.request = requestAnimationFrame(look);
    };
    look();
    return holes;
  });
  await action();
  return holes.evaluate(({ frames, pictures, request }) => {
    cancelAnimationFrame(request);
    return { frames, pictures: pictures.size };
  });
}

/** Ten years of a farm, played fast. */
export async function measureTimeline(page: Page, url: string, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  await page.goto(url);
  await beginMapAt(page, farm);
  await page.getByRole('button', { name: 'Abrir mapa e satélite' }).click();
  await page.getByRole('button', { name: 'Abrir linha do tempo de imagens históricas' }).click();
  const panel = page.getByRole('dialog', { name: 'Linha do tempo de imagens históricas' });
  await panel.getByText(/^Imagem \d+ de 22$/).waitFor();
  await panel.getByRole('button', { name: 'Detalhes e comparação' }).click();
  await panel.getByLabel('Velocidade da sequência temporal').selectOption('Rápida');
  await panel.getByRole('button', { name: 'Recolher' }).click();
  const playFromStart = async () => {
    await panel.getByRole('button', { name: 'Detalhes e comparação' }).click();
    await panel.getByRole('button', { name: firstRelease }).click();
    await page.getByText(/aquisição 08\/08\/2014/).waitFor();
    await panel.getByRole('button', { name: 'Recolher' }).click();
    await panel.getByRole('button', { name: 'Reproduzir sequência temporal' }).click();
    await page.getByText(/aquisição \d\d\/08\/2024/).waitFor({ timeout: 60_000 });
  };
  const { frames, pictures } = await countHoles(page, playFromStart);
  if (pictures < 10) throw new Error(`Only ${pictures} pictures were played`);
  report({ name: 'ten years of a farm played, frames with a hole', value: frames, unit: '', limit: 0 });
  await slowDown(devtools, slowdown);
  const { median } = await watchFrames(page, playFromStart);
  report({ name: 'ten years of a farm played, median frame', value: median, unit: 'ms', limit: 17 });
  await slowDown(devtools, 1);
}
