/*
 * Runs the screens for choosing and ordering vertices in a real browser, since focus, scrolling
 * and layout are part of what is checked. TestHost holds the edited value, so a click goes through
 * the screen's callback and comes back as new props. The ordering tests share openOrder, which
 * gives them a way to read the current sequence; the preview's placement is also checked directly,
 * without rendering.
 */
import '../ui/tokens.css';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { SurveyPoint } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { placeInPreview } from '../ui/drawing/PolygonPreview';
import { OrderVerticesScreen } from './OrderVerticesScreen';
import { SelectPerimeterScreen } from './SelectPerimeterScreen';
import { TestHost } from './screenHost.testkit';

const info = { name: '', coordinateSystem: '', distanceUnit: 'm' };
/**
 * The name doubles as the id, so names must differ within a test.
 */
const point = (name: string, e: number, n: number) => testPoint(e, n, { id: name, name, solution: 'Fixo' });

test('three ticked points lead on, and "Todos" and "Limpar" leave alone what the search hides', async () => {
  const onNext = vi.fn();
  // P2 starts out ticked and is hidden by the search below, which shows whether the two buttons
  // leave it alone.
  const points = ['V1', 'V10', 'P1', 'P2'].map((name, index) => point(name, index, 0));
  await render(
    <TestHost<ReadonlySet<string>> initial={new Set(['P2'])}>
      {(selected, setSelected) => (
        <SelectPerimeterScreen
          data={{ info, points, format: 'LS7' }}
          selected={selected}
          onChangeSelected={setSelected}
          onNext={onNext}
          onBack={() => {}}
        />
      )}
    </TestHost>,
  );
  // The small letter and the trailing blank must not matter: V1 and V10 match, P1 and P2 don't.
  await userEvent.fill(page.getByPlaceholder('Buscar ponto...'), 'v1 ');
  expect(page.getByRole('checkbox').all()).toHaveLength(2);
  // V10 joins the hidden P2, which makes two of the three points needed.
  await page.getByText('V10').click();
  await expect.element(page.getByText('Selecione ao menos 3 pontos (2/3)')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Selecione ao menos 3 pontos' })).toBeDisabled();
  // Exact, since "V1" would otherwise also match the row of V10.
  await page.getByText('V1', { exact: true }).click();
  await page.getByRole('button', { name: 'Ordenar 3 Vértices →' }).click();
  expect(onNext).toHaveBeenCalledOnce();
  await page.getByText('V10').click();
  await expect.element(page.getByText('2 / 4 selecionados')).toBeVisible();
  await page.getByRole('button', { name: 'Todos' }).click();
  await expect.element(page.getByText('3 / 4 selecionados')).toBeVisible();
  await page.getByRole('button', { name: 'Limpar' }).click();
  await expect.element(page.getByText('1 / 4 selecionados')).toBeVisible();
  await userEvent.fill(page.getByPlaceholder('Buscar ponto...'), 'x');
  await expect.element(page.getByText('Nenhum ponto com “x” no nome.')).toBeVisible();
});

/**
 * Opens the ordering screen and returns a function, not a text: the order is written anew on each
 * render, and a text returned here would stay at the first one.
 */
async function openOrder(initial: SurveyPoint[]) {
  let order = '';
  await render(
    <TestHost initial={initial}>
      {(vertices, setVertices) => {
        order = vertices.map(({ name }) => name).join('');
        return (
          <OrderVerticesScreen
            vertices={vertices}
            onChangeVertices={setVertices}
            onDropRepeated={(side) => setVertices(vertices.toSpliced(side, 1))}
            onNext={() => {}}
            onBack={() => {}}
          />
        );
      }}
    </TestHost>,
  );
  return () => order;
}

const move = (position: number, way: 'cima' | 'baixo') =>
  page.getByRole('button', { name: `Mover P${position} para ${way}`, exact: true });
/**
 * Exact, because a name is otherwise matched in part and regardless of case, so "Anti-horário"
 * would fit as well.
 */
const clockwise = page.getByRole('button', { name: 'Horário', exact: true });

test('a ring that ends with its first point again is mended where the screen says so', async () => {
  // D lies 0.02 m north of A, hence the 2,0 cm in the message. Dropping P4 leaves A, B and C.
  const order = await openOrder([
    point('A', 0, 0),
    point('B', 10, 0),
    point('C', 10, 10),
    point('D', 0, 0.02),
  ]);
  await expect.element(page.getByText('P4 repete P1: estão a 2,0 cm um do outro.')).toBeVisible();
  await page.getByRole('button', { name: 'Tirar P4 do perímetro' }).click();
  expect(order()).toBe('ABC');
  await expect.element(page.getByText('repete')).not.toBeInTheDocument();
});

test('vertices are moved one place at a time and the ring can be turned around', async () => {
  // East, then north, then west: the square runs counterclockwise. Turning it keeps A in first
  // place and reverses the rest, so ABCD becomes ADCB.
  const order = await openOrder([point('A', 0, 0), point('B', 10, 0), point('C', 10, 10), point('D', 0, 10)]);
  await expect.element(page.getByText('Atual: anti-horário')).toBeVisible();
  await clockwise.click();
  expect(order()).toBe('ADCB');
  await expect.element(clockwise).toHaveAttribute('aria-pressed', 'true');
  await expect.element(move(1, 'cima')).toBeDisabled();
  await expect.element(move(4, 'baixo')).toBeDisabled();

  // A changes places with D. The ring D, A, C, B now has both diagonals of the square as sides, so
  // it crosses itself and has no direction to choose.
  await move(1, 'baixo').click();
  expect(order()).toBe('DACB');
  await expect.element(page.getByText('Fecha em P1 — D')).toBeVisible();
  // The sides cross now.
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^O sentido não pode ser definido/);
  await expect.element(clockwise).toBeDisabled();
});

