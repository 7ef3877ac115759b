/*
 * Prints the SIGEF memorial to PDF and reads the pages back to check what stands on them. Two
 * engines are covered, the typeset one and a plain one drawn as SVG pages; cases run through
 * `engines` hold for both, the others try the typeset export. Texts are compared without blanks in
 * many places, because line ends and columns change the blanks of the printed text.
 */
import { expect, test } from 'vitest';
import { formatArea, formatCoordinate, formatDecimal, formatDistance } from '../../../core/format/format';
import { buildDocumentContext } from '../../../core/memorial/documentContext';
import type { CompanyInfo, PropertyInfo } from '../../../core/records';
import { renderPaperSvg } from '../../../print/paperSvg';
import { renderSvgPagesPdf } from '../../../print/pdf/svgPdf';
import { exportMemorialSigefDocumentPdf } from '../../exportMemorials';
import { dropBlanks, findTextFaults, joinPages, type PrintedPage, readPdf } from '../../pdf.testkit';
import {
  buildTestModel,
  fullCompanyInfo,
  listedPropertyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../surveys.testkit';
import { buildPerimeterDescription, renderMemorialSigefText } from './memorialSigef';
import { layoutPlainSigefMemorial } from './memorialSigefPlain';
import { MemorialSigefPendingError } from './memorialSigefReadiness';

/**
 * Vertices get SIGEF codes instead of P1, P2, so the names printed in table and sentences have
 * their real length.
 */
function buildContext(
  count: number,
  info: PropertyInfo = testPropertyInfo,
  company: CompanyInfo = fullCompanyInfo,
) {
  const polygon = buildTestModel(count, { nameOf: sigefVertexName });
  return buildDocumentContext({
    polygon,
    info,
    companyInfo: company,
    parsedData: {
      info: { name: 'Levantamento', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
      points: polygon.vertices,
      format: 'LS7',
    },
  });
}

type Context = ReturnType<typeof buildContext>;

/**
 * The plain engine lays out the pages, draws each as SVG and binds them into one PDF.
 */
const engines: [string, (context: Context) => Promise<Uint8Array>][] = [
  ['typeset', exportMemorialSigefDocumentPdf],
  [
    'plain',
    (context) => renderSvgPagesPdf(layoutPlainSigefMemorial(context).map(renderPaperSvg), 'portrait'),
  ],
];

test.each(engines)('%s: every sentence and every row of the context is printed', async (_, print) => {
  const context = buildContext(57);
  const pages = await readPdf(await print(context));
  // Running head and footer are removed before the pages are joined; otherwise a sentence that
  // goes on overleaf would be cut by them and not be found.
  const text = dropBlanks(joinPages(pages.map(dropFurniture)));
  for (const sentence of buildPerimeterDescription(context)) expect(text).toContain(dropBlanks(sentence));
  context.vertices.forEach((vertex, i) => {
    const row = [
      context.segments[i]!.fromLabel,
      formatCoordinate(vertex.e),
      formatCoordinate(vertex.n),
      formatDecimal(vertex.h, 3),
    ];
    // The four cells must follow each other directly, so a row with swapped columns or a foreign
    // height fails.
    expect(text).toContain(row.join(''));
  });
  expect(text).toContain(dropBlanks(formatArea(context.area)));
  expect(text).toContain(dropBlanks(formatDistance(context.perimeter)));
});

/** Without running head and footer, which stand between the halves of a sentence. */
function dropFurniture(page: PrintedPage): PrintedPage {
  // The bounds lie just inside the running head near the top and the footer at 798. Moving either
  // of them in the styles means adjusting these numbers.
  const items = page.items.filter((item) => item.y > 44 && item.y < 795);
  return { ...page, items, text: items.map((item) => item.text).join(' ') };
}

test.each(engines)('%s: with long names no text lies over another or leaves the paper', async (_, print) => {
  for (const company of [plainCompanyInfo, fullCompanyInfo]) {
    const pages = await readPdf(await print(buildContext(13, longPropertyInfo, company)));
    expect(pages.flatMap(findTextFaults)).toEqual([]);
  }
});

// "Encerrando assim" closes the description. With 12 vertices it stands on the page where the
// table begins; with 57 the table has left that page.
test('the table stands in blocks of 28 rows with a header each, from 13 vertices on a page of its own', async () => {
  const findTable = (pages: PrintedPage[]) =>
    dropBlanks(pages.find((page) => dropBlanks(page.text).includes('QUADRODECOORDENADAS'))!.text);
  const few = await readPdf(await exportMemorialSigefDocumentPdf(buildContext(12)));
  expect(findTable(few)).toContain('encerrandoassim');
  const many = await readPdf(await exportMemorialSigefDocumentPdf(buildContext(57)));
  expect(findTable(many)).not.toContain('encerrandoassim');
  // The part before the first header is cut off, so each remaining block starts with its rows. A
  // code counts as a row where a blank and a 6, the start of its E coordinate, follow it: 57 rows
  // fall into 28, 28 and 1.
  const blocks = joinPages(many).split('Vértice E (m) N (m) Alt. (m)').slice(1);
  expect(blocks.map((block) => block.match(/DMW7-[MP]-\d{4} 6/g)!.length)).toEqual([28, 28, 1]);
});

test('a company without a name signs as Velunor Engenharia', async () => {
  // `undefined` makes `buildContext` fall back to the test property.
  const [first] = await readPdf(
    await exportMemorialSigefDocumentPdf(buildContext(3, undefined, plainCompanyInfo)),
  );
  expect(first!.text).toContain('Velunor Engenharia Georreferenciamento · Topografia');
});

test('characters that the font lacks show as boxes, and accents typed apart join their letters', async () => {
  // NFD parts "ç" and "ã" into letter and mark, and the tab has to come out as a blank. The emoji
  // takes two UTF-16 units but must give one box, hence two boxes for the two unknown characters.
  const proprietario = 'João\tda Conceição 李🌾 ≥ γ'.normalize('NFD');
  const info = { ...testPropertyInfo, proprietario };
  const text = joinPages(await readPdf(await exportMemorialSigefDocumentPdf(buildContext(3, info))));
  expect(text).toContain('João da Conceição □□ ≥ γ');
});

test('a pending memorial is refused before anything is drawn', async () => {
  const context = buildContext(4, { ...testPropertyInfo, art: '' });
  // The export returns a promise, so its refusal is awaited; the text renderer throws at once and
  // needs a function around the call.
  await expect(exportMemorialSigefDocumentPdf(context)).rejects.toThrow(MemorialSigefPendingError);
  expect(() => renderMemorialSigefText(context)).toThrow(MemorialSigefPendingError);
});

test.each(engines)('%s: registrations typed without blanks stay on the paper', async (_, print) => {
  const pages = await readPdf(await print(buildContext(4, listedPropertyInfo)));
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  // Blanks are dropped from the printed text because a long registration is broken over several
  // lines.
  expect(dropBlanks(joinPages(pages))).toContain(listedPropertyInfo.matricula);
});
