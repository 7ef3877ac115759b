/*
 * Prints the premium photo report to real pages and checks the text on them, then checks how the
 * small maps are fetched. The print tests go through `print`, which fills in plain defaults and a
 * fixed time, and hand the maps in ready made. The fetch tests call `fetchVertexMiniMaps`
 * directly, with `buildSatelliteImage` replaced by a mock, so no picture is requested from the
 * network. That mock is shared by the whole file and reset after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { formatCoordinate, formatDecimal } from '../core/format/format';
import type { PhotoMap, SurveyPoint } from '../core/records';
import { findTextFaults, joinPages } from '../documents/pdf.testkit';
import {
  buildTestVertices,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../documents/surveys.testkit';
import { buildSatelliteImage } from '../platform/pictures/satelliteCapture';
import { pictureWaitMs } from '../platform/pictures/waitForPicture';
import type { PlanThemeKey } from '../print/planThemes';
import { generatedAt, printReport } from '../reports/reports.testkit';
import { buildPhotoReportDocDefinition } from './premiumPhotoReport';
import { fetchVertexMiniMaps, type VertexMiniMaps } from './vertexMiniMaps';

// Only the fetching function is replaced; the module's other exports stay real. Vitest hoists this
// call above the imports, so the modules under test receive the mock too.
vi.mock('../platform/pictures/satelliteCapture', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  buildSatelliteImage: vi.fn(),
}));

// Clears the recorded calls as well as the behaviour. The fetch tests count calls from 1 and would
// fail on what an earlier test left behind.
afterEach(() => {
  vi.mocked(buildSatelliteImage).mockReset();
});

const capture = { dataUrl: testSatelliteDataUrl, centerLat: 0, centerLon: 0, zoom: 18 };

/** Listed from the last point to the first, as a user may have taken them. */
function photograph(points: SurveyPoint[], note = '', dataUrl = testSatelliteDataUrl): PhotoMap {
  // The map's own order is the reverse of the survey's, so code that walked the photos instead of
  // the points would print the pages backwards.
  return new Map(points.toReversed().map(({ id }) => [id, { pointId: id, dataUrl, note }]));
}

function print(
  points: SurveyPoint[],
  photos: PhotoMap,
  {
    info = testPropertyInfo,
    company = plainCompanyInfo,
    theme = 'B' as PlanThemeKey,
    miniMaps = new Map() as VertexMiniMaps,
  } = {},
) {
  // A fixed time, so that the printed date can be compared as text.
  const options = { generatedAt };
  return printReport(
    buildPhotoReportDocDefinition(
      points,
      photos,
      info,
      company,
      testCoordinateSystem,
      miniMaps,
      theme,
      options,
    ),
  );
}

test('each photo has its page, in the order of the survey, with its point’s figures', async () => {
  const points = buildTestVertices(6);
  const photos = photograph(points.slice(1, 5), 'Marco de concreto');
  // A picture format that the report cannot show: the point keeps its page, with a sentence in
  // place of the photo.
  photos.get('3')!.dataUrl = 'data:image/webp;base64,AAAA';
  // No data at all: this point gets no page, and the count falls from 4 to 3.
  photos.get('4')!.dataUrl = '';
  photos.get('5')!.note = '  ';
  const pages = await print(points, photos, { miniMaps: new Map([['2', capture]]) });
  // The cover and three photo pages. The closing adds none, so it has to fit below the last
  // photograph.
  expect(pages).toHaveLength(4);
  [points[1]!, points[2]!, points[4]!].forEach(({ name, e, n, h }, i) => {
    const { text } = pages[i + 1]!;
    expect(text).toContain(`${i + 1} Vértice ${name} Fotografia ${i + 1} de 3`);
    expect(text).toContain(
      `VÉRTICE ${name} E — ESTE (M) ${formatCoordinate(e)} N — NORTE (M) ${formatCoordinate(n)} H — ALTITUDE (M) ${formatDecimal(h, 3)}`,
    );
    // Only the first printed point, id 2, was given a map. The next two lines likewise single out
    // id 3, with its unreadable photo, and id 5, with its blank note.
    expect(text.includes('Mapa não disponível (offline)')).toBe(i !== 0);
    expect(text.includes('Fotografia não disponível para exibição.')).toBe(i === 1);
    expect(text.includes('LEGENDA / OBSERVAÇÃO Marco de concreto')).toBe(i !== 2);
    expect(text).toContain('Velunor Engenharia RELATÓRIO FOTOGRÁFICO');
  });
  // The running header is left off the cover.
  expect(pages[0]!.text).not.toContain('Velunor Engenharia RELATÓRIO FOTOGRÁFICO');
});

test('without photos the report says so', async () => {
  const pages = await print(buildTestVertices(3), new Map());
  expect(pages).toHaveLength(1);
  expect(pages[0]!.text).toContain('2 Registro fotográfico Nenhuma fotografia informada.');
  expect(pages[0]!.text).toContain('Gerado em 05/03/2027');
});

test('under the signature a number never parts from its label', async () => {
  const pages = await print([], new Map(), { info: longPropertyInfo });
  // The property table prints the same number, possibly on this very page, so the search runs from
  // the end to find the one under the signature.
  const baselineOf = (part: string) => pages.at(-1)!.items.findLast(({ text }) => text.includes(part))!.y;
  expect(baselineOf(longPropertyInfo.art)).toBeCloseTo(baselineOf('ART/TRT'));
});

