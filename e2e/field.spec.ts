/*
 * Walks a simulated surveyor around a farm corner and checks recording, measuring and guidance.
 * Places are given in metres east and north of that corner and turned into degrees by placeAt, so
 * the expected distances can be worked out by hand. In the browser tests the walk goes through the
 * context's geolocation, which all its pages share. The last test replaces it with a scripted
 * phone that records by itself. The number of points in the track's panel is what most steps wait
 * for.
 */
import { readFileSync } from 'node:fs';
import { type BrowserContext, expect, type Page, test } from '@playwright/test';
import { localProjection } from '../src/core/geometry/localPlane';
import { computeUtmReadout, formatUtmReadout } from '../src/field/stakeout/utmEntry';
import { createScriptedPhone } from '../src/platform/device/scriptedPhone.testkit';
import { boxOf, openProgram, signUp, startExampleProject, tap } from './road';

test.slow(); // each walks, and waits for every step

/** A corner of the example farm, in the middle of the stand-in world. */
const corner = { latitude: -2.478755, longitude: -48.48614 };
const plane = localProjection(corner.longitude, corner.latitude);

/**
 * The projection's inverse returns longitude first. The default accuracy of 5 is the '± 5 m' that
 * the navigation test expects on the screen.
 */
function placeAt(eastM: number, northM: number, accuracy = 5) {
  const [longitude, latitude] = plane.inverse({ x: eastM, y: northM });
  return { latitude, longitude, accuracy };
}

const panel = (page: Page) => page.getByLabel('Trilha GPS');

async function countPoints(page: Page): Promise<number> {
  // Without a count in the panel this is NaN, which no comparison accepts, so a poll goes on
  // asking.
  return Number(/(\d+) pts/.exec(await panel(page).innerText())?.[1]);
}

/** The surveyor walks from corner to corner, each of which becomes the track's next point. */
async function walk(page: Page, ...corners: [eastM: number, northM: number][]) {
  for (const [east, north] of corners) {
    // The count is read before the move; read after it, the new point might be in it already. Each
    // corner is awaited before the next, because a new position replaces the last one and a corner
    // passed too quickly would leave no point.
    const count = await countPoints(page);
    await page.context().setGeolocation(placeAt(east, north));
    await expect(panel(page)).toContainText(`${count + 1} pts`);
  }
}

async function openMap(page: Page) {
  await tap(page, 'Abrir mapa e satélite');
  await expect(page.getByRole('button', { name: 'Minha localização' })).toBeVisible();
}

async function beginRecording(page: Page) {
  await tap(page, 'Gravar trilha (GPS)');
  await tap(page, 'Ativar modo trilha');
  // A receiver answers anew all the time; a position of half a minute ago would not be recorded.
  await page.context().setGeolocation(placeAt(1, 0));
  await expect(panel(page)).toContainText('1 pts');
}

/** Right after the beginning a tap counts as the second half of the one that began it. */
async function stopRecording(page: Page) {
  // The whole block is repeated until it passes. If a click did stop the recording but the panel
  // was slow to show it, the next round finds no button and only checks the text.
  await expect(async () => {
    const stop = panel(page).getByRole('button', { name: 'Parar' });
    // A page behind another one draws once a second.
    if (await stop.isVisible()) await stop.click({ timeout: 10_000 });
    await expect(panel(page)).not.toContainText('Gravando', { timeout: 2000 });
  }).toPass();
}

async function allowGps(context: BrowserContext) {
  // Granted to the context and not to a page, so windows opened later have the permissions too.
  // The sensors are for the compass.
  await context.grantPermissions(['geolocation', 'accelerometer', 'gyroscope', 'magnetometer']);
  await context.setGeolocation(placeAt(1, 1));
}

test('a recording outlives a killed page and other screens', async ({ page, context }) => {
  await allowGps(context);
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await beginRecording(page);
  await walk(page, [40, 0], [80, 0]);
  await tap(page, /Marcar vértice/);
  await expect(panel(page)).toContainText('Marco (1)');

  // The page goes in the middle of the walk, without a word.
  await page.close();
  // A new page of the same context shares the storage of the closed one. Nobody starts the
  // recording again: it must be found running, with the first point and the two walked ones.
  const next = await context.newPage();
  await next.goto('/');
  await tap(next, /Gravando trilha — toque para voltar ao mapa/);
  await expect(panel(next)).toContainText('Gravando');
  await expect(panel(next)).toContainText('3 pts');
  await expect(next.getByLabel('Marco M1')).toBeVisible();
  await walk(next, [80, 40]);

  await tap(next, 'Voltar');
  // The panel that walk reads belongs to the map, which was just left, so the position is set
  // directly. The four points so far become five.
  await context.setGeolocation(placeAt(80, 80));
  await tap(next, /Gravando trilha — toque/);
  await expect(panel(next)).toContainText('5 pts');
});

