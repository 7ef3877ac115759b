/*
 * Runs the dossier screen in a real browser with the network, the PDF builder and the file
 * delivery replaced. Each test starts with an empty store and a `fetch` that fails; what the
 * screen should know is written to the store beforehand, and other network behaviour is stubbed in
 * the test itself. Checks go through visible text and button names, the list of watched farms, and
 * the input that reaches the PDF builder.
 */
import '../../../ui/tokens.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { writeJson } from '../../../platform/store/keyValueStore';
import { outlineKey } from '../../dossierCache';
import { summarizeClimate } from '../../sources/climate';
import { loadWatchedFarms } from '../../watchlist';
import type { FarmDossierInput } from '../farmDossier';
import { DossierClimateCard } from './DossierClimateCard';
import { FarmDossierScreen } from './FarmDossierScreen';

/**
 * The typed parameter lets the tests read the input from `lastCall`.
 */
const makeDossier = vi.fn(async (_input: FarmDossierInput) => new Blob(['%PDF']));
// Vitest lifts this call above the imports. The arrow function reads `makeDossier` only when a
// report is made; naming it directly in the factory could reach it before it is set.
vi.mock('../farmDossier', () => ({
  buildFarmDossierPdfBlob: (input: FarmDossierInput) => makeDossier(input),
}));
vi.mock('../../../platform/device/deliverFile', () => ({ deliverFile: async () => ({ ok: true }) }));

/**
 * A triangle with legs of 0.1 degree, its first point repeated to close the ring.
 */
const outline: [number, number][][] = [
  [
    [-48.5, -2.5],
    [-48.4, -2.5],
    [-48.4, -2.4],
    [-48.5, -2.5],
  ],
];
/**
 * The declared 120.46 ha is far from what the outline measures, which tells the two apart on the
 * screen.
 */
const feature: PublicFeature = {
  id: 'car_1',
  sourceId: 'car',
  sourceLabel: 'CAR / SICAR',
  confidenceLevel: 'declaratory',
  geometry: { type: 'Polygon', coordinates: outline },
  properties: {},
  sanitizedProperties: { nome_area: 'Fazenda Boa Vista', cod_imovel: 'PA-1501782-AB12CD34' },
  areaHa: 120.46,
  isUsableAsProject: true,
  warning: '',
};

// A `TypeError` is how `fetch` reports a failed connection.
beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch');
  });
});
afterEach(() => vi.unstubAllGlobals());

const open = async (shown = feature) => {
  const actions = { onClose: vi.fn(), onGenerateDocs: vi.fn() };
  await render(<FarmDossierScreen feature={shown} {...actions} />);
  return actions;
};

test('without a network it shows what it knew, with its age, and says what it never knew', async () => {
  // Without a zone this is local noon, well away from a change of day.
  const lastWeek = Date.parse('2026-12-24T12:00:00');
  writeJson(`velunor:dossie:anm:${outlineKey(outline)}`, { data: [], fetchedAt: lastWeek });
  // This key holds the box of the outline: west, south, east, north, with two decimals. It has to
  // match what the screen looks up, or the answer is not found.
  writeJson('velunor:dossie:queimadas:-48.50,-2.50,-48.40,-2.40', {
    data: { focos48h: 0, focosProximos: [] },
    fetchedAt: lastWeek,
  });
  const { onGenerateDocs } = await open();
  await expect
    .element(page.getByText('Nenhum processo minerário sobre este imóvel em 24/12/2026'))
    .toBeVisible();
  // Nothing of last week is an all-clear for today.
  expect(page.getByText('✓').elements()).toEqual([]);
  await expect.element(page.getByText('offline · consultado 24/12/2026').first()).toBeVisible();
  // Two, because only two answers were stored: a card without an answer has no stamp.
  expect(page.getByText('offline · consultado 24/12/2026').elements()).toHaveLength(2);
  await expect.element(page.getByText('Nenhum foco de calor nas 48h até 24/12/2026')).toBeInTheDocument();
  // Requests fail here while `isOnline` still says yes, hence this advice and not `tente com
  // internet`.
  await expect
    .element(page.getByText('Clima indisponível agora — tente de novo mais tarde.'))
    .toBeInTheDocument();
  await expect.element(page.getByText('Cadastro CONAB ainda não sincronizado.')).toBeInTheDocument();
  await page.getByRole('button', { name: '📐 Memorial & planta' }).click();
  expect(onGenerateDocs).toHaveBeenCalledOnce();
});

// Rounding -0.3 to whole degrees must not leave a minus before the zero.
test.each([
  [-0.3, '0°C'],
  [-0.6, '-1°C'],
])('a lowest temperature of %d reads %s', async (tMin, text) => {
  const data = summarizeClimate([{ date: '2026-07-01', tMax: 12.2, tMin, chuvaMm: 0 }]);
  const source = { state: 'ok' as const, value: { data, fetchedAt: Date.now(), stale: false } };
  await render(<DossierClimateCard source={source} onCsv={() => {}} />);
  // Without `exact`, the text `0°C` would also be found inside `-0°C`.
  await expect.element(page.getByText(text, { exact: true })).toBeVisible();
});

test('a farm is watched and let go again; one without a place is not', async () => {
  await open();
  await page.getByRole('button', { name: 'Monitorar esta fazenda' }).click();
  expect(loadWatchedFarms()).toMatchObject([
    { id: 'car_1', titulo: 'Fazenda Boa Vista', codigo: 'PA-1501782-AB12CD34', areaHa: 120.46 },
  ]);
  await page.getByRole('button', { name: 'Parar de monitorar esta fazenda' }).click();
  // Stopping takes a second press to confirm. `exact` keeps the name from matching the longer
  // `Parar de monitorar esta fazenda`.
  await page.getByRole('button', { name: 'Parar', exact: true }).click();
  expect(loadWatchedFarms()).toEqual([]);
});

