/*
 * Runs the whole editor in a real browser and drives it as a user does, by taps, keys and typed
 * fields. Results are read from three places: the mocked handlers, the page, and what is left in
 * localStorage. What onPersist receives is read after unmounting, because the editor hands its
 * state over when it goes away. The drawing is kept in localStorage between openings, so it is
 * emptied after each test.
 */
import '../ui/tokens.css';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ParsedData } from '../core/records';
import { followBackGesture } from '../platform/device/backGesture';
import { CadEditor } from './CadEditor';
import type { CadState } from './drawing/cadModel';

afterEach(() => localStorage.clear());

/**
 * Opens the editor without a surface, so it stands alone, and an empty drawing begins as a sheet
 * without a place on the earth. Of the initial state only the drawing is passed on.
 */
async function openEditor(initial: Partial<CadState> = {}) {
  const handlers = {
    onImported: vi.fn<(parsedData: ParsedData) => void>(),
    onBack: vi.fn(),
    onPersist: vi.fn<(state: CadState) => void>(),
  };
  const screen = await render(<CadEditor {...handlers} initialZoom={18} initialDrawing={initial.drawing} />);
  const editor = document.querySelector<HTMLElement>('[data-map-control]')!;
  return {
    ...handlers,
    screen,
    editor,
    // Pixels count from the editor's own upper left corner, not from the page's.
    tapAt: (x = 0, y = 0) => userEvent.click(editor, { position: { x, y } }),
    // Without exact, a name would also match buttons that merely contain it.
    tap: (name: string) => screen.getByRole('button', { name, exact: true }).click(),
  };
}

/**
 * A rectangle of 220 by 200 pixels, its corners in order around it, so that the outline doesn't
 * cross itself.
 */
const corners: [x: number, y: number][] = [
  [80, 200],
  [300, 200],
  [300, 400],
  [80, 400],
];

it('hands a drawn outline to its memorial, and keeps the drawing', async () => {
  const { tapAt, tap, onImported, onPersist, screen } = await openEditor();
  for (const corner of corners) await tapAt(...corner);
  await tap('Fechar');
  await tap('Satélite');
  // This tap lies inside the closed rectangle. The memorial must still get the four corners, and
  // the drawing must still hold one figure.
  await tapAt(150, 250);
  await tap('Memorial');
  expect(onImported.mock.calls[0]![0].points.map(({ name }) => name)).toEqual(['P1', 'P2', 'P3', 'P4']);
  await screen.unmount();
  expect(onPersist.mock.calls[0]![0].drawing.entities).toHaveLength(1);
  expect(localStorage.getItem('velunor:cad:drawing:v1:local')).toContain('"closed":true');
});

