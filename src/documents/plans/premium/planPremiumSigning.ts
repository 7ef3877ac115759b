/*
 * Draws the place for a signature: an image or blank room above a line, name and note under it,
 * and on the right a stamp image or an empty dashed frame. renderSigning sets the positions from
 * the area's top and sides, then hands the line to renderSignatureLine and, without a stamp, the
 * stamp's place to renderStampFrame. The area's height is not read, so the caller has to leave
 * enough room: the stamp ends 78 below the area's top.
 */
import type { PropertyInfo } from '../../../core/records';
import type { PlanTheme } from '../../../print/planThemes';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import { white } from '../planColors';
import { bottomOf, middleOf, rightOf, type SheetArea } from '../sheetArea';
import { renderArea, renderImage, renderLine } from '../sheetShapes';

interface SigningImages {
  signatureDataUrl: string | undefined;
  stampDataUrl: string | undefined;
}

const stampSize = { width: 76, height: 72 };
const signatureSize = { width: 162, height: 46 };
/** Beside the line that is signed on. */
const gap = 16;

/** Where the technician signs a themed plan, with the stamp beside the signature. */
export function renderSigning(
  area: SheetArea,
  theme: PlanTheme,
  info: PropertyInfo,
  { signatureDataUrl, stampDataUrl }: SigningImages,
): string {
  const y = area.y + 6;
  const stampPlace = { ...stampSize, x: rightOf(area) - stampSize.width - 8, y };
  const left = area.x + gap;
  const signaturePlace = { ...signatureSize, x: left - 2, y };
  // Lies 6 + 46 + 4 = 56 below the area's top, signed or not, and ends 16 before the stamp. In an
  // area 400 wide it is 400 - 16 - 100 = 284 long.
  const line = { left, right: stampPlace.x - gap, y: bottomOf(signaturePlace) + 4 };
  return [
    signatureDataUrl ? renderImage(signatureDataUrl, signaturePlace, 'inside') : '',
    renderSignatureLine(line, theme, info, signatureDataUrl ? 'visual ' : ''),
    stampDataUrl
      ? renderImage(
          stampDataUrl,
          { ...stampPlace, x: stampPlace.x + 2, width: stampSize.width - 4 },
          'inside',
        )
      : renderStampFrame(stampPlace, theme),
  ].join('');
}

interface SignatureLine {
  left: number;
  right: number;
  y: number;
}

/**
 * The kind carries its own trailing space, so the note reads correctly with or without the word. A
 * blank tecnico is replaced by a general title, and the name is held to the line's length.
 */
function renderSignatureLine(
  { left, right, y }: SignatureLine,
  { ink, muted }: PlanTheme,
  { tecnico }: PropertyInfo,
  kind: 'visual ' | '',
): string {
  const middleX = (left + right) / 2;
  const nameStyle = { size: 8.6, bold: true, anchor: 'middle', fill: ink } as const;
  const noteStyle = { size: 6, anchor: 'middle', fill: muted } as const;
  return [
    renderLine(left, y, right, y, { stroke: ink, strokeWidth: 0.8 }),
    renderTextWithin(middleX, y + 12, tecnico.trim() || 'Responsável Técnico', right - left, nameStyle),
    renderText(middleX, y + 21, `Assinatura ${kind}do responsável técnico`, noteStyle),
  ].join('');
}

/** For a stamp on paper. */
function renderStampFrame(place: SheetArea, theme: PlanTheme): string {
  const { x: middleX } = middleOf(place);
  const word = { anchor: 'middle', size: 5.6, fill: theme.muted } as const;
  const accentLine = { stroke: theme.accent, strokeWidth: 0.8 };
  return [
    renderArea(place, { ...accentLine, fill: white, dashes: '4,3', radius: 9 }),
    renderLine(middleX - 16, place.y + 12, middleX + 16, place.y + 12, accentLine),
    renderText(middleX, place.y + 34, 'CARIMBO', { ...word, size: 6.4, bold: true, letterSpacing: 0.4 }),
    renderText(middleX, place.y + 46, 'do responsável', word),
    renderText(middleX, place.y + 54, 'técnico', word),
  ].join('');
}