test('a double tap watches a farm, and does nothing else', async () => {
  await open();
  await page.getByRole('button', { name: 'Monitorar esta fazenda' }).dblClick();
  expect(loadWatchedFarms()).toHaveLength(1);
  // After the first tap the button offers to stop, so the second one could have opened this
  // question.
  expect(page.getByRole('dialog', { name: /Parar de monitorar/ }).query()).toBeNull();
});

// The first row keeps the id and moves the outline by one degree; the second changes the id and
// keeps the outline. For an imported survey the outline, not the id, tells farms apart.
test.each([
  ['two surveys that the map showed one after the other are two farms', 'shown-survey', 1, 2],
  ['a file that was opened again is the same farm', 'imported_2', 0, 1],
])('%s', async (_, secondId, movedDeg, farms) => {
  const ofFile = { ...feature, sourceId: 'imported-survey' };
  const moved = outline.map((ring) => ring.map(([lon, lat]): [number, number] => [lon + movedDeg, lat]));
  // Pressed on a watched farm, it only asks whether to stop.
  const press = () => page.getByRole('button', { name: /monitorar/i }).click();
  const first = await render(
    <FarmDossierScreen feature={{ ...ofFile, id: 'shown-survey' }} onClose={() => {}} />,
  );
  await press();
  // Unmounting leaves the store as it is, so the second screen meets the farm watched by the
  // first.
  await first.unmount();
  await open({ ...ofFile, id: secondId, geometry: { type: 'Polygon', coordinates: moved } });
  await press();
  expect(loadWatchedFarms()).toHaveLength(farms);
});

test('the area is measured where the registry declares none', async () => {
  await open({ ...feature, areaHa: undefined });
  // The legs are about 11.1 km each, which makes 11.1 × 11.1 / 2, or some 6,150 ha.
  await expect.element(page.getByText(/CAR \/ SICAR · 6\.1\d\d,\d ha/)).toBeVisible();
});

test('soil and weather of a property in parts are asked for on its land, not between the parts', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    throw new TypeError('Failed to fetch');
  });
  // Dividing by 100 shrinks the second part to a strip 0.001 degree wide near longitude -47.48.
  const farAway = outline.map((ring) => ring.map(([lon, lat]): [number, number] => [-47 + lon / 100, lat]));
  await open({ ...feature, geometry: { type: 'MultiPolygon', coordinates: [outline, farAway] } });
  // -48.45 is the middle of the large part's span. The middle of both parts together would be near
  // -47.99, where the property has no land.
  await vi.waitFor(() =>
    expect(asked).toContainEqual(expect.stringMatching(/daily\/point.*longitude=-48\.45/)),
  );
});

test('the report waits for the sources, or is made without them on purpose', async () => {
  // Holds back every request until it is resolved, so the sources stay in loading for as long as
  // the test wants.
  const late = Promise.withResolvers<void>();
  vi.stubGlobal('fetch', async () => {
    await late.promise;
    throw new TypeError('Failed to fetch');
  });
  await open();
  const order = page.getByRole('button', { name: '📄 Relatório em PDF' });
  await order.click();
  await expect.element(page.getByText('O relatório espera a resposta de 6 fontes…')).toBeVisible();
  expect(makeDossier).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Gerar sem esperar' }).click();
  await vi.waitFor(() => expect(makeDossier).toHaveBeenCalledOnce());
  // Nothing had answered yet, so the weather is absent from the input.
  expect(makeDossier.mock.lastCall![0]).toMatchObject({ semEsperar: true, clima: undefined });
  await order.click();
  // The requests now end in failure, and that is enough to release the waiting report: a source
  // has to finish, not to succeed.
  late.resolve();
  await vi.waitFor(() => expect(makeDossier).toHaveBeenCalledTimes(2));
  expect(makeDossier.mock.lastCall![0]).toMatchObject({ semEsperar: false });
});

test('a farm that the device has no room for is not said to be watched', async () => {
  await open();
  // Set after the screen is open, so only what is stored from here on is refused.
  const refusal = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await page.getByRole('button', { name: 'Monitorar esta fazenda' }).click();
  // The name would have changed to `Parar de monitorar esta fazenda` if the farm had been taken as
  // watched.
  await expect.element(page.getByRole('button', { name: 'Monitorar esta fazenda' })).toBeVisible();
  expect(refusal).toHaveBeenCalled();
  refusal.mockRestore();
  expect(loadWatchedFarms()).toEqual([]);
});

test('a feature without a geometry has no data and can’t be watched', async () => {
  await open({ ...feature, geometry: { type: 'Polygon', coordinates: [] }, isUsableAsProject: false });
  await expect
    .element(page.getByText('INPE indisponível agora — tente de novo mais tarde.'))
    .toBeInTheDocument();
  // The press must change nothing: the button keeps its name.
  await page.getByRole('button', { name: 'Monitorar esta fazenda' }).click();
  await expect.element(page.getByRole('button', { name: 'Monitorar esta fazenda' })).toBeVisible();
  // `open` passes `onGenerateDocs` here too, so it is the feature that removes the button.
  expect(page.getByRole('button', { name: '📐 Memorial & planta' }).query()).toBeNull();
});
