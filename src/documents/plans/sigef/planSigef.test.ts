/*
 * Renders whole SIGEF plans from made-up surveys and checks what can be read off the finished
 * sheets. Most cases build a model, render it through the helpers below, and read the texts back
 * from the SVG to look for collisions, missing values or wrong sheet numbers. Others call the
 * vertex rows and the coordinate panel directly, where a rule is easier to pin down with exact
 * numbers. The printed HTML and the PDF pages are compared with the same counts, since both come
 * from one drawing.
 */
import { describe, expect, it } from 'vitest';
import type { NeighbourParcel } from '../../../core/earth/publicFeature';
import { formatDistance } from '../../../core/format/format';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import type { MemorialModel } from '../../../core/records';
import { readCoordinateSystem } from '../../../core/systems/coordinateSystem';
import { latLonToUtm, utmToLatLon } from '../../../core/systems/utmCoordinates';
import { boxOfPoints, overlaps } from '../../labels/labelBoxes';
import { type Frame, listCollisions, listTextsOutside, readSheet } from '../../planSheets.testkit';
import {
  buildTestCapture,
  buildTestModel,
  buildTestOutline,
  buildTestStrip,
  fullCompanyInfo,
  longPropertyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../surveys.testkit';
import { renderPremiumPlanSvg } from '../premium/planPremium';
import { drawingBox, fitToSheet } from '../upright/sheetFit';
import { renderSigefPlanPages, renderSigefPlanSheetHtml, type SigefPlan } from './planSigef';
import { renderCoordinatePanel } from './sigefCoordinatePanel';
import { choosePanelMode, panelMeasures, placeCoordinatePanel } from './sigefPanelPlace';
import { buildPlanSheetVertexRows, describeFigures } from './sigefVertexRows';

/**
 * Read as left, top, width and height, the frames stack without touching: the second ends at 58 +
 * 846 = 904 and the third starts at 907.
 */
const frames: Frame[] = [
  [14, 14, 814, 40],
  [14, 58, 814, 846],
  [14, 907, 814, 16],
  [14, 926, 814, 250],
];

/** The plan's first sheet. */
function render(model: MemorialModel, more: Partial<SigefPlan> = {}): string {
  // `more` is spread last, so a test can replace the info or the system as well as add a
  // background or neighbours.
  const plan = { model, info: testPropertyInfo, coordinateSystem: testCoordinateSystem, ...more };
  // With fewer than 3 vertices there are no pages and this is undefined in spite of the type; the
  // last test counts on that.
  return renderSigefPlanPages(plan)[0]!;
}
/**
 * Keeps the order in which the sheet's texts are read, so a value can be found as the text right
 * after its heading.
 */
const textsOf = (svg: string) => readSheet(svg).texts.map(({ text }) => text);
/**
 * The match ends at the first closing group tag after the clip's id, which leaves out the circle
 * that the legend draws to explain the mark. Without a circle the result is undefined, not 0.
 */
const countPointMarks = (svg: string) =>
  /id="sigefDrawing".*?<\/g>/s.exec(svg)?.[0].match(/<circle/g)?.length;

/** A square parcel beside the property, its middle so many metres away from the property's. */
function parcelBeside(
  { centroid }: MemorialModel,
  label: string,
  east: number,
  north: number,
): NeighbourParcel {
  const corners = [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ] as const;
  // The corners lie 200 m from the parcel's middle on both axes, which makes a square of 400 m.
  // The zone is fixed, so the model has to lie in 22S too.
  const ring = corners.map(([x, y]): [number, number] => {
    const { lat, lon } = utmToLatLon(centroid.e + east + 200 * x, centroid.n + north + 200 * y, '22S');
    // Longitude comes first, the order in which the plan takes these points apart, whatever the
    // field's name suggests.
    return [lon, lat];
  });
  return { label, ringsLatLon: [ring] };
}

/** Degrees of a printed angle such as -16°40'03.5". */
function parseAngle(text: string): number {
  // Text of another form leaves every part undefined and the result NaN, which fails the
  // comparisons. The sign is matched apart from the degrees, as it would be lost in "-0°30'". For
  // -16°40'03.5" the sum 16 + 0.66667 + 0.00097 is negated to -16.66764.
  const [, sign, degrees, minutes, seconds] = /^(-?)(\d+)°(\d\d)'(\d\d\.\d+)"$/.exec(text) ?? [];
  const value = Number(degrees) + Number(minutes) / 60 + Number(seconds) / 3600;
  return sign ? -value : value;
}

/**
 * Dots group the thousands and a comma marks the decimals: "8.244.057,069" becomes 8244057.069.
 */
const parseNumber = (text: string) => Number(text.replaceAll('.', '').replace(',', '.'));

// In the first case the two plans differ on purpose: with a separate ellipsoidal height the SIGEF
// plan names that one, while the topographic plan still calls its heights orthometric.
it.each([
  [{ ellipsoidalH: 693.8 }, 'Ortométricas', 'SIRGAS 2000 · altitudes elipsoidais'],
  [{ isOrthometric: true }, 'Ortométricas', 'SIRGAS 2000 · altitudes ortométricas'],
  [{ isEllipsoidal: true }, 'Elipsoidais', 'SIRGAS 2000 · altitudes elipsoidais'],
  [{}, undefined, 'SIRGAS 2000'],
] as const)('both plans of heights like %o say what these count from', (change, topographic, sigef) => {
  const model = buildTestModel(8);
  // Changes the model's own vertices in place, so it has to happen before either plan is rendered.
  for (const vertex of model.vertices) Object.assign(vertex, { h: 700, ...change });
  const plan = renderPremiumPlanSvg(model, testPropertyInfo, testCoordinateSystem, fullCompanyInfo, 'B');
  const texts = textsOf(plan);
  // Without the heading `indexOf` gives -1, and the text after it is `texts[0]`. Expecting that
  // very text is how the last case checks that the heading is absent.
  expect(texts[texts.indexOf('ALTITUDES') + 1]).toBe(topographic ?? texts[0]);
  expect(textsOf(render(model))).toContain(sigef);
});

describe('SIGEF plan sheet', () => {
  // The counts start at 3, the fewest that give a sheet.
  it.each([3, 4, 13, 37, 38, 60, 300])(
    'keeps all texts of %d vertices apart and in their frames',
    (count) => {
      // The pass without names draws a bare plan; the one with SIGEF codes adds the long texts,
      // the company, the picture and the neighbours.
      for (const nameOf of [undefined, sigefVertexName]) {
        const model = buildTestModel(count, { nameOf });
        // One name without spaces, one long name of many words, and one empty name, for which only
        // the parcel's outline is drawn.
        const neighbours = [
          parcelBeside(model, 'TO-1707405-F1A2B3C4D5E6F7A8B9C0D1E2F3A4B5C6', -550, 100),
          parcelBeside(model, 'Fazenda Santa Rita dos Albuquerque de Vasconcelos', 100, 520),
          parcelBeside(model, '', 500, 0),
        ];
        const background = { ...buildTestCapture(model.vertices), imgW: 900, imgH: 1100 };
        const rich = { info: longPropertyInfo, company: fullCompanyInfo, background, neighbours };
        const sheet = readSheet(render(model, nameOf && rich));
        expect(listCollisions(sheet)).toEqual([]);
        expect(listTextsOutside(sheet, frames)).toEqual([]);
      }
    },
  );

  it('keeps the texts of a thin strip apart', () => {
    const sheet = readSheet(render(buildMemorialModel(buildTestStrip(), [])));
    expect(listCollisions(sheet)).toEqual([]);
  });

  it("keeps the legend off the picture's credit where a file gives its system a long name", () => {
    // So many vertices also bring the note on unnamed ones into the legend, which makes it longer.
    const model = buildTestModel(300);
    const background = { ...buildTestCapture(model.vertices), imgW: 900, imgH: 1100 };
    const coordinateSystem = 'Levantamento Fazenda Boa Esperança UTM zone 22S';
    expect(listCollisions(readSheet(render(model, { background, coordinateSystem })))).toEqual([]);
  });

  it('prints every side and position of the survey', () => {
    const model = buildTestModel(13);
    const rows = buildPlanSheetVertexRows(model, testCoordinateSystem);
    model.segments.forEach(({ from: { e, n, h }, to }, i) => {
      const row = rows[i]!;
      // `atan2` counts counterclockwise from east, a bearing clockwise from north. A side due west
      // has 180 there, and (90 - 180 + 360) % 360 gives 270.
      const bearing = (90 - (Math.atan2(to.n - n, to.e - e) * 180) / Math.PI + 360) % 360;
      // In seconds: half of the last printed tenth, with a little left for floating point.
      expect(Math.abs(parseAngle(row.azi) - bearing) * 3600).toBeLessThan(0.0501);
      expect(parseNumber(row.dist)).toBeCloseTo(Math.hypot(to.e - e, to.n - n), 1);
      expect([row.e, row.nn, row.z].map(parseNumber)).toEqual([
        Number(e.toFixed(3)),
        Number(n.toFixed(3)),
        Number(h.toFixed(2)),
      ]);
      // Rounding to the thousandth is off by up to 1.5 cm on each axis, which makes about 2.2 cm
      // along the diagonal, hence the limit of 0.023.
      const back = latLonToUtm(parseAngle(row.lat), parseAngle(row.lon), '22S');
      // A thousandth of a second is 3 cm.
      expect(Math.hypot(back.e - e, back.n - n)).toBeLessThan(0.023);
    });
  });

  it.each([
    ['', 1000, 5000],
    // Taken for a place in a zone, these numbers would lie in Roraima and in Argentina.
    ['SIRGAS 2000 / UTM zone 20N', 1000, 5000],
    [testCoordinateSystem, 50_000, 8_000_000],
    // A town's own grid: in zone 22S these numbers lie in Antarctica.
    [testCoordinateSystem, 150_000, 250_000],
  ])('draws and lists no degrees for a grid that lies nowhere (%s, E %d)', (system, e, n) => {
    const corners = [
      [0, 0],
      [90, 5],
      [80, 70],
      [5, 60],
    ] as const;
    const svg = render(buildTestOutline(corners, { e, n }), { coordinateSystem: system });
    // Catches degrees in any form: a printed angle, the central meridian, or the legend of the
    // graticule.
    expect(textsOf(svg).filter((text) => /°|MC|Grade/.test(text))).toEqual([]);
  });

  it('gives the extent of a rectangular lot the length of its sides', () => {
    // The sides are 15.825 and 12.665 long. Ending in a 5 at the third decimal, they could round
    // to different hundredths if the extent and the side were computed in different ways.
    const [west, south, east, north] = [457_500.137, 8_244_057.069, 457_515.962, 8_244_069.734];
    const corners = [
      [west, south],
      [west, north],
      [east, north],
      [east, south],
    ] as const;
    const model = buildTestOutline(corners);
    const texts = textsOf(render(model));
    // The ring starts in the southwest and runs north first, so its first side is the western one
    // and its second the northern one.
    const [westSide, northSide] = model.segments.map(({ distance }) => formatDistance(distance));
    expect(texts[texts.indexOf('EXTENSÃO E') + 1]).toBe(northSide);
    expect(texts[texts.indexOf('EXTENSÃO N') + 1]).toBe(westSide);
  });

  it('never prints an azimuth of 360° and marks values that are no numbers', () => {
    // The first side leads 100 m north and a billionth of a metre west. Its bearing is a hair
    // under 360°, which rounding to tenths of a second would turn into 360°00'00.0".
    const { vertices } = buildTestOutline([
      [500_000, 8_000_000],
      [500_000 - 1e-9, 8_000_100],
      [500_200, 8_000_000],
    ]);
    const model = buildMemorialModel(
      vertices.map((vertex, i) => (i === 2 ? { ...vertex, h: Number.NaN } : vertex)),
      [],
    );
    const [first, , last] = buildPlanSheetVertexRows(model, testCoordinateSystem);
    expect(first?.azi).toBe(`0°00'00.0"`);
    expect(last?.z).toBe('—');
  });

  it.each([
    [20, 20, 338, 'full'],
    [21, 20, 338, 'compact'],
    [20, 20, 314, 'compact'],
    [50, 5, 338, 'summary'],
    [50, 20, 160, 'summary'],
    [50, 20, 144, 'mini'],
    [50, 20, 139, undefined],
  ])('shows %d vertices in a panel of %d rows and %d units as %s', (count, capacity, width, mode) => {
    // The height follows from the capacity: 20 rows give 40 + 190 + 40 = 270 units, 5 rows only
    // 127.5. One vertex more than the capacity, or a narrower panel, already rules out the full
    // table.
    expect(choosePanelMode(count, capacity, width, 40 + capacity * 9.5 + 40)).toBe(mode);
  });

  it.each([145, 155, 200, 340])('covers no text of a panel in a corner %d units wide', (width) => {
    const row = buildPlanSheetVertexRows(buildTestModel(3), testCoordinateSystem)[0]!;
    // Fifty copies of one row are enough here, because only the room they take matters.
    const content = {
      rows: Array(50).fill(row),
      figures: describeFigures(buildTestModel(50)),
      sheetCount: 3,
    };
    for (let height = 50; height < 200; height += 5) {
      const { x0, y0 } = drawingBox;
      // Two boxes that together cover the drawing except for its upper left corner and a gap of
      // 16, so the panel can only go there.
      const others = [
        { ...drawingBox, x0: x0 + width + 16 },
        { ...drawingBox, y0: y0 + height + 16 },
      ];
      const panel = placeCoordinatePanel(50, [], others);
      // A corner too small for any panel gives no markup and passes; the heights run from 50 to
      // 195.
      const svg = panel ? renderCoordinatePanel(panel, content, 'paper') : '';
      expect(listCollisions(readSheet(svg))).toEqual([]);
    }
  });

  it('ends the fullest table above the note below it', () => {
    const panel = placeCoordinatePanel(41, [], [])!;
    expect(panel.mode).toBe('full');
    const { header, tableHead, row, footer } = panelMeasures;
    // The box must hold its header, the table's head, 41 rows and the footer, or the last row
    // would run into the note.
    expect(panel.box.y1 - panel.box.y0).toBeGreaterThanOrEqual(header + tableHead + 41 * row + footer);
  });

  it('moves the table to further sheets where the panel has no room for it', () => {
    const model = buildTestModel(150);
    const plan = { model, info: testPropertyInfo, coordinateSystem: testCoordinateSystem };
    const [first, ...table] = renderSigefPlanPages(plan).map(textsOf);
    expect(first).toContain('Fl. 01/06');
    const numbers = ['Fl. 02/06', 'Fl. 03/06', 'Fl. 04/06', 'Fl. 05/06', 'Fl. 06/06'];
    const findNumber = (text: string) => /^Fl\. \d\d\/\d\d$/.test(text);
    expect(table.map((texts) => texts.find(findNumber))).toEqual(numbers);
    const labels = buildPlanSheetVertexRows(model, testCoordinateSystem).map(({ label }) => label);
    const listed = table.map((texts) => texts.filter((text) => labels.includes(text)));
    // Equality of the joined lists shows that each vertex is listed once and in the survey's
    // order, across the breaks between sheets.
    expect(listed.flat()).toEqual(labels);
    // Four full sheets of 34 make 136, and the remaining 14 complete the 150.
    expect(listed.map(({ length }) => length)).toEqual([34, 34, 34, 34, 14]);
    const hasTotals = (text: string) => text.startsWith('Área total');
    expect(table.map((texts) => texts.some(hasTotals))).toEqual([false, false, false, false, true]);

    const strip = { ...plan, model: buildMemorialModel(buildTestStrip(), []) };
    expect(renderSigefPlanPages(strip)).toHaveLength(1);
    expect(textsOf(render(strip.model))).toContain('Fl. 01/01');
  });

  it("never prints a neighbouring parcel's name into the property, which would cover it", () => {
    const square = [
      [-200, -200],
      [-200, 200],
      [200, 200],
      [200, -200],
    ] as const;
    const origin = buildTestModel(4).centroid;
    const model = buildTestOutline(square, origin);
    // The same fit as the plan's own, so the property's box is in the units in which the names are
    // read back.
    const { toSheet } = fitToSheet(model.vertices, readCoordinateSystem(testCoordinateSystem));
    const property = boxOfPoints(model.vertices.map(toSheet));
    // The property reaches from -200 to 200. The parcels run from one that just touches its
    // western side to one that spans -350 to 50 and lies partly beneath it.
    const printed = [-400, -300, -250, -200, -150].flatMap((east) => {
      const svg = render(model, { neighbours: [parcelBeside(model, '5218805', east, 0)] });
      return readSheet(svg).texts.filter(({ text }) => text === '5218805');
    });
    // Without this, a plan that prints no name at all would pass the check below.
    expect(printed.length).toBeGreaterThan(2);
    for (const { corners } of printed) expect(overlaps(boxOfPoints(corners), property)).toBe(false);
  });

  it('has the same sheet and table as a page to print', () => {
    const model = buildTestModel(150);
    const html = renderSigefPlanSheetHtml(model, testPropertyInfo, testCoordinateSystem);
    expect(html).toContain(render(model));
    // The piece before the first table sheet holds the drawing and is dropped.
    const sheets = html.split('class="sheet"').slice(1);
    // Only rows of the body are counted, since those of the head start with `<th`. It relies on
    // the first column having no class of its own.
    expect(sheets.map((sheet) => sheet.match(/<tr><td>/g)?.length)).toEqual([34, 34, 34, 34, 14]);
    expect(sheets.at(-1)).toMatch(/Fl\. 06\/06.*Área total/s);
  });

  it('says how to find a vertex that the drawing has no room to name', () => {
    const note = 'Vértice sem nome: na ordem do quadro';
    // So few that the panel holds all of them, but most stand a metre or two apart at one end.
    const brook = Array.from({ length: 26 }, (_, i) => [1.5 * i, 3 * (i % 2)] as const);
    const narrow = buildTestOutline([...brook, [60, 2000], [40, 2400], [10, 2400], [-10, 2000]]);
    // With 30 vertices the table needs no further sheet, so the note must come from the crowding
    // alone: the far corners 2400 m away shrink the zigzag until its names no longer fit.
    expect(textsOf(render(narrow))).toEqual(expect.arrayContaining([note, 'Fl. 01/01']));
    expect(textsOf(render(buildTestModel(300)))).toContain(note);
    expect(textsOf(render(buildTestModel(13)))).not.toContain(note);
  });

  it('prints certified codes whole and tells monuments from points', () => {
    const svg = render(buildTestModel(9, { nameOf: sigefVertexName }));
    const texts = textsOf(svg);
    for (let i = 0; i < 9; i++) {
      // Once beside the vertex and once in the panel. The whole text is compared, so a shortened
      // code wouldn't count.
      expect(texts.filter((text) => text === sigefVertexName(i))).toHaveLength(2);
    }
    // The other three of the nine vertices are monuments and get triangles.
    expect(countPointMarks(svg)).toBe(6);
  });

  it('tells monuments by their names in the survey where it numbers the vertices itself', () => {
    // Four names have an M standing by itself; in "MP 4" the M is part of a longer word, so the
    // other five get circles.
    const { vertices } = buildTestModel(9, { nameOf: (i) => (i < 4 ? `M-0${i}` : `MP ${i}`) });
    const svg = render(buildMemorialModel(vertices, []));
    expect(textsOf(svg)).toContain('P9');
    expect(countPointMarks(svg)).toBe(5);
  });

  it('says in its legend what stands for a virtual vertex', () => {
    const nameOf = (letters: string) => (i: number) => `DMW7-${letters[i]}-000${i + 1}`;
    const explain = (names: (i: number) => string) =>
      textsOf(render(buildTestModel(4, { nameOf: names }))).find((text) => text.includes('tipo P'));
    // The third of these codes has the V. In the last case "V-1" is no SIGEF code, so its letter
    // is only a surveyor's own numbering.
    expect(explain(nameOf('MPVP'))).toBe('Vértice tipo P (ponto) ou V (virtual)');
    expect(explain(nameOf('MPPP'))).toBe('Vértice tipo P (ponto)');
    expect(explain((i) => `V-${i + 1}`)).toBe('Vértice tipo P (ponto)');
  });

  it('names the datum of its degrees, not that of the metres', () => {
    const texts = textsOf(render(buildTestModel(4), { coordinateSystem: 'SAD 69 / UTM zone 22S' }));
    expect(texts).toContain('Grade lat/long (graus) — SIRGAS 2000');
    expect(texts).toContain('SAD 69 / UTM fuso 22S · MC -51°');
  });

  it('escapes every text it is given', () => {
    const hostile = `<script>alert("1")</script> & 'x'`;
    // Replaces every field of the info, so a field added to the test data later is covered as
    // well.
    const info = Object.fromEntries(Object.keys(testPropertyInfo).map((key) => [key, hostile]));
    const model = buildTestModel(40, { nameOf: () => hostile });
    const plan = {
      model,
      info: { ...testPropertyInfo, ...info },
      coordinateSystem: hostile,
      company: { ...fullCompanyInfo, nomeEmpresa: hostile },
      background: { ...buildTestCapture(model.vertices), dataUrl: '"><script>', imgW: 900, imgH: 1100 },
      neighbours: [parcelBeside(model, hostile, 100, 520)],
    };
    const html = renderSigefPlanSheetHtml(
      model,
      plan.info,
      hostile,
      plan.company,
      plan.background,
      plan.neighbours,
    );
    // The printed page and the PDF pages build their tables in different ways, so both are
    // searched.
    expect([html, ...renderSigefPlanPages(plan)].join('')).not.toContain('<script');
  });

  it('is empty for fewer than 3 vertices', () => {
    // The vertices are cut before the model is built, so its segments and area belong to the two
    // that are left.
    const model = buildMemorialModel(buildTestModel(4).vertices.slice(0, 2), []);
    expect(render(model)).toBeUndefined();
    expect(renderSigefPlanSheetHtml(model, testPropertyInfo, testCoordinateSystem)).toBe('');
  });
});
