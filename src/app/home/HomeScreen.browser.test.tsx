/*
 * Tests the home screen in a real browser: the farm tile's sentence and disc for different stored
 * farms and alerts, the shortcut that each map control hands over, and the entries that depend on
 * optional props. The tile gets its data from localStorage, which is why storage is emptied before
 * each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { HomeScreen } from './HomeScreen';

beforeEach(() => localStorage.clear());

/**
 * Returns the mocks so that a test can look at their calls; options are spread last and may
 * replace them.
 */
async function showHome(options: Partial<Parameters<typeof HomeScreen>[0]> = {}) {
  const actions = {
    onNewProject: vi.fn(),
    onImport: vi.fn(),
    onSatelliteDraw: vi.fn(),
    onShowOnMap: vi.fn(),
  };
  await render(<HomeScreen {...actions} {...options} />);
  return actions;
}

/**
 * A farm with this snapshot and a fresh check counts as quiet: no mining processes and no fires.
 */
const snapshot = { anmProcessos: [], focos48h: 0 };
const bbox = { minLon: -49, minLat: -16, maxLon: -48, maxLat: -15 };
const farm = { id: 'CAR-1', bbox, lastCheckAt: Date.now(), snapshot };

// Each row changes one thing. The farm without a bbox is not counted, so four stored farms read as
// three. A missing deforestation check or a null lastCheckAt keeps the tile from saying that all
// is quiet.
test.each([
  { farms: [], unseen: 0, line: 'Vigie desmatamento, queimadas e mineração — grátis', disc: '🛰' },
  {
    farms: [farm, farm, farm, { id: 'sem bbox' }],
    unseen: 0,
    line: '3 fazendas vigiadas · tudo tranquilo',
    disc: '🛰',
  },
  {
    farms: [farm, { ...farm, semDesmatamento: true }],
    unseen: 0,
    line: '2 fazendas vigiadas · desmatamento não verificado',
    disc: '🛰',
  },
  {
    farms: [farm, { ...farm, lastCheckAt: null }],
    unseen: 0,
    line: '2 fazendas vigiadas · verificação pendente',
    disc: '🛰',
  },
  {
    farms: [farm, { ...farm, id: 'CAR-2' }],
    unseen: 0,
    alert: { farmId: 'CAR-1', kind: 'desmatamento', detectedAt: Date.now() },
    line: '2 fazendas vigiadas · 1 em risco alto',
    disc: '🛰',
  },
  { farms: [farm], unseen: 9, line: '9 alertas novos nas suas fazendas!', disc: '9' },
  { farms: [farm], unseen: 12, line: '12 alertas novos nas suas fazendas!', disc: '9+' },
])('the farm tile reads $line', async ({ farms, unseen, alert, line, disc }) => {
  localStorage.setItem('velunor:watchlist:farms:v1', JSON.stringify(farms));
  // Two alerts more than wanted are stored, already seen, to prove that they are not counted: for
  // 9 unseen there are 11, and those at index 9 and 10 are seen. With none unseen, the row's own
  // alert is a seen one and still puts its farm at high risk.
  const alerts = Array.from({ length: unseen + 2 }, (_, index) => ({
    id: `al_${index}`,
    farmId: 'CAR-1',
    seen: index >= unseen,
    ...(index === 0 && alert),
  }));
  localStorage.setItem('velunor:watchlist:alerts:v1', JSON.stringify(alerts));
  await showHome();
  const tile = page.getByRole('button', { name: 'Abrir monitoramento das minhas fazendas' });
  await expect.element(tile).toHaveTextContent(line);
  // The disc is the button's last child element.
  expect(tile.element().lastElementChild?.textContent).toBe(disc);
});

test('each map control opens the map with its own registry layer or tool', async () => {
  const { onSatelliteDraw } = await showHome();
  for (const [name, shortcut] of [
    ['Desenhar no Satélite', {}],
    ['Abrir mapa e satélite', {}],
    ['Abrir bases fundiárias no mapa', { layer: 'car' }],
    ['Abrir camada SIGEF INCRA', { layer: 'sigef' }],
    ['Abrir camada Municípios IBGE', { layer: 'ibge' }],
    ['Abrir camadas ambientais', { layer: 'ambiental' }],
    ['Abrir o Editor CAD no mapa', { tool: 'cad' }],
    ['Lotear e subdividir área', { tool: 'division' }],
    ['Locação por GPS (stakeout)', { tool: 'navigate' }],
    ['Planta sobreposta georreferenciada', { tool: 'plan' }],
    ['Importar e exportar DXF', { tool: 'cad' }],
  ] as const) {
    await page.getByRole('button', { name }).click();
    // All controls share one mock, so the last call belongs to the control just clicked; the name
    // tells which one failed.
    expect(onSatelliteDraw.mock.lastCall, name).toEqual([shortcut]);
  }
});

test('optional entries show only when they are given', async () => {
  await showHome({ onOpenAccount: vi.fn(), isAuthenticated: true });
  await expect.element(page.getByRole('button', { name: 'Abrir conta' })).toHaveTextContent('Minha Conta');
  // These belong to onExample, onShowTour and onOpenAcademy, which this test leaves out.
  for (const name of ['Ver um exemplo pronto', 'Ver tutorial do aplicativo', 'Abrir Academia Velunor']) {
    expect(page.getByRole('button', { name }).query(), name).toBeNull();
  }
});