test('the button that moves a vertex stays under the finger', async () => {
  // The points lie on a parabola, so the sides of the initial ring don't cross.
  const order = await openOrder(
    [...'ABCDEFGHIJKLMNOPQRST'].map((name, index) => point(name, index, index ** 2)),
  );
  const button = move(15, 'cima').element();
  button.scrollIntoView({ block: 'center' });
  const { top } = button.getBoundingClientRect();
  // O starts as P15 and goes up three places, to P12, between K and L. The button's name changes
  // with the position, so the moved one is looked up again after each tap. Its top is compared
  // with the value from before the first tap, so small shifts would add up and show.
  for (const position of [15, 14, 13]) {
    await move(position, 'cima').click();
    const moved = move(position - 1, 'cima');
    await expect.element(moved).toHaveFocus();
    expect(moved.element().getBoundingClientRect().top).toBeCloseTo(top, 0);
  }
  expect(order()).toBe('ABCDEFGHIJKOLMNPQRST');
});

// The ring is 200 wide and 100 high. At a scale of 1.32 that makes 264 by 132, centred on (160,
// 110). The southern corners get the larger y, because y grows downwards on the screen.
test('the preview fits the ring into its middle, north up', () => {
  const corners = [point('A', 100, 100), point('B', 300, 100), point('C', 300, 200), point('D', 100, 200)];
  expect(placeInPreview(corners)).toEqual([
    { x: 28, y: 176 },
    { x: 292, y: 176 },
    { x: 292, y: 44 },
    { x: 28, y: 44 },
  ]);
  // A ring without width must not break the scale: the height of 82 is drawn as 164, centred as
  // before.
  const column = placeInPreview([point('A', 5, 0), point('B', 5, 82)]);
  expect(column).toEqual([
    { x: 160, y: 192 },
    { x: 160, y: 28 },
  ]);
});

test('of 24 vertices the preview names nearly all', async () => {
  // An ellipse with a vertex every 15 degrees, which puts neighbours closest together near its
  // flat ends.
  const ring = Array.from({ length: 24 }, (_, index) => {
    const angle = (index / 24) * 2 * Math.PI;
    return point(`V${index}`, 900 * Math.cos(angle), 600 * Math.sin(angle));
  });
  await openOrder(ring);
  const names = [...document.querySelectorAll('figure text')].map(({ textContent }) => textContent);
  expect(names.length).toBeGreaterThan(20);
  expect(names).toContain('P1');
});
