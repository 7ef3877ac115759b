/*
 * Lays out the cover of the simple photo report as a flat list of paper items: a blue band with
 * the title, subtitle and names, then a summary of four rows. layoutPhotoCover picks the wording
 * and hands pairs of label and value to placeSummary, which derives each row's height on the page
 * from its index. Margins come from photoPageFrame, and the wording goes through placeText, which
 * is given the width that each text may take.
 */
import { formatTodayLong } from '../core/formatDate';
import { formatTextOrDash } from '../core/formatText';
import { nameProperty } from '../core/propertyInfo';
import type { CompanyInfo, PropertyInfo, SurveyPoint } from '../core/records';
import { maySpeakOfSurvey } from '../core/vertexSources';
import { type PaperItem, type PaperPage, paperColors, paperWidth } from '../print/paper';
import { photoPageFrame, placeText } from './simplePhotoTexts';

const { blue, navy, grey, light, white } = paperColors;
const { left, right, middle, width: frameWidth } = photoPageFrame;

/** The first page of the simple photo report: its title, and what it holds. */
export function layoutPhotoCover(
  photographed: readonly { point: SurveyPoint }[],
  info: PropertyInfo,
  company: CompanyInfo,
): PaperPage {
  const centred = { x: middle, width: frameWidth, color: white, anchor: 'middle' } as const;
  const companyName = company.nomeEmpresa.trim();
  // The answer for all photographed points together decides whether the subtitle may name a
  // topographic survey or just the property.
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
    // With four rows the baselines are 91, 101, 111 and 121. Each band reaches 4 mm above and
    // below its baseline, so 2 mm stay free between rows.
    const y = summaryRows.first + i * summaryRows.pitch;
    const valueStyle = { size: 10, bold: true, color: navy, anchor: 'end' } as const;
    return [
      { kind: 'rect', x: left, y: y - 4, width: frameWidth, height: 8, fill: light },
      ...placeText(label, { x: left + 2, y, size: 10, color: grey, width: 50 }),
      ...placeText(value, { x: right, y, width: 118, ...valueStyle }),
    ];
  });
}
