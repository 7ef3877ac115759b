/*
 * Lays out the whole simple photo report in millimetres, as pages that are plain lists of paper
 * items. layoutPhotoReport puts the cover first and then, in the order given, the pages of each
 * entry from layoutPhotoPages: frame, coordinates, photo and a note that may run on. Texts that
 * have to fit a width go through placeText, while notes are wrapped beforehand and placed line by
 * line. The constants for margins, photo box and note lines depend on each other, so moving one
 * can make parts overlap.
 */
import { formatTodayLong } from '../core/dates';
import { formatCoordinate } from '../core/format/format';
import { formatTextOrDash, missingMark } from '../core/format/formatText';
import { splitEvery } from '../core/lists';
import { nameProperty } from '../core/memorial/propertyInfo';
import type { CompanyInfo, PropertyInfo, SurveyPoint } from '../core/records';
import { formatHeight } from '../core/survey/vertexHeights';
import { maySpeakOfSurvey } from '../core/survey/vertexSources';
import { fitText } from '../print/measureText';
import {
  mmToPoints,
  type PaperItem,
  type PaperPage,
  type PaperText,
  paperColors,
  paperWidth,
  pointsToMm,
  wrapToWidth,
} from '../print/paper';

const { blue, navy, grey, light, white } = paperColors;
/** In millimetres from the top left corner of an upright A4 page. */
const [left, right] = [18, 192];
export const photoPageFrame = { left, right, middle: paperWidth / 2, width: right - left } as const;
const { middle, width: frameWidth } = photoPageFrame;
/**
 * Ends at 224 mm, which leaves 6 mm before the baseline of the note's heading at 230.
 */
const photoBox = { x: left, y: 44, width: frameWidth, height: 180 };

export interface ImageSize {
  w: number;
  h: number;
}

/**
 * A missing note and a blank one are treated alike: the page gets no note heading.
 */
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
/**
 * 9 points times 1.15 is 10.35 points, about 3.65 mm.
 */
const noteLineHeight = pointsToMm(noteFont.size * 1.15);
/** The first line of a note under its photo and on a further page, and the last one of a page. */
const noteLines = { underPhoto: 240, onFurtherPage: 36, last: 282 };

/**
 * Both the first and the last baseline hold a line, hence the 1 added to the number of steps
 * between them. Under a photo 42 / 3.65 gives 11 steps and 12 lines; on a further page 246 / 3.65
 * gives 67 steps and 68 lines.
 */
const countNoteLines = (firstLine: number) => Math.floor((noteLines.last - firstLine) / noteLineHeight) + 1;

/** A note that doesn't fit under its photo goes on, on further pages. */
function layoutPhotoPages(entry: PhotographedPoint, info: PropertyInfo): PaperPage[] {
  // The frame is laid out once and its items are reused on the point's further pages, so every
  // page carries the vertex name, property and date.
  const frame = layoutPageFrame(entry.point, info);
  const photo = [...frame, ...layoutCoordinates(entry.point), ...layoutPhoto(entry)];
  const lines = wrapNote(entry.note ?? '');
  if (lines.length === 0) return [photo];
  const { underPhoto, onFurtherPage } = noteLines;
  const countUnderPhoto = countNoteLines(underPhoto);
  // A note of 100 lines puts 12 under the photo, then 68 and 20 on two further pages. With 12
  // lines or fewer the slice is empty and no page is added.
  const rest = splitEvery(lines.slice(countUnderPhoto), countNoteLines(onFurtherPage));
  return [
    [...photo, ...placeNote('OBSERVAÇÃO', lines.slice(0, countUnderPhoto), underPhoto)],
    ...rest.map((shown) => [...frame, ...placeNote('OBSERVAÇÃO (continuação)', shown, onFurtherPage)]),
  ];
}

function wrapNote(note: string): string[] {
  const text = note.trim();
  if (!text) return [];
  // Wraps with the same width and font with which placeNote prints; if they differed, lines could
  // run past the margin.
  return text.split(/\r?\n/).flatMap((paragraph) => wrapToWidth(paragraph, frameWidth, noteFont));
}

function placeNote(title: string, lines: readonly string[], firstLine: number): PaperItem[] {
  const style = { kind: 'text', x: left, color: navy, ...noteFont } as const;
  // The heading stands 10 mm above the first line and its rule 5 mm above it. The lines are
  // already wrapped, so they skip placeText, which could change their size or split them again.
  return [
    ...placeHeading(title, firstLine - 10),
    ...lines.map((text, i) => ({ ...style, text, y: firstLine + i * noteLineHeight })),
  ];
}

function layoutPageFrame(point: SurveyPoint, info: PropertyInfo): PaperItem[] {
  const date = { x: right, y: 290, size: 8, color: grey, anchor: 'end', width: frameWidth } as const;
  // The name of the vertex may take 18 to 108 mm and that of the property 112 to 192, so the two
  // can't meet in the band.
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
      // The thirds are 58 mm wide and start at 18, 76 and 134. Each value starts 22 mm further on
      // and may take 35, which ends 1 mm before the next label.
      const x = left + (i * frameWidth) / coordinates.length;
      // A missing value is shown as the bare mark, without a unit.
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
  // Without a size the proportions are unknown, so an outline of the full box with a message in
  // its middle takes the photo's place.
  if (!size) {
    const style = { x: middle, y: y + height / 2, size: 10, color: grey, anchor: 'middle', width } as const;
    return [{ kind: 'rect', ...photoBox, stroke: '#c8c8c8' }, ...placeText('[Foto não disponível]', style)];
  }
  const fit = computeContainFit(size.w, size.h, width, height);
  // The offsets of the fit are relative to the box, so its corner is added.
  return [{ kind: 'image', x: x + fit.x, y: y + fit.y, width: fit.w, height: fit.h, dataUrl }];
}