// Goes through all answers to the question about the place: cancelled, continued without one, and
// placed by typed coordinates, first for one figure and then for a second.
it('asks where a drawing lies that was begun on an empty grid', async () => {
  const { tapAt, tap, onImported, onPersist, screen } = await openEditor();
  for (const corner of corners) await tapAt(...corner);
  await tap('Memorial');
  await tap('Cancelar');
  expect(onImported).not.toHaveBeenCalled();

  await tap('Memorial');
  await tap('Continuar sem lugar');
  // The figure was still being drawn: it is finished, and the next taps begin another one.
  await expect.element(screen.getByRole('button', { name: 'Fechar', exact: true })).not.toBeInTheDocument();
  // Cancelling handed nothing over, so the first call is the one made without a place.
  const [local] = onImported.mock.calls[0]!;
  expect(local.info.coordinateSystem).toBe('');
  expect(local.points[0]).toMatchObject({ e: 1000, n: 1000, source: 'sketched' });
  await tap('Tabela');
  const table = screen.getByRole('region', { name: 'Coordenadas (UTM)' });
  await expect.element(table).toHaveTextContent('Provisórias: o desenho ainda não tem lugar no terreno.');

  await tap('Memorial');
  await tap('Dizer onde fica');
  // Typed the Brazilian way, with points between thousands and a comma before decimals: this text
  // must arrive as 190000.5.
  await screen.getByLabelText('E (Este, m)').fill('190.000,50');
  await screen.getByLabelText('N (Norte, m)').fill('7.810.000,25');
  await screen.getByLabelText('Zona (ex.: 22S)').fill('23S');
  await tap('Colocar o desenho');
  const [placed] = onImported.mock.calls[1]!;
  expect(placed.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 23S');
  expect(placed.points[0]).toMatchObject({ e: 190000.5, n: 7810000.25, source: 'typed' });
  // Gives the first side as its east and north parts, rounded to centimetres. Placing moves the
  // figure from 1000/1000 to 190000.5/7810000.25 but must neither turn nor stretch it; the
  // rounding hides the tiny remainders of large floating-point numbers.
  const sideOf = ([a, b]: typeof placed.points) => [b!.e - a!.e, b!.n - a!.n].map((m) => m.toFixed(2));
  expect(sideOf(placed.points)).toEqual(sideOf(local.points));
  expect(placed.points[2]!.source).not.toBe('traced');
  await expect.element(table).not.toHaveTextContent('Provisórias');
  await tap('Tabela');

  // The next property is drawn beside the first, but need not lie there.
  for (const [x, y] of corners) await tapAt(x / 4, 100 + y / 4);
  await tap('Memorial');
  await tap('Dizer onde fica');
  // The second figure is a quarter of the size and spans x 20 to 75, left of the first, which
  // begins at x 80.
  await screen.getByLabelText('E (Este, m)').fill('500.000');
  await screen.getByLabelText('N (Norte, m)').fill('7.500.000');
  await screen.getByLabelText('Zona (ex.: 22S)').fill('22S');
  await tap('Colocar o desenho');
  expect(onImported.mock.calls[2]![0].points[0]).toMatchObject({ e: 500000, n: 7500000 });
  await screen.unmount();
  const [first] = onPersist.mock.calls[0]![0].drawing.entities;
  // Placing the second figure in 22S must leave the first one in its own zone.
  expect(first!.vertices[0]!.zone).toBe('23S');
});

it('keeps the drawing and the unfinished figure when it is left or the program ends', async () => {
  const first = await openEditor();
  for (const corner of corners) await first.tapAt(...corner);
  await first.tap('Fechar');
  await first.tapAt(120, 300);
  // The page only announces its end here and the editor stays mounted. The stored text is read at
  // once, before "Voltar" and the unmount can write anything newer.
  window.dispatchEvent(new Event('pagehide'));
  window.dispatchEvent(new Event('pageshow'));
  const atEnd = localStorage.getItem('velunor:cad:drawing:v1:local')!;
  await first.tap('Voltar');
  // The ring has the four corners of the closed figure, not the single vertex begun after it. It
  // isn't old, as it was drawn since this opening.
  expect(first.onBack.mock.calls[0]![0]).toHaveLength(4);
  expect(first.onBack.mock.calls[0]![1]).toMatchObject({ isOld: false, isPerimeter: true });
  await first.screen.unmount();
  const { drawing, draft } = first.onPersist.mock.calls[0]![0];
  expect(drawing.entities).toHaveLength(1);
  expect(draft).toHaveLength(1);

  // Puts back what was stored at pagehide, as if the program had ended there and the later steps
  // had never happened.
  localStorage.setItem('velunor:cad:drawing:v1:local', atEnd);
  const second = await openEditor();
  await second.tap('Linha');
  // One tap is enough: with the vertex kept from 120/300 the draft has two, the least for which
  // "Aberta" is shown.
  await second.tapAt(200, 320);
  await second.tap('Aberta');
  await second.tap('Voltar');
  await second.screen.unmount();
  expect(second.onBack.mock.calls[0]![1].isOld).toBe(true);
  expect(second.onPersist.mock.calls[0]![0].drawing.entities.map(({ type }) => type)).toEqual([
    'polygon',
    'polyline',
  ]);
});

it('takes back the last vertex with the keys for it, but not while a field has them', async () => {
  const { screen, tapAt, tap, onPersist } = await openEditor();
  await tapAt(100, 250);
  await tapAt(200, 250);
  await userEvent.keyboard('{Control>}z{/Control}');
  await tap('COGO');
  await screen.getByLabelText('Distância (m)').fill('12');
  // The focus is in the distance field now, so the key belongs to its text. Had the editor taken
  // it as well, the draft would be down from one vertex to none.
  await userEvent.keyboard('{Control>}z{/Control}');
  await tap('Cancelar');
  await screen.unmount();
  expect(onPersist.mock.calls[0]![0].draft).toHaveLength(1);
});

it('deletes what is selected with the key for it', async () => {
  const { screen, tapAt, tap, onPersist } = await openEditor();
  await tap('Ponto');
  await tapAt(100, 250);
  await tapAt(200, 250);
  await tap('Selecionar');
  await tapAt(100, 250);
  await userEvent.keyboard('{Delete}');
  await screen.unmount();
  expect(onPersist.mock.calls[0]![0].drawing.entities).toHaveLength(1);
});

it('takes a double tap for one', async () => {
  const { editor, tap, tapAt, screen, onPersist } = await openEditor();
  await tap('Ponto');
  await userEvent.dblClick(editor, { position: { x: 100, y: 250 } });
  await tap('Círculo');
  await userEvent.dblClick(editor, { position: { x: 200, y: 350 } });
  // The circle's centre comes from the double tap and its radius from this one, 40 pixels to the
  // right. At zoom 18 and the default latitude a pixel is about 0.596 m, which makes some 23.8 m;
  // closeTo with 0 digits allows a difference below 0.5. Had the second of the two taps counted,
  // the circle would have been finished with almost no radius.
  await tapAt(240, 350);
  await screen.unmount();
  expect(onPersist.mock.calls[0]![0].drawing.entities).toMatchObject([
    { type: 'point' },
    { type: 'circle', radiusM: expect.closeTo(23.9, 0) },
  ]);
});

it('adds no vertex for a touch that the system takes over', async () => {
  const { editor, screen, onPersist, tapAt, tap } = await openEditor();
  await tapAt(100, 250);
  const ground = editor.firstElementChild!;
  // Both events need the same pointerId to belong to one touch, and must bubble to reach handlers
  // further up. Two vertices at the end are those of the real taps; a third would come from the
  // cancelled touch.
  const place = { pointerId: 7, clientX: 200, clientY: 250, bubbles: true };
  ground.dispatchEvent(new PointerEvent('pointerdown', place));
  ground.dispatchEvent(new PointerEvent('pointercancel', place));
  await tap('Linha');
  await tapAt(280, 250);
  await tap('Aberta');
  await screen.unmount();
  expect(onPersist.mock.calls[0]![0].drawing.entities[0]?.vertices).toHaveLength(2);
});

it('tells beside the way to a target how far the phone knows where it is', async () => {
  const watchPosition = vi.spyOn(navigator.geolocation, 'watchPosition').mockReturnValue(1);
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockReturnValue();
  // Only the clock and the interval are faked. setTimeout stays real, so that waiting for elements
  // goes on working.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'] });
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks());
  const { screen, tapAt, tap } = await openEditor();
  await tap('Locação');
  await tapAt(200, 300);
  // The first argument of watchPosition is the callback for a position; calling it plays the
  // phone's answer.
  watchPosition.mock.calls[0]![0]({
    coords: { latitude: -3.4663, longitude: -51.2, accuracy: 38 },
    timestamp: Date.now(),
  } as GeolocationPosition);
  await expect.element(screen.getByText('GPS ± 38 m')).toBeVisible();
  // The reading is now 36 seconds old, and its accuracy must no longer be shown as the present
  // one.
  vi.advanceTimersByTime(36_000);
  await expect.element(screen.getByText('Aguardando GPS atual…')).toBeVisible();
});

