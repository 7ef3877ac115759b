/*
 * Runs the points screen in a real browser and works it as a user would, by role, label and text.
 * Most tests go through a host that keeps the points in state: a change passes a spy, then comes
 * back as props, so a test can check both the list handed out and what the screen makes of it. The
 * first test skips the host, because it sets the props itself.
 */
import '../ui/tokens.css';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { SurveyPoint } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { PointsListScreen } from './PointsListScreen';
import { TestHost } from './screenHost.testkit';

/**
 * Figures that raise no alert. A test spreads them and spoils one, so that the alert can come from
 * that one alone.
 */
const fixed = { solution: 'Fixo', hrms: 0.01, vrms: 0.02, pdop: 1.5 };
const info = { name: 'Gleba 3', coordinateSystem: 'SIRGAS 2000 / UTM zone 22S', distanceUnit: 'm' };

/**
 * Gives back the spy, whose last call holds the whole list after a change, not just the changed
 * point.
 */
async function openList(initial: SurveyPoint[]) {
  const onChangePoints = vi.fn<(points: SurveyPoint[]) => void>();
  await render(
    <TestHost initial={initial}>
      {(points, setPoints) => (
        <PointsListScreen
          data={{ info, points, format: 'LS7' }}
          onChangePoints={(next) => {
            onChangePoints(next);
            setPoints(next);
          }}
          onChangeSystem={() => {}}
          onNext={() => {}}
          onBack={() => {}}
        />
      )}
    </TestHost>,
  );
  return onChangePoints;
}

test('a zone that nobody named can still be confirmed or changed here', async () => {
  const onChangeSystem = vi.fn();
  const rest = { onChangePoints: () => {}, onChangeSystem, onNext: () => {}, onBack: () => {} };
  const points = [testPoint(0, 0, { id: 'a' })];
  const { rerender } = await render(
    <PointsListScreen data={{ info: { ...info, isZoneGuessed: true }, points, format: 'LS7' }} {...rest} />,
  );
  await page.getByRole('button', { name: 'Confirmar fuso 22S' }).click();
  // The card stays until the screen is left.
  await rerender(<PointsListScreen data={{ info, points, format: 'LS7' }} {...rest} />);
  // The proposed zone was put into state on the first render, so info that no longer calls it a
  // guess doesn't take the card away.
  await page.getByLabelText('Fuso UTM').selectOptions('23');
  // Confirming hands out the guessed system itself; the change to 23 keeps its datum and
  // hemisphere.
  expect(onChangeSystem.mock.calls).toEqual([['SIRGAS 2000 / UTM zone 22S'], ['SIRGAS 2000 / UTM zone 23S']]);
});

const nameField = page.getByRole('textbox', { name: 'Editar nome do ponto' });
/**
 * Without exact, "Renomear V1" would also match the button of V10.
 */
const nameOf = (name: string) => page.getByRole('button', { name: `Renomear ${name}`, exact: true });

test('points are counted and flagged by their quality', async () => {
  await openList([
    testPoint(779338.539, 9727050.386, { ...fixed, id: 'a', name: 'V1', h: 12.3456, date: '2026-12-30' }),
    testPoint(0, 0, { ...fixed, id: 'b', name: 'V2', pdop: 3.5 }),
    testPoint(0, 0, { ...fixed, id: 'c', name: 'V3', solution: 'Float', vrms: 0 }),
  ]);
  // The label keeps the first four words of "SIRGAS 2000 / UTM zone 22S". With exact, the test
  // fails if the zone comes along.
  await expect.element(page.getByText('SIRGAS 2000 / UTM', { exact: true })).toBeVisible();
  // V2 counts for its PDOP and V3 for its solution; V1 is fine.
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^2 pontos com qualidade GNSS/);
  const cards = [...document.querySelectorAll('article')].map((card) => card.textContent);
  expect(cards[0]).toContain('779.338,539');
  // 12.3456 is rounded to three decimals, not cut to 12,345.
  expect(cards[0]).toContain('12,346 m');
  // A high PDOP alone is marked in the small badge and named, without the other figures.
  expect(cards.map((text) => text.includes('HRMS'))).toEqual([false, false, true]);
  expect(cards[1]).toContain('⚠ PDOP: 3,50');
  // A figure that the source doesn't give is no perfect one.
  expect(cards[2]).toContain('HRMS 0,010 mVRMS —PDOP 1,50');
  await expect.element(page.getByTitle('PDOP: 3,50')).toHaveTextContent('Fixo ⚠');
});

