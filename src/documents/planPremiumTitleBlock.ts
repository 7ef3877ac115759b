/*
 * Draws the title block of the premium plan as one string of sheet markup. The places of the band,
 * the signature and the stamp are worked out once, when the module loads, from the block's area in
 * the plan layout. For each sheet the exported function turns the property record and the plan's
 * context into three text columns, sets the signing column beside them and closes with a notice
 * across the whole width. The pieces are joined in drawing order, so the background and the head
 * band have to come before the texts that lie on them.
 */
import { warnOfUnmeasuredGround } from '../core/describeVertexSources';
import { formatArea, formatDistance } from '../core/format';
import { formatCoordinateSystemLabel, formatPlace, formatTextOrDash, missingMark } from '../core/formatText';
import type { PropertyInfo } from '../core/records';
import { spacedRegistrationLabels } from '../core/registrationLabels';
import { technicalSupportNotice } from '../print/companyIdentity';
import type { PlanTheme } from '../print/planThemes';
import { renderFieldValue, renderText, renderTextWithin } from '../print/sheetText';
import { white } from './planColors';
import { premiumPlanAreas } from './planLayout';
import type { PlanSheetContext } from './planSheetContext';
import { bottomOf, middleOf, placeColumns, rightOf, type SheetArea } from './sheetArea';
import { renderArea, renderBox, renderImage, renderLine } from './sheetShapes';

const { titleBlock: block } = premiumPlanAreas;
const bottom = bottomOf(block);
const headHeight = 15;
/** Room for the notice that closes the block. */
const closingHeight = 13;
/**
 * The three text columns take shares of 0.27, 0.22 and 0.17, together 0.66, which leaves 0.34 of
 * the width here. A change to one share needs a matching change to this figure, or the columns and
 * the signing area overlap or leave a gap.
 */
const signingWidth = 0.34 * block.width;
/** Where the technician signs: the last column. */
const signing = { ...block, x: rightOf(block) - signingWidth, width: signingWidth };
const signingTop = block.y + headHeight + 6;
const signaturePlace = { x: signing.x + 14, y: signingTop, width: 162, height: 46 };
const stampPlace = { x: rightOf(signing) - 84, y: signingTop, width: 76, height: 72 };
/**
 * Follows from the two places above: it stops 16 short of the stamp and runs 4 below the signature
 * image, at block.y + 15 + 6 + 46 + 4 = block.y + 71. Moving either place also moves the line and
 * the two texts under it.
 */
const signatureLine = { left: signing.x + 16, right: stampPlace.x - 16, y: bottomOf(signaturePlace) + 4 };

interface TitleColumn {
  title: string;
  /** Of the block's width. */
  share: number;
  fields: [caption: string, value: string, look?: 'prominent'][];
}

/**
 * Builds texts only; the caller gives each column its place. Record fields go through the dash
 * helper, while the document number and the sheet number are set as they come. Without a UTM
 * projection the zone field shows the missing mark.
 */
function listTitleColumns(
  { polygon, coordSystem, projection: { utm }, docNum }: PlanSheetContext,
  info: PropertyInfo,
  folha: string,
): TitleColumn[] {
  const dash = formatTextOrDash;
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
  ];
}

const fieldPitch = 25;
/**
 * Baseline of the first caption, 25 below the block's top. With a pitch of 25 the four captions
 * stand at 25, 50, 75 and 100 and their values 10 lower, so the last value is at 110. A fifth row
 * must still clear the closing notice.
 */
const firstCaption = block.y + headHeight + 10;

function renderFields(
  { muted, ink }: PlanTheme,
  fields: TitleColumn['fields'],
  { x: left, width }: SheetArea,
): string[] {
  // The value gets the column's width less 14, which keeps the same margin of 7 on the right as on
  // the left.
  const x = left + 7;
  return fields.map(([caption, value, look], row) => {
    const captionY = firstCaption + fieldPitch * row;
    const isProminent = look === 'prominent';
    return [
      renderText(x, captionY, caption, { size: 6, bold: true, letterSpacing: 0.3, fill: muted }),
      renderFieldValue(x, captionY + 10, value, width - 14, {
        size: isProminent ? 9 : 7.8,
        bold: isProminent,
        fill: ink,
      }),
    ].join('');
  });
}

