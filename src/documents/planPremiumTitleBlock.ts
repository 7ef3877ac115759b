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
    renderText(left + width / 2, 697, title, {
      size: 6,
      bold: true,
      letterSpacing: 1,
      anchor: 'middle',
      fill: '#ffffff',
    }),
    // The separators end above the closing line, which runs across them.
    left > page.margin
      ? renderLine(left, page.titleBlockY, left, 815, { stroke: t.primary, strokeWidth: 0.5 })
      : '',
    ...fields.map(([caption, value], row) => {
      const isPropertyName = caption === 'IMÓVEL';
      const captionY = 711 + 25 * row;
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
  const { titleBlockY: top, titleBlockHeight: height, innerWidth } = page;
  const notice = `${warnOfUnmeasuredGround(polygon.vertices)}${technicalSupportNotice}`;
  let left: number = page.margin;
  const columns = listTitleColumns(context, info, folha).map((column) => {
    const start = left;
    const width = innerWidth * column.share;
    left += width;
    return renderTitleColumn(t, column, start, width);
  });
  return [
    renderBox(page.margin, top, innerWidth, height, {
      fill: t.softLite,
      stroke: t.primary,
      strokeWidth: 0.8,
    }),
    renderBox(page.margin, top, innerWidth, 15, { fill: t.primary }),
    ...columns,
    renderSignature(t, info, signatureDataUrl),
    renderStamp(t, stampDataUrl),
    renderTextWithin(595, 825, notice, page.innerWidth - 20, {
      size: 6,
      anchor: 'middle',
      fill: t.muted,
    }),
  ].join('');
}

function renderSignature(t: PlanTheme, info: PropertyInfo, dataUrl: string | undefined): string {
  const middle = { anchor: 'middle' } as const;
  const isSigned = isImageDataUrl(dataUrl);
  return [
    isSigned ? renderImage(dataUrl, 794.92, 707, 162, 46, 'inside') : '',
    renderLine(796.92, 757, 1076, 757, { stroke: t.ink, strokeWidth: 0.8 }),
    renderTextWithin(940.46, 769, info.tecnico.trim() || 'Responsável Técnico', 290, {
      ...middle,
      size: 8.6,
      bold: true,
      fill: t.ink,
    }),
    renderText(940.46, 778, `Assinatura ${isSigned ? 'visual ' : ''}do responsável técnico`, {
      ...middle,
      size: 6,
      fill: t.muted,
    }),
  ].join('');
}

function renderStamp(t: PlanTheme, dataUrl: string | undefined): string {
  if (isImageDataUrl(dataUrl)) return renderImage(dataUrl, 1094, 707, 72, 72, 'inside');
  const word = { anchor: 'middle', size: 5.6, fill: t.muted } as const;
  return [
    renderBox(1092, 707, 76, 72, {
      fill: '#ffffff',
      stroke: t.accent,
      strokeWidth: 0.8,
      dashes: '4,3',
      radius: 9,
    }),
    renderLine(1114, 719, 1146, 719, { stroke: t.accent, strokeWidth: 0.8 }),
    renderText(1130, 741, 'CARIMBO', { ...word, size: 6.4, bold: true, letterSpacing: 0.4 }),
    renderText(1130, 753, 'do responsável', word),
    renderText(1130, 761, 'técnico', word),
  ].join('');
}
