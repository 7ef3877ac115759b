import { formatCoordinate, formatTextOrDash, formatTodayLong, missingMark } from '../core/format';
import type { CompanyInfo, MemorialModel, PhotoMap, PropertyInfo, SurveyPoint } from '../core/records';
import { runWithConcurrency } from '../core/runWithConcurrency';
import { nameSurveyPoints } from '../core/vertexNames';
import { formatHeight, maySpeakOfSurvey } from '../core/vertexSources';
import { loadImageElement } from '../platform/loadImageElement';
import { pdfMakerFor } from '../print/makePdf';
import { mmToPoints, type PaperItem, type PaperPage, pointsToMm, wrapToWidth } from '../print/paper';
import { fitText, measureText } from '../print/sheetText';
import type { photoMakers } from './photoMakers';

const makePdf = pdfMakerFor<typeof photoMakers>();

const photoReportColors = {
  blue: '#1e40af',
  navy: '#0f2040',
  grey: '#64748b',
  light: '#f0f4ff',
  white: '#ffffff',
  outline: '#c8c8c8',
};
const { blue, navy, grey, light, white, outline } = photoReportColors;

/** Millimetres from the top left corner of an upright A4 page. */
const left = 18;
const right = 192;
const middle = 105;
const frameWidth = right - left;
const photoBox = { x: left, y: 44, width: frameWidth, height: 180 };
const firstNoteLine = 240;
const firstNoteLineOnFurtherPage = 36;
const lastNoteLine = 282;
const noteFont = { size: 9 };
const noteLineHeight = pointsToMm(noteFont.size * 1.15);

const imagesDecodedAtOnce = 4;

interface ImageSize {
  w: number;
  h: number;
}

interface ContainFit extends ImageSize {
  x: number;
  y: number;
}

/** The points with a photo, in the order of the survey. */
export function listPhotographedVertices(points: readonly SurveyPoint[], photos: PhotoMap): SurveyPoint[] {
  return points.filter(({ id }) => photos.get(id)?.dataUrl);
}

/** A cover and a page for each photographed point; no bytes when there is no photo. */
export async function buildPhotoReportPdf(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  company: CompanyInfo,
  polygon?: MemorialModel,
): Promise<Uint8Array<ArrayBuffer>> {
  const photographed = listPhotographedVertices(polygon ? nameSurveyPoints(points, polygon) : points, photos);
  if (photographed.length === 0) return new Uint8Array();
  const entries = await runWithConcurrency(photographed, imagesDecodedAtOnce, async (point) => {
    const { dataUrl, note } = photos.get(point.id)!;
    return { point, note, dataUrl, size: await measureImage(dataUrl) };
  });
  return makePdf('simplePhotoReport', entries, info, company);
}

/** None when the picture cannot be decoded. */
async function measureImage(dataUrl: string): Promise<ImageSize | undefined> {
  const image = await loadImageElement(dataUrl);
  return image ? { w: image.naturalWidth, h: image.naturalHeight } : undefined;
}

/** The largest size that fits the box, and the offsets that centre it there. */
export function computeContainFit(w: number, h: number, boxWidth: number, boxHeight: number): ContainFit {
  const scale = Math.min(boxWidth / w, boxHeight / h);
  const size = { w: w * scale, h: h * scale };
  return { ...size, x: (boxWidth - size.w) / 2, y: (boxHeight - size.h) / 2 };
}

interface PhotographedPoint {
  point: SurveyPoint;
  note?: string;
  dataUrl: string;
  /** None when the photo cannot be decoded. */
  size?: ImageSize;
}

export function layoutPhotoReport(
  photographed: readonly PhotographedPoint[],
  info: PropertyInfo,
  company: CompanyInfo,
): PaperPage[] {
  return [
    layoutCover(photographed, info, company),
    ...photographed.flatMap((entry) => layoutPhotoPages(entry, info)),
  ];
}

interface Placement {
  x: number;
  /** Baseline. */
  y: number;
  size: number;
  color: string;
  bold?: boolean;
  align?: 'middle' | 'right';
  /** What the text may take of the page; a longer one gets smaller and wraps once. */
  width: number;
}

function placeText(text: string, { x, y, width, align, ...style }: Placement): PaperItem[] {
  const { lines, size: fittedSize } = fitText(text, mmToPoints(width), style, 2);
  const size = lines.length > 1 ? Math.min(fittedSize, style.size * 0.85) : fittedSize;
  const lineHeight = pointsToMm(size * 1.1);
  return lines.map((line, i) => ({
    kind: 'text',
    text: line,
    x: align === 'right' ? x - pointsToMm(measureText(line, { ...style, size })) : x,
    y: y + (i - (lines.length - 1) / 2) * lineHeight,
    ...style,
    size,
    anchor: align === 'middle' ? align : undefined,
  }));
}

function placeHeading(
  text: string,
  y: number,
  size: number,
  ruleDistance: number,
  color = blue,
): PaperItem[] {
  return [
    ...placeText(text, { x: left, y, size, bold: true, color, width: frameWidth }),
    { kind: 'line', x1: left, x2: right, y: y + ruleDistance, color: blue },
  ];
}