/** In the band above a column, and the line that parts the column from the one before. */
function renderColumnTitle({ primary }: PlanTheme, title: string, column: SheetArea): string {
  const { x: left } = column;
  const style = { size: 6, bold: true, letterSpacing: 1, anchor: 'middle', fill: white } as const;
  // The first column starts at the block's own edge, where the frame is already drawn, so it gets
  // no line. The others end above the closing notice, which would otherwise be cut by them.
  const line = { stroke: primary, strokeWidth: 0.5 };
  return [
    renderText(middleOf(column).x, block.y + 11, title, style),
    left > block.x ? renderLine(left, block.y, left, bottom - closingHeight, line) : '',
  ].join('');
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
  // The two texts are joined without a separator, so any space between them has to come from the
  // warning itself.
  const notice = `${warnOfUnmeasuredGround(polygon.vertices)}${technicalSupportNotice}`;
  return [
    renderArea(block, { fill: theme.softLite, stroke: theme.primary, strokeWidth: 0.8 }),
    renderBox(block.x, block.y, block.width, headHeight, { fill: theme.primary }),
    ...columns.flatMap(({ title, fields, place }) => [
      renderColumnTitle(theme, title, place),
      ...renderFields(theme, fields, place),
    ]),
    renderColumnTitle(theme, 'ASSINATURA DO RESPONSÁVEL TÉCNICO', signing),
    renderSignature(theme, info, signatureDataUrl),
    renderStamp(theme, stampDataUrl),
    renderTextWithin(middleOf(block).x, bottom - 3, notice, block.width - 20, {
      size: 6,
      anchor: 'middle',
      fill: theme.muted,
    }),
  ].join('');
}

/** Beside the stamp. */
function renderSignature(theme: PlanTheme, info: PropertyInfo, dataUrl: string | undefined): string {
  // The name may be as wide as this line and no wider, and is centred on it. A blank name falls
  // back to a general wording, and the caption says "visual" only when an image is placed.
  const { left, right, y: lineY } = signatureLine;
  const middleX = (left + right) / 2;
  return [
    dataUrl ? renderImage(dataUrl, signaturePlace, 'inside') : '',
    renderLine(left, lineY, right, lineY, { stroke: theme.ink, strokeWidth: 0.8 }),
    renderTextWithin(middleX, lineY + 12, info.tecnico.trim() || 'Responsável Técnico', right - left, {
      size: 8.6,
      bold: true,
      anchor: 'middle',
      fill: theme.ink,
    }),
    renderText(middleX, lineY + 21, `Assinatura ${dataUrl ? 'visual ' : ''}do responsável técnico`, {
      size: 6,
      anchor: 'middle',
      fill: theme.muted,
    }),
  ].join('');
}

function renderStamp(theme: PlanTheme, dataUrl: string | undefined): string {
  const { x, y, width, height } = stampPlace;
  if (dataUrl) {
    // The image is held 2 clear of the place on either side, at its full height.
    return renderImage(dataUrl, { x: x + 2, y, width: width - 4, height }, 'inside');
  }
  // Without an image a dashed frame with a short accent line and three lines of text marks where
  // the stamp goes.
  const { x: middleX } = middleOf(stampPlace);
  const word = { anchor: 'middle', size: 5.6, fill: theme.muted } as const;
  const accentLine = { stroke: theme.accent, strokeWidth: 0.8 };
  return [
    renderArea(stampPlace, { ...accentLine, fill: white, dashes: '4,3', radius: 9 }),
    renderLine(middleX - 16, y + 12, middleX + 16, y + 12, accentLine),
    renderText(middleX, y + 34, 'CARIMBO', { ...word, size: 6.4, bold: true, letterSpacing: 0.4 }),
    renderText(middleX, y + 46, 'do responsável', word),
    renderText(middleX, y + 54, 'técnico', word),
  ].join('');
}