test('a name is taken over by Enter or on leaving, and only when it is a new one', async () => {
  const onChangePoints = await openList([
    testPoint(0, 0, { id: 'a', name: 'V1' }),
    testPoint(1, 0, { id: 'b' }),
  ]);
  await nameOf('V1').click();
  await userEvent.fill(nameField, '  M-01 ');
  await userEvent.keyboard('{Enter}');
  // The spaces around the typed name are gone, and the second point, which has no name, is handed
  // out untouched.
  expect(onChangePoints.mock.lastCall![0].map(({ name }) => name)).toEqual(['M-01', '']);
  // The same key press must not open the field again.
  await expect.element(nameOf('M-01')).toHaveFocus();

  await nameOf('M-01').click();
  await userEvent.fill(nameField, 'M-02');
  await userEvent.keyboard('{Escape}');
  await nameOf('M-01').click();
  await userEvent.fill(nameField, '  ');
  // A click elsewhere takes the focus from the field, which is the other way to finish a name.
  await page.getByRole('heading', { name: 'Pontos Encontrados' }).click();
  await expect.element(nameOf('M-01')).toBeVisible();
  // The one call is still that of M-01: Escape dropped M-02, and a name of two spaces counted as
  // none.
  expect(onChangePoints).toHaveBeenCalledOnce();

  await nameOf('M-01').click();
  await userEvent.fill(nameField, 'M-03');
  await page.getByRole('heading', { name: 'Pontos Encontrados' }).click();
  await expect.element(nameOf('M-03')).toBeVisible();
});

test('a single point is spoken of as one', async () => {
  await openList([testPoint(0, 0, { name: 'a' })]);
  await page.getByText('Renomear automático').click();
  await page.getByRole('button', { name: 'Aplicar a todos' }).click();
  // The singular "passa", where several points have "passam".
  await expect.element(page.getByRole('dialog')).toHaveTextContent('a passa a V1.');
});

