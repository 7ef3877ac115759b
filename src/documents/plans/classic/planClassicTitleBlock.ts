/*
 * Draws the title block as a head line above a grid of three columns and four rows.
 * `listTitleColumns` turns the model and the property's data into captions and values,
 * `placeColumns` gives each column its place in the block, and `renderTitleField` writes one field
 * into its cell. Background and rules are painted before the texts. A field's position in its list
 * is its row, so reordering the lists moves the fields on the sheet.
 */
import { formatArea, formatDistance } from '../../../core/format';
import { formatPlace, formatTextOrDash } from '../../../core/formatText';
import type { MemorialModel, PropertyInfo } from '../../../core/records';
import { registrationLabels } from '../../../core/registrationLabels';
import { renderFieldValue, renderText, renderTextWithin } from '../../../print/sheetText';
import { classicPlanColors as colors } from '../planColors';
import { classicPlanAreas } from '../planLayout';
import { bottomOf, middleOf, placeColumns, rightOf } from '../sheetArea';
import { renderArea, renderBox, renderLine } from '../sheetShapes';

const { titleBlock: block } = classicPlanAreas;
const headHeight = 16;
const rowHeight = 26;
const firstRow = block.y + headHeight + 2;
/** The baselines of a field, from the top of its row. */
const baselines = { caption: 6.5, value: 17 };
/**
 * Taken off at both sides of a column: a value gets the column's width less 12.
 */
const padding = 6;

/**
 * The third entry may be left out; it makes the value bold and raises its size from 8.5 to 9.5.
 */
type TitleField = [caption: string, value: string, look?: 'prominent'];

interface TitleColumn {
  /** Of the block's width. */
  share: number;
  /**
   * Four to a column, because the block draws its rules for just four rows.
   */
  fields: TitleField[];
}

/**
 * The three shares add up to 1, so the columns fill the block's width; widening one means
 * narrowing another.
 */
function listTitleColumns({ area, perimeter }: MemorialModel, info: PropertyInfo): TitleColumn[] {
  const dash = formatTextOrDash;
  return [
    {
      share: 0.38,
      fields: [
        ['IMÓVEL', dash(info.nomeImovel), 'prominent'],
        ['PROPRIETÁRIO', dash(info.proprietario)],
        ['CPF/CNPJ', dash(info.cpfCnpj)],
        ['MATRÍCULA', dash(info.matricula)],
      ],
    },
    {
      share: 0.32,
      fields: [
        ['MUNICÍPIO/UF', formatPlace(info)],
        ['COMARCA', dash(info.comarca)],
        ['TIPO DE SERVIÇO', dash(info.tipoServico)],
        ['ÁREA / PERÍMETRO', `${formatArea(area)} · ${formatDistance(perimeter)}`],
      ],
    },
    {
      share: 0.3,
      fields: [
        ['RESPONSÁVEL TÉCNICO', dash(info.tecnico)],
        [registrationLabels.crea, dash(info.crea)],
        [registrationLabels.art, dash(info.art)],
        ['DATA DO LAUDO', dash(info.dataLaudo)],
      ],
    },
  ];
}

/** The band along the sheet's lower edge: property, place and technician. */
export function renderClassicTitleBlock(
  polygon: MemorialModel,
  info: PropertyInfo,
  companyName: string,
): string {
  // A name of blanks counts as none and leaves the title without a dash; " abc " gives "CARIMBO
  // TÉCNICO — ABC".
  const owner = companyName.trim().toUpperCase();
  const title = owner ? `CARIMBO TÉCNICO — ${owner}` : 'CARIMBO TÉCNICO';
  const columns = placeColumns(block, listTitleColumns(polygon, info));
  // The rules between rows lie 44, 70 and 96 units below the block's top, from 16 + 2 + 26
  // onwards. The first column gets no vertical rule, as the block's own border stands at its left.
  return [
    renderArea(block, { fill: colors.bg, stroke: colors.navy }),
    renderBox(block.x, block.y, block.width, headHeight, { fill: colors.navy }),
    renderTextWithin(middleOf(block).x, block.y + 10, title, block.width - 20, {
      size: 7,
      bold: true,
      letterSpacing: 2,
      anchor: 'middle',
      fill: colors.white,
    }),
    // Between the four rows.
    ...[1, 2, 3]
      .map((row) => firstRow + rowHeight * row)
      .map((y) => renderLine(block.x, y, rightOf(block), y, { stroke: colors.gridLine, strokeWidth: 0.4 })),
    ...columns
      .slice(1)
      .map(({ place: { x } }) =>
        renderLine(x, block.y + headHeight, x, bottomOf(block), { stroke: colors.navy, strokeWidth: 0.6 }),
      ),
    ...columns.flatMap(({ fields, place: { x, width } }) =>
      fields.map((field, row) =>
        renderTitleField(field, x + padding, firstRow + rowHeight * row, width - 2 * padding),
      ),
    ),
  ].join('');
}

/**
 * `width` limits the value alone; a caption is written at full length, so it must be short enough
 * for its column.
 */
function renderTitleField([caption, value, look]: TitleField, x: number, top: number, width: number): string {
  const captionStyle = { size: 6.5, bold: true, letterSpacing: 0.3, fill: colors.textLight };
  return [
    renderText(x, top + baselines.caption, caption, captionStyle),
    renderFieldValue(x, top + baselines.value, value, width, {
      size: look === 'prominent' ? 9.5 : 8.5,
      bold: look === 'prominent',
      fill: colors.textDark,
    }),
  ].join('');
}