/**
 * Here the inherited w and h are millimetres on paper, no longer the measures of the picture.
 */
interface ContainFit extends ImageSize {
  x: number;
  y: number;
}

/** The largest size that fits the box, and the offsets that centre it there. */
export function computeContainFit(w: number, h: number, boxWidth: number, boxHeight: number): ContainFit {
  // The smaller ratio keeps both sides within the box. A photo of 1200 by 900 in 174 by 180 gives
  // 0.145 and 0.2, so it becomes 174 by 130.5 with 24.75 free above and below. Small photos are
  // enlarged, since the scale has no upper limit. Both sides must be above zero.
  const scale = Math.min(boxWidth / w, boxHeight / h);
  const size = { w: w * scale, h: h * scale };
  return { ...size, x: (boxWidth - size.w) / 2, y: (boxHeight - size.h) / 2 };
}

/** The first page of the simple photo report: its title, and what it holds. */
export function layoutPhotoCover(
  photographed: readonly { point: SurveyPoint }[],
  info: PropertyInfo,
  company: CompanyInfo,
): PaperPage {
  const centred = { x: middle, width: frameWidth, color: white, anchor: 'middle' } as const;
  const companyName = company.nomeEmpresa.trim();
  const isSurveyed = maySpeakOfSurvey(photographed.map(({ point }) => point));
  const subtitle = isSurveyed ? 'Vértices do Levantamento Topográfico' : 'Vértices do Imóvel';
  const titleStyle = { size: 11, bold: true, color: blue, width: frameWidth };
  return [
    { kind: 'rect', x: 0, y: 0, width: paperWidth, height: 60, fill: blue },
    ...placeText('RELATÓRIO FOTOGRÁFICO', { ...centred, y: 22, size: 20, bold: true }),
    ...placeText(subtitle, { ...centred, y: 32, size: 13, bold: true }),
    ...placeText(nameProperty(info, 'Imóvel não identificado'), { ...centred, y: 44, size: 11 }),
    ...(companyName ? placeText(companyName, { ...centred, y: 53, size: 10 }) : []),
    ...placeText('SUMÁRIO DO RELATÓRIO', { ...titleStyle, x: left, y: 75 }),
    { kind: 'line', x1: left, x2: right, y: 83, color: blue },
    ...placeSummary([
      ['Imóvel', formatTextOrDash(info.nomeImovel)],
      ['Proprietário', formatTextOrDash(info.proprietario)],
      ['Total de vértices com foto', String(photographed.length)],
      ['Data de geração', formatTodayLong()],
    ]),
  ];
}

/** The baseline of the first row, and from there to the next one. */
const summaryRows = { first: 91, pitch: 10 };

function placeSummary(rows: readonly (readonly [label: string, value: string])[]): PaperItem[] {
  return rows.flatMap(([label, value], i): PaperItem[] => {
    // Labels may take 20 to 70 mm and values, which end at the right margin, 74 to 192, so long
    // ones don't run into each other.
    const y = summaryRows.first + i * summaryRows.pitch;
    const valueStyle = { size: 10, bold: true, color: navy, anchor: 'end' } as const;
    return [
      { kind: 'rect', x: left, y: y - 4, width: frameWidth, height: 8, fill: light },
      ...placeText(label, { x: left + 2, y, size: 10, color: grey, width: 50 }),
      ...placeText(value, { x: right, y, width: 118, ...valueStyle }),
    ];
  });
}

interface Placement extends Omit<PaperText, 'kind' | 'text'> {
  /** What the text may take of the page; a longer one gets smaller and wraps once. */
  width: number;
}

/**
 * Asks for two lines at most. A text that wraps is also held to 85% of its size, and its lines are
 * spread evenly around y: two lines stand half a line height above and below it, a single one
 * exactly on it. The width is used up here and doesn't reach the items.
 */
export function placeText(text: string, { y, width, ...style }: Placement): PaperItem[] {
  const { lines, size: fittedSize } = fitText(text, mmToPoints(width), style, 2);
  const size = lines.length > 1 ? Math.min(fittedSize, style.size * 0.85) : fittedSize;
  const lineHeight = pointsToMm(size * 1.1);
  return lines.map((line, i) => ({
    ...style,
    kind: 'text',
    text: line,
    y: y + (i - (lines.length - 1) / 2) * lineHeight,
    size,
  }));
}

/** A title over a rule across the page. */
export function placeHeading(text: string, y: number, color: string = blue): PaperItem[] {
  // The colour applies to the title alone; the rule stays blue.
  return [
    ...placeText(text, { x: left, y, size: 9, bold: true, color, width: frameWidth }),
    { kind: 'line', x1: left, x2: right, y: y + 5, color: blue },
  ];
}
