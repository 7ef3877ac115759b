/*
 * Builds the opening part of the premium photo report as a flat list of pdfmake nodes, which the
 * document definition puts ahead of the photo pages. Company facts go into the head, the number of
 * photographs and the time into a summary table, and the property into a name banner and a table
 * of details. Colours come partly from the theme and partly from the fixed neutral set. Styles
 * such as `docTitle` are named by string, so the document must carry the dictionary from
 * `buildPhotoKitStyles`.
 */
import type { Content } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash, formatTextOrNotInformed } from '../core/format/formatText';
import { spacedRegistrationLabels } from '../core/format/registrationLabels';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import { maySpeakOfSurvey } from '../core/survey/vertexSources';
import { trimOrEmpty } from '../core/texts';
import { box, buildMonogramTile, labelledValues, pairRows, rowLines, tableLook } from '../print/blocks';
import { fitWords, wrapLongWords } from '../print/measureText';
import type { PlanTheme } from '../print/planThemes';
import { findCompanyLogo, listCompanyNumbers, nameCompany } from '../print/reportFacts';
import type { Photograph } from './photographs';
import {
  accentRule,
  buildPhotoBodyCell,
  buildPhotoHeaderCell,
  buildPhotoSectionHeading,
  buildPhotoTableLayout,
  contentWidth,
  reportNeutralColors,
} from './photoReportLook';

/** The first page of the premium photo report: who made it, what it holds, and the property. */

interface CoverFacts {
  company: CompanyInfo;
  info: PropertyInfo;
  photographs: readonly Photograph[];
  /** Day and time, as printed. */
  generatedAt: string;
}

export function buildPhotoReportCover(
  { company, info, photographs, generatedAt }: CoverFacts,
  theme: PlanTheme,
): Content[] {
  const { accent } = theme;
  // Judged from the photographed points alone, not from the whole survey. The answer changes just
  // one phrase, the subject of the subtitle: "levantamento topográfico" or "imóvel".
  const isSurveyed = maySpeakOfSurvey(photographs.map(({ point }) => point));
  return [
    buildHead(company, isSurveyed ? 'levantamento topográfico' : 'imóvel', theme),
    {
      margin: [0, 10, 0, 0],
      stack: [
        accentRule(contentWidth, { y: 0, thickness: 1, accentLength: 92, accentThickness: 2.6, accent }),
      ],
    },
    buildSummary(generatedAt, photographs.length, theme),
    buildPhotoSectionHeading(theme, contentWidth, '1', 'Identificação do imóvel'),
    buildPropertyName(info, theme),
    buildPropertyTable(info, theme),
  ];
}

/** Logo or monogram, the report's title and the company, side by side. */
function buildHead(company: CompanyInfo, subject: string, theme: PlanTheme): Content {
  const name = nameCompany(company);
  const logo = findCompanyLogo(company);
  // `side` also sets the column's width below, so tile and column change together.
  const monogram = {
    side: 54,
    fontSize: 20,
    above: 15,
    color: reportNeutralColors.white,
    fillColor: theme.primary,
  };
  // One width for both measuring and printing: the name's size is worked out for this column, so a
  // column narrowed on its own could break words that were found to fit.
  const companyWidth = 136;
  // Measured in bold because the name is printed in bold, where words run wider.
  const nameSize = fitWords(name, companyWidth, { size: 10.5, bold: true });
  return {
    columns: [
      logo
        ? { width: 92, image: logo, fit: [92, 56] }
        : { width: monogram.side, ...buildMonogramTile(name, monogram) },
      {
        width: '*',
        margin: [14, 2, 8, 0],
        stack: [
          { text: 'DOCUMENTO TÉCNICO DE APOIO', style: 'eyebrow' },
          { text: 'Relatório Fotográfico', style: 'docTitle', margin: [0, 3, 0, 0] },
          {
            text: `Registro fotográfico dos vértices do ${subject}`,
            style: 'docSubtitle',
            margin: [0, 3, 0, 0],
          },
        ],
      },
      {
        width: companyWidth,
        alignment: 'right',
        stack: [
          { text: wrapLongWords(name), color: theme.ink, fontSize: nameSize, bold: true },
          ...listCompanyNumbers(company).map(
            (text): Content => ({ text, color: theme.muted, fontSize: 8, margin: [0, 1, 0, 0] }),
          ),
        ],
      },
    ],
  };
}

