import type { Page } from 'playwright-core';
import type { Report } from '../index';
import { longestFrame } from './frames';
import { slowDown, slowdown } from './setting';

const fieldStart = { latitude: -2.478755, longitude: -48.48614 };
const metresPerDegree = 111_195;

/** Where a surveyor stands who walks up and down a field, so many steps after the start. */
function stepOfDay(step: number) {
  const row = Math.floor(step / 100);
  const along = row % 2 ? 99 - (step % 100) : step % 100;
  return {
    latitude: fieldStart.latitude + (row * 10) / metresPerDegree,
    longitude: fieldStart.longitude + (along * 15) / metresPerDegree,
  };
}

/** Recording on at the end of a long day, with all of it in view. */
export async function measureTrack(page: Page, url: string, report: Report) {
  const context = page.context();
  const dayPoints = 20_000;
  const points = Array.from({ length: dayPoints }, (_, step) => {
    const { latitude: lat, longitude: lon } = stepOfDay(step);
    return { lat, lon, t: Date.now() - (dayPoints - step) * 1500, accuracy: 4 };
  });
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation({ ...stepOfDay(dayPoints), accuracy: 4 });
  await page.goto(url);
  await page.evaluate((track) => {
    localStorage.setItem('velunor:track:v1', track);
    localStorage.setItem('velunor:bgloc:disclosed', '1');
  }, JSON.stringify(points));
  await page.getByRole('button', { name: 'Abrir mapa e satélite' }).click();
  await page.getByText(/pts$/).waitFor();
  await page.waitForTimeout(2000);
  const devtools = await context.newCDPSession(page);
  // What the pages measured before left behind would be swept in the middle of this one.
  await devtools.send('HeapProfiler.collectGarbage');
  await slowDown(devtools, slowdown);
  await page.getByRole('button', { name: 'Gravar trilha (GPS)' }).click();
  await page.waitForTimeout(3000);
  const recording = await longestFrame(page, async () => {
    for (let step = 1; step <= 20; step += 1) {
      await context.setGeolocation({ ...stepOfDay(dayPoints + step), accuracy: 4 });
      await page.waitForTimeout(300);
    }
  });
  report({
    name: 'track of 20,000 points, longest frame recording on',
    value: recording,
    unit: 'ms',
    limit: 50,
  });
  await slowDown(devtools, 1);
  // A recording goes on after a reload, and would draw the next maps to the surveyor.
  await page.getByRole('button', { name: 'Parar gravação da trilha' }).first().click();
  await page.getByRole('button', { name: 'Gravar trilha (GPS)' }).waitFor();
  await page.waitForTimeout(1000);
}
