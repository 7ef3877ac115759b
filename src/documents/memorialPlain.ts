/*
 * Draws the whole memorial with a pen that writes straight onto paper pages, from the company's
 * mark down to the signature. Every block starts at pen.y and moves it on by what it used, so the
 * order of the calls is the order on paper and a block that forgot to move it would be overprinted
 * by the next. Positions and widths are in millimetres while font sizes are in points, which is
 * why widths are converted before text is measured. The page numbers come last, once all the pages
 * exist.
 */
import { formatDeclaredArea } from '../core/declaredArea';
import { formatArea, formatCoordinate, formatDistance } from '../core/format';
import { formatPlace, formatTextOrDash, replaceZoneWithFuso, signingPlaceAndDate } from '../core/formatText';
import { memorialPlaceholders } from '../core/memorialPlaceholders';
import { declareVertexSources } from '../core/memorialSentences';
import type { CompanyInfo, MemorialModel, MemorialSegment, PropertyInfo, SurveyPoint } from '../core/records';
import { registrationLabels } from '../core/registrationLabels';
import { splitEvery } from '../core/splitEvery';
import { formatHeight } from '../core/vertexHeights';
import { getVertexLabel } from '../core/vertexNames';
import { pickCompanyMark } from '../print/companyIdentity';
import { fitText } from '../print/measureText';
import {
  createPaperPen,
  drawFitted,
  mmToPoints,
  numberPages,
  type PaperPage,
  type PaperPen,
  paperColors,
  paperFrame,
} from '../print/paper';
import type { PaperColumn } from '../print/paperTable';
import { listBoundarySentences } from './boundarySentences';
import { drawHeading, drawParagraphs, drawRule, drawTable } from './memorialPlainBlocks';

const { left, right, width, middle } = paperFrame;
const { blue, navy, grey } = paperColors;

/** The memorial descritivo in its plain form, which needs neither the layout engine nor its pictures. */
export function layoutPlainMemorial(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  memorialText: string,
  company?: CompanyInfo | null,
): PaperPage[] {
  const pen = createPaperPen(paperFrame.top, paperFrame.bottom);
  drawCompany(pen, company);
  pen.draw({
    kind: 'text',
    text: 'MEMORIAL DESCRITIVO',
    x: middle,
    y: pen.y,
    size: 16,
    bold: true,
    color: blue,
    anchor: 'middle',
  });
  pen.y += 6;
  drawRule(pen, blue);
  pen.y += 7;
  drawIdentification(pen, info, coordinateSystem);
  drawTotals(pen, model, info);
  drawHeading(pen, 'Descrição do Perímetro');
  drawParagraphs(pen, listBoundarySentences(memorialText));
  pen.y += 4;
  drawHeading(pen, 'Quadro de Coordenadas dos Vértices');
  drawTable(
    pen,
    vertexColumns,
    model.vertices.map((vertex, i) => ({
      ...vertex,
      label: getVertexLabel(model, i),
    })),
  );
  drawHeading(pen, 'Quadro de Alinhamentos');
  drawTable(pen, sideColumns, model.segments);
  pen.y += 4;
  drawParagraphs(pen, [declareVertexSources(model)]);
  drawSignature(pen, info);
  // Has to follow the signature, which can itself add the last page.
  return numberPages(pen.pages, left, right);
}

const logoBox = { width: 50, height: 22 };

/** The logo, the name, or the name beside the logo. */
function drawCompany(pen: PaperPen, company: CompanyInfo | null | undefined): void {
  const { logo, name } = pickCompanyMark(company);
  // Without logo and name there is no letterhead at all: neither the space nor the rule below is
  // drawn, and the title moves up.
  if (!logo && !name) return;
  if (logo) {
    // At the left edge if a name follows beside it, otherwise centred on the page.
    const x = name ? left : middle - logoBox.width / 2;
    pen.draw({ kind: 'image', x, y: pen.y, ...logoBox, dataUrl: logo });
  }
  if (name) {
    const besideLogo = left + logoBox.width + 4;
    const place = logo
      ? { x: besideLogo, width: right - besideLogo }
      : { x: middle, width, anchor: 'middle' as const };
    drawCompanyName(pen, name, place);
  }
  // The same step for logo, name or both: the logo's 22 plus 4 of air above the rule.
  pen.y += 26;
  drawRule(pen, blue);
  pen.y += 8;
}

/**
 * The width here is the space given to the name and hides the page's width of the same name.
 * Without an anchor, x is the text's left edge.
 */
function drawCompanyName(
  pen: PaperPen,
  name: string,
  { x, width, anchor }: { x: number; width: number; anchor?: 'middle' },
): void {
  const { lines, size } = fitText(name, mmToPoints(width), { size: 14, bold: true }, 2);
  // Centres the lines around 13 below the pen: a single line stands at 13, two lines at 10 and 16.
  // The pen is not moved; drawCompany does that for logo and name together.
  const firstY = pen.y + 13 - ((lines.length - 1) / 2) * 6;
  lines.forEach((text, i) => {
    pen.draw({ kind: 'text', text, x, y: firstY + i * 6, size, bold: true, color: navy, anchor });
  });
}

type Field = [label: string, value: string];

