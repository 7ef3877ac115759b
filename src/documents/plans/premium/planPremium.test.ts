/*
 * Renders whole plans from made-up surveys and checks the SVG text that comes out, not the layout
 * code's inner values. Most cases go the same way: a testkit builder makes a model, the renderer
 * turns it into one or more pages, and readSheet or a regular expression reads texts and shapes
 * back. Layout is judged by collisions and by fixed frames, scale by measuring the drawn outline
 * against the printed denominator. The expressions depend on attribute order, colours and
 * Portuguese wording, so a change to the markup can fail a test although the picture is still
 * right.
 */
import { describe, expect, it } from 'vitest';
import { formatDecimal } from '../../../core/format/format';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import { latLonToUtm } from '../../../core/systems/utmCoordinates';
import type { PlanThemeKey } from '../../../print/planThemes';
import { type Frame, listCollisions, listTextsOutside, readSheet } from '../../planSheets.testkit';
import {
  buildTestCapture,
  buildTestModel,
  buildTestOutline,
  buildTestStrip,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../surveys.testkit';
import { type PlanSvgOptions, renderPremiumPlanPages, renderPremiumPlanSvg } from './planPremium';

/**
 * Each frame is x, y, width and height in page units: the band on top, the drawing, the panel to
 * its right and the block along the foot. They are written out here and not imported, so moving an
 * area in the layout means changing these numbers too.
 */
const sheetFrames: Frame[] = [
  [14, 14, 1162, 64],
  [14, 87, 839, 590],
  [862, 87, 314, 590],
  [14, 686, 1162, 142],
];
const appendixFrames: Frame[] = [
  [14, 14, 1162, 40],
  [14, 68, 1162, 740],
  [14, 808, 1162, 20],
];

/**
 * The default lets a page taken from an array by index or destructuring be passed without a check;
 * a missing page then reads as an empty sheet and fails the expectation on its texts.
 */
const textsOf = (svg = '') => readSheet(svg).texts.map(({ text }) => text);

/**
 * Picture and box come from the same vertices, so the perimeter falls inside the picture.
 */
function locationOf(model: ReturnType<typeof buildTestModel>): PlanSvgOptions {
  const { dataUrl, bbox } = buildTestCapture(model.vertices);
  return { localizacaoDataUrl: dataUrl, localizacaoBbox: bbox };
}

/**
 * Dots group the thousands, so "Escala 1:6.450" gives 6450. A sheet without a scale throws here
 * and fails the test.
 */
const readScale = (svg: string) => Number(/Escala 1:([\d.]+)/.exec(svg)![1]!.replaceAll('.', ''));

describe('themed plan', () => {
  it.each<[number, PlanThemeKey]>([
    [3, 'A'],
    [4, 'B'],
    [13, 'C'],
    [37, 'A'],
    [38, 'B'],
    [49, 'C'],
    [60, 'A'],
    [300, 'B'],
  ])('keeps all texts of %d vertices apart and in their frames', (count, theme) => {
    // The second pass swaps in long vertex names, property data and company data together, which
    // is the tightest case for the labels.
    for (const nameOf of [undefined, sigefVertexName]) {
      const model = buildTestModel(count, { nameOf });
      const pages = renderPremiumPlanPages(
        model,
        nameOf ? longPropertyInfo : testPropertyInfo,
        testCoordinateSystem,
        nameOf ? fullCompanyInfo : plainCompanyInfo,
        theme,
        locationOf(model),
      );
      // Up to 38 vertices need one sheet only. Beyond that an appendix with 30 vertices a page
      // follows, so 49 vertices give 1 + 2 = 3 pages and 300 give 11.
      expect(pages).toHaveLength(count > 38 ? 1 + Math.ceil(count / 30) : 1);
      for (const [index, page] of pages.entries()) {
        const sheet = readSheet(page);
        expect(listCollisions(sheet)).toEqual([]);
        expect(listTextsOutside(sheet, index === 0 ? sheetFrames : appendixFrames)).toEqual([]);
      }
    }
  });

  it('writes the name inside a wide property and not inside a thin strip', () => {
    const strip = buildMemorialModel(buildTestStrip(), []);
    const countNames = (model: typeof strip) =>
      textsOf(renderPremiumPlanSvg(model, testPropertyInfo, testCoordinateSystem, undefined, 'B')).filter(
        (text) => text === testPropertyInfo.nomeImovel,
      ).length;
    // The name stands once elsewhere on the sheet; the second copy is the one inside the
    // perimeter, which is left out when the largest circle in the polygon is too small.
    expect([countNames(buildTestModel(4)), countNames(strip)]).toEqual([2, 1]);
  });

  it('lists every vertex in the appendix with its plane and geographic position', () => {
    const model = buildTestModel(61);
    const [sheet, ...appendix] = renderPremiumPlanPages(
      model,
      testPropertyInfo,
      testCoordinateSystem,
      undefined,
      'A',
      { numeroDocumento: 'D-7' },
    );
    // Of the 61 vertices the sheet refers the last 13 to the appendix. That has 30 + 30 + 1 rows
    // on three pages, which makes its last page sheet 4 of 4.
    expect(textsOf(sheet)).toContain('P49 a P61: ver apêndice de coordenadas');
    expect(textsOf(appendix[2])).toContain(
      'Folha 04/04 · Apêndice · documento técnico, sujeito à conferência',
    );
    expect(textsOf(appendix[0])).toContain('Fazenda Boa Esperança · Doc. D-7');
    // The limits on y keep the table's rows and drop the texts at the head and foot of each page.
    // Each row leaves three texts: vertex name, numbers, neighbour.
    const cells = appendix.flatMap((page) =>
      readSheet(page)
        .texts.filter(({ y }) => y > 90 && y < 800)
        .map(({ text }) => text),
    );
    expect(cells).toHaveLength(61 * 3);
    const readDegrees = (text = '') => Number(text.replace(',', '.'));
    model.segments.forEach(({ from: { e, n, h }, azimuthDMS, distance, confrontante }, i) => {
      const [label, numbers, neighbour] = cells.slice(3 * i, 3 * i + 3);
      // All numbers of a row are one text, parted by spaces. After the height come the azimuth and
      // length of the side that starts at this vertex, collected in side.
      const [east, north, lat, lon, height, ...side] = numbers!.split(/ +/);
      expect(side).toEqual([azimuthDMS, formatDecimal(distance, 2)]);
      expect([label, east, north, height]).toEqual([
        `P${i + 1}`,
        formatDecimal(e, 3),
        formatDecimal(n, 3),
        formatDecimal(h, 2),
      ]);
      expect(neighbour).toBe(confrontante);
      // Latitude and longitude are checked by projecting them back to zone 22S. Rounding to six
      // decimals moves a point by at most half a step, about 5.5 cm each way or 7.8 cm on the
      // diagonal, hence the limit of 8 cm.
      const back = latLonToUtm(readDegrees(lat), readDegrees(lon), '22S');
      // Six decimals of a degree are 11 cm.
      expect(Math.hypot(back.e - e, back.n - n)).toBeLessThan(0.08);
    });
  });

  it('prints scale, area and grid data of the survey', () => {
    const corners = [
      [0, 0],
      [1000, 0],
      [1000, 500],
      [0, 500],
    ] as const;
    const model = buildTestOutline(corners, { e: 700_000, n: 8_000_000 });
    const texts = textsOf(
      renderPremiumPlanSvg(model, testPropertyInfo, 'SIRGAS 2000 / UTM fuso 23S', undefined, 'B'),
    );
    // The drawing is 839 units wide and the perimeter takes 74% of it, 620.9 units for 1000 m. At
    // 1190 units to 0.297 m of paper that fits at about 1:6453, which is rounded to 6450.
    expect(texts).toContain('SIRGAS 2000 / UTM fuso 23S    ·    Escala 1:6.450    ·    Folha 01/01');
    expect(texts).toEqual(
      expect.arrayContaining([
        '50,0000 ha (500.000,00 m²)',
        '3.000,00 m',
        '-45°',
        '23S · MC -45°',
        '700.100',
      ]),
    );
  });

  it("names no zone for the numbers of a total station's own grid", () => {
    const corners = [
      [1000, 5000],
      [1090, 5005],
      [1080, 5070],
      [1005, 5060],
    ] as const;
    // The empty coordinate system marks a local grid. The expression looks for a central meridian,
    // for zone 22S and for -51, the meridian of that zone.
    const svg = renderPremiumPlanSvg(buildTestOutline(corners), testPropertyInfo, '', undefined, 'B');
    expect(textsOf(svg).filter((text) => /MC -|22S|-51/.test(text))).toEqual([]);
  });

  it('names the grid lines of a lot 5 m wide where they lie', () => {
    const corners = [
      [757_897.015, 315_833.335],
      [757_902.02, 315_833.335],
      [757_902.02, 315_863.67],
      [757_897.015, 315_863.67],
    ] as const;
    const model = buildTestOutline(corners);
    const svg = renderPremiumPlanSvg(model, testPropertyInfo, 'SIRGAS 2000 / UTM zone 22N', undefined, 'B');
    // The page is 1190 units wide and 0.297 m on paper. This lot is printed at 1:300, so a metre
    // takes about 13.4 units.
    const unitsPerMetre = 1190 / 0.297 / readScale(svg);
    // Only eastings match, since the northings of this lot begin with 315.
    const named = readSheet(svg).texts.filter(({ text }) => /^7\d\d\.\d{3}$/.test(text));
    expect(named.length).toBeGreaterThan(0);
    for (const { text, x } of named) {
      // 757,899.5175 is the middle of the lot's eastings and 433.5 the middle of the drawing, 14 +
      // 839 / 2. Going from there by the printed scale must lead to the named easting within 5 mm.
      expect(757_899.5175 + (x - 433.5) / unitsPerMetre).toBeCloseTo(Number(text.replace('.', '')), 2);
    }
  });

  it('keeps the grid lines of a long strip apart', () => {
    const vertices = buildTestStrip().map((vertex, i) => ({ ...vertex, e: 700_000 + (i < 3 ? 0 : 30) }));
    const model = buildMemorialModel(vertices, []);
    const svg = renderPremiumPlanSvg(model, testPropertyInfo, testCoordinateSystem, undefined, 'B');
    const lines = [...svg.matchAll(/<line x1="([\d.]+)" y1="([\d.]+)"[^>]*stroke="#cdd9e1"/g)];
    // Lines of equal easting start at the drawing's top edge, y 87; the others are lines of equal
    // northing, and the next check makes sure there are some.
    const xs = lines.filter(([, , y]) => y === '87').map(([, x]) => Number(x));
    expect(lines.length).toBeGreaterThan(xs.length);
    // The difference is taken with its sign, so the lines must also come in order from left to
    // right.
    expect(xs.every((x, i) => i === 0 || x - xs[i - 1]! > 8)).toBe(true);
  });

  // The widths include both sides of a change of scale: 25.5 m fits at about 1:164.6 and is
  // printed at 1:150, while 26 m fits at about 1:167.8, more than a tenth above 150, and goes to
  // 1:200. The smallest ones stop at 1:100.
  it.each([4, 9, 17, 19, 25.5, 26, 34, 60, 1000])(
    'draws a property %d m wide true to the printed scale, all its texts in the frame',
    (widthM) => {
      const corners = [
        [0, 0],
        [0, 0.6 * widthM],
        [widthM, 0.6 * widthM],
        [widthM, 0],
      ] as const;
      const model = buildTestOutline(corners, { e: 700_000, n: 8_000_000 });
      const svg = renderPremiumPlanSvg(model, testPropertyInfo, testCoordinateSystem, undefined, 'B');
      const outline = /<polygon points="([^"]+)"/
        .exec(svg)![1]!
        .trim()
        .split(/[\s,]+/)
        .map(Number);
      // Numbers 0 and 4 are the x of the first and third vertex. These are opposite corners, so
      // their distance is the full width whichever way round the perimeter runs.
      const paperM =
        ((Math.max(outline[0]!, outline[4]!) - Math.min(outline[0]!, outline[4]!)) / 1190) * 0.297;
      const denominator = readScale(svg);
      expect((paperM * denominator) / widthM).toBeCloseTo(1, 2);
      const sheet = readSheet(svg);
      expect(listCollisions(sheet)).toEqual([]);
      expect(listTextsOutside(sheet, sheetFrames)).toEqual([]);
    },
  );

  it("draws in the company's colours, images and names, or in stand-ins", () => {
    const model = buildTestModel(5);
    const render = (company: typeof fullCompanyInfo | undefined) =>
      renderPremiumPlanSvg(model, testPropertyInfo, testCoordinateSystem, company, 'A');
    const own = render({ ...fullCompanyInfo, primaryColor: '#123456', secondaryColor: '#654321' });
    expect(/#0b2a4a|#b08428/.test(own)).toBe(false);
    // Logo, signature and stamp; no location picture is given here.
    expect(own.match(/<image /g)).toHaveLength(3);
    expect(textsOf(own)).not.toContain('CARIMBO');
    // Neither the logo nor the stamp is usable as given, so only the signature remains as an
    // image, and a monogram and a caption take their places.
    const plain = render({
      ...fullCompanyInfo,
      nomeEmpresa: '',
      logoDataUrl: 'x',
      carimboDataUrl: 'data:image/gif;x',
    });
    expect(plain.match(/<image /g)).toHaveLength(1);
    expect(textsOf(plain)).toEqual(
      expect.arrayContaining(['V', 'Velunor', 'CARIMBO', 'João Batista Ferreira']),
    );
  });

  it('places the perimeter where it lies on the location picture', () => {
    const model = buildTestModel(4);
    const svg = renderPremiumPlanSvg(
      model,
      testPropertyInfo,
      testCoordinateSystem,
      undefined,
      'B',
      locationOf(model),
    );
    // A number that isn't found becomes NaN, which equals nothing.
    const [, x = NaN, y = NaN, width = NaN, height = NaN] =
      /<image [^>]*x="([\d.]+)" y="([\d.]+)" width="([\d.]+)" height="([\d.]+)" preserveAspectRatio="none"/
        .exec(svg)
        ?.map(Number) ?? [];
    // Cuts off all that comes before the location picture's clipped group, so that the main
    // drawing's perimeter isn't taken for the inset's. Without that group no points are found, and
    // the minimum of nothing, Infinity, fails the test.
    const inset = svg.slice(svg.indexOf('locationGround)"'));
    const [outline = ''] = /points="[^"]+"/.exec(inset) ?? [];
    const points = [...outline.matchAll(/([\d.]+),([\d.]+)/g)];
    // The test picture is the survey's extent and a fifth more on every side.
    const xs = points.map(([, px]) => (Number(px) - x) / width);
    const ys = points.map(([, , py]) => (Number(py) - y) / height);
    for (const values of [xs, ys]) {
      // The picture spans 0.2 + 1 + 0.2 = 1.4 extents, so the perimeter must run from 0.143 to
      // 0.857 of its width and height.
      expect(Math.min(...values)).toBeCloseTo(0.2 / 1.4, 1);
      expect(Math.max(...values)).toBeCloseTo(1.2 / 1.4, 1);
    }
  });

  it('escapes every text and colour it is given', () => {
    const hostile = `<script>alert("1")</script> & 'x'`;
    const info = Object.fromEntries(Object.keys(testPropertyInfo).map((key) => [key, hostile]));
    // 39 is the smallest number of vertices that brings an appendix, so its pages are checked
    // along with the sheet.
    const pages = renderPremiumPlanPages(
      buildTestModel(39, { nameOf: () => hostile }),
      { ...testPropertyInfo, ...info },
      hostile,
      {
        ...fullCompanyInfo,
        nomeEmpresa: hostile,
        creaEmpresa: hostile,
        cnpj: hostile,
        primaryColor: '"><script>',
        secondaryColor: '"><script>',
        assinaturaDataUrl: 'data:image/png;"><script>',
      },
      'B',
      { numeroDocumento: hostile, folha: hostile },
    );
    expect(pages.join('').includes('<script')).toBe(false);
  });

  it('is empty for fewer than 3 vertices', () => {
    const model = buildMemorialModel(buildTestModel(4).vertices.slice(0, 2), []);
    // One empty page, not an empty list: callers can rely on a first element.
    expect(renderPremiumPlanPages(model, testPropertyInfo, '', undefined, 'B')).toEqual(['']);
  });

  it("takes the company's signature, unless it is given an empty one", () => {
    const render = (options: PlanSvgOptions) =>
      renderPremiumPlanSvg(
        buildTestModel(4),
        testPropertyInfo,
        testCoordinateSystem,
        fullCompanyInfo,
        'B',
        options,
      );
    // The caption tells the two cases apart: it names a visual signature only when an image is
    // drawn.
    expect(textsOf(render({}))).toContain('Assinatura visual do responsável técnico');
    expect(textsOf(render({ assinaturaDataUrl: '' }))).toContain('Assinatura do responsável técnico');
  });
});
