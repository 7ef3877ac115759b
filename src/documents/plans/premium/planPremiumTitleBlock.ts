/*
 * Draws the band at the foot of the sheet as one SVG string: a coloured head, four columns and a
 * closing notice. listTitleColumns supplies titles, shares and texts, placeColumns turns the
 * shares into places, and renderColumnTitle and renderFields draw them. The last column has no
 * fields; renderSigning fills it, so the signature's column has to stay last. Vertical positions
 * are counted from the block's top and bottom, and the background comes first in the string
 * because later pieces paint over it.
 */
import { formatArea, formatDistance } from '../../../core/format/format';
import {
  formatCoordinateSystemLabel,
  formatPlace,
  formatTextOrDash,
  missingMark,
} from '../../../core/format/formatText';
import { spacedRegistrationLabels } from '../../../core/format/registrationLabels';
import type { PropertyInfo } from '../../../core/records';
import { warnOfUnmeasuredGround } from '../../../core/survey/vertexSources';
import type { PlanTheme } from '../../../print/planThemes';
import { technicalSupportNotice } from '../../../print/reportFacts';
import { renderFieldValue, renderText, renderTextWithin } from '../../../print/sheetText';
import { white } from '../planColors';
import { bottomOf, middleOf, placeColumns, rightOf, type SheetArea } from '../planGeometry';
import { premiumPlanAreas } from '../planLayout';
import type { PlanSheetContext } from '../planParts';
import { renderArea, renderBox, renderImage, renderLine } from '../sheetShapes';

const { titleBlock: block } = premiumPlanAreas;
const bottom = bottomOf(block);
const headHeight = 15;
/** Room for the notice that closes the block. */
const closingHeight = 13;

interface TitleColumn {
  title: string;
  /** Of the block's width. */
  share: number;
  /**
   * Drawn from top to bottom in this order; a value without a look is set at 7.8 and not bold.
   */
  fields: [caption: string, value: string, look?: 'prominent'][];
}

/** The band along the sheet's lower edge: property, technical data, control data and signature. */
export function renderPlanTitleBlock(
  context: PlanSheetContext,
  info: PropertyInfo,
  signatureDataUrl: string | undefined,
  stampDataUrl: string | undefined,
  folha: string,
): string {
  const { polygon, t: theme } = context;
  const columns = placeColumns(block, listTitleColumns(context, info, folha));
  // The non-null mark relies on listTitleColumns returning a fixed list of four, the signature's
  // column at its end.
  const signing = columns.at(-1)!.place;
  // Nothing is put between the two texts, so a warning has to bring its own space at the end.
  const notice = `${warnOfUnmeasuredGround(polygon.vertices)}${technicalSupportNotice}`;
  return [
    renderArea(block, { fill: theme.softLite, stroke: theme.primary, strokeWidth: 0.8 }),
    renderBox(block.x, block.y, block.width, headHeight, { fill: theme.primary }),
    ...columns.flatMap(({ title, fields, place }) => [
      renderColumnTitle(theme, title, place),
      ...renderFields(theme, fields, place),
    ]),
    renderSigning({ ...signing, y: block.y + headHeight }, theme, info, { signatureDataUrl, stampDataUrl }),
    renderTextWithin(middleOf(block).x, bottom - 3, notice, block.width - 20, {
      size: 6,
      anchor: 'middle',
      fill: theme.muted,
    }),
  ].join('');
}

function listTitleColumns(
  { polygon, coordSystem, projection: { utm }, docNum }: PlanSheetContext,
  info: PropertyInfo,
  folha: string,
): TitleColumn[] {
  const dash = formatTextOrDash;
  // The shares add up to 1: 0.27 + 0.22 + 0.17 + 0.34. A change to one has to be made up by
  // another, or the columns no longer fill the block exactly.
  return [
    {
      title: 'IDENTIFICAÇÃO DO IMÓVEL',
      share: 0.27,
      fields: [
        ['IMÓVEL', dash(info.nomeImovel), 'prominent'],
        ['PROPRIETÁRIO/CONTRATANTE', dash(info.proprietario)],
        ['MATRÍCULA', dash(info.matricula)],
        ['MUNICÍPIO / UF · COMARCA', `${formatPlace(info)} · ${dash(info.comarca)}`],
      ],
    },
    {
      title: 'DADOS TÉCNICOS',
      share: 0.22,
      fields: [
        ['SISTEMA / DATUM', dash(formatCoordinateSystemLabel(coordSystem))],
        ['FUSO UTM / MC', utm ? `${utm.zone} · MC ${utm.meridian}°` : missingMark],
        ['ÁREA', formatArea(polygon.area)],
        ['PERÍMETRO', formatDistance(polygon.perimeter)],
      ],
    },
    {
      title: 'RESP. TÉCNICO / CONTROLE',
      share: 0.17,
      fields: [
        [spacedRegistrationLabels.crea, dash(info.crea)],
        [spacedRegistrationLabels.art, dash(info.art)],
        ['DOCUMENTO Nº · FOLHA', `${docNum} · ${folha}`],
        ['DATA', dash(info.dataLaudo)],
      ],
    },
    { title: 'ASSINATURA DO RESPONSÁVEL TÉCNICO', share: 0.34, fields: [] },
  ];
}