/** The driver's browser calls every window visible; a phone's shows one. */
const turn = (page: Page, state: 'visible' | 'hidden') =>
  page.evaluate((visibilityState) => {
    // A property on the document itself hides the browser's own one. It must be configurable,
    // because the first window is turned twice and the second definition would otherwise throw.
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: visibilityState });
    // Redefining the property fires nothing, so the event is sent by hand.
    document.dispatchEvent(new Event('visibilitychange'));
  }, state);

test('the window in view records, since browsers tell no other where the phone is', async ({
  page: first,
  context,
}) => {
  await allowGps(context);
  await openProgram(first);
  await signUp(first);
  await openMap(first);
  await beginRecording(first);
  // The first window has to be hidden before the second opens, or two visible windows would both
  // want to record.
  await turn(first, 'hidden');
  const second = await context.newPage();
  await openProgram(second);
  await openMap(second);
  await expect(panel(second)).toContainText('Gravando');
  await expect(panel(first)).not.toContainText('Gravando');
  await walk(second, [40, 0], [80, 0]);

  await turn(second, 'hidden');
  // Out of view neither can record: both wait for their user.
  await expect
    .poll(() =>
      first.evaluate(async () => {
        // The query covers all pages of the same origin, so one window can answer for both.
        // Waiting requests count as well: a hidden window that still queued for the lock would get
        // it as soon as it was free.
        const { held = [], pending = [] } = await navigator.locks.query();
        return [...held, ...pending].filter(({ name }) => name === 'velunor-track').length;
      }),
    )
    .toBe(0);
  await turn(first, 'visible');
  await expect(panel(first)).toContainText('Gravando');
  // This window had one point when it was hidden. The other two were recorded by the second window
  // and have to be taken over before the walk goes on to the fourth.
  await expect(panel(first)).toContainText('3 pts');
  await walk(first, [80, 40]);
  await stopRecording(first);
  await expect(panel(second)).toContainText('4 pts');
  await expect(panel(second)).not.toContainText('Gravando');
});

test('a walked boundary is taken along, measured and becomes a project', async ({ page, context }) => {
  await allowGps(context);
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await beginRecording(page);
  // With the point at the start these are the four corners of a square of about 70 m, hence four
  // track points in the GPX file and four vertices in the area.
  await walk(page, [70, 0], [70, 70], [0, 70]);
  await stopRecording(page);

  await tap(page, 'Exportar trilha');
  const download = page.waitForEvent('download');
  await tap(page, /^GPX/);
  const gpx = readFileSync(await (await download).path(), 'utf8');
  expect(gpx.match(/<trkpt /g)).toHaveLength(4);

  await tap(page, 'Usar trilha como área');
  await expect(page.getByText(/· 4 vért/)).toBeVisible();
  await tap(page, 'Perfil de elevação');
  await expect(page.getByRole('img', { name: /^Terreno de \d+(,\d)? m a/ })).toBeVisible();
  await tap(page, 'Fechar perfil de elevação');

  // Drawing and walk are kept until a project replaces them.
  await page.reload();
  await openMap(page);
  await tap(page, /^Abrir a trilha/);
  await tap(page, 'Usar trilha como área');
  // The area from before the reload is still there, so using the track again asks before replacing
  // it.
  await tap(page, 'Substituir', true);
  await tap(page, 'Usar esta área como projeto');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  await tap(page, 'Voltar');
  await expect(page.getByRole('button', { name: 'Minha localização' })).toBeVisible();
  await expect(panel(page)).toBeHidden();
});

