import { formatDeclaredArea } from '../core/declaredArea';
import { formatArea, formatCoordinate, formatDistance } from '../core/format';
import { formatPlace, formatTextOrDash, replaceZoneWithFuso, signingPlace } from '../core/formatText';
import { declareVertexSources } from '../core/memorialSentences';
import type { CompanyInfo, MemorialModel, MemorialSegment, PropertyInfo, SurveyPoint } from '../core/records';
import { formatHeight } from '../core/vertexHeights';
import { getVertexLabel } from '../core/vertexNames';
import { findCompanyLogo } from '../print/companyIdentity';
import { fitText } from '../print/measureText';
import {
  createPaperPen,
  mmToPoints,
  numberPages,
  type PaperPage,
  type PaperPen,
  paperColors,
  paperFrame,
  wrapToWidth,
} from '../print/paper';
import {
  drawTableHead,
  drawTableRow,
  type PaperColumn,
  type PaperTableStyle,
  widenFirstColumn,
} from '../print/paperTable';
import { listBoundarySentences } from './boundarySentences';

const { left, right, width, middle } = paperFrame;
const { blue, navy, grey, light } = paperColors;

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
  return numberPages(pen.pages, left, right);
}

function drawRule(pen: PaperPen, color: string): void {
  pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color });
}

/** Room for a heading and what must stay with it: a table's head and first row. */
const headingRoom = 27;

function drawHeading(pen: PaperPen, title: string): void {
  pen.makeRoom(headingRoom);
  if (pen.y > paperFrame.top) pen.y += 4;
  pen.draw({ kind: 'text', text: title, x: left, y: pen.y, size: 11, bold: true, color: blue });
  pen.y += 2;
  drawRule(pen, blue);
  pen.y += 5;
}

const logoBox = { width: 50, height: 22 };

/** The logo, the name, or the name beside the logo. */
function drawCompany(pen: PaperPen, company: CompanyInfo | null | undefined): void {
  const name = company?.nomeEmpresa ?? '';
  const logo = findCompanyLogo(company);
  if (!name && !logo) return;
  const isNameBesideLogo = Boolean(logo && name && company?.mostrarNomeComLogo);
  const logoLeft = isNameBesideLogo ? left : middle - logoBox.width / 2;
  if (logo) pen.draw({ kind: 'image', x: logoLeft, y: pen.y, ...logoBox, dataUrl: logo });
  if (isNameBesideLogo) drawCompanyName(pen, name, { x: 74, width: right - 74 });
  else if (!logo) drawCompanyName(pen, name, { x: middle, width, anchor: 'middle' });
  pen.y += 26;
  drawRule(pen, blue);
  pen.y += 8;
}

function drawCompanyName(
  pen: PaperPen,
  name: string,
  { x, width, anchor }: { x: number; width: number; anchor?: 'middle' },
): void {
  const { lines, size } = fitText(name, mmToPoints(width), { size: 14, bold: true }, 2);
  const firstY = pen.y + 13 - ((lines.length - 1) / 2) * 6;
  lines.forEach((text, i) => {
    pen.draw({ kind: 'text', text, x, y: firstY + i * 6, size, bold: true, color: navy, anchor });
  });
}

type Field = [label: string, value: string];

/** Row by row, two fields in each. */
function listIdentification(info: PropertyInfo, coordinateSystem: string): Field[][] {
  return [
    [
      ['IMÓVEL', info.nomeImovel],
      ['PROPRIETÁRIO', info.proprietario],
    ],
    [
      ['CPF/CNPJ', info.cpfCnpj],
      ['MATRÍCULA', info.matricula],
    ],
    [
      ['MUNICÍPIO/UF', formatPlace(info)],
      ['COMARCA', info.comarca],
    ],
    [
      ['TIPO DE SERVIÇO', info.tipoServico],
      ['SISTEMA DE COORD.', replaceZoneWithFuso(coordinateSystem)],
    ],
    ...(info.codigoIncra ? [[['CÓDIGO INCRA', info.codigoIncra] satisfies Field]] : []),
  ];
}

const fieldLefts = [left, 109];
const fieldWidth = 79;