/** In the band above a column, and the line that parts the column from the one before. */
function renderColumnTitle({ primary }: PlanTheme, title: string, column: SheetArea): string {
  const { x: left } = column;
  const style = { size: 6, bold: true, letterSpacing: 1, anchor: 'middle', fill: white } as const;
  const line = { stroke: primary, strokeWidth: 0.5 };
  // The first column starts at the block's left edge, where the border already stands, so it gets
  // no line. The other lines stop 13 above the bottom, which keeps the notice's strip undivided.
  return [
    renderText(middleOf(column).x, block.y + 11, title, style),
    left > block.x ? renderLine(left, block.y, left, bottom - closingHeight, line) : '',
  ].join('');
}

const fieldPitch = 25;
/**
 * Comes to block.y + 25. The fourth field's caption is then at 25 + 3 * 25 = 100 below the block's
 * top and its value at 110; a fifth field would come 25 lower and has to be checked against the
 * block's height and the notice.
 */
const firstCaption = block.y + headHeight + 10;
/** From a caption down to its value. */
const valueDrop = 10;
/** From a column's sides to its texts. */
const columnInset = 7;

function renderFields(
  { muted, ink }: PlanTheme,
  fields: TitleColumn['fields'],
  { x: left, width }: SheetArea,
): string[] {
  const x = left + columnInset;
  // Inset on both sides: a column 200 wide leaves 186 for the value. The captions are given no
  // such limit, so a longer caption has to be checked against its column.
  const valueWidth = width - 2 * columnInset;
  return fields.map(([caption, value, look], row) => {
    const captionY = firstCaption + fieldPitch * row;
    const isProminent = look === 'prominent';
    return [
      renderText(x, captionY, caption, { size: 6, bold: true, letterSpacing: 0.3, fill: muted }),
      renderFieldValue(x, captionY + valueDrop, value, valueWidth, {
        size: isProminent ? 9 : 7.8,
        bold: isProminent,
        fill: ink,
      }),
    ].join('');
  });
}

interface SigningImages {
  signatureDataUrl: string | undefined;
  stampDataUrl: string | undefined;
}

const stampSize = { width: 76, height: 72 };
const signatureSize = { width: 162, height: 46 };
/** Beside the line that is signed on. */
const gap = 16;

/** Where the technician signs a themed plan, with the stamp beside the signature. */
export function renderSigning(
  area: SheetArea,
  theme: PlanTheme,
  info: PropertyInfo,
  { signatureDataUrl, stampDataUrl }: SigningImages,
): string {
  const y = area.y + 6;
  const stampPlace = { ...stampSize, x: rightOf(area) - stampSize.width - 8, y };
  const left = area.x + gap;
  const signaturePlace = { ...signatureSize, x: left - 2, y };
  // In the title block the area starts below the head of 15, so the line stands 15 + 56 = 71 below
  // the block's top, the name's baseline at 83 and the note's at 92, just above the stamp's lower
  // end at 93.
  const line = { left, right: stampPlace.x - gap, y: bottomOf(signaturePlace) + 4 };
  // A stamp image gets 2 less on both sides than the empty frame, which makes its place 72 by 72.
  return [
    signatureDataUrl ? renderImage(signatureDataUrl, signaturePlace, 'inside') : '',
    renderSignatureLine(line, theme, info, signatureDataUrl ? 'visual ' : ''),
    stampDataUrl
      ? renderImage(
          stampDataUrl,
          { ...stampPlace, x: stampPlace.x + 2, width: stampSize.width - 4 },
          'inside',
        )
      : renderStampFrame(stampPlace, theme),
  ].join('');
}

interface SignatureLine {
  left: number;
  right: number;
  y: number;
}

function renderSignatureLine(
  { left, right, y }: SignatureLine,
  { ink, muted }: PlanTheme,
  { tecnico }: PropertyInfo,
  kind: 'visual ' | '',
): string {
  // Name and note are centred on the line, not under the signature image, whose place begins at
  // the line's left end.
  const middleX = (left + right) / 2;
  const nameStyle = { size: 8.6, bold: true, anchor: 'middle', fill: ink } as const;
  const noteStyle = { size: 6, anchor: 'middle', fill: muted } as const;
  return [
    renderLine(left, y, right, y, { stroke: ink, strokeWidth: 0.8 }),
    renderTextWithin(middleX, y + 12, tecnico.trim() || 'Responsável Técnico', right - left, nameStyle),
    renderText(middleX, y + 21, `Assinatura ${kind}do responsável técnico`, noteStyle),
  ].join('');
}

/** For a stamp on paper. */
function renderStampFrame(place: SheetArea, theme: PlanTheme): string {
  const { x: middleX } = middleOf(place);
  const word = { anchor: 'middle', size: 5.6, fill: theme.muted } as const;
  // Shared by the dashed border and the short solid rule; the dashes are added for the border
  // alone.
  const accentLine = { stroke: theme.accent, strokeWidth: 0.8 };
  return [
    renderArea(place, { ...accentLine, fill: white, dashes: '4,3', radius: 9 }),
    renderLine(middleX - 16, place.y + 12, middleX + 16, place.y + 12, accentLine),
    renderText(middleX, place.y + 34, 'CARIMBO', { ...word, size: 6.4, bold: true, letterSpacing: 0.4 }),
    renderText(middleX, place.y + 46, 'do responsável', word),
    renderText(middleX, place.y + 54, 'técnico', word),
  ].join('');
}
