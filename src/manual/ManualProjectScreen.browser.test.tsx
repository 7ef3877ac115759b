/*
 * Drives the screen for typed vertices in a real browser, by its Portuguese labels, and reads the
 * result from the page and from mocks that stand in for its callbacks. Most tests open it with
 * showScreen and fill the list with paste, then correct, remove or go on. The draft lives outside
 * of the screen, so a small wrapper keeps it as state. Tests of the GPS replace the browser's
 * geolocation and must do so before they press the capture button, as positions can be reported
 * only once the screen has begun to watch.
 */
import { type ComponentProps, useState } from 'react';
import { afterEach, expect, type Mock, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ParsedData } from '../core/records';
import { ManualProjectScreen } from './ManualProjectScreen';
import { emptyManualDraft } from './manualDraft';

// Gives navigator.geolocation its own methods back, so that no fake position source reaches the
// next test.
afterEach(() => vi.restoreAllMocks());

type ScreenProps = Omit<ComponentProps<typeof ManualProjectScreen>, 'draft' | 'onDraftChange'>;

/**
 * The screen shows only the draft it is given; without this state nothing typed or pasted would
 * stay in the list.
 */
function ScreenWithDraft(props: ScreenProps) {
  const [draft, setDraft] = useState(emptyManualDraft);
  return <ManualProjectScreen {...props} draft={draft} onDraftChange={setDraft} />;
}

/**
 * Hands out the mocks to check what was called, and the rendered screen for tests that have to
 * unmount it.
 */
async function showScreen(isOfProject = false) {
  const actions = { onCreated: vi.fn(), onInsertSatellite: vi.fn(), onBack: vi.fn() };
  const screen = await render(<ScreenWithDraft {...actions} isOfProject={isOfProject} />);
  return { ...actions, screen };
}

/**
 * Pasted vertices are added behind those already in the list; they don't replace them.
 */
async function paste(text: string) {
  await page.getByRole('button', { name: 'Colar lista' }).click();
  await page.getByRole('textbox', { name: 'Lista de coordenadas' }).fill(text);
  await page.getByRole('button', { name: 'Importar coordenadas' }).click();
}

/**
 * Reads the latest survey handed over, and throws if there was none. The northings are plain
 * numbers here, with a decimal point, unlike on the page.
 */
function namesAndNorthings(onCreated: Mock): string[] {
  const { points } = onCreated.mock.lastCall![0] as ParsedData;
  return points.map(({ name, n }) => `${name} ${n}`);
}

/**
 * The button's text changes with the number of vertices, so only its beginning is matched. A
 * locator searches anew at each use and can therefore be shared by all tests.
 */
const createButton = page.getByRole('button', { name: /^(Criar projeto|Memorial)/ });

