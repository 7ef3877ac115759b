/*
 * Builds the sections of the themed memorial's body as pdfmake content, from the summary to the
 * signature. The facts, figures, columns and sentences come from the shared content and sentence
 * modules; what is decided here is their arrangement and where a page may end. Short sections are
 * unbreakable as a whole, the coordinates are cut into blocks that are unbreakable one by one, and
 * the perimeter text and the table of sides may run over several pages with their heading held to
 * their beginning.
 */
import type { Content, Margins } from 'pdfmake/interfaces';
import { signingPlaceAndDate } from '../../core/format/formatText';
import { splitEvery } from '../../core/lists';
import {
  describeThemedPerimeter,
  memorialPlaceholders,
  type TextRun,
} from '../../core/memorial/memorialSentences';
import type { MemorialModel, PropertyInfo } from '../../core/records';
import type { SurveySystem } from '../../core/systems/coordinateSystem';
import { box, gridLines } from '../../print/blocks';
import { codeRuns, type Run, wrapLongWords, wrapRuns } from '../../print/measureText';
import type { PlanTheme } from '../../print/planThemes';
import { technicalSupportNotice } from '../../print/reportFacts';
import { buildSignatureColumns, type SignatureFacts } from '../../print/signatureColumns';
import {
  buildCardRow,
  buildDataTable,
  buildSectionHeading,
  fitColumns,
  keepWithNext,
  memorialPdfPage,
} from './memorialBlocks';
import {
  listMemorialFacts,
  listMemorialFigures,
  listMemorialVertexColumns,
  listMemorialVertices,
  memorialSideColumns,
  pickColumns,
} from './memorialContent';
import { buildCroqui } from './memorialCroqui';

const sketch = { width: 188, height: 176 };
const columnGap = 12;
/**
 * What the sketch and the gap leave over: the content width less 200 points.
 */
const cardsWidth = memorialPdfPage.contentWidth - columnGap - sketch.width;

/** The figures of the property beside the sketch of its place. */
export function buildSummary(
  model: MemorialModel,
  info: PropertyInfo,
  system: SurveySystem,
  theme: PlanTheme,
  sketchPicture: string | undefined,
): Content {
  // The first three figures share a row and the rest follow in pairs, so their order in the list
  // decides where they stand; seven figures would give rows of 3, 2 and 2.
  const figures = listMemorialFigures(model, info, system.text, 'themed');
  return {
    stack: [
      buildSectionHeading('Resumo Técnico', theme),
      {
        columns: [
          {
            width: cardsWidth,
            stack: [figures.slice(0, 3), ...splitEvery(figures.slice(3), 2)].map((cards) =>
              buildCardRow(cards, cardsWidth, theme),
            ),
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

/** Two fields a row. */
export function buildIdentification(info: PropertyInfo, system: SurveySystem, theme: PlanTheme): Content {
  const rows = splitEvery(listMemorialFacts(info, system.text, 'themed'), 2);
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
              { text: wrapLongWords(value), style: 'kvV' },
            ]),
          ),
        },
        layout: {
          hLineWidth: (line) => (line === 0 ? 0 : 0.3),
          vLineWidth: () => 0,
          hLineColor: () => '#e6edf1',
          // The first label is flush with the heading; the other columns keep 6 points from their
          // neighbour.
          paddingLeft: (column) => (column === 0 ? 0 : 6),
          paddingRight: () => 0,
          paddingTop: () => 4,
          paddingBottom: () => 4,
        },
      },
    ],
  };
}

export function buildPerimeterText(model: MemorialModel, info: PropertyInfo, theme: PlanTheme): Content {
  // One run of the sentence can become several styled ones, so the results are flattened into a
  // single list for each paragraph.
  const paragraphs = describeThemedPerimeter(model, info).map((runs) =>
    runs.flatMap((run) => styleRun(run, theme)),
  );
  // Each paragraph is a table row that may not be broken, so a page ends between two of them.
  // Without paragraphs one empty row remains, because a table needs a row to be drawn.
  return {
    stack: [
      ...keepWithNext(buildSectionHeading('Descrição do Perímetro', theme), 70),
      {
        table: {
          widths: ['*'],
          dontBreakRows: true,
          body: paragraphs.length > 0 ? paragraphs.map((text) => [{ text, style: 'para' }]) : [['']],
        },
        layout: {
          fillColor: theme.softLite,
          hLineWidth: () => 0,
          vLineWidth: (line) => (line === 0 ? 3 : 0),
          vLineColor: () => theme.accent,
          paddingLeft: () => 13,
          paddingRight: () => 14,
          // The gap of six points between two sentences is split between their rows, so that a page can end there.
          paddingTop: (row) => (row === 0 ? 10 : 3),
          // Greater or equal, not equal: without paragraphs the last index is -1, and the single
          // empty row 0 still gets the closing 12.
          paddingBottom: (row) => (row >= paragraphs.length - 1 ? 12 : 3),
        },
      },
    ],
  };
}

