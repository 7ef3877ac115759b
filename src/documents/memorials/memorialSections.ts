import type { Content } from 'pdfmake/interfaces';
import { rule, tableLook } from '../../print/blocks';
import type { PlanTheme } from '../../print/planThemes';
import { memorialPdfPage } from './memorialLook';

/** The memorial's sections in their order, which gives them their numbers. */
const sectionTitles = [
  'Resumo Técnico',
  'Identificação do Imóvel',
  'Descrição do Perímetro',
  'Quadro de Coordenadas dos Vértices',
  'Quadro de Confrontações e Alinhamentos',
  'Encerramento e Responsabilidade Técnica',
] as const;

const numberWidth = 22;
const gap = 8;

export function buildSectionHeading(title: (typeof sectionTitles)[number], theme: PlanTheme): Content {
  const number = sectionTitles.indexOf(title) + 1;
  return {
    unbreakable: true,
    margin: [0, 14, 0, 7],
    columnGap: gap,
    columns: [
      {
        width: numberWidth,
        table: {
          widths: [numberWidth],
          body: [[{ text: String(number), color: '#ffffff', bold: true, fontSize: 11, alignment: 'center' }]],
        },
        layout: tableLook([0, 3, 0, 3], { fillColor: theme.primary }),
      },
      {
        width: '*',
        stack: [
          { text: title, style: 'h2' },
          rule(memorialPdfPage.contentWidth - numberWidth - gap, 1, theme.accent, [0, 3, 0, 0]),
        ],
      },
    ],
  };
}
