import { readFileSync } from 'node:fs';
import { type BrowserContext, expect, type Page, test } from '@playwright/test';
import { computeUtmReadout, formatUtmReadout } from '../src/field/utmReadout';
import { openProgram, signUp, tap } from './road';

/** A corner of the example farm, in the middle of the stand-in world. */
const corner = { latitude: -2.478755, longitude: -48.48614 };
const metresPerDegree = 111_195;

function placeAt(eastM: number, northM: number, accuracy = 5) {
  return {
    latitude: corner.latitude + northM / metresPerDegree,
    longitude: corner.longitude + eastM / metresPerDegree,
    accuracy,
  };
}

type Walk = readonly (readonly [eastM: number, northM: number])[];

/** The surveyor walks; each position is waited for, as a receiver gives one a second. */
async function walk(page: Page, places: Walk) {
  for (const [east, north] of places) {
    await page.context().setGeolocation(placeAt(east, north));
    await page.waitForTimeout(120);
  }
}

const panel = (page: Page) => page.getByLabel('Trilha GPS');

async function openMap(page: Page) {
  await tap(page, 'Abrir mapa e satélite');
  await expect(page.getByRole('button', { name: 'Minha localização' })).toBeVisible();
}

async function beginRecording(page: Page) {
  await tap(page, 'Gravar trilha (GPS)');
  await tap(page, 'Ativar modo trilha');
  await expect(panel(page)).toContainText('Gravando');
}

async function allowGps(context: BrowserContext) {
  await context.grantPermissions(['geolocation', 'accelerometer', 'gyroscope', 'magnetometer']);
  await context.setGeolocation(placeAt(0, 0));
}

test('a walked boundary outlives a killed page and becomes a project', async ({ page, context }) => {
  await allowGps(context);
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await beginRecording(page);
  await walk(page, [
    [0, 0],
    [40, 0],
    [80, 0],
  ]);
  await tap(page, /Marcar vértice/);
  await expect(page.getByText('Vértice M1 marcado (±5 m).')).toBeVisible();
  await walk(page, [
    [80, 40],
    [80, 80],
  ]);
  await expect(panel(page)).toContainText('5 pts');

  // The page goes in the middle of the walk, without a word.
  await page.close();
  const next = await context.newPage();
  await next.goto('/');
  await tap(next, /Gravando trilha — toque para voltar ao mapa/);
  await expect(panel(next)).toContainText('Gravando');
  await expect(panel(next)).toContainText('5 pts');
  await expect(next.getByLabel('Marco M1')).toBeVisible();
  await walk(next, [
    [40, 80],
    [0, 80],
    [0, 40],
  ]);
  await expect(panel(next)).toContainText('8 pts');

  // Another screen ends nothing either.
  await tap(next, 'Voltar');
  await context.setGeolocation(placeAt(0, 15));
  await tap(next, /Gravando trilha — toque/);
  await expect(panel(next)).toContainText('9 pts');
  await panel(next).getByRole('button', { name: 'Parar' }).click();

  await tap(next, 'Exportar trilha');
  const download = next.waitForEvent('download');
  await tap(next, /^GPX/);
  const gpx = readFileSync(await (await download).path(), 'utf8');
  expect(gpx.match(/<trkpt /g)).toHaveLength(9);
  expect(gpx).toContain('<name>M1</name>');

  await tap(next, 'Usar trilha como área');
  await expect(next.getByText(/· 5 vért/)).toBeVisible();
  await tap(next, 'Perfil de elevação');
  await expect(next.getByRole('img', { name: /^Terreno de \d+(,\d)? m a/ })).toBeVisible();
  await tap(next, 'Fechar perfil de elevação');
  await tap(next, 'Voltar');
  await tap(next, 'Desenhar no satélite');
  await expect(panel(next)).toContainText('9 pts');
  await tap(next, 'Usar trilha como área');
  await tap(next, 'Usar esta área como projeto');
  await expect(next.getByText('Pontos Encontrados')).toBeVisible();
  await next.waitForTimeout(3500);
  await tap(next, 'Voltar');
  await expect(next.getByRole('button', { name: 'Minha localização' })).toBeVisible();
  await expect(panel(next)).toBeHidden();
});

test('the surveyor is led to a buried mark by arrow and distance', async ({ page, context }) => {
  await allowGps(context);
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await tap(page, 'Minha localização');
  await expect(page.getByText('GPS alta precisão ± 5 m')).toBeVisible();
  await tap(page, 'Navegar', true);
  await tap(page, 'Mostrar ferramentas');
  await tap(page, 'Inserir coordenada UTM');
  // As copied from the map's own readout, into whichever field.
  const mark = placeAt(300, 400);
  await page.getByLabel('E (m)').fill(formatUtmReadout(computeUtmReadout(mark.latitude, mark.longitude)));
  await page.getByLabel('Nome').fill('Marco enterrado');
  await tap(page, 'Adicionar ponto e navegar');

  const guide = page.getByLabel('Navegação');
  await expect(guide).toContainText('Marco enterrado');
  await expect(guide).toContainText('500 m');
  await expect(guide).toContainText('NE · 37° · ± 5 m');
  // The needle points to the phone's top; true north lies some 20° to its right.
  const arrow = guide.locator('g[style*="rotate"]');
  await expect(arrow).toHaveAttribute('style', /rotate\(36\./);
  await page.evaluate(() => {
    const facing = { absolute: true, alpha: 0 };
    window.dispatchEvent(new DeviceOrientationEvent('deviceorientationabsolute', facing));
  });
  await expect(arrow).toHaveAttribute('style', /rotate\(5[5-9]\./);
  await context.setGeolocation(placeAt(299, 398));
  await expect(guide).toContainText('● No alvo');
});

test('a refused location ends the recording and says what to do', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await tap(page, 'Gravar trilha (GPS)');
  await tap(page, 'Ativar modo trilha');
  await expect(page.getByText(/Permita a localização precisa/)).toBeVisible();
  await expect(panel(page)).toBeHidden();
});
