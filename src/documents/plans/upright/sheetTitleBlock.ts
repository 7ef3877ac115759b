/*
 * Gathers property, technician, system and scale facts as caption and value pairs, and draws such
 * pairs as the title block of an upright sheet. The list functions pass values on as they are,
 * blanks included; the dash for a missing value is put in only when a field is drawn. The caller
 * sorts the pairs into two columns and a strip, and their order in each list is their order on
 * paper.
 */
import { formatPlace, formatTextOrDash } from '../../../core/format/formatText';
import { registrationLabels } from '../../../core/format/registrationLabels';
import type { PropertyInfo } from '../../../core/records';
import { renderFieldValue, renderText, renderTextBlock, renderTextWithin } from '../../../print/sheetText';
import { planSheetPalette as palette } from '../planColors';
import { planSheetGeometry as sheet } from '../planLayout';
import { renderArea, renderBox, renderLine } from '../sheetShapes';
import { formatScale, type SheetFit } from './sheetFit';
import type { SheetSystem } from './sheetGround';

export type TitleField = [caption: string, value: string];

interface SheetTitleBlock {
  title: string;
  /** From the block's band to the baseline of the first captions. */
  fieldsBelowBand: number;
  left: TitleField[];
  right: TitleField[];
  strip: TitleField[];
}

/** The property and its place, under the registration's caption in the plan's own words. */
export function listPropertyFields(info: PropertyInfo, registrationCaption: string): TitleField[] {
  return [
    ['DENOMINAÇÃO', info.nomeImovel],
    ['PROPRIETÁRIO(A)', info.proprietario],
    ['CPF/CNPJ', info.cpfCnpj],
    [registrationCaption, info.matricula],
    ['COMARCA / CARTÓRIO', info.comarca],
    ['MUNICÍPIO / UF', formatPlace(info, ' / ')],
  ];
}

export function listTechnicianFields({ tecnico, crea, art }: PropertyInfo): TitleField[] {
  return [
    ['RESPONSÁVEL TÉCNICO(A)', tecnico],
    ['CONSELHO / REGISTRO', crea],
    [`DOCUMENTO DE RT (${registrationLabels.art})`, art],
  ];
}

export function listSystemFields({ geodetic, coordinates }: SheetSystem): TitleField[] {
  return [
    ['SISTEMA GEODÉSICO', geodetic],
    ['SISTEMA DE COORDENADAS', coordinates],
  ];
}

export function listSheetFields(fit: SheetFit, { dataLaudo }: PropertyInfo): TitleField[] {
  return [
    ['ESCALA', formatScale(fit)],
    ['DATA', dataLaudo],
  ];
}

/** From top to bottom: a black band with the title, two columns of fields, a strip of figures. */
const block = {
  x: sheet.margin,
  y: sheet.titleBlockTop,
  width: sheet.drawingWidth,
  height: sheet.titleBlockHeight,
};
const middleX = sheet.width / 2;
const bandHeight = 18;
const bandBottom = block.y + bandHeight;
const stripHeight = 30;
/**
 * Measured up from the block's lower edge, so a taller block gives its extra height to the columns
 * and not to the strip.
 */
const stripTop = block.y + block.height - stripHeight;
/**
 * From one caption to the next. A value sits 11 below its caption, which leaves 19 down to the
 * following caption.
 */
const fieldPitch = 30;

const captionStyle = { size: 6.5, bold: true, letterSpacing: 0.2, fill: palette.soft };
const dividerPaint = { stroke: palette.line, strokeWidth: 0.4 };

export function renderSheetTitleBlock({
  title,
  fieldsBelowBand,
  left,
  right,
  strip,
}: SheetTitleBlock): string {
  // Shared by both columns, so that their rows line up across the divider.
  const firstCaption = bandBottom + fieldsBelowBand;
  return [
    renderArea(block, { fill: palette.white, stroke: palette.line }),
    renderBox(block.x, block.y, block.width, bandHeight, { fill: palette.band }),
    renderTextBlock(middleX, block.y + bandHeight / 2, title, block.width - 20, 1, {
      size: 8,
      bold: true,
      letterSpacing: 2,
      anchor: 'middle',
      fill: palette.white,
    }),
    renderLine(middleX, bandBottom, middleX, stripTop, dividerPaint),
    renderColumn(left, block.x + 8, firstCaption),
    renderColumn(right, middleX + 8, firstCaption),
    renderStrip(strip),
  ].join('');
}

function renderColumn(fields: readonly TitleField[], x: number, firstCaption: number): string {
  // Half the block less 8 on each side, to match the inset of 8 at which both columns start.
  const width = block.width / 2 - 16;
  return fields
    .map(([caption, value], row) => {
      // With a pitch of 30 the third field, row 2, has its caption 60 below the first one and its
      // value 71 below it.
      const y = firstCaption + fieldPitch * row;
      const style = { size: 8.5, fill: palette.ink };
      return (
        renderText(x, y, caption, captionStyle) +
        renderFieldValue(x, y + 11, formatTextOrDash(value), width, style)
      );
    })
    .join('');
}

function renderStrip(fields: readonly TitleField[]): string {
  // The fields share the strip equally: four in a block 480 wide would get 120 each, with 104 for
  // the value after 8 on either side.
  const cellWidth = block.width / fields.length;
  const cells = fields.map(([caption, value], cell) => {
    const x = block.x + cellWidth * cell;
    const style = { size: 9, bold: true, fill: palette.ink };
    return [
      cell > 0 ? renderLine(x, stripTop, x, stripTop + stripHeight, dividerPaint) : '',
      renderText(x + 8, stripTop + 12, caption, captionStyle),
      renderTextWithin(x + 8, stripTop + 24, formatTextOrDash(value), cellWidth - 16, style),
    ].join('');
  });
  const ground = { fill: palette.fill, stroke: palette.line, strokeWidth: 0.5 };
  // The filled ground comes before the cells, because later shapes cover earlier ones and it would
  // hide their text and dividers.
  return renderBox(block.x, stripTop, block.width, stripHeight, ground) + cells.join('');
}