function layoutCover(
  photographed: readonly PhotographedPoint[],
  info: PropertyInfo,
  company: CompanyInfo,
): PaperPage {
  const centred = { x: middle, width: frameWidth, color: white, align: 'middle' } as const;
  const companyName = company.nomeEmpresa.trim();
  const isSurveyed = maySpeakOfSurvey(photographed.map(({ point }) => point));
  const subtitle = isSurveyed ? 'Vértices do Levantamento Topográfico' : 'Vértices do Imóvel';
  const rows = [
    ['Imóvel', formatTextOrDash(info.nomeImovel)],
    ['Proprietário', formatTextOrDash(info.proprietario)],
    ['Total de vértices com foto', String(photographed.length)],
    ['Data de geração', formatTodayLong()],
  ] as const;
  return [
    { kind: 'rect', x: 0, y: 0, width: 210, height: 60, fill: blue },
    ...placeText('RELATÓRIO FOTOGRÁFICO', { ...centred, y: 22, size: 20, bold: true }),
    ...placeText(subtitle, { ...centred, y: 32, size: 13, bold: true }),
    ...placeText(info.nomeImovel.trim() || 'Imóvel não identificado', { ...centred, y: 44, size: 11 }),
    ...(companyName ? placeText(companyName, { ...centred, y: 53, size: 10 }) : []),
    ...placeHeading('SUMÁRIO DO RELATÓRIO', 75, 11, 8),
    ...rows.flatMap(([label, value], i): PaperItem[] => {
      const y = 91 + i * 10;
      const valueStyle = { size: 10, bold: true, color: navy, align: 'right' } as const;
      return [
        { kind: 'rect', x: left, y: y - 4, width: frameWidth, height: 8, fill: light },
        ...placeText(label, { x: left + 2, y, size: 10, color: grey, width: 50 }),
        ...placeText(value, { x: right, y, width: 118, ...valueStyle }),
      ];
    }),
  ];
}

/** A note that doesn't fit under its photo goes on, on further pages. */
function layoutPhotoPages(entry: PhotographedPoint, info: PropertyInfo): PaperPage[] {
  const frame = layoutPageFrame(entry.point, info);
  const noteLines = wrapNote(entry.note ?? '');
  const firstPage = [...frame, ...layoutCoordinates(entry.point), ...layoutPhoto(entry)];
  if (noteLines.length === 0) return [firstPage];
  firstPage.push(...placeHeading('OBSERVAÇÃO', 230, 9, 5), ...takeNoteLines(noteLines, firstNoteLine));
  const pages = [firstPage];
  while (noteLines.length > 0) {
    const heading = placeHeading('OBSERVAÇÃO (continuação)', 26, 9, 5);
    pages.push([...frame, ...heading, ...takeNoteLines(noteLines, firstNoteLineOnFurtherPage)]);
  }
  return pages;
}

function layoutPageFrame(point: SurveyPoint, info: PropertyInfo): PaperItem[] {
  const date = { x: right, y: 290, size: 8, color: grey, align: 'right', width: frameWidth } as const;
  const property = { x: right, y: 12, size: 9, color: white, align: 'right', width: 80 } as const;
  return [
    { kind: 'rect', x: 0, y: 0, width: 210, height: 18, fill: blue },
    ...placeText(`Vértice: ${point.name}`, { x: left, y: 12, size: 13, bold: true, color: white, width: 90 }),
    ...placeText(info.nomeImovel.trim(), property),
    ...placeText(formatTodayLong(), date),
  ];
}

function layoutCoordinates(point: SurveyPoint): PaperItem[] {
  const pairs = [
    ['E (Este):', formatCoordinate(point.e), 18],
    ['N (Norte):', formatCoordinate(point.n), 76],
    ['H (Altitude):', formatHeight(point), 134],
  ] as const;
  return [
    ...placeHeading('COORDENADAS', 26, 9, 5, navy),
    ...pairs.flatMap(([label, value, x]) => [
      ...placeText(label, { x, y: 36, size: 9, color: grey, width: 22 }),
      ...placeText(value === missingMark ? value : `${value} m`, {
        x: x + 22,
        y: 36,
        size: 9,
        bold: true,
        color: navy,
        width: 35,
      }),
    ]),
  ];
}

function layoutPhoto({ dataUrl, size }: PhotographedPoint): PaperItem[] {
  const { x, y, width, height } = photoBox;
  if (!size) {
    const style = { x: middle, y: 134, size: 10, color: grey, align: 'middle', width } as const;
    return [{ kind: 'rect', ...photoBox, stroke: outline }, ...placeText('[Foto não disponível]', style)];
  }
  const fit = computeContainFit(size.w, size.h, width, height);
  return [{ kind: 'image', x: x + fit.x, y: y + fit.y, width: fit.w, height: fit.h, dataUrl }];
}

function wrapNote(note: string): string[] {
  const text = note.trim();
  if (!text) return [];
  return text.split(/\r?\n/).flatMap((paragraph) => wrapToWidth(paragraph, frameWidth, noteFont));
}

/** Removes from the lines those that fit between `y` and the foot of the page. */
function takeNoteLines(lines: string[], y: number): PaperItem[] {
  const room = Math.floor((lastNoteLine - y) / noteLineHeight) + 1;
  return lines
    .splice(0, room)
    .map((text, i) => ({ kind: 'text', text, x: left, y: y + i * noteLineHeight, color: navy, ...noteFont }));
}
