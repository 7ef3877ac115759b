/*
 * Draws the upper part of the plain memorial straight onto the page through a shared pen. The
 * functions draw at the pen's current height and leave it below what they drew, so the order of
 * the calls is the order on the page. The identification turns the property's facts into label and
 * value pairs, sets them two abreast and moves down by the taller of the two. The totals then
 * close the block with a filled box of computed area and perimeter, beside which a declared area
 * may stand.
 */
import { formatDeclaredArea } from '../../core/declaredArea';
import { formatArea, formatDistance } from '../../core/format';
import { formatPlace, formatTextOrDash, replaceZoneWithFuso } from '../../core/formatText';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { splitEvery } from '../../core/splitEvery';
import { fitText } from '../../print/measureText';
import { drawFitted, mmToPoints, type PaperPen, paperColors, paperFrame } from '../../print/paper';
import { pickCompanyMark } from '../../print/reportFacts';
import { drawHeading, drawRule } from './memorialPlainBlocks';

/** What stands above the plain memorial's description: company and title, the property, its area and perimeter. */

const { left, right, width, middle } = paperFrame;
const { blue, navy, grey } = paperColors;

/**
 * In the paper's units, which mmToPoints turns into points wherever text has to be measured.
 */
const logoBox = { width: 50, height: 22 };
const besideLogo = left + logoBox.width + 4;
/** From the top of the company's place. */
const companyPlace = { nameMiddle: 13, rule: 26 };

/** The logo, the name, or the name beside the logo. */
export function drawCompany(pen: PaperPen, company: CompanyInfo | null | undefined): void {
  const { logo, name } = pickCompanyMark(company);
  // With neither logo nor name the pen stays where it is, so there is no gap and no rule above
  // what follows.
  if (!logo && !name) return;
  if (logo) {
    // A logo without a name stands in the middle of the paper, its left edge 25 before the centre.
    const x = name ? left : middle - logoBox.width / 2;
    pen.draw({ kind: 'image', x, y: pen.y, ...logoBox, dataUrl: logo });
  }
  if (name) {
    // Beside a logo the name begins 54 from the left edge and has the rest of the line. Alone it
    // is centred and has the full width.
    const place = logo ? { x: besideLogo, width: right - besideLogo } : { x: middle, width };
    drawCompanyName(pen, name, place, logo ? undefined : 'middle');
  }
  // The pen has not moved until here, so logo and name are both measured from the same top. The
  // rule at 26 falls 4 below the logo's 22.
  pen.y += companyPlace.rule;
  drawRule(pen, blue);
  pen.y += 8;
}

function drawCompanyName(
  pen: PaperPen,
  name: string,
  { x, width }: { x: number; width: number },
  anchor: 'middle' | undefined,
): void {
  // Two lines at most, at size 14 or whatever size fitText answers; that size has to be used for
  // drawing, since the lines were broken for it.
  const { lines, size } = fitText(name, mmToPoints(width), { size: 14, bold: true }, 2);
  const lineHeight = 6;
  // Keeps the block of lines centred on 13: one line stands at 13, two stand at 10 and 16.
  const firstY = pen.y + companyPlace.nameMiddle - ((lines.length - 1) / 2) * lineHeight;
  lines.forEach((text, i) => {
    pen.draw({ kind: 'text', text, x, y: firstY + i * lineHeight, size, bold: true, color: navy, anchor });
  });
}

export function drawTitle(pen: PaperPen): void {
  const style = { size: 16, bold: true, color: blue, anchor: 'middle' } as const;
  pen.draw({ kind: 'text', text: 'MEMORIAL DESCRITIVO', x: middle, y: pen.y, ...style });
  pen.y += 6;
  drawRule(pen, blue);
  pen.y += 7;
}

type Field = [label: string, value: string];

