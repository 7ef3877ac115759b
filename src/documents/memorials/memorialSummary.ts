/*
 * Builds the summary and the identification of the themed memorial as pdfmake content. The summary
 * sets rows of figure cards beside a sketch of the property; the cards combine measures from the
 * model with projection values worked out at its centroid. The identification is a table of the
 * property's facts, in which missing ones show a dash. Both are pure functions that return content
 * and draw nothing themselves.
 */
import type { Content } from 'pdfmake/interfaces';
import type { SurveySystem } from '../../core/coordinateSystem';
import { formatArea, formatDistance } from '../../core/format';
import { formatPlace, formatTextOrDash, missingMark, replaceZoneWithFuso } from '../../core/formatText';
import type { MemorialModel, PropertyInfo } from '../../core/records';
import { wrapLongWords } from '../../print/measureText';
import type { PlanTheme } from '../../print/planThemes';
import { describeSheetProjection } from '../../print/reportFacts';
import { buildCardRow } from './memorialCards';
import { buildCroqui } from './memorialCroqui';
import { memorialPdfPage } from './memorialLook';
import { buildSectionHeading } from './memorialSections';

const sketch = { width: 188, height: 176 };
const columnGap = 12;
/**
 * The cards get what the sketch and the gap leave, 200 points less than the content width. The
 * same value sizes the column and its rows, so they cannot disagree.
 */
const cardsWidth = memorialPdfPage.contentWidth - columnGap - sketch.width;

/** The figures of the property beside the sketch of its place. */
export function buildSummary(
  model: MemorialModel,
  system: SurveySystem,
  theme: PlanTheme,
  sketchPicture: string | undefined,
): Content {
  return {
    stack: [
      buildSectionHeading('Resumo Técnico', theme),
      {
        columns: [
          {
            width: cardsWidth,
            stack: listSummaryCards(model, system).map((cards) => buildCardRow(cards, cardsWidth, theme)),
          },
          {
            width: sketch.width,
            stack: [buildCroqui(model, system.text, sketch.width, sketch.height, theme, sketchPicture)],
          },
        ],
        columnGap,
      },
    ],
  };
}

/** Row by row. */
function listSummaryCards(model: MemorialModel, system: SurveySystem): [label: string, value: string][][] {
  // The projection is described for the centroid, so scale factor and convergence hold for the
  // middle of the property and not for a single vertex.
  const { utm, scaleFactor, convergence } = describeSheetProjection(system.text, model.centroid);
  // Three rows of 3, 2 and 2 cards, each handed the same total width. An empty system text ends as
  // the missing mark, as does the zone where no UTM data was found; slashes with the blanks around
  // them become middle dots.
  return [
    [
      ['Área', formatArea(model.area)],
      ['Perímetro', formatDistance(model.perimeter)],
      ['Nº de vértices', String(model.vertices.length)],
    ],
    [
      ['Sistema', replaceZoneWithFuso(system.text).replace(/\s*\/\s*/g, ' · ') || missingMark],
      ['Fuso / MC', utm ? `${utm.zone} · ${utm.meridian}°` : missingMark],
    ],
    [
      ['Fator K', scaleFactor],
      ['Convergência γ', convergence],
    ],
  ];
}

/** Two fields a row. */
export function buildIdentification(info: PropertyInfo, theme: PlanTheme): Content {
  // Values stay raw here and may be undefined; the dash is put in once, when the cells are built.
  // All eight fields are listed whether filled or not, so every row has its four cells, as the
  // table requires.
  const rows: [label: string, value: string | undefined][][] = [
    [
      ['Imóvel', info.nomeImovel],
      ['Proprietário/Contratante', info.proprietario],
    ],
    [
      ['CPF/CNPJ', info.cpfCnpj],
      ['Matrícula', info.matricula],
    ],
    [
      ['Município/UF', formatPlace(info)],
      ['Comarca', info.comarca],
    ],
    [
      ['Código INCRA', info.codigoIncra],
      ['Tipo de serviço', info.tipoServico],
    ],
  ];
  // Heading and table move to the next page together when they do not fit.
  return {
    unbreakable: true,
    stack: [
      buildSectionHeading('Identificação do Imóvel', theme),
      {
        table: {
          widths: ['auto', '*', 'auto', '*'],
          body: rows.map((fields) =>
            fields.flatMap(([label, value]) => [
              { text: label, style: 'kvL', noWrap: true },
              { text: wrapLongWords(formatTextOrDash(value)), style: 'kvV' },
            ]),
          ),
        },
        layout: {
          // No line above the first row, where the heading already stands; thin ones below each
          // row.
          hLineWidth: (line) => (line === 0 ? 0 : 0.3),
          vLineWidth: () => 0,
          hLineColor: () => '#e6edf1',
          // The first column begins flush with the heading, and the others are set off by 6
          // points.
          paddingLeft: (column) => (column === 0 ? 0 : 6),
          paddingRight: () => 0,
          paddingTop: () => 4,
          paddingBottom: () => 4,
        },
      },
    ],
  };
}
