import { formatCoordinate, formatDistance } from '../../core/format';
import { formatTextOrDash, signingPlaceAndDate } from '../../core/formatText';
import { memorialPlaceholders, orPlaceholder } from '../../core/memorialPlaceholders';
import { declareVertexSources } from '../../core/memorialSentences';
import { listBoundarySentences } from '../../core/memorialText';
import type {
  CompanyInfo,
  MemorialModel,
  MemorialSegment,
  PropertyInfo,
  SurveyPoint,
} from '../../core/records';
import { registrationLabels } from '../../core/registrationLabels';
import { formatHeight } from '../../core/vertexHeights';
import { getVertexLabel } from '../../core/vertexNames';
import {
  createPaperPen,
  drawFitted,
  numberPages,
  type PaperPage,
  type PaperPen,
  paperColors,
  paperFrame,
} from '../../print/paper';
import type { PaperColumn } from '../../print/paperTable';
import { drawHeading, drawParagraphs, drawRule, drawTable } from './memorialPlainBlocks';
import { drawCompany, drawIdentification, drawTitle, drawTotals } from './memorialPlainHead';

const { left, right, width, middle } = paperFrame;
const { navy, grey } = paperColors;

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
  drawTitle(pen);
  drawIdentification(pen, info, coordinateSystem);
  drawTotals(pen, model, info);
  drawHeading(pen, 'Descrição do Perímetro');
  drawParagraphs(pen, listBoundarySentences(memorialText));
  pen.y += 4;
  drawHeading(pen, 'Quadro de Coordenadas dos Vértices');
  const vertices = model.vertices.map((vertex, i) => ({ ...vertex, label: getVertexLabel(model, i) }));
  drawTable(pen, vertexColumns, vertices);
  drawHeading(pen, 'Quadro de Alinhamentos');
  drawTable(pen, sideColumns, model.segments);
  pen.y += 4;
  drawParagraphs(pen, [declareVertexSources(model)]);
  drawSignature(pen, info);
  return numberPages(pen.pages, left, right);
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

/** The signature stands at the foot of its page. */
const signing = { height: 45, lineLength: 80 };

function drawSignature(pen: PaperPen, info: PropertyInfo): void {
  pen.makeRoom(signing.height);
  pen.y = paperFrame.bottom - signing.height;
  drawRule(pen, grey);
  pen.y += 12;
  pen.draw({ kind: 'text', text: signingPlaceAndDate(info), x: left, y: pen.y, size: 9, color: grey });
  pen.y += 16;
  const halfLine = signing.lineLength / 2;
  pen.draw({ kind: 'line', x1: middle - halfLine, x2: middle + halfLine, y: pen.y, color: navy });
  const centred = (text: string, font: { size: number; color: string; bold?: boolean }) => {
    pen.y += 5;
    drawFitted(pen, width, { ...font, text, x: middle, y: pen.y, anchor: 'middle' });
  };
  centred(orPlaceholder(info.tecnico, memorialPlaceholders.technician), {
    size: 10,
    color: navy,
    bold: true,
  });
  centred(`${registrationLabels.crea}: ${formatTextOrDash(info.crea)}`, { size: 9, color: grey });
  centred(`${registrationLabels.art}: ${formatTextOrDash(info.art)}`, { size: 9, color: grey });
}
