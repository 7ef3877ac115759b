import { formatCoordinate } from '../core/format';
import { formatTodayLong } from '../core/formatDate';
import { missingMark } from '../core/formatText';
import type { CompanyInfo, PropertyInfo, SurveyPoint } from '../core/records';
import { splitEvery } from '../core/splitEvery';
import { formatHeight } from '../core/vertexHeights';
import {
  type PaperItem,
  type PaperPage,
  paperColors,
  paperWidth,
  pointsToMm,
  wrapToWidth,
} from '../print/paper';
import { layoutPhotoCover } from './simplePhotoCover';
import { photoPageFrame, placeHeading, placeText } from './simplePhotoTexts';

const { blue, navy, grey, white } = paperColors;
const { left, right, middle, width: frameWidth } = photoPageFrame;
const photoBox = { x: left, y: 44, width: frameWidth, height: 180 };

export interface ImageSize {
  w: number;
  h: number;
}

interface PhotographedPoint {
  point: SurveyPoint;
  note?: string;
  dataUrl: string;
  /** None when the photo cannot be decoded. */
  size?: ImageSize;
}

/** The simple photo report: a cover and a page for each photographed point. */
export function layoutPhotoReport(
  photographed: readonly PhotographedPoint[],
  info: PropertyInfo,
  company: CompanyInfo,
): PaperPage[] {
  return [
    layoutPhotoCover(photographed, info, company),
    ...photographed.flatMap((entry) => layoutPhotoPages(entry, info)),
  ];
}

const noteFont = { size: 9 };
const noteLineHeight = pointsToMm(noteFont.size * 1.15);
/** The first line of a note under its photo and on a further page, and the last one of a page. */
const noteLines = { underPhoto: 240, onFurtherPage: 36, last: 282 };

const countNoteLines = (firstLine: number) => Math.floor((noteLines.last - firstLine) / noteLineHeight) + 1;

/** A note that doesn't fit under its photo goes on, on further pages. */
function layoutPhotoPages(entry: PhotographedPoint, info: PropertyInfo): PaperPage[] {
  const frame = layoutPageFrame(entry.point, info);
  const photo = [...frame, ...layoutCoordinates(entry.point), ...layoutPhoto(entry)];
  const lines = wrapNote(entry.note ?? '');
  if (lines.length === 0) return [photo];
  const { underPhoto, onFurtherPage } = noteLines;
  const countUnderPhoto = countNoteLines(underPhoto);
  const rest = splitEvery(lines.slice(countUnderPhoto), countNoteLines(onFurtherPage));
  return [
    [...photo, ...placeNote('OBSERVAÇÃO', lines.slice(0, countUnderPhoto), underPhoto)],
    ...rest.map((shown) => [...frame, ...placeNote('OBSERVAÇÃO (continuação)', shown, onFurtherPage)]),
  ];
}

function wrapNote(note: string): string[] {
  const text = note.trim();
  if (!text) return [];
  return text.split(/\r?\n/).flatMap((paragraph) => wrapToWidth(paragraph, frameWidth, noteFont));
}

function placeNote(title: string, lines: readonly string[], firstLine: number): PaperItem[] {
  const style = { kind: 'text', x: left, color: navy, ...noteFont } as const;
  return [
    ...placeHeading(title, firstLine - 10),
    ...lines.map((text, i) => ({ ...style, text, y: firstLine + i * noteLineHeight })),
  ];
}

function layoutPageFrame(point: SurveyPoint, info: PropertyInfo): PaperItem[] {
  const date = { x: right, y: 290, size: 8, color: grey, anchor: 'end', width: frameWidth } as const;
  const property = { x: right, y: 12, size: 9, color: white, anchor: 'end', width: 80 } as const;
  return [
    { kind: 'rect', x: 0, y: 0, width: paperWidth, height: 18, fill: blue },
    ...placeText(`Vértice: ${point.name}`, {
      x: left,
      y: 12,
      size: 13,
      bold: true,
      color: white,
      width: 90,
    }),
    ...placeText(info.nomeImovel.trim(), property),
    ...placeText(formatTodayLong(), date),
  ];
}

/** In the first part of each third of the page; the value follows. */
const coordinateLabelWidth = 22;

function layoutCoordinates(point: SurveyPoint): PaperItem[] {
  const coordinates = [
    ['E (Este):', formatCoordinate(point.e)],
    ['N (Norte):', formatCoordinate(point.n)],
    ['H (Altitude):', formatHeight(point)],
  ] as const;
  const labelStyle = { y: 36, size: 9, color: grey, width: coordinateLabelWidth };
  const valueStyle = { y: 36, size: 9, bold: true, color: navy, width: 35 };
  return [
    ...placeHeading('COORDENADAS', 26, navy),
    ...coordinates.flatMap(([label, value], i) => {
      const x = left + (i * frameWidth) / coordinates.length;
      const text = value === missingMark ? value : `${value} m`;
      return [
        ...placeText(label, { ...labelStyle, x }),
        ...placeText(text, { ...valueStyle, x: x + coordinateLabelWidth }),
      ];
    }),
  ];
}

function layoutPhoto({ dataUrl, size }: PhotographedPoint): PaperItem[] {
  const { x, y, width, height } = photoBox;
  if (!size) {
    const style = { x: middle, y: y + height / 2, size: 10, color: grey, anchor: 'middle', width } as const;
    return [{ kind: 'rect', ...photoBox, stroke: '#c8c8c8' }, ...placeText('[Foto não disponível]', style)];
  }
  const fit = computeContainFit(size.w, size.h, width, height);
  return [{ kind: 'image', x: x + fit.x, y: y + fit.y, width: fit.w, height: fit.h, dataUrl }];
}

interface ContainFit extends ImageSize {
  x: number;
  y: number;
}

/** The largest size that fits the box, and the offsets that centre it there. */
export function computeContainFit(w: number, h: number, boxWidth: number, boxHeight: number): ContainFit {
  const scale = Math.min(boxWidth / w, boxHeight / h);
  const size = { w: w * scale, h: h * scale };
  return { ...size, x: (boxWidth - size.w) / 2, y: (boxHeight - size.h) / 2 };
}