function drawIdentification(pen: PaperPen, info: PropertyInfo, coordinateSystem: string): void {
  drawHeading(pen, 'Identificação do Imóvel');
  for (const fields of listIdentification(info, coordinateSystem)) {
    pen.makeRoom(12);
    const values = fields.map(([, value]) =>
      fitText(formatTextOrDash(value), mmToPoints(fieldWidth), { size: 9 }, 2),
    );
    fields.forEach(([label], i) => {
      const x = fieldLefts[i]!;
      const { lines, size } = values[i]!;
      pen.draw({ kind: 'text', text: label, x, y: pen.y, size: 9, bold: true, color: grey });
      lines.forEach((text, line) => {
        pen.draw({ kind: 'text', text, x, y: pen.y + 4.3 + line * 3.5, size, color: navy });
      });
    });
    pen.y += values.some(({ lines }) => lines.length > 1) ? 13.5 : 12;
  }
}

function drawTotals(pen: PaperPen, { area, perimeter }: MemorialModel, { areaDeclared }: PropertyInfo): void {
  pen.y += 2;
  pen.makeRoom(22);
  const top = pen.y;
  const drawTotal = (text: string, place: { x: number; y: number; width: number }, bold: boolean) => {
    const { size } = fitText(text, mmToPoints(place.width), { size: 10, bold });
    pen.draw({ kind: 'text', text, x: place.x, y: place.y, size, bold, color: navy });
  };
  pen.draw({ kind: 'rect', x: left, y: top, width, height: 18, fill: '#eff6ff', stroke: blue });
  drawTotal(`Área Total: ${formatArea(area)}`, { x: 24, y: top + 7, width: 84 }, true);
  drawTotal(`Perímetro: ${formatDistance(perimeter)}`, { x: 24, y: top + 13, width: 84 }, true);
  if (areaDeclared) {
    const declared = `Área Declarada: ${formatDeclaredArea(areaDeclared, area)}`;
    drawTotal(declared, { x: 110, y: top + 7, width: 78 }, false);
  }
  pen.y += 22;
}

function drawParagraphs(pen: PaperPen, paragraphs: readonly string[]): void {
  for (const paragraph of paragraphs) {
    pen.makeRoom(8);
    for (const text of wrapToWidth(paragraph, width, { size: 9 })) {
      pen.makeRoom(5);
      pen.draw({ kind: 'text', text, x: left, y: pen.y, color: navy, size: 9 });
      pen.y += 5;
    }
    pen.y += 2;
  }
}

const tableStyle: PaperTableStyle = {
  x: left,
  headHeight: 7,
  headFill: blue,
  headSize: 8,
  rowHeight: 6,
  size: 7.5,
  stripe: light,
  outline: '#c8d2e6',
  color: navy,
  indent: 2,
  slack: 3,
};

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

function drawTable<Row>(pen: PaperPen, columns: PaperColumn<Row>[], rows: readonly Row[]): void {
  const widened = widenFirstColumn(columns, rows, width, tableStyle);
  pen.makeRoom(16);
  drawTableHead(pen, widened, tableStyle);
  rows.forEach((row, i) => {
    pen.makeRoom(6);
    drawTableRow(pen, row, i, widened, tableStyle);
  });
  pen.y += 4;
}

function drawSignature(pen: PaperPen, info: PropertyInfo): void {
  pen.makeRoom(45);
  pen.y = Math.max(pen.y, 232);
  drawRule(pen, grey);
  pen.y += 12;
  pen.draw({
    kind: 'text',
    text: `${signingPlace(info)}, ${info.dataLaudo || '______'}`,
    x: left,
    y: pen.y,
    size: 9,
    color: grey,
  });
  pen.y += 16;
  pen.draw({ kind: 'line', x1: 65, x2: 145, y: pen.y, color: navy });
  const centred = (text: string, size: number, color: string, bold = false) => {
    pen.y += 5;
    const fitted = fitText(text, mmToPoints(width), { size, bold }).size;
    pen.draw({ kind: 'text', text, x: middle, y: pen.y, size: fitted, color, bold, anchor: 'middle' });
  };
  centred(info.tecnico || '[RESPONSÁVEL TÉCNICO]', 10, navy, true);
  centred(`CREA/CFT: ${formatTextOrDash(info.crea)}`, 9, grey);
  centred(`ART/TRT: ${formatTextOrDash(info.art)}`, 9, grey);
}