/**
 * The header cells are white text and rely on the layout filling row 0 with the primary colour.
 * `map` also hands the index to `buildPhotoHeaderCell`, which is harmless while that function
 * takes one parameter; a second, optional one would receive 0, 1 and 2.
 */
function buildSummary(generatedAt: string, photoCount: number, theme: PlanTheme): Content {
  return {
    margin: [0, 14, 0, 0],
    table: {
      widths: ['*', '*', 'auto'],
      body: [
        ['Tipo de documento', 'Data de geração', 'Fotografias'].map(buildPhotoHeaderCell),
        [
          buildPhotoBodyCell(theme, 'Relatório fotográfico'),
          buildPhotoBodyCell(theme, generatedAt),
          buildPhotoBodyCell(theme, String(photoCount), 'center'),
        ],
      ],
    },
    layout: buildPhotoTableLayout(theme),
  };
}

/**
 * A name of blanks alone counts as missing. The banner here and the PDF's title both use this
 * fallback, while the page footer leaves a missing name out.
 */
export const namePhotographedProperty = ({ nomeImovel }: PropertyInfo) =>
  trimOrEmpty(nomeImovel) || 'Imóvel não informado';

/**
 * White text on a box filled with the theme's primary colour; a long unbroken name is wrapped so
 * that it stays inside.
 */
function buildPropertyName(info: PropertyInfo, theme: PlanTheme): Content {
  const caption = {
    text: 'IMÓVEL',
    color: reportNeutralColors.heroEyebrow,
    fontSize: 7.4,
    bold: true,
    characterSpacing: 1.4,
  };
  const name: Content = {
    text: wrapLongWords(namePhotographedProperty(info)),
    color: reportNeutralColors.white,
    fontSize: 16,
    bold: true,
    margin: [0, 1, 0, 0],
  };
  return {
    margin: [0, 12, 0, 0],
    ...box({ stack: [caption, name] }, [12, 8, 12, 9], { fillColor: theme.primary }),
  };
}

function buildPropertyTable(info: PropertyInfo, theme: PlanTheme): Content {
  // Eight labelled values set two to a row make four rows of four cells, which is why the table
  // below has four widths. An odd number would leave the last row half filled. A missing
  // technician is spelled out as not informed, where the other missing texts become a dash.
  const items = labelledValues([
    ['Proprietário', formatTextOrDash(info.proprietario)],
    ['CPF / CNPJ', formatTextOrDash(info.cpfCnpj)],
    ['Matrícula', formatTextOrDash(info.matricula)],
    ['Município / UF', formatPlace(info)],
    ['Comarca', formatTextOrDash(info.comarca)],
    ['Responsável técnico', formatTextOrNotInformed(info.tecnico)],
    [spacedRegistrationLabels.crea, formatTextOrDash(info.crea)],
    [spacedRegistrationLabels.art, formatTextOrDash(info.art)],
  ]);
  return {
    margin: [0, 8, 0, 0],
    table: { dontBreakRows: true, widths: ['auto', '*', 'auto', '*'], body: pairRows(items, 2) },
    layout: tableLook([8, 4.6, 8, 4.6], {
      ...rowLines(0.4, reportNeutralColors.rowLine),
      // Rows count from 0 and there is no heading row, so rows 0 and 2 are white and rows 1 and 3
      // tinted.
      fillColor: (row) => (row % 2 === 1 ? theme.softLite : reportNeutralColors.white),
    }),
  };
}