test('all points are renamed in sequence', async () => {
  const onChangePoints = await openList(['a', 'b', 'c'].map((id) => testPoint(0, 0, { id, name: id })));
  await page.getByText('Renomear automático').click();
  await userEvent.fill(page.getByLabelText('Início'), '');
  // An emptied number field falls back to 0, so the numbering never has to start from nothing.
  await expect.element(page.getByLabelText('Início')).toHaveValue(0);
  await userEvent.fill(page.getByLabelText('Início'), '98');
  await page.getByLabelText('Zeros à esquerda (01, 02…)').click();
  // Numbers are padded to the width of the highest one: 98 to 100 need three digits, so 98 becomes
  // 098.
  await expect.element(page.getByText('V098, V099, V100')).toBeVisible();
  await page.getByRole('button', { name: 'Aplicar a todos' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('a, b, c passam a V098, V099, V100.');
  // Nothing is handed out until the dialog is confirmed.
  expect(onChangePoints).not.toHaveBeenCalled();
  // Exact again, since the button of each point also starts with "Renomear".
  await page.getByRole('button', { name: 'Renomear', exact: true }).click();
  // Id and name joined show that each point got its own number and the order held.
  expect(onChangePoints.mock.lastCall![0].map(({ id, name }) => id + name)).toEqual([
    'aV098',
    'bV099',
    'cV100',
  ]);
  await expect.element(page.getByLabelText('Início')).not.toBeInTheDocument();

  await page.getByRole('button', { name: 'Desfazer' }).click();
  expect(onChangePoints.mock.lastCall![0].map(({ name }) => name)).toEqual(['a', 'b', 'c']);
  // Undo works once: with the old names back, its button goes.
  await expect.element(page.getByRole('button', { name: 'Desfazer' })).not.toBeInTheDocument();
});

test('points without a word on their quality raise no alert, and the base station is none of the bad ones', async () => {
  await openList([
    testPoint(0, 0, { id: 'a', name: 'V1', solution: 'Autônomo', h: 1 }),
    testPoint(0, 0, { id: 'b', name: 'V2', solution: 'Manual', source: 'typed' }),
    testPoint(0, 0, { ...fixed, id: 'c', name: 'BASE-1', solution: 'Base' }),
  ]);
  const cards = [...document.querySelectorAll('article')].map((card) => card.textContent);
  expect(cards[0]).toContain('Sem dados GNSS');
  // No space before the dash: the text of the term and that of its value simply follow each other
  // in the card.
  expect(cards[1]).toMatch(/Digitado.*Altitude—/);
  // query() looks once and doesn't wait. That is enough here, as the cards have just been read.
  expect(page.getByText('⚠').query()).toBeNull();
  expect(page.getByText(/qualidade GNSS abaixo/).query()).toBeNull();
});

test.each<[string, Partial<SurveyPoint>, string]>([
  [
    'traced',
    { source: 'traced' },
    '2 pontos sem altitude: o relevo não foi lido. Os documentos saem sem ela.',
  ],
  ['of a division', { source: 'divided' }, '2 pontos sem altitude. Os documentos saem sem ela.'],
  ['measured', { ...fixed, lacksHeight: true }, '2 pontos sem altitude. Os documentos saem sem ela.'],
])('the heights that points %s lack are counted', async (_, facts, note) => {
  // The first point has its height and keeps the count at 2. The facts are spread last, so they
  // override the solution given before them.
  await openList([
    testPoint(0, 0, { ...fixed, id: 'a', h: 712 }),
    ...['b', 'c'].map((id) => testPoint(0, 0, { solution: 'Autônomo', id, h: 0, ...facts })),
  ]);
  await expect.element(page.getByText(note)).toBeVisible();
});

test('of a long list only the rows near the screen exist, and none is lost', async () => {
  const names = Array.from({ length: 5000 }, (_, index) => `V${index + 1}`);
  const onChangePoints = await openList(names.map((name) => testPoint(0, 0, { ...fixed, id: name, name })));
  const shown = () => [...document.querySelectorAll('article')];
  // Far below 5000; the bound leaves room for a few rows beyond the window.
  expect(shown().length).toBeLessThan(20);

  // A name being edited is taken over when its row is scrolled away.
  await nameOf('V2').click();
  // No Enter follows, so the name can only be taken over by the field's leaving.
  await userEvent.fill(nameField, 'novo');
  window.scrollTo(0, document.documentElement.scrollHeight);
  await expect.element(nameOf('V5000')).toBeVisible();
  expect(onChangePoints.mock.lastCall?.[0][1]?.name).toBe('novo');
  expect(shown().length).toBeLessThan(20);

  // What stands for the missing rows is as high as they are: rows keep their place on the way back.
  const height = document.documentElement.scrollHeight;
  window.scrollTo(0, height / 2);
  // Polled, because rows are drawn after the scroll event. A card must lie at this spot of the
  // window, not an empty gap.
  await expect.poll(() => document.elementFromPoint(200, 400)?.closest('article')).toBeTruthy();
  // Rows that were only estimated get measured once drawn, so the page may change its height a
  // little, here by less than 5 percent.
  expect(Math.abs(document.documentElement.scrollHeight - height)).toBeLessThan(height / 20);
  window.scrollTo(0, 0);
  await expect.element(nameOf('novo')).toBeInTheDocument();
});
