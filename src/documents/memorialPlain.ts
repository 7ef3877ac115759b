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
  return numberPages(pen.pages, left, right);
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
  const besideLogo = logoLeft + logoBox.width + 4;
  if (isNameBesideLogo) drawCompanyName(pen, name, { x: besideLogo, width: right - besideLogo });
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

const fieldWidth = 79;
const fieldLefts = [left, left + fieldWidth + 10];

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
  const [firstLine, secondLine] = [top + 7, top + 13];
  const computed = { x: left + 4, width: 84, bold: true };
  const declared = { x: left + 90, width: 78, bold: false };
  const drawTotal = (text: string, y: number, column: typeof computed) => {
    const { x, bold } = column;
    const { size } = fitText(text, mmToPoints(column.width), { size: 10, bold });
    pen.draw({ kind: 'text', text, x, y, size, bold, color: navy });
  };
  pen.draw({ kind: 'rect', x: left, y: top, width, height: 18, fill: '#eff6ff', stroke: blue });
  drawTotal(`Área Total: ${formatArea(area)}`, firstLine, computed);
  drawTotal(`Perímetro: ${formatDistance(perimeter)}`, secondLine, computed);
  if (areaDeclared) {
    drawTotal(`Área Declarada: ${formatDeclaredArea(areaDeclared, area)}`, firstLine, declared);
  }
  pen.y += 22;
}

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

/** The signature stands at the foot of its page, or below a text that reaches farther down. */
const signing = { top: 232, height: 45, lineLength: 80 };

function drawSignature(pen: PaperPen, info: PropertyInfo): void {
  pen.makeRoom(signing.height);
  pen.y = Math.max(pen.y, signing.top);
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
  const halfLine = signing.lineLength / 2;
  pen.draw({ kind: 'line', x1: middle - halfLine, x2: middle + halfLine, y: pen.y, color: navy });
  const centred = (text: string, size: number, color: string, bold = false) => {
    pen.y += 5;
    const fitted = fitText(text, mmToPoints(width), { size, bold }).size;
    pen.draw({ kind: 'text', text, x: middle, y: pen.y, size: fitted, color, bold, anchor: 'middle' });
  };
  centred(info.tecnico || '[RESPONSÁVEL TÉCNICO]', 10, navy, true);
  centred(`CREA/CFT: ${formatTextOrDash(info.crea)}`, 9, grey);
  centred(`ART/TRT: ${formatTextOrDash(info.art)}`, 9, grey);
}