it('looks for the position again that was refused before', async () => {
  const watchPosition = vi.spyOn(navigator.geolocation, 'watchPosition').mockReturnValue(1);
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  const { tap } = await openEditor();
  await tap('Minha localização (GPS)');
  // The second argument is the callback for errors, and code 1 means that permission was denied.
  // The next tap must start a new watch instead of counting the refused one as running.
  watchPosition.mock.calls[0]![1]!({ code: 1 } as GeolocationPositionError);
  await tap('Minha localização (GPS)');
  expect(watchPosition).toHaveBeenCalledTimes(2);
});

it('leaves a large drawing where it is that the device does not hand over now', async () => {
  const key = 'velunor:cad:drawing:v1:local';
  localStorage.setItem(key, '"large"');
  // Every transaction in IndexedDB throws from here on, so the editor can't read the drawing and
  // has to say so.
  const refusal = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(() => {
    throw new DOMException('', 'UnknownError');
  });
  const { screen, tap } = await openEditor();
  await expect.element(screen.getByText(/O desenho guardado não pôde ser lido agora/)).toBeVisible();
  // Lifted before drawing begins: only the first reading was refused, and whatever is stored later
  // meets a working database.
  refusal.mockRestore();
  const editor = document.querySelector('[data-map-control]')!;
  for (const [x, y] of corners) await userEvent.click(editor, { position: { x, y } });
  await tap('Fechar');
  await screen.unmount();
  expect(localStorage.getItem(key)).toBe('"large"');
  // The new drawing goes under a second key, so the one that couldn't be read keeps its entry
  // untouched.
  expect(localStorage.getItem(`${key}:2`)).toContain('"closed":true');
});

it('closes the table and the layers before the editor at the back gesture', async () => {
  followBackGesture();
  const { tapAt, tap, screen, onBack } = await openEditor();
  for (const corner of corners) await tapAt(...corner);
  await tap('Fechar');
  await tap('Tabela');
  await tap('Perimetro');
  // The reverse order of opening: each step back closes the panel opened last, and only the third
  // one leaves the editor.
  for (const name of ['Camadas', 'Coordenadas (UTM)']) {
    await expect.element(screen.getByRole('region', { name })).toBeVisible();
    history.back();
    await expect.element(screen.getByRole('region', { name })).not.toBeInTheDocument();
  }
  expect(onBack).not.toHaveBeenCalled();
  history.back();
  // Polled, because history.back() returns before the browser has gone back.
  await expect.poll(() => onBack.mock.calls).toHaveLength(1);
});

it('shows several layers at once on a phone on its side, too', async () => {
  await page.viewport(844, 390);
  onTestFinished(() => page.viewport(390, 844));
  const { tap, screen } = await openEditor();
  await tap('Perimetro');
  const panel = screen.getByRole('region', { name: 'Camadas' });
  await expect.element(panel).toBeVisible();
  const { bottom } = panel.element().getBoundingClientRect();
  const thirdRow = screen.getByRole('group', { name: 'Edificacoes' }).element().getBoundingClientRect();
  // The third row ends above the panel's lower edge, so three layers are seen without scrolling.
  expect(thirdRow.bottom).toBeLessThan(bottom);
  // Takes the second bar in document order; it must begin below the panel, or the two would
  // overlap.
  const [, bars] = document.querySelectorAll('[data-cad-bar]');
  expect(bottom).toBeLessThan(bars!.getBoundingClientRect().top);
});