test('a long note goes on over further pages without losing a word', async () => {
  const points = buildTestVertices(2);
  // Every ninetieth word, starting with word 0, carries a line break, so the note has paragraphs
  // as well as length. The breaks are trimmed off again for the comparison.
  const words = Array.from({ length: 2500 }, (_, i) => `palavra${i}${i % 90 ? '' : '\n'}`);
  const pages = await print(points, photograph(points.slice(0, 1), words.join(' ')));
  expect(pages.length).toBeGreaterThan(4);
  expect(joinPages(pages).match(/palavra\d+/g)).toEqual(words.map((word) => word.trim()));
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  for (const { items } of pages) {
    // The 0 stands in for pages without a word of the note, where `Math.max` would otherwise give
    // minus infinity.
    const lowest = Math.max(...items.filter(({ text }) => text.includes('palavra')).map(({ y }) => y), 0);
    // An A4 page is about 842 points high; less the bottom margin of 52, the body ends near 790,
    // and text below that would run into the footer.
    expect(lowest).toBeLessThan(790);
  }
});

test.each<PlanThemeKey>(['A', 'B', 'C'])(
  'theme %s: with long names no text lies over another or leaves the paper',
  async (theme) => {
    // Sixty letters without a space give the line breaker nowhere to break, so only the wrapping
    // of long words can keep the name on the paper.
    const points = buildTestVertices(2, {
      nameOf: (i) => `Marco de concreto do córrego ${i}${'W'.repeat(60)}`,
    });
    for (const company of [plainCompanyInfo, fullCompanyInfo]) {
      const pages = await print(points, photograph(points), { info: longPropertyInfo, company, theme });
      expect(pages.flatMap(findTextFaults)).toEqual([]);
    }
  },
);

test('three pictures of the ground are fetched at a time, and a failure leaves its point without one', async () => {
  const points = buildTestVertices(8);
  // The point with id 4 cannot be placed, so it must end as null without disturbing the others.
  points[3]!.e = Number.NaN;
  let running = 0;
  let most = 0;
  vi.mocked(buildSatelliteImage).mockImplementation(async ([place]) => {
    // Read before the first await, while the count still includes this call as the latest;
    // afterwards it would include calls started later.
    const call = vi.mocked(buildSatelliteImage).mock.calls.length;
    running += 1;
    most = Math.max(most, running);
    await new Promise((resolve) => setTimeout(resolve, 5));
    running -= 1;
    // Longitude comes first, then latitude. A wrong place throws here, counts as a failed fetch
    // and so shows up as an unexpected null in the last assertion.
    expect(place?.map(Math.round)).toEqual([-49, -17]);
    if (call === 2) throw new Error('offline');
    return capture;
  });
  const maps = await fetchVertexMiniMaps(points, photograph(points), testCoordinateSystem);
  expect(most).toBe(3);
  // Keys follow the survey although the photos were listed backwards. Id 2 is the second call,
  // which fails, and id 4 has no usable coordinate.
  expect([...maps]).toEqual(points.map(({ id }) => [id, id === '2' || id === '4' ? null : capture]));
});

test.each([
  ["a total station's own grid", 1000, 5000, 'SIRGAS 2000 / UTM zone 20N'],
  ["a town's own grid", 150_100, 250_100, testCoordinateSystem],
])(
  'points of %s get no picture of the place that their numbers only seem to name',
  async (_, e, n, system) => {
    // The fetch would succeed if it were tried, so a null can only come from the point being
    // turned down.
    vi.mocked(buildSatelliteImage).mockResolvedValue(capture);
    const points = buildTestVertices(1).map((point) => ({ ...point, e, n }));
    const maps = await fetchVertexMiniMaps(points, photograph(points), system);
    expect([...maps.values()]).toEqual([null]);
  },
);

test('a nearly dead connection holds the report up for one picture’s time, not for every photo’s', async () => {
  vi.useFakeTimers();
  // A promise that stays pending, as a stalled connection would.
  vi.mocked(buildSatelliteImage).mockReturnValue(new Promise(() => {}));
  const points = buildTestVertices(8);
  // Not awaited yet: the waiting time passes only when the fake clock is moved on, so awaiting
  // here would hang.
  const maps = fetchVertexMiniMaps(points, photograph(points), testCoordinateSystem);
  await vi.advanceTimersByTimeAsync(pictureWaitMs);
  vi.useRealTimers();
  expect([...(await maps).values()]).toEqual(points.map(() => null));
  // The first three requests use up the wait; the other five points get null without a request of
  // their own.
  expect(buildSatelliteImage).toHaveBeenCalledTimes(3);
});

test('the cover breaks no word of the company’s name', async () => {
  const points = buildTestVertices(3);
  const company = { ...plainCompanyInfo, nomeEmpresa: 'GEORREFERENCIAMENTO SILVA LTDA' };
  const [cover] = await print(points, photograph(points), { company });
  // A broken word would come out as two pieces, neither equal to the whole.
  expect(cover!.items.flatMap(({ text }) => text.split(/\s/))).toContain('GEORREFERENCIAMENTO');
});
