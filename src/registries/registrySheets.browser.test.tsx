/*
 * Tests the layers panel, the feature card, the property search and the offline packages as a user
 * meets them, in a real browser and by the Portuguese names of buttons and texts. Each test
 * renders one component with only the data that matters to it; `TestPanel` and `noMaps` supply the
 * rest with everything switched off. `expect.element` tries again until its condition holds or
 * time runs out, which is how the tests wait for redrawing. Field mode is shared by the whole
 * module and is therefore reset after each test.
 */
import { type ComponentProps, useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PublicFeature } from '../core/earth/publicFeature';
import { setFieldMode } from '../platform/network/fieldMode';
import { FeatureCard } from './card/FeatureCard';
import { buildInitialWmsOpacity, wmsOverlayLayers } from './governmentMaps/wmsOverlays';
import { MapLayersPanel } from './layersPanel/MapLayersPanel';
import { OfflinePackagesSheet } from './offline/OfflinePackagesSheet';
import { PropertySearchSheet } from './search/PropertySearchSheet';

/**
 * Passed where a component requires a callback whose calls the test doesn't look at.
 */
const nothing = () => {};
// Runs after a failed test too. Otherwise field mode, once switched on, would still refuse
// downloads in the test that follows.
afterEach(() => setFieldMode(false));

/**
 * Taken from the component itself, so a change to its props shows up here as a type error.
 */
type PanelProps = ComponentProps<typeof MapLayersPanel>;

/** With nothing switched on; opens and closes by its own button. */
function TestPanel({
  layers,
  ...props
}: Partial<Omit<PanelProps, 'layers'>> & { layers?: Partial<PanelProps['layers']> }) {
  // Lets the panel's own buttons work. A test that passes `open` overrides this state, because
  // `props` are spread after it, and the panel then stays open.
  const [open, setOpen] = useState(false);
  const off = { active: false, isAvailable: true };
  // The defaults come first, so a test names only what it changes. `layers` is merged one level
  // deep: a test that passes `wms` replaces that whole group and has to spread `noMaps` itself.
  return (
    <MapLayersPanel
      open={open}
      onOpenChange={setOpen}
      importedCount={0}
      onImportVector={nothing}
      {...props}
      layers={{
        ibgeLayer: { active: false, status: 'idle', message: '' },
        onToggleIbge: nothing,
        basemapLayer: off,
        onToggleBasemap: nothing,
        staticLayers: [],
        onToggleStatic: nothing,
        wms: noMaps,
        ...layers,
      }}
    />
  );
}

/**
 * Knows every overlay but has none visible. It may stand below `TestPanel` because it is read only
 * when that is drawn, after the module has loaded.
 */
const noMaps: PanelProps['layers']['wms'] = {
  layers: wmsOverlayLayers,
  visibility: {},
  opacity: buildInitialWmsOpacity(),
  layerStatus: {},
  isOffline: false,
  onToggle: nothing,
  onOpacity: nothing,
  onRetry: nothing,
};

it('lists government maps that draw or are on, and names the sources of what is on', async () => {
  // A layer without data: it is listed, but its switch must be disabled.
  const missing = { id: 'iterpa', label: 'Glebas', color: '#d946ef', active: false, isAvailable: false };
  // The map has failed in both drawings, so the only thing that changes between them is whether it
  // is switched on.
  const layerStatus = { 'ana-hidrografia': { status: 'error_url', message: '' } } as const;
  const panel = (visibility: Record<string, boolean>) => (
    <TestPanel
      importedCount={12}
      layers={{
        staticLayers: [missing],
        ibgeLayer: { active: true, status: 'error', message: '' },
        wms: { ...noMaps, visibility, layerStatus },
      }}
    />
  );
  const screen = await render(panel({}));
  // With 12 imported, the count is cut to `9+`, and it can be read before the panel is opened.
  await expect.element(screen.getByText('9+')).toBeVisible();
  await screen.getByRole('button', { name: 'Abrir camadas do mapa' }).click();
  await expect.element(screen.getByText('© IBGE')).toBeVisible();
  // `elements()` looks once and doesn't wait. It comes after the wait for `© IBGE`, when the panel
  // is drawn; earlier, an empty list would prove nothing.
  expect(screen.getByText('Referência visual (WMS)').elements()).toEqual([]);
  await expect.element(screen.getByRole('switch', { name: 'Ativar Glebas' })).toBeDisabled();

  // Redraws the mounted panel instead of making a new one, so it stays open from the click above.
  await screen.rerender(panel({ 'ana-hidrografia': true }));
  // The sources stand in one text, ANA's before that of IBGE, although IBGE was on first.
  await expect.element(screen.getByText('© ANA / SNIRH · © IBGE')).toBeInTheDocument();
  await expect
    .element(screen.getByRole('button', { name: 'Testar novamente Hidrografia / ANA' }))
    .toBeVisible();
});

it('opens and closes the layers by the keyboard', async () => {
  const screen = await render(<TestPanel />);
  const button = screen.getByRole('button', { name: 'Abrir camadas do mapa' });
  // Focus is set directly, so that no pointer takes part and Enter alone opens the panel.
  button.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Fechar painel de camadas' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // Closing has to give focus back to the button that opened the panel; otherwise a keyboard user
  // would lose their place.
  await expect.element(button).toHaveFocus();
});