function listIdentification(info: PropertyInfo, coordinateSystem: string): Field[] {
  // Without an INCRA code the field is left out instead of showing a dash: eight fields give four
  // full rows, nine give a fifth row with one field.
  const incraCode: Field[] = info.codigoIncra ? [['CÓDIGO INCRA', info.codigoIncra]] : [];
  return [
    ['IMÓVEL', info.nomeImovel],
    ['PROPRIETÁRIO', info.proprietario],
    ['CPF/CNPJ', info.cpfCnpj],
    ['MATRÍCULA', info.matricula],
    ['MUNICÍPIO/UF', formatPlace(info)],
    ['COMARCA', info.comarca],
    ['TIPO DE SERVIÇO', info.tipoServico],
    ['SISTEMA DE COORD.', replaceZoneWithFuso(coordinateSystem)],
    ...incraCode,
  ];
}

const fieldWidth = 79;
/**
 * Its length also sets how many fields make a row, so the two cannot drift apart.
 */
const fieldLefts = [left, left + fieldWidth + 10];
const valueLineHeight = 3.5;
const leastRowHeight = 12;
/** Enough for two dozen heirs; a longer text gets smaller. */
const mostValueLines = 16;

/** Two fields a row. */
export function drawIdentification(pen: PaperPen, info: PropertyInfo, coordinateSystem: string): void {
  drawHeading(pen, 'Identificação do Imóvel');
  for (const row of splitEvery(listIdentification(info, coordinateSystem), fieldLefts.length)) {
    pen.makeRoom(leastRowHeight);
    const lineCounts = row.map((field, i) => drawField(pen, field, fieldLefts[i]!));
    // The longer value of the two decides. One line needs 10 and gets the least height, 12; two
    // lines take 13.5, sixteen take 62.5.
    pen.y += Math.max(leastRowHeight, 6.5 + valueLineHeight * Math.max(...lineCounts));
  }
}

/** A label over its value; answers how many lines the value takes. */
function drawField(pen: PaperPen, [label, value]: Field, x: number): number {
  const { lines, size } = fitText(
    formatTextOrDash(value),
    mmToPoints(fieldWidth),
    { size: 9 },
    mostValueLines,
  );
  pen.draw({ kind: 'text', text: label, x, y: pen.y, size: 9, bold: true, color: grey });
  const firstY = pen.y + 4.3;
  lines.forEach((text, line) => {
    pen.draw({ kind: 'text', text, x, y: firstY + line * valueLineHeight, size, color: navy });
  });
  return lines.length;
}

const totalsHeight = 18;
/**
 * The box and a gap of 4 below it, asked for together and later passed over together.
 */
const totalsRoom = totalsHeight + 4;
/** The computed figures, and beside them the area that the owner declared. */
const totalsColumns = {
  computed: { x: left + 4, width: 84, bold: true },
  declared: { x: left + 90, width: 78, bold: false },
};

/** In a box. */
export function drawTotals(
  pen: PaperPen,
  { area, perimeter }: MemorialModel,
  { areaDeclared }: PropertyInfo,
): void {
  pen.y += 2;
  pen.makeRoom(totalsRoom);
  pen.draw({ kind: 'rect', x: left, y: pen.y, width, height: totalsHeight, fill: '#eff6ff', stroke: blue });
  // Both lines lie within the box, which is 18 high.
  const [firstLine, secondLine] = [pen.y + 7, pen.y + 13];
  const write = (text: string, y: number, { x, width, bold }: typeof totalsColumns.computed) =>
    drawFitted(pen, width, { text, x, y, bold, size: 10, color: navy });
  write(`Área Total: ${formatArea(area)}`, firstLine, totalsColumns.computed);
  write(`Perímetro: ${formatDistance(perimeter)}`, secondLine, totalsColumns.computed);
  // Stands on the line of the computed area, so that the two can be compared; the computed column
  // ends 2 before this one begins.
  if (areaDeclared) {
    write(`Área Declarada: ${formatDeclaredArea(areaDeclared, area)}`, firstLine, totalsColumns.declared);
  }
  pen.y += totalsRoom;
}
