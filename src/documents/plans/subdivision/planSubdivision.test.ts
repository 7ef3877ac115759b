/*
 * Renders plans from generated lots and reads the finished SVG back as placed texts, so the cases
 * check what stands on the paper and not how it got there. Expected counts and lengths follow from
 * the grid: columns, rows, width and height fix each lot's sides and area. Lots, perimeter and CAD
 * figures share one ground coordinate system, and several cases place things relative to the first
 * perimeter corner. One case leaves the sheet aside and puts outlines straight into the search for
 * the innermost point.
 */
import { describe, expect, it } from 'vitest';
import { type Frame, listCollisions, listTextsOutside, readSheet } from '../../planSheets.testkit';
import {
  buildTestCapture,
  buildTestLots,
  fullCompanyInfo,
  longPropertyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../surveys.testkit';
import { lotPalette } from '../planColors';
import { computeSignedOutlineDistance, searchPoleOfInaccessibility } from '../poleOfInaccessibility';
import type { CadSheetEntity } from './cadSheetEntities';
import type { SubdivisionSheetLot } from './lotTable';
import {
  renderSubdivisionPlanPages,
  renderSubdivisionPlanSheetHtml,
  type SubdivisionPlan,
} from './planSubdivision';

/**
 * Each frame is x, y, width and height, stacked down the page: the second ends at 58 + 846 = 904,
 * three units above the third at 907.
 */
const frames: Frame[] = [
  [14, 14, 814, 40],
  [14, 58, 814, 846],
  [14, 907, 814, 16],
  [14, 926, 814, 250],
];

const textsOf = (svg: string) => readSheet(svg).texts.map(({ text }) => text);
/** The plan's first sheet. */
function render(plan: Pick<SubdivisionPlan, 'lots' | 'perimeter'> & Partial<SubdivisionPlan>): string {
  // The defaults are spread first, so a case can replace any of them. The `!` after the index
  // hides that a plan with nothing to draw has no first page; the last case relies on getting
  // undefined there.
  const defaults = { info: testPropertyInfo, coordinateSystem: testCoordinateSystem };
  return renderSubdivisionPlanPages({ ...defaults, ...plan })[0]!;
}

describe('subdivision plan sheet', () => {
  // The grids go from one big lot to crowded ones: 1 × 40 on 400 × 900 m leaves strips only 22.5 m
  // deep, and 12 × 2 on 900 × 200 m makes lots of 75 × 100 m.
  it.each([
    [1, 1, 600, 620],
    [2, 3, 600, 620],
    [3, 5, 600, 620],
    [12, 2, 900, 200],
    [8, 8, 500, 700],
    [1, 40, 400, 900],
  ])('names all lots of %d × %d on %d × %d m, none under another text', (columns, rows, width, height) => {
    const tract = buildTestLots(columns, rows, width, height);
    const sheet = readSheet(render(tract));
    expect(listCollisions(sheet)).toEqual([]);
    expect(listTextsOutside(sheet, frames)).toEqual([]);
    const names = sheet.texts.map(({ text }) => text);
    for (const { name } of tract.lots) expect(names).toContain(name);
    // The anchors admit an area with its unit and nothing else. The total stays out because it
    // starts with a word or goes on with a bracket, and table rows stay out because they carry no
    // unit.
    expect(names.filter((text) => /^[\d.,]+ (ha|m²)$/.test(text))).toHaveLength(columns * rows);
  });

  // Fifteen lots of 200 × 124 m have 24.800 m² each, together 372.000 m² or 37,2 ha. The total
  // must cover the three lots that the table only counts as left over.
  it('lists twelve lots and adds up all of them', () => {
    const texts = textsOf(render(buildTestLots(3, 5, 600, 620)));
    expect(texts).toEqual(
      expect.arrayContaining([
        'n=15',
        '… +3 lotes',
        'Total: 37,2000 ha (372.000,00 m²)',
        '37,2000 ha (372.000,00 m²)',
        'PLANTA DE SUBDIVISÃO — VELUNOR',
      ]),
    );
    // The bare number without a unit is the form of a table row, so twelve of them mean twelve
    // listed lots.
    expect(texts.filter((text) => text === '24.800,00')).toHaveLength(12);
  });

  // A name of one space has to count as no name. The default grid of fifteen lots is large enough
  // to bring a second page, which is the one read here.
  it('calls a tract without a name a subdivision, on the table of all lots too', () => {
    const plan = { ...buildTestLots(3, 5), coordinateSystem: testCoordinateSystem };
    const [, table = ''] = renderSubdivisionPlanPages({
      ...plan,
      info: { ...testPropertyInfo, nomeImovel: ' ' },
    });
    expect(textsOf(table)).toContain('QUADRO DE LOTES — Loteamento');
  });

  it('says of a tract that nobody measured how it came about', () => {
    const { lots, perimeter } = buildTestLots(2, 2);
    const notice = 'Documento técnico — não substitui a certificação oficial do INCRA';
    expect(textsOf(render({ lots, perimeter }))).toContain(notice);
    // The corners before this carry no source and count as coming from a file, which adds no
    // warning; marking them as traced puts the sentence in front of the same notice.
    const traced = perimeter.map((corner) => ({ ...corner, source: 'traced' as const }));
    expect(textsOf(render({ lots, perimeter: traced }))).toContain(
      `Coordenadas traçadas sobre imagem de satélite, sem medição em campo. ${notice}`,
    );
  });

  // Lots of 300 × 310 m in a 2 × 2 grid have three lines each way, each made of two sides, hence
  // six of each length. Writing every lot's sides separately would give eight. With the gap,
  // neighbours' common sides lie 4 cm apart and must still count as one.
  it.each([0, 0.04])('writes the length of each side of a lot once, drawn %f m apart', (gap) => {
    const { lots, perimeter } = buildTestLots(2, 2, 600, 620);
    // At every place of the ground, wherever its numbers would be rounded up or down.
    for (const shift of [0, 0.01, 0.02, 0.03, 0.04]) {
      const moved = lots.map((lot, i) => ({
        ...lot,
        ringUtm: lot.ringUtm.map(({ e, n }) => ({ e: e + shift + (i % 2) * gap, n: n + shift })),
      }));
      const texts = textsOf(render({ lots: moved, perimeter }));
      const count = (length: string) => texts.filter((text) => text === length).length;
      expect([count('300,00'), count('310,00')]).toEqual([6, 6]);
    }
  });

  it('writes the length of a side in the lot that has room, whichever comes first', () => {
    const { lots, perimeter } = buildTestLots(3, 1, 404, 310.25);
    const [west, , east] = lots;
    const { e } = perimeter[0]!;
    // Keeps the northings of the first lot's ring and sets its eastings: corners 0 and 3 get the
    // western value, the other two the eastern one.
    const toEasting = (from: number, to: number) =>
      lots[0]!.ringUtm.map(({ n }, i) => ({ e: e + (i === 0 || i === 3 ? from : to), n }));
    const strip = { name: 'Acesso', areaM2: 1241, ringUtm: toEasting(200, 204) };
    const sides = [
      { ...west!, ringUtm: toEasting(0, 200) },
      { ...east!, ringUtm: toEasting(204, 404) },
    ];
    // The strip is 4 m wide between two lots of 200 m. Upright lines stand at 0, 200, 204 and 404
    // m, so the length appears four times, whether the strip is handled first or last.
    for (const ordered of [
      [strip, ...sides],
      [...sides, strip],
    ]) {
      const texts = textsOf(render({ lots: ordered, perimeter }));
      expect(texts.filter((text) => text === '310,25')).toHaveLength(4);
    }
  });

  // Each lot is 12 × 30 m. Eleven upright lines in two rows make 22 sides of 30 m.
  it('writes the depth of narrow lots beside the names in their middle', () => {
    const texts = textsOf(render(buildTestLots(10, 2, 120, 60)));
    expect(texts.filter((text) => text === '30,00')).toHaveLength(22);
  });

  it('wraps long names and keeps lot names clear of drawing texts', () => {
    const { lots, perimeter } = buildTestLots(2, 3);
    const name = 'Lote 2 — Fazenda Nossa Senhora da Conceição Aparecida';
    const middle = { e: perimeter[0]!.e + 140, n: perimeter[0]!.n - 103 };
    const svg = render({
      lots: lots.map((lot, i) => (i === 1 ? { ...lot, name } : lot)),
      perimeter,
      info: longPropertyInfo,
      background: { ...buildTestCapture(buildTestLots(2, 3).perimeter as never), imgW: 900, imgH: 1100 },
      company: fullCompanyInfo,
      cadEntities: [{ kind: 'text', text: 'Rua A', color: '#0000ff', ptsUtm: [middle] }],
    });
    const sheet = readSheet(svg);
    expect(listCollisions(sheet)).toEqual([]);
    // A wrapped name is spread over several texts, so they are joined by spaces before the full
    // name is looked for.
    expect(sheet.texts.map(({ text }) => text).join(' ')).toContain(name);
  });

  it.each([
    ['a house beside them', 'smaller', [-60, 100], [-50, 100], [-50, 90]],
    ['a figure 4.5 km away', 'same', [4900, 0], [5000, 0], [5000, -100]],
    ['a road that passes them', 'same', [-10_000, 20], [200, 20], [10_000, 20]],
  ])('draws the lots as large as they fit, beside %s', (_, size, ...places) => {
    const tract = buildTestLots(2, 2, 404, 310);
    const { e, n } = tract.perimeter[0]!;
    // The rows mix words and pairs of numbers, which makes the coordinates' type a union; `Number`
    // narrows it. Offsets count in metres from the first perimeter corner.
    const ptsUtm = places.map(([east, north]) => ({ e: e + Number(east), n: n + Number(north) }));
    // Takes the denominator out of a text such as "1:2.500 (aprox.)": cutting the first two
    // characters keeps the leading 1 out, and dropping all but digits leaves 2500.
    const readScale = (plan: Partial<SubdivisionPlan>) =>
      Number(
        textsOf(render({ ...tract, ...plan }))
          .find((text) => text.startsWith('1:'))!
          .slice(2)
          .replace(/\D/g, ''),
      );
    const [alone, beside] = [
      readScale({}),
      readScale({ cadEntities: [{ kind: 'polyline', color: '#abcdef', ptsUtm }] }),
    ];
    // The house reaches 60 m west of lots 404 m wide, so the width to fit grows to 464 m and the
    // denominator by the same ratio. Two decimals are compared because denominators are rounded to
    // whole numbers.
    if (size === 'same') expect(beside).toBe(alone);
    else expect(beside / alone).toBeCloseTo(464 / 404, 2);
  });

  it('draws CAD shapes by their kind', () => {
    const tract = buildTestLots(1, 1);
    const ptsUtm = tract.perimeter.slice(0, 3);
    // `match` gives null when the colour fills nothing, so no fill reads as undefined here and not
    // as 0.
    const countFills = (entity: Partial<CadSheetEntity>) =>
      render({
        ...tract,
        cadEntities: [{ kind: 'polygon', color: '#abcdef', ptsUtm, ...entity }],
      }).match(/fill="#abcdef"/g)?.length;
    expect(countFills({ filled: true })).toBe(1);
    expect(countFills({})).toBeUndefined();
    expect(countFills({ kind: 'polyline', filled: true })).toBeUndefined();
    expect(countFills({ kind: 'point' })).toBe(1);
    expect(countFills({ kind: 'text' })).toBeUndefined();
  });

  it('finds the innermost point of bent, thin and degenerate rings', () => {
    const corners = [
      [0, 0],
      [100, 0],
      [100, 20],
      [20, 20],
      [20, 100],
      [0, 100],
    ] as const;
    const bent = corners.map(([x, y]) => ({ x, y }));
    const pole = searchPoleOfInaccessibility(bent, 0.1);
    // On the diagonal of the bend, t from both outer sides equals the distance to the inner corner
    // at (20, 20) when t is about 11.72. A search precise to 0.1 must therefore get past 11.6.
    expect(computeSignedOutlineDistance(pole.x, pole.y, bent)).toBeGreaterThan(11.6);
    // Its widest part lies at the far end of a box that no whole number of squares covers.
    const bracket = [
      [0, 0],
      [90, 0],
      [90, 80],
      [0, 80],
      [0, 77],
      [78, 77],
      [78, 3],
      [0, 3],
    ] as const;
    const wideAtEnd = bracket.map(([x, y]) => ({ x, y }));
    const end = searchPoleOfInaccessibility(wideAtEnd, 0.5);
    // The bar from x 78 to 90 is 12 wide, so its middle line is 6 from either side, while the
    // arms, 3 thick, offer 1.5 at most. Passing 5.5 is possible only in the bar.
    expect(computeSignedOutlineDistance(end.x, end.y, wideAtEnd)).toBeGreaterThan(5.5);
    const sliver = [
      { x: 0, y: 0 },
      { x: 800, y: 0 },
      { x: 800, y: 0.001 },
      { x: 0, y: 0.001 },
    ];
    expect(searchPoleOfInaccessibility(sliver).y).toBeCloseTo(0.0005);
    // A single corner has no area to search and comes back as it is.
    expect(searchPoleOfInaccessibility([{ x: 4, y: 6 }])).toEqual({ x: 4, y: 6 });
  });

  it('takes lots without a perimeter, colours them in turn and escapes their texts', () => {
    const hostile = '"><script>alert(1)</script>';
    // The thirteenth lot does two things: it is one more than the table on the sheet lists, which
    // brings the second page, and it takes the first colour again.
    const { lots } = buildTestLots(13, 1);
    // This text closes an attribute and opens a tag, so it would show in the page's markup if the
    // name or the colour got there unescaped.
    const own: SubdivisionSheetLot[] = lots.map((lot, i) =>
      i === 1 ? { ...lot, name: hostile, color: hostile } : lot,
    );
    const plan = { lots: own, perimeter: [], info: testPropertyInfo, coordinateSystem: testCoordinateSystem };
    const [svg = '', table = ''] = renderSubdivisionPlanPages(plan);
    const html = renderSubdivisionPlanSheetHtml(own, [], testPropertyInfo, testCoordinateSystem);
    expect(textsOf(svg)).toContain('Fl. 01/02');
    expect(html).toContain(svg);
    expect(html).toContain(table);
    expect(html).not.toContain('<script');
    // The first colour: lots 1 and 13 with fill, outline and label each, one table row, the legend's line.
    expect(svg.split(lotPalette[0]).length - 1).toBe(8);
    // No lots and no perimeter give no pages, which the page function turns into the empty text.
    expect(render({ lots: [], perimeter: [] })).toBeUndefined();
    expect(renderSubdivisionPlanSheetHtml([], [], testPropertyInfo, '')).toBe('');
  });
});