it('leads to what else lies where a feature was tapped', async () => {
  // Fills in only what this test needs, hence the cast through `unknown`. The id repeats the
  // source's id, which is enough with one feature for each source.
  const describe = (sourceId: string, shown: object) =>
    ({ id: sourceId, sourceId, sourceLabel: '', sanitizedProperties: shown }) as unknown as PublicFeature;
  const [embargo, clearing] = [
    describe('ibama-embargo', { num_tad: '7' }),
    describe('prodes-desmatamento', { year: 2016 }),
  ];
  const onSelect = vi.fn();
  // The tapped feature also gets a confidence level and a geometry. The other one does without
  // them, as it only appears as a button.
  const feature = {
    ...embargo,
    confidenceLevel: 'reference',
    geometry: { type: 'Polygon', coordinates: [] },
  };
  const screen = await render(
    <FeatureCard
      feature={feature as PublicFeature}
      others={[clearing]}
      onSelect={onSelect}
      actions={{ onUse: nothing }}
      onClose={nothing}
    />,
  );
  // The name of the button is made from the `year` attribute of the other feature.
  await screen.getByRole('button', { name: 'Desmatamento de 2016' }).click();
  expect(onSelect).toHaveBeenCalledWith(clearing);
});

it('opens its layers at a double tap, whose second half does not close them', async () => {
  const screen = await render(<TestPanel />);
  // The first click opens the panel and the second follows at the same spot, where a plain toggle
  // would close it again.
  await screen.getByRole('button', { name: 'Abrir camadas do mapa' }).dblClick();
  await expect.element(screen.getByRole('button', { name: 'Fechar camadas' })).toBeVisible();
});

it('does not say that no layer is on while areas are shown', async () => {
  const car = { id: 'car-area-imovel', label: 'CAR', color: '#22c55e', isAvailable: true };
  // `open` is fixed here, so the two drawings differ only in whether the layer is active.
  const panel = (active: boolean) => <TestPanel open layers={{ staticLayers: [{ ...car, active }] }} />;
  const screen = await render(panel(false));
  await expect.element(screen.getByText('Nenhuma camada ativa')).toBeVisible();
  await screen.rerender(panel(true));
  await expect.element(screen.getByText('Nenhuma camada ativa')).not.toBeInTheDocument();
});

it('searches once however often it is asked, and says why a property does not open', async () => {
  const item = { source: 'car-area-imovel', key: 'GO1', chunkId: 'c', featureIndex: 0, uf: 'GO' };
  const result = { status: 'ok', intent: 'car_code', items: [item], capped: false, unread: [] } as const;
  let answer = nothing;
  // The search stays unanswered until the test calls `answer`, which leaves time to ask a second
  // time while the first is under way.
  const onSearch = vi.fn(
    () => new Promise<never>((resolve) => (answer = () => resolve(structuredClone(result) as never))),
  );
  const screen = await render(
    <PropertySearchSheet open onClose={nothing} onSearch={onSearch} onPick={async () => 'Sem geometria.'} />,
  );
  await screen.getByLabelText('Buscar imóvel').fill('GO-1');
  const button = screen.getByRole('button', { name: 'Localizar' });
  await button.click();
  await expect.element(button).toBeDisabled();
  // Submits the form without its button, which is disabled by now. This reaches the lock inside
  // the sheet, which has to drop the second search by itself.
  (screen.getByLabelText('Buscar imóvel').element() as HTMLInputElement).form!.requestSubmit();
  answer();
  // The hit has no name, so its key `GO1` is the title; without a municipality, the state follows
  // the kind directly as `/GO`.
  await screen.getByRole('button', { name: 'GO1 CAR — Área do Imóvel/GO' }).click();
  // The text that `onPick` resolves with is shown as the reason.
  await expect.element(screen.getByText('Sem geometria.')).toBeVisible();
  expect(onSearch).toHaveBeenCalledTimes(1);
});

it('says that a search did not end, beside what an earlier one found', async () => {
  const item = { source: 'car-area-imovel', key: 'GO1', chunkId: 'c', featureIndex: 0 };
  const found = { status: 'ok', intent: 'car_code', items: [item], capped: false, unread: [] } as const;
  // The first search finds something, the second breaks off. The error's own word, `terminated`,
  // is not what the user should read.
  const onSearch = vi.fn().mockResolvedValueOnce(found).mockRejectedValueOnce(new TypeError('terminated'));
  const screen = await render(
    <PropertySearchSheet open onClose={nothing} onSearch={onSearch} onPick={async () => undefined} />,
  );
  await screen.getByLabelText('Buscar imóvel').fill('GO-1');
  const button = screen.getByRole('button', { name: 'Localizar' });
  await button.click();
  await expect.element(screen.getByText('GO1')).toBeVisible();
  await button.click();
  await expect.element(screen.getByText('A busca não terminou. Tente de novo.')).toBeVisible();
  // The earlier hit must still be there beside the message.
  await expect.element(screen.getByText('GO1')).toBeVisible();
});

it('downloads nothing in field mode, and says what to do', async () => {
  setFieldMode(true);
  // A box of 0.1 by 0.1 degrees, so that field mode and not the size is the reason for the
  // refusal.
  const screen = await render(
    <OfflinePackagesSheet open onClose={nothing} viewBbox={[-47, -13, -46.9, -12.9]} />,
  );
  await screen.getByRole('button', { name: 'Baixar área visível' }).click();
  await expect.element(screen.getByText('Desative o Modo Campo para baixar novos pacotes.')).toBeVisible();
});

it('asks to come nearer where the view is too large for a package', async () => {
  // 1.1 by 1 degrees, 110 times the area of the box in the test above, and with field mode off.
  const screen = await render(
    <OfflinePackagesSheet open onClose={nothing} viewBbox={[-48, -13, -46.9, -12]} />,
  );
  await screen.getByRole('button', { name: 'Baixar área visível' }).click();
  await expect.element(screen.getByText('Aproxime o zoom para baixar uma área menor.')).toBeVisible();
});
