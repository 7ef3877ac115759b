/*
 * Checks the layout of the simple photo report on the items it returns, without making a PDF.
 * layout builds the report of a single point, and textsOf and linesOf reduce a page to its texts,
 * so that wording, positions and measured widths can be compared. The first page is the cover;
 * those of the point follow.
 */
import { expect, test } from 'vitest';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { emptyCompanyInfo } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { measureText } from '../print/measureText';
import { type PaperImage, type PaperPage, type PaperText, pointsToMm } from '../print/paper';
import { layoutPhotoReport } from './simplePhotoPages';

const point = testPoint(654321.1236, 8123456.5, { name: 'M-01' });
const photo = { dataUrl: 'data:image/jpeg;base64,AA', size: { w: 1000, h: 500 } };

function layout(entry: { note?: string; size?: { w: number; h: number } }, nomeImovel = 'Sítio Boa Vista') {
  const info = { ...emptyPropertyInfo, nomeImovel };
  return layoutPhotoReport([{ point, ...photo, ...entry }], info, emptyCompanyInfo);
}

const textsOf = (page: PaperPage) => page.filter((item): item is PaperText => item.kind === 'text');
const linesOf = (page: PaperPage) => textsOf(page).map(({ text }) => text);

// The box is 174 by 180 mm at (18, 44). The wide photo is scaled by 174 / 1000 to 174 by 87 and
// moved down by (180 - 87) / 2 = 46.5; the tall one by 180 / 1200 to 90 by 180 and moved right by
// 42.
test.each([
  [
    { w: 1000, h: 500 },
    { x: 18, y: 90.5, width: 174, height: 87 },
  ],
  [
    { w: 600, h: 1200 },
    { x: 60, y: 44, width: 90, height: 180 },
  ],
])('a photo of %o fills its box', (size, place) => {
  const image = layout({ size })[1]!.find((item): item is PaperImage => item.kind === 'image');
  expect(image).toMatchObject(place);
});

test('the cover counts the photos and a photo that cannot be read leaves its box', () => {
  // An explicit undefined overrides the size that photo brings, because layout spreads the entry
  // last.
  const [cover, page, ...more] = layout({ size: undefined, note: '  ' }, ' ');
  expect(more).toEqual([]);
  expect(linesOf(cover!)).toEqual(expect.arrayContaining(['Imóvel não identificado', '—', '1']));
  expect(linesOf(page!)).toEqual(
    expect.arrayContaining(['Vértice: M-01', '654.321,124 m', '8.123.456,500 m', '[Foto não disponível]']),
  );
  expect(linesOf(page!)).not.toContain('OBSERVAÇÃO');
});

test('a long note goes on over further pages without losing a word', () => {
  // Every ninetieth word starts a new paragraph, so both line breaks and wrapping are covered.
  const words = Array.from({ length: 2500 }, (_, i) => `${i % 90 ? ' ' : '\n'}palavra${i}`);
  const pages = layout({ note: words.join('') }).slice(1);
  expect(pages.length).toBeGreaterThan(2);
  const printed = pages.flatMap(textsOf).filter(({ text }) => text.startsWith('palavra'));
  expect(
    printed
      .map(({ text }) => text)
      .join(' ')
      .split(/\s+/),
  ).toEqual(words.map((word) => word.trim()));
  expect(Math.max(...printed.map(({ y }) => y))).toBeLessThan(285);
});

test('long names stay within the paper', () => {
  const name = 'Fazenda Nossa Senhora da Conceição Aparecida do Ribeirão das Três Barras '.repeat(2);
  for (const { text, x, anchor, ...font } of layout({}, name).flatMap(textsOf)) {
    // Texts are placed by their anchor, so the left edge has to be worked out from the measured
    // width. The limit is a hair under the margin of 18 to allow for rounding.
    const width = pointsToMm(measureText(text, font));
    const left = { start: x, middle: x - width / 2, end: x - width }[anchor ?? 'start'];
    expect(left).toBeGreaterThanOrEqual(17.99);
  }
});
