import {
  formatArea,
  formatCoordinateSystemLabel,
  formatDistance,
  formatPlace,
  formatTextOrDash,
  missingMark,
} from '../core/format';
import type { PropertyInfo } from '../core/records';
import { warnOfUnmeasuredGround } from '../core/vertexSources';
import { isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import type { PlanTheme } from '../print/planThemes';
import { renderFieldValue, renderText, renderTextWithin } from '../print/sheetText';
import { premiumPlanLayout as page } from './planGeometry';
import type { PlanSheetContext } from './planSheetContext';
import { renderBox, renderImage, renderLine } from './sheetShapes';

const { titleBlockY: top, titleBlockHeight: height, innerWidth } = page;
const bottom = top + height;
/** Where signature and stamp begin, below the columns' titles. */
const signingTop = top + 21;
const stamp = { x: page.margin + innerWidth - 84, y: signingTop, width: 76, height: 72 };

interface TitleColumn {
  title: string;
  /** Of the block's width. */
  share: number;
  fields: [caption: string, value: string][];
}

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
        ['IMÓVEL', dash(info.nomeImovel)],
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
        ['CREA / CFT', dash(info.crea)],
        ['ART / TRT', dash(info.art)],
        ['DOCUMENTO Nº · FOLHA', `${docNum} · ${folha}`],
        ['DATA', dash(info.dataLaudo)],
      ],
    },
    { title: 'ASSINATURA DO RESPONSÁVEL TÉCNICO', share: 0.34, fields: [] },
  ];
}

function renderTitleColumn(
  t: PlanTheme,
  { title, fields }: TitleColumn,
  left: number,
  width: number,
): string {
  return [
    renderText(left + width / 2, top + 11, title, {
      size: 6,
      bold: true,
      letterSpacing: 1,
      anchor: 'middle',
      fill: '#ffffff',
    }),
    // The separators end above the closing line, which runs across them.
    left > page.margin
      ? renderLine(left, top, left, bottom - 13, { stroke: t.primary, strokeWidth: 0.5 })
      : '',
    ...fields.map(([caption, value], row) => {
      const isPropertyName = caption === 'IMÓVEL';
      const captionY = top + 25 + 25 * row;
      return [
        renderText(left + 7, captionY, caption, { size: 6, bold: true, letterSpacing: 0.3, fill: t.muted }),
        renderFieldValue(left + 7, captionY + 10, value, width - 14, {
          size: isPropertyName ? 9 : 7.8,
          bold: isPropertyName,
          fill: t.ink,
        }),
      ].join('');
    }),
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
  const { polygon, t } = context;
  const notice = `${warnOfUnmeasuredGround(polygon.vertices)}${technicalSupportNotice}`;
  let end: number = page.margin;
  const columns = listTitleColumns(context, info, folha).map((column) => {
    const left = end;
    const width = innerWidth * column.share;
    end += width;
    return { column, left, width };
  });
  const signingColumn = columns.at(-1)!;
  return [
    renderBox(page.margin, top, innerWidth, height, {
      fill: t.softLite,
      stroke: t.primary,
      strokeWidth: 0.8,
    }),
    renderBox(page.margin, top, innerWidth, 15, { fill: t.primary }),
    ...columns.map(({ column, left, width }) => renderTitleColumn(t, column, left, width)),
    renderSignature(t, info, signatureDataUrl, signingColumn.left),
    renderStamp(t, stampDataUrl),
    renderTextWithin(page.margin + innerWidth / 2, bottom - 3, notice, innerWidth - 20, {
      size: 6,
      anchor: 'middle',
      fill: t.muted,
    }),
  ].join('');
}

/** Between its column's left edge and the stamp. */
function renderSignature(
  t: PlanTheme,
  info: PropertyInfo,
  dataUrl: string | undefined,
  left: number,
): string {
  const middle = { anchor: 'middle' } as const;
  const x = (left + stamp.x + 8) / 2;
  const lineY = signingTop + 50;
  const isSigned = isImageDataUrl(dataUrl);
  return [
    isSigned ? renderImage(dataUrl, left + 14, signingTop, 162, 46, 'inside') : '',
    renderLine(left + 16, lineY, stamp.x - 16, lineY, { stroke: t.ink, strokeWidth: 0.8 }),
    renderTextWithin(x, lineY + 12, info.tecnico.trim() || 'Responsável Técnico', 290, {
      ...middle,
      size: 8.6,
      bold: true,
      fill: t.ink,
    }),
    renderText(x, lineY + 21, `Assinatura ${isSigned ? 'visual ' : ''}do responsável técnico`, {
      ...middle,
      size: 6,
      fill: t.muted,
    }),
  ].join('');
}

function renderStamp(t: PlanTheme, dataUrl: string | undefined): string {
  const { x, y, width, height } = stamp;
  if (isImageDataUrl(dataUrl)) return renderImage(dataUrl, x + 2, y, width - 4, height, 'inside');
  const middle = x + width / 2;
  const word = { anchor: 'middle', size: 5.6, fill: t.muted } as const;
  return [
    renderBox(x, y, width, height, {
      fill: '#ffffff',
      stroke: t.accent,
      strokeWidth: 0.8,
      dashes: '4,3',
      radius: 9,
    }),
    renderLine(middle - 16, y + 12, middle + 16, y + 12, { stroke: t.accent, strokeWidth: 0.8 }),
    renderText(middle, y + 34, 'CARIMBO', { ...word, size: 6.4, bold: true, letterSpacing: 0.4 }),
    renderText(middle, y + 46, 'do responsável', word),
    renderText(middle, y + 54, 'técnico', word),
  ].join('');
}
