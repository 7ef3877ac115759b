/*
 * Mounts the result screen in a real browser and checks the zoom of the plan, the headline of the
 * validation and the title with its fallback. The tests go through `show`, which supplies an
 * eight-vertex perimeter and a ready picture, so the plan doesn't capture one. Sizes are read from
 * the laid-out page, so they depend on the viewport and the loaded styles.
 */
import '../../ui/tokens.css';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { emptyPropertyInfo } from '../../core/memorial/propertyInfo';
import type { MemorialModel, PropertyInfo, SurveyPoint } from '../../core/records';
import {
  buildTestCapture,
  buildTestModel,
  plainCompanyInfo,
  testCoordinateSystem,
} from '../../documents/surveys.testkit';
import { ResultScreen } from './ResultScreen';

const polygon = buildTestModel(8);
const ignore = () => {};

function show(model: MemorialModel = polygon, info: Partial<PropertyInfo> = {}) {
  return render(
    <ResultScreen
      polygon={model}
      info={{ ...emptyPropertyInfo, ...info }}
      coordSystem={testCoordinateSystem}
      parsedData={{
        info: { name: '', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
        points: model.vertices,
        format: 'LS7',
      }}
      companyInfo={plainCompanyInfo}
      presetSat={buildTestCapture(model.vertices)}
      onExport={ignore}
      onBack={ignore}
      onHome={ignore}
    />,
  );
}

// The zoom test leaves the viewport at 740 × 360. The promise is returned so that the next test
// waits for the size to be back.
afterEach(() => page.viewport(390, 844));

/**
 * Chains the clicks through promises, so that each begins after the one before has finished;
 * started together they could overlap.
 */
const press = (name: string, times = 1) =>
  Array.from({ length: times }).reduce<Promise<void>>(
    (before) => before.then(() => page.getByRole('button', { name }).click()),
    Promise.resolve(),
  );
/**
 * The view box tells the plan's sheet from the SVGs of icons. The result is undefined until the
 * sheet is drawn, which is why the first reading is polled.
 */
const sheetWidth = () => document.querySelector('svg[viewBox="0 0 1190 842"]')?.clientWidth;
const isPressed = (name: string) =>
  page.getByRole('button', { name }).element().getAttribute('aria-pressed') === 'true';

test('the whole plan is in sight until it is zoomed by hand', async () => {
  await show();
  // Of 390 pixels, with a margin on both sides.
  await expect.poll(sheetWidth).toBe(374);
  // 374 of the native 1190 pixels is 31.4 %, shown rounded.
  await expect.element(page.getByText('31%', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Prancha da planta' })).toBeInViewport({ ratio: 1 });

  await press('Aumentar zoom', 2);
  // Agrees with two steps of a quarter, rounded to whole pixels: 374 to 468 to 585. A size set by
  // hand then has to survive the change of viewport below.
  expect(sheetWidth()).toBe(585);
  await page.viewport(360, 640);
  expect(sheetWidth()).toBe(585);
  await press('Ajustar à largura');
  // Again 16 pixels less than the viewport: 360 − 16.
  expect([sheetWidth(), isPressed('Zoom 1:1 — tamanho nativo')]).toEqual([344, false]);
  await press('Zoom 1:1 — tamanho nativo');
  expect([sheetWidth(), isPressed('Zoom 1:1 — tamanho nativo')]).toEqual([1190, true]);
  await press('Aumentar zoom', 4);
  // Twice the native 1190. Four steps of a quarter would have led to about 2905, so this checks
  // the upper limit.
  expect(sheetWidth()).toBe(2380);

  await press('Ajustar à tela');
  await page.viewport(740, 360);
  // On a low, wide screen the height decides: a sheet 323 pixels wide is about 229 high, whereas
  // the width alone would allow far more.
  await expect.poll(sheetWidth).toBe(323);
  const viewer = page.getByRole('region', { name: 'Prancha da planta' }).element();
  expect(viewer.scrollHeight).toBe(viewer.clientHeight);
});

test('the validation says in its headline what there is to look at, and leaves the plan in sight', async () => {
  const screen = await show();
  const panel = page.getByRole('button', { name: 'Validação INCRA/SIGEF' });
  await expect.element(panel).toHaveTextContent('Geometria correta');
  expect(panel.element().getAttribute('aria-expanded')).toBe('false');
  await screen.unmount();

  // Changes the fourth vertex in a copy, so the shared `polygon` stays intact for the other tests.
  // Area and sides keep their old values.
  const withVertex = (change: Partial<SurveyPoint>) => ({
    ...polygon,
    vertices: polygon.vertices.map((vertex, i) => (i === 3 ? { ...vertex, ...change } : vertex)),
  });
  const imprecise = await show(withVertex({ hrms: 0.7 }));
  await expect.element(panel).toHaveTextContent('1 ponto a revisar antes do SIGEF');
  await panel.click();
  await expect.element(page.getByText('Sem vértices duplicados.')).toBeVisible();
  await imprecise.unmount();

  // Puts the fourth vertex on top of the first and keeps it imprecise, so that problems and points
  // to look at are counted side by side.
  const { e, n } = polygon.vertices[0]!;
  await show(withVertex({ e, n, hrms: 0.7 }));
  await expect.element(panel).toHaveTextContent('2 problemas a corrigir · 1 a revisar');
});

test('a property without names is called a result', async () => {
  // Blanks instead of empty strings: the fallback title appears only because the name is trimmed
  // first.
  const nameless = await show(polygon, { nomeImovel: ' ', proprietario: ' ' });
  await expect.element(page.getByRole('heading', { name: 'Resultado' })).toBeVisible();
  await nameless.unmount();
  await show(polygon, { nomeImovel: 'Sítio', municipio: 'Anápolis', uf: 'GO', proprietario: 'Ana' });
  await expect.element(page.getByText('Anápolis/GO — Ana')).toBeVisible();
});