test('the surveyor is led to a buried mark by arrow and distance', async ({ page, context }) => {
  await allowGps(context);
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await tap(page, 'Minha localização');
  await context.setGeolocation(placeAt(0, 0));
  await expect(page.getByText('GPS alta precisão ± 5 m')).toBeVisible();
  await tap(page, 'Navegar', true);
  await tap(page, 'Mostrar ferramentas');
  await tap(page, 'Inserir coordenada UTM');
  // As copied from the map's own readout, into whichever field.
  const mark = placeAt(300, 400);
  // The whole readout goes into the one field for E; nothing is typed for N or the zone, so the
  // form must take them from this text.
  await page.getByLabel('E (m)').fill(formatUtmReadout(computeUtmReadout(mark.latitude, mark.longitude)));
  await page.getByLabel('Nome').fill('Marco enterrado');
  await tap(page, 'Adicionar ponto e navegar');

  const guide = page.getByRole('region', { name: 'Navegação' });
  await expect(guide).toContainText('Marco enterrado');
  await expect(guide).toContainText('500 m');
  await expect(guide).toContainText('NE · 37° · ± 5 m');
  // The needle points to the phone's top; true north lies some 20° to its right.
  const arrow = guide.locator('g[style*="rotate"]');
  // Before the compass has spoken the arrow shows the bearing from north, 36.9°.
  await expect(arrow).toHaveAttribute('style', /rotate\(36\./);
  await page.evaluate(() => {
    // With alpha 0 the phone's top points to magnetic north. The pattern below takes 55° up to
    // 60°, which is the bearing plus a declination of 18° to 23°.
    const facing = { absolute: true, alpha: 0 };
    window.dispatchEvent(new DeviceOrientationEvent('deviceorientationabsolute', facing));
  });
  await expect(arrow).toHaveAttribute('style', /rotate\(5[5-9]\./);
  // One metre east and two metres north are left, about 2.2 m in all, which is within the accuracy
  // of 5 m.
  await context.setGeolocation(placeAt(299, 398));
  await expect(guide).toContainText('● No alvo');

  // With another way to use the map its tools come back.
  await guide.getByRole('button', { name: 'Fechar' }).click();
  await tap(page, 'Desenhar', true);
  await expect(page.getByRole('button', { name: 'Gravar trilha (GPS)' })).toBeVisible();
});

test('the corners of a saved project are staked out, and the way back leads to it', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  await page.reload();
  await tap(page, 'Locação por GPS');
  await tap(page, /^Abrir projeto Fazenda Modelo/);
  const corners = page.locator('svg').getByText('P12', { exact: true });
  await expect(corners).toBeVisible();
  const { x, y } = await boxOf(corners);
  // The tap goes beside and below the upper left corner of the label, where it picks the point
  // that the label names. The offsets depend on how labels are placed around their points.
  await page.touchscreen.tap(x + 8, y + 20);
  await expect(page.getByRole('region', { name: 'Navegação' })).toContainText('P12');
  await tap(page, 'Fechar navegação');
  await tap(page, 'Voltar');
  await expect(page.getByRole('heading', { name: 'Fazenda Modelo (exemplo)' })).toBeVisible();
});

test('a refused location ends the recording and says what to do', async ({ page }) => {
  // allowGps is left out here, so the browser refuses the location as soon as the recording asks
  // for it.
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await tap(page, 'Gravar trilha (GPS)');
  await tap(page, 'Ativar modo trilha');
  await expect(page.getByText(/Permita a localização precisa/)).toBeVisible();
  await expect(panel(page)).toBeHidden();
});

/** The phone shell with a recorder that walks on by itself, also while the program is closed. */
const phoneShell = `
  window.CapacitorCustomPlatform = { name: 'android', plugins: {} };
  const empty = { running: false, paused: false, points: [] };
  const recorder = JSON.parse(localStorage.getItem('recorder')) ?? empty;
  window.Capacitor = (${createScriptedPhone})({ recorder }).bridge;
  const record = (t) => {
    const seq = recorder.points.length + 1;
    recorder.points.push({ lat: ${corner.latitude} + seq / 5000, lon: ${corner.longitude}, t, accuracy: 4, seq });
    localStorage.setItem('recorder', JSON.stringify(recorder));
  };
  const walkOn = () => {
    const last = recorder.points.at(-1)?.t ?? Date.now() - 1000;
    for (let t = last + 1000; recorder.running && t <= Date.now(); t += 1000) record(t);
  };
  walkOn();
  setInterval(walkOn, 1000);
`;

test('the phone records on while the program is closed', async ({ page, context }) => {
  await context.grantPermissions(['notifications']);
  // The script runs before the program on each load and in each page of the context. The source
  // text of createScriptedPhone is pasted into it, so that function can use nothing from outside
  // itself. On loading, walkOn adds one point for each second since the last one, which is how a
  // closed program still gains points.
  await context.addInitScript({ content: phoneShell });
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await tap(page, 'Gravar trilha (GPS)');
  await tap(page, 'Ativar modo trilha');
  // Two points at least must exist before the page closes; the count further down relies on them.
  await expect.poll(() => countPoints(page)).toBeGreaterThan(1);
  await page.close();

  const next = await context.newPage();
  // The program is not loaded during this wait. Two points and six more seconds make at least
  // eight, hence more than seven after the start.
  await next.waitForTimeout(6000);
  await next.goto('/');
  await tap(next, /Gravando trilha — toque para voltar ao mapa/);
  await expect.poll(() => countPoints(next)).toBeGreaterThan(7);
  await stopRecording(next);
  await expect(panel(next)).not.toContainText('Gravando');
  // The recorder may walk on for a moment before it hears that it is to stop.
  const countRecorded = () => JSON.parse(localStorage.getItem('recorder')!).points.length;
  // Compares what the recorder stored with what the panel shows: zero means that no recorded point
  // was left behind.
  await expect.poll(async () => (await next.evaluate(countRecorded)) - (await countPoints(next))).toBe(0);
});