test('typed and pasted vertices become a survey in the chosen zone', async () => {
  const { onCreated, onInsertSatellite } = await showScreen();
  await page.getByLabelText('Zona UTM').fill('23S');
  await page.getByLabelText('E (m)').fill('234.567,89');
  await page.getByLabelText('N (m)').fill('8.245.678,12');
  // The position shows while the vertex is still in the fields, before Enter adds it to the list.
  await expect.element(page.getByText('-15.853703, -47.478411')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  // Focus back on the first field lets the next vertex be typed without the mouse.
  await expect.element(page.getByLabelText('E (m)')).toHaveFocus();
  // An outline needs three vertices, and one is entered.
  await expect.element(createButton).toHaveTextContent('Memorial: faltam 2');

  // One line with a name and commas, one with neither: the unnamed vertex is called P3 after its
  // place in the list.
  await paste('M-02, 234667, 8245678\n234667 8245578');
  await page.getByRole('button', { name: 'Lançar pontos no satélite' }).click();
  const corners = onInsertSatellite.mock.lastCall?.[0];
  expect(corners).toHaveLength(3);
  expect(corners[1]).toEqual({
    lat: expect.any(Number),
    lon: expect.any(Number),
    name: 'M-02',
    source: 'typed',
    // Land on the edge of two zones would be measured in the other one.
    zone: '23S',
  });
  await createButton.click();
  const survey = onCreated.mock.lastCall?.[0];
  expect(survey.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 23S');
  expect(survey.points.map(({ name, e, n }: { name: string; e: number; n: number }) => [name, e, n])).toEqual(
    [
      ['P1', 234567.89, 8245678.12],
      ['M-02', 234667, 8245678],
      ['P3', 234667, 8245578],
    ],
  );
});

// The list is full of numbers, but an easting of nine billion metres has no place on the map. The
// message must say which vertex it is, and none may be sent on.
test('the vertex that keeps the others from the map is named', async () => {
  const vertices = [
    { e: 234567, n: 8245678 },
    { e: 9_000_000_000, n: 8245678 },
  ];
  const onInsertSatellite = vi.fn();
  // The draft is given directly and stays as it is, so the bad vertex needs no way through the
  // fields.
  await render(
    <ManualProjectScreen
      draft={{ ...emptyManualDraft, vertices }}
      onDraftChange={vi.fn()}
      onCreated={vi.fn()}
      onInsertSatellite={onInsertSatellite}
      onBack={vi.fn()}
    />,
  );
  await page.getByRole('button', { name: 'Lançar pontos no satélite' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Vértice 2: Informe E e N');
  expect(onInsertSatellite).not.toHaveBeenCalled();
});

test('an impossible zone closes both ways on', async () => {
  await showScreen();
  // Three vertices are enough for an outline, so only the zone can be what disables the buttons.
  await paste('700001 1\n700002 1\n700002 2');
  await page.getByLabelText('Zona UTM').fill('61');
  await expect.element(createButton).toBeDisabled();
  await expect.element(createButton).toHaveTextContent('Memorial: faltam 0');
  await expect.element(page.getByRole('button', { name: 'Lançar pontos no satélite' })).toBeDisabled();
  // This button stays usable, and says why it can't capture.
  await page.getByRole('button', { name: 'Capturar posição GPS' }).click();
  await expect.element(page.getByText('Defina uma zona UTM válida (1–60)')).toBeVisible();
});

test('each row tells its side and its angle; the angle sum shows sides that cross', async () => {
  await showScreen();
  // A square with sides of 100 m: 10,000 m² are 1 ha, and four corners add up to (4 - 2) × 180° =
  // 360°. A to B runs due east, hence the azimuth of 90°.
  await paste('A 700000 8000000\nB 700100 8000000\nC 700100 8000100\nD 700000 8000100');
  await expect
    .element(page.getByRole('listitem').first())
    .toHaveTextContent(
      'A · E 700.000,000 · N 8.000.000,000→ B · 100,00 m · Az 90°00\'00"∠ interno 90°00\'00"',
    );
  await expect.element(page.getByText('Σ ângulos internos 360°00\'00" / 360°')).toBeVisible();

  await expect.element(page.getByText('1,0000 ha')).toBeVisible();

  // Sides that cross can leave the sum as it should be.
  await page.getByRole('button', { name: 'Remover vértice 4' }).click();
  // D lies 50 m south of the side from A to B, so the sides to and from it cross that side about
  // 67 m and 33 m east of A. Five corners should have 540°, and these do, so the crossing has to
  // be found by other means than the sum.
  await paste('D 700050 7999950\nE 700000 8000100');
  await expect.element(page.getByText('Σ ângulos internos 540°00\'00" / 540°')).toBeVisible();
  await expect.element(page.getByText('Há lados que se cruzam')).toBeVisible();
  await expect.element(page.getByText('inválida')).toBeVisible();
});

test('the badge over the drawing hides none of its texts', async () => {
  await showScreen();
  await paste('700000 8000000\n700400 8000000\n700400 8000300\n700000 8000300');
  // Both the badge, which is HTML, and the texts of the SVG are measured in pixels of the window,
  // so their boxes can be compared whatever the scale of the drawing.
  const badge = page.getByText('Lados, azimutes e ângulos').element().getBoundingClientRect();
  const texts = page
    .getByRole('img', { name: /^Prévia/ })
    .element()
    .querySelectorAll('text');
  const hidden = [...texts].filter((text) => {
    // Two boxes overlap when each begins before the other ends, in both directions; boxes that
    // only touch don't count.
    const { left, right, top, bottom } = text.getBoundingClientRect();
    return left < badge.right && right > badge.left && top < badge.bottom && bottom > badge.top;
  });
  // Comparing the texts instead of their number makes a failure name those that are hidden.
  expect(hidden.map(({ textContent }) => textContent)).toEqual([]);
});

test('a listed vertex is corrected in its place, and a removed one can come back', async () => {
  const { onCreated } = await showScreen();
  // C stands 500 km too far north, the slip to be corrected.
  await paste('A 700000 8000000\nB 700100 8000000\nC 700100 8500100\nD 700000 8000100');
  await page.getByRole('button', { name: 'Corrigir vértice 3' }).click();
  const row = page.getByRole('listitem', { name: 'Vértice 3' });
  // The letter O among the digits must be refused, not skipped or read as a zero.
  await row.getByLabelText('N (m)').fill('80001O0');
  await expect.element(row.getByText('N não é um número')).toBeVisible();
  await expect.element(row.getByRole('button', { name: 'Salvar' })).toBeDisabled();
  await row.getByLabelText('N (m)').fill('8000100,25');
  await userEvent.keyboard('{Enter}');
  // The fields are gone after saving, so the focus returns to the button that opened them and
  // isn't lost.
  await expect.element(page.getByRole('button', { name: 'Corrigir vértice 3' })).toHaveFocus();

  await page.getByRole('button', { name: 'Remover vértice 2' }).click();
  // The vertex has to return between A and C, not at the end: the order of the list is the order
  // of the outline.
  await page.getByRole('button', { name: 'Desfazer' }).click();
  await createButton.click();
  expect(namesAndNorthings(onCreated)).toEqual(['A 8000000', 'B 8000000', 'C 8000100.25', 'D 8000100']);
});

test('a double tap removes one vertex, though the next one comes under the finger, and all can come back', async () => {
  await showScreen();
  // So many that the page stays where it is when one of them goes.
  await paste(
    Array.from({ length: 20 }, (_, index) => `${700000 + index} ${8000000 + index ** 2}`).join('\n'),
  );
  // Leaves one removal to undo before the double click, so that the undo below has two steps to
  // take back.
  await page.getByRole('button', { name: 'Remover vértice 3' }).click();
  await expect.element(createButton).toHaveTextContent('— 19 →');
  // The second click lands on the row that has moved up, and must not remove it: 19 become 18, not
  // 17.
  await page.getByRole('button', { name: 'Remover vértice 2' }).dblClick();
  await expect.element(createButton).toHaveTextContent('— 18 →');
  // Here both clicks count, one for each removed vertex, from 18 back to 20.
  await page.getByRole('button', { name: 'Desfazer' }).dblClick();
  await expect.element(createButton).toHaveTextContent('— 20 →');
});

test('whoever goes on has entered what stands in the fields, or hears what is wrong with it', async () => {
  const { onCreated } = await showScreen();
  await paste('A 700000 8000000\nB 700100 8000000\nC 700100 8000700');
  await page.getByRole('button', { name: 'Corrigir vértice 3' }).click();
  const row = page.getByRole('listitem', { name: 'Vértice 3' });
  await row.getByLabelText('N (m)').fill('80001O0');
  // The correction is still open and wrong, so going on must stop at it instead of using the old
  // northing.
  await createButton.click();
  await expect.element(page.getByText('Vértice 3: N não é um número')).toBeVisible();
  expect(onCreated).not.toHaveBeenCalled();

  await row.getByLabelText('N (m)').fill('8000100');
  // The fields for a new vertex come first here, before those of the open row.
  await page.getByLabelText('E (m)').first().fill('700000');
  await page.getByLabelText('N (m)').first().fill('8000100');
  // One click takes in both the open correction and the new vertex, though neither was saved by
  // hand.
  await createButton.click();
  expect(namesAndNorthings(onCreated)).toEqual(['A 8000000', 'B 8000000', 'C 8000100', 'P4 8000100']);
});

const backButton = page.getByRole('button', { name: 'Voltar' });

// Runs for both kinds of screen, as a wrong number in an open row holds the user back in either.
test.each([false, true])(
  'no slip in a corrected vertex is lost by going back (project: %s)',
  async (isOfProject) => {
    const { onBack } = await showScreen(isOfProject);
    await paste('A 700000 8000000\nB 700100 8000000\nC 700100 8000100');
    await page.getByRole('button', { name: 'Corrigir vértice 3' }).click();
    const north = page.getByRole('listitem', { name: 'Vértice 3' }).getByLabelText('N (m)');
    await north.fill('80001O0');
    await backButton.click();
    await expect.element(page.getByText('Vértice 3: N não é um número')).toBeVisible();
    expect(onBack).not.toHaveBeenCalled();
    await north.fill('8000150');
    await backButton.click();
    expect(onBack).toHaveBeenCalledOnce();
    // The mock leads nowhere, so the list can still be read: the valid correction was taken over
    // by going back, without a click on save.
    await expect.element(page.getByText('C · E 700.100,000 · N 8.000.150,000')).toBeVisible();
  },
);

test('a half-typed new vertex waits in the draft, but a project would lose it', async () => {
  const { onBack, screen } = await showScreen();
  // Only the easting, so there is no vertex yet that could be added.
  await page.getByLabelText('E (m)').fill('700000');
  await backButton.click();
  expect(onBack).toHaveBeenCalledOnce();
  // The first screen has to go before the second one comes, or each locator would find its
  // elements twice.
  await screen.unmount();

  const project = await showScreen(true);
  await paste('A 700000 8000000');
  await page.getByRole('button', { name: 'Corrigir vértice 1' }).click();
  await page.getByRole('listitem', { name: 'Vértice 1' }).getByLabelText('E (m)').fill('700050');
  // Here the fields for the new vertex come after those of the open row. The correction is
  // complete while the new vertex lacks its northing, so one can be kept and the other holds the
  // user back.
  await page.getByLabelText('E (m)').last().fill('700000');
  await backButton.click();
  await expect.element(page.getByText('Novo vértice: informe E e N')).toBeVisible();
  expect(project.onBack).not.toHaveBeenCalled();
  // What was corrected in the list counts at once all the same.
  await expect.element(page.getByText('A · E 700.050,000 · N 8.000.000,000')).toBeVisible();
});

/**
 * Stands in for the browser's geolocation: a test decides when a position or a refusal arrives.
 * Both do nothing until the screen has called watchPosition, so the capture button has to be
 * pressed first.
 */
function fakeGps() {
  let report: PositionCallback = () => {};
  let refuse: PositionErrorCallback = () => {};
  // Never answers, so that positions come from the watch alone.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(() => {});
  vi.spyOn(navigator.geolocation, 'watchPosition').mockImplementation((onFix, onError) => {
    report = onFix;
    refuse = onError!;
    // Any number would do as the id of the watch; the tests expect the same one in clearWatch.
    return 7;
  });
  const clearWatch = vi.spyOn(navigator.geolocation, 'clearWatch').mockImplementation(() => {});
  return {
    clearWatch,
    // Code 1 is a denied permission. The function looks up the callback when it is called; passed
    // on directly it would stay the empty one from the start.
    refuse: () => refuse({ code: 1 } as GeolocationPositionError),
    moveTo: (latitude: number, longitude: number, accuracy: number) =>
      report({ coords: { latitude, longitude, accuracy }, timestamp: Date.now() } as GeolocationPosition),
  };
}

test('a GPS capture waits for a good position and takes one', async () => {
  const gps = fakeGps();
  await showScreen();
  // With two vertices in the list the captured one is the third, hence its name.
  await paste('700000 8000000\n700100 8000000');
  await page.getByRole('button', { name: 'Capturar posição GPS' }).click();
  await expect.element(page.getByRole('button', { name: 'Cancelar captura de GPS' })).toBeVisible();
  // An accuracy of 150 m is too coarse to be taken. Of the two good positions that follow only one
  // may become a vertex, which the count of three checks.
  gps.moveTo(-15, -51, 150);
  gps.moveTo(-15, -51, 8);
  gps.moveTo(-15, -51, 5);
  // 51° west is the central meridian of zone 22, where the easting is exactly 500,000 m.
  await expect.element(page.getByText('GPS 3 · E 500.000,000 · N 8.341')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Capturar posição GPS' })).toBeVisible();
  expect(page.getByRole('button', { name: /^Remover vértice/ }).elements()).toHaveLength(3);
  expect(gps.clearWatch).toHaveBeenCalledWith(7);

  // The next one has a name of its own, also after a vertex is gone.
  await page
    .getByRole('button', { name: /^Remover vértice/ })
    .first()
    .click();
  // Two vertices are left, so a name made from their number would be GPS 3 for a second time.
  await page.getByRole('button', { name: 'Capturar posição GPS' }).click();
  gps.moveTo(-15.001, -51, 5);
  await expect.element(page.getByText('GPS 4 · E 500.000,000 · N 8.341')).toBeVisible();
});

test('a position far from the chosen zone is no vertex of it', async () => {
  const gps = fakeGps();
  await showScreen();
  await page.getByRole('button', { name: 'Capturar posição GPS' }).click();
  // Zone 25 reaches from 36° to 30° west, three zones east of the one set on the screen. The
  // position is accurate enough, so only the distance speaks against it.
  gps.moveTo(-8.05, -34.95, 5);
  await expect.element(page.getByText('Você está na zona 25S, longe da zona 22S.')).toBeVisible();
  expect(page.getByRole('button', { name: /^Remover vértice/ }).elements()).toHaveLength(0);
});

test('a refused location is said, and leaving the screen ends the watch', async () => {
  const gps = fakeGps();
  const { screen } = await showScreen();
  await page.getByRole('button', { name: 'Capturar posição GPS' }).click();
  gps.refuse();
  await expect.element(page.getByText('Permita a localização para capturar o GPS.')).toBeVisible();
  // Forgets the calls made so far, so that the last check sees only what leaving the screen does.
  gps.clearWatch.mockClear();
  // A refusal isn't final: the button starts a new watch, which is still running when the screen
  // goes.
  await page.getByRole('button', { name: 'Capturar posição GPS' }).click();
  await screen.unmount();
  expect(gps.clearWatch).toHaveBeenCalledWith(7);
});
