/*
 * Renders whole plans from test surveys and checks what a reader of the sheet would see. The
 * output goes through readSheet, which gives back the texts with their places, so the checks
 * compare printed words and positions instead of markup. Layout is tested by looking for colliding
 * texts and for texts outside the frames, content by working out distances, azimuths and bar
 * lengths anew from the vertices. Further cases cover the paging limit, escaping and surveys too
 * small for a plan.
 */
import { describe, expect, it } from 'vitest';
import { formatDecimal } from '../../../core/format/format';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import type { MemorialModel } from '../../../core/records';
import { type Frame, listCollisions, listTextsOutside, readSheet } from '../../planSheets.testkit';
import {
  buildTestModel,
  buildTestOutline,
  buildTestStrip,
  fullCompanyInfo,
  longPropertyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../../surveys.testkit';
import { renderPlanHtml, renderPlanPages, renderPlanSvg } from './planClassic';

/**
 * Each is x, y, width and height: header, drawing, side panel, title block. The numbers are
 * written out and not taken from the layout, so moving an area means changing them here too. The
 * drawing ends at 12 + 865 = 877, six units before the panel at 883.
 */
const frames: Frame[] = [
  [12, 12, 1166, 52],
  [12, 68, 865, 638],
  [883, 68, 295, 638],
  [12, 710, 1166, 120],
];

const textsOf = (svg = '') => readSheet(svg).texts.map(({ text }) => text);
const render = (model: MemorialModel) => renderPlanSvg(model, testPropertyInfo, testCoordinateSystem);

describe('classic plan', () => {
  it.each([3, 4, 13, 37, 38, 60, 300])(
    'keeps all texts of %d vertices apart and in their frames',
    (count) => {
      // The second round adds the picture and the full company to the certified names, so the
      // sparsest and the fullest sheet are both tried for each count.
      for (const nameOf of [undefined, sigefVertexName]) {
        const model = buildTestModel(count, { nameOf });
        const sheet = readSheet(
          renderPlanSvg(
            model,
            longPropertyInfo,
            testCoordinateSystem,
            nameOf && testSatelliteDataUrl,
            nameOf && fullCompanyInfo,
          ),
        );
        expect(listCollisions(sheet)).toEqual([]);
        expect(listTextsOutside(sheet, frames)).toEqual([]);
      }
    },
  );

  it('keeps the texts of a thin strip apart', () => {
    const model = buildMemorialModel(buildTestStrip(), []);
    const sheet = readSheet(render(model));
    expect(listCollisions(sheet)).toEqual([]);
    // With the unit a distance matches the labels on the drawing alone: table cells print the bare
    // number.
    const distances = model.segments.map(({ distance }) => `${formatDecimal(distance, 2)} m`);
    expect(sheet.texts.filter(({ text }) => distances.includes(text))).toHaveLength(4);
  });

  it('prints the coordinates, distances and azimuths of the survey', () => {
    const model = buildTestModel(13);
    const texts = textsOf(render(model));
    model.segments.forEach(({ from, to, azimuthDMS }, i) => {
      // The easting finds the table row, since the drawing prints no coordinates. The label is the
      // text before it and four more cells follow, hence the slice.
      const row = texts.indexOf(formatDecimal(from.e, 3));
      const distance = formatDecimal(Math.hypot(to.e - from.e, to.n - from.n), 2);
      expect(texts.slice(row - 1, row + 5)).toEqual([
        `P${i + 1}`,
        formatDecimal(from.e, 3),
        formatDecimal(from.n, 3),
        formatDecimal(from.h, 1),
        azimuthDMS,
        distance,
      ]);
      expect(texts).toContain(`${distance} m`);
    });
    const azimuths = texts.flatMap((text) => {
      const [, d, m, s] = /^(\d{3})°(\d\d)'(\d\d\.\d{4})"$/.exec(text) ?? [];
      return d ? [Number(d) + Number(m) / 60 + Number(s) / 3600] : [];
    });
    // atan2 counts counterclockwise from east, an azimuth clockwise from north: a side to the
    // north-west has 135°, and 90 - 135 + 360 = 315.
    const expected = model.segments.map(
      ({ from, to }) => (90 - (Math.atan2(to.n - from.n, to.e - from.e) * 180) / Math.PI + 360) % 360,
    );
    // Without this count the loop below would pass on a sheet that prints no azimuths.
    expect(azimuths.length).toBeGreaterThan(10);
    for (const azimuth of azimuths) {
      expect(Math.min(...expected.map((one) => Math.abs(one - azimuth)))).toBeLessThan(1e-6);
    }
  });

  it('lists 43 vertices, and all of them on further pages', () => {
    // The appendix begins again at P1, so with 30 rows a page P45 falls on its second page.
    const [sheet, ...appendix] = renderPlanPages(buildTestModel(45), testPropertyInfo, testCoordinateSystem);
    expect(textsOf(sheet)).toContain('Quadro com 43 de 45 vértices; P44 a P45: ver apêndice de coordenadas');
    expect(textsOf(appendix[1])).toContain('P45');
    const [almostWhole] = renderPlanPages(buildTestModel(44), testPropertyInfo, testCoordinateSystem);
    expect(textsOf(almostWhole)).toContain('Quadro com 43 de 44 vértices; P44: ver apêndice de coordenadas');
    expect(renderPlanPages(buildTestModel(43), testPropertyInfo, testCoordinateSystem)).toHaveLength(1);
  });

  it('shows certified codes whole and no survey name below them', () => {
    const texts = textsOf(render(buildTestModel(5, { nameOf: sigefVertexName })));
    // Once at the vertex and once in the table.
    expect(texts.filter((text) => text === 'DMW7-M-0102')).toHaveLength(2);
    expect(texts.some((text) => text.startsWith('('))).toBe(false);
    expect(textsOf(render(buildTestModel(5)))).toContain('(PT001)');
  });

  it.each([
    [10, 2000],
    [3, 3],
    [50_000, 40_000],
  ])('draws a scale bar as long as it says for %d × %d m', (width, height) => {
    const corners = [
      [0, 0],
      [width, 0],
      [width, height],
      [0, height],
    ] as const;
    const svg = render(buildTestOutline(corners, { e: 500_000, n: 8_000_000 }));
    // The drawing's 865 × 638 units less its margins. The tighter side decides: 10 × 2000 m gives
    // 472.12 / 2000 = 0.236 units per metre.
    const scale = Math.min(640.1 / width, 472.12 / height);
    // The baseline of the bar's numbers: the drawing ends at 706, the bar starts 22 above that and
    // the numbers stand 15 below its top.
    const ticks = readSheet(svg).texts.filter(({ y }) => y === 699);
    const [zero, , full] = ticks;
    expect(full!.x - zero!.x).toBeCloseTo(
      Number.parseFloat(full!.text.replaceAll('.', '').replace(',', '.')) * scale,
      1,
    );
    expect(listCollisions(readSheet(svg))).toEqual([]);
  });

  it('escapes every text it is given', () => {
    const hostile = `<script>alert("1")</script> & 'x'\u0007`;
    const info = Object.fromEntries(Object.keys(testPropertyInfo).map((key) => [key, hostile]));
    const model = buildTestModel(4, { nameOf: () => hostile });
    const html = renderPlanHtml(
      model,
      { ...testPropertyInfo, ...info },
      hostile,
      `data:image/png;base64,"><script>`,
      { ...fullCompanyInfo, nomeEmpresa: hostile, logoDataUrl: `data:image/png;${hostile}` },
    );
    // No text of a page may hold a control character: the sheet is read as XML too.
    expect(/<script|\u0007/.test(html)).toBe(false);
    // The control character has become a blank; everything else reads as it was given.
    expect(textsOf(html)).toContain(`<script>alert("1")</script> & 'x' `);
  });

  it('names no system for a local grid', () => {
    const texts = textsOf(renderPlanSvg(buildTestModel(4), testPropertyInfo, ''));
    expect(texts).toContain('Coordenadas planas.');
  });

  it('is empty for fewer than 3 vertices', () => {
    const model = buildMemorialModel(buildTestModel(4).vertices.slice(0, 2), []);
    expect([render(model), renderPlanHtml(model, testPropertyInfo, '')]).toEqual(['', '']);
  });
});