function listIdentification(info: PropertyInfo, coordinateSystem: string): Field[] {
  // The one field that disappears when empty; the others keep their place and print a substitute.
  // With it there are nine fields, so the last row holds a single one.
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
 * Two columns with a gap of 10, which makes 79 + 10 + 79 = 168 in all. The number of entries also
 * decides how many fields go in a row.
 */
const fieldLefts = [left, left + fieldWidth + 10];

/** Two fields a row. */
function drawIdentification(pen: PaperPen, info: PropertyInfo, coordinateSystem: string): void {
  drawHeading(pen, 'Identificação do Imóvel');
  const fields = listIdentification(info, coordinateSystem);
  for (const row of splitEvery(fields, fieldLefts.length)) {
    pen.makeRoom(12);
    const lineCounts = row.map((field, i) => drawField(pen, field, fieldLefts[i]!));
    // A row is as tall as its longest value needs. All its fields were drawn from the same pen.y,
    // so the pen moves only after the last of them.
    pen.y += Math.max(...lineCounts) > 1 ? 13.5 : 12;
  }
}

/** A label over its value; answers how many lines the value takes. */
function drawField(pen: PaperPen, [label, value]: Field, x: number): number {
  const { lines, size } = fitText(formatTextOrDash(value), mmToPoints(fieldWidth), { size: 9 }, 2);
  pen.draw({ kind: 'text', text: label, x, y: pen.y, size: 9, bold: true, color: grey });
  lines.forEach((text, line) => {
    pen.draw({ kind: 'text', text, x, y: pen.y + 4.3 + line * 3.5, size, color: navy });
  });
  return lines.length;
}

interface TotalsColumn {
  x: number;
  width: number;
  bold?: boolean;
}

/** The computed area and perimeter in a box, beside them the area that the owner declared. */
function drawTotals(pen: PaperPen, { area, perimeter }: MemorialModel, { areaDeclared }: PropertyInfo): void {
  const height = 18;
  // The box and the space after it are asked for together, before anything is drawn, and the pen
  // later moves by the same amount: 18 + 4 = 22.
  const room = height + 4;
  pen.y += 2;
  pen.makeRoom(room);
  pen.draw({ kind: 'rect', x: left, y: pen.y, width, height, fill: '#eff6ff', stroke: blue });

  // Both baselines are taken from the box's top, since pen.y stays there until the end.
  const [firstLine, secondLine] = [pen.y + 7, pen.y + 13];
  const write = (text: string, y: number, { width, ...look }: TotalsColumn) =>
    drawFitted(pen, width, { ...look, text, y, size: 10, color: navy });
  // Starts 4 inside the box and ends at 4 + 84 = 88, just short of the declared area's column at
  // 90.
  const computed = { x: left + 4, width: 84, bold: true };
  write(`Área Total: ${formatArea(area)}`, firstLine, computed);
  write(`Perímetro: ${formatDistance(perimeter)}`, secondLine, computed);
  // Without a declared area the right half of the box stays empty. With one, the computed area is
  // passed along as well, so the text can take both into account.
  if (areaDeclared) {
    const declared = { x: left + 90, width: 78 };
    write(`Área Declarada: ${formatDeclaredArea(areaDeclared, area)}`, firstLine, declared);
  }
  pen.y += room;
}

/**
 * The widths add up to 14 + 28 + 42 + 42 + 26 = 152, the same as those of the table of sides, so
 * both tables have equal width; keep the sums equal when changing a column.
 */
const vertexColumns: PaperColumn<SurveyPoint & { label: string }>[] = [
  { title: 'V', width: 14, print: ({ label }) => label },
  { title: 'Nome', width: 28, print: ({ name }) => name },
  { title: 'E (m)', width: 42, print: ({ e }) => formatCoordinate(e) },
  { title: 'N (m)', width: 42, print: ({ n }) => formatCoordinate(n) },
  { title: 'Alt. (m)', width: 26, print: (vertex) => formatHeight(vertex) },
];

const sideColumns: PaperColumn<MemorialSegment>[] = [
  { title: 'Segmento', width: 30, print: ({ fromLabel, toLabel }) => `${fromLabel}→${toLabel}` },
  { title: 'Distância', width: 28, print: ({ distance }) => formatDistance(distance) },
  { title: 'Azimute', width: 28, print: ({ azimuthDMS }) => azimuthDMS },
  { title: 'Confrontante', width: 66, print: ({ confrontante }) => formatTextOrDash(confrontante) },
];

/** The signature stands at the foot of its page. */
const signing = { height: 45, lineLength: 80 };

function drawSignature(pen: PaperPen, info: PropertyInfo): void {
  // Room is asked for before pen.y is set outright, because the jump to the foot is right only on
  // a page whose last 45 are still free.
  pen.makeRoom(signing.height);
  // From here the steps are 12, 16 and three times 5, together 43, so the last line stands 2 above
  // the frame's bottom. A further line would need a greater signing.height.
  pen.y = paperFrame.bottom - signing.height;
  drawRule(pen, grey);
  pen.y += 12;
  pen.draw({
    kind: 'text',
    text: signingPlaceAndDate(info),
    x: left,
    y: pen.y,
    size: 9,
    color: grey,
  });
  pen.y += 16;
  const halfLine = signing.lineLength / 2;
  pen.draw({ kind: 'line', x1: middle - halfLine, x2: middle + halfLine, y: pen.y, color: navy });
  // Moves the pen down before drawing, so each call writes one line below the last, beginning 5
  // under the signature's line.
  const centred = (text: string, font: { size: number; color: string; bold?: boolean }) => {
    pen.y += 5;
    drawFitted(pen, width, { ...font, text, x: middle, y: pen.y, anchor: 'middle' });
  };
  centred(info.tecnico || memorialPlaceholders.technician, { size: 10, color: navy, bold: true });
  centred(`${registrationLabels.crea}: ${formatTextOrDash(info.crea)}`, { size: 9, color: grey });
  centred(`${registrationLabels.art}: ${formatTextOrDash(info.art)}`, { size: 9, color: grey });
}