function styleRun({ text, role }: TextRun, theme: PlanTheme): Run[] {
  // A code such as "DMW7-M-0102" broken after a hyphen would read as another one.
  if (role === 'vertex') return [{ text, bold: true, color: theme.primary, noWrap: true }];
  // Number and unit stay on one line, but without the emphasis of a vertex.
  if (role === 'coordinate') return [{ text, noWrap: true }];
  // Neighbours are free text and may hold words longer than a line, so they go through wrapRuns;
  // the remaining text wraps as usual.
  return role === 'neighbour' ? wrapRuns(text, { bold: true }) : [{ text }];
}

/**
 * A block has to fit on one page together with its heading, since it is unbreakable; check that
 * before raising this.
 */
const largestBlock = 14;

/** The vertices in blocks that no page parts. */
export function buildCoordinateBlocks(
  model: MemorialModel,
  system: SurveySystem,
  theme: PlanTheme,
): Content[] {
  const rows = listMemorialVertices(model);
  // The widths are fitted to all rows before these are divided, so the columns line up from block
  // to block.
  const columns = fitColumns(pickColumns(listMemorialVertexColumns(model, system.text), 'themed'), rows);
  return splitBalanced(rows, largestBlock).map((block, i) => ({
    unbreakable: true,
    stack: [
      i === 0
        ? buildSectionHeading('Quadro de Coordenadas dos Vértices', theme)
        : { text: 'Quadro de Coordenadas — continuação', style: 'cont', margin: [0, 12, 0, 9] as Margins },
      buildDataTable(columns, block, theme),
    ],
  }));
}

/** As few blocks as the largest size allows, of nearly equal length. */
function splitBalanced<T>(rows: T[], largest: number): T[][] {
  // At least one block is counted; otherwise an empty list would divide 0 by 0 below.
  const count = Math.max(1, Math.ceil(rows.length / largest));
  // Rounding up spreads the rows: 15 rows make 2 blocks of up to 8, so 8 and 7, and 29 make 3 of
  // up to 10, so 10, 10 and 9. The size cannot exceed the largest, as the count was rounded up
  // too.
  return splitEvery(rows, Math.ceil(rows.length / count));
}

/**
 * One table for all sides, not divided into blocks, so a long one goes on over the next page. The
 * model's segments serve as rows without conversion.
 */
export function buildSidesTable({ segments }: MemorialModel, theme: PlanTheme): Content {
  const columns = fitColumns(pickColumns(memorialSideColumns, 'themed'), segments);
  return {
    stack: [
      ...keepWithNext(buildSectionHeading('Quadro de Confrontações e Alinhamentos', theme), 60),
      buildDataTable(columns, segments, theme),
    ],
  };
}

/** The last section: the declaration, place and date, signature and stamp. */
export function buildClosing(
  info: PropertyInfo,
  declaration: string,
  signer: SignatureFacts,
  theme: PlanTheme,
): Content {
  const { accent, ink, muted } = theme;
  // The place to fill a name in is printed like a name.
  const named = signer.isInformed
    ? signer
    : { ...signer, name: memorialPlaceholders.technician, isInformed: true };
  // The declaration and the support notice form one paragraph, passed through codeRuns together.
  const content: Content[] = [
    { text: codeRuns(`${declaration} ${technicalSupportNotice}`), style: 'decl', margin: [0, 0, 0, 14] },
    {
      text: signingPlaceAndDate(info),
      alignment: 'right',
      color: muted,
      fontSize: 9.5,
      margin: [0, 0, 4, 12],
    },
    buildSignatureColumns(named, {
      ink,
      muted,
      signatureFit: [200, 50],
      signingRoom: 26,
      line: { length: 220 },
      nameSize: 11,
      gap: 10,
      stamp: { fit: [130, 96], frameHeight: 92 },
    }),
  ];
  // Keeps the signature on the same page as the declaration it stands for; if the rest of a page
  // is too short, the whole section moves on.
  return {
    unbreakable: true,
    stack: [
      buildSectionHeading('Encerramento e Responsabilidade Técnica', theme),
      {
        margin: [0, 6, 0, 0],
        ...box({ stack: content }, [10, 12, 10, 14], { ...gridLines(1, accent), fillColor: '#ffffff' }),
      },
    ],
  };
}
