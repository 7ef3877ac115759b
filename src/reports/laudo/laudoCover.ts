/*
 * Builds the tinted box at the head of the report's first page, with the titles stacked on the
 * left and an optional column on the right.
 */
import type { Column, Content } from 'pdfmake/interfaces';
import { box, leftBar } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { type ReportColors, reportKitTypeScale } from './laudoLook';

export interface CoverHeaderFacts {
  eyebrow: string;
  title: string;
  subtitle?: string;
  caption?: string;
  /** Stands beside the titles. */
  right?: Column;
}

/** The head of the report's first page. */
export function buildCoverHeader(facts: CoverHeaderFacts, colors: ReportColors): Content {
  const { accent, softLite } = colors;
  // Takes the width that the right column leaves, or the whole box when there is none.
  const titles: Column = { width: '*', stack: listTitles(facts, colors) };
  return {
    margin: [0, 0, 0, 9],
    ...box({ columnGap: 14, columns: facts.right ? [titles, facts.right] : [titles] }, [16, 10, 16, 10], {
      ...leftBar(4, accent),
      fillColor: softLite,
    }),
  };
}

function listTitles(
  { eyebrow, title, subtitle, caption }: CoverHeaderFacts,
  { primary, ink, muted }: ReportColors,
): Content[] {
  // Eyebrow and title are there in any case; a missing or empty subtitle or caption adds no line.
  const titles: Content[] = [
    { text: eyebrow, style: 'eyebrow' },
    { text: title, color: primary, fontSize: reportKitTypeScale.hero, bold: true, margin: [0, 2, 0, 2] },
  ];
  // Wrapped because a property's name may hold a word wider than the column.
  if (subtitle) titles.push({ text: wrapLongWords(subtitle), color: ink, fontSize: 12.5, bold: true });
  if (caption) {
    titles.push({ text: wrapLongWords(caption), color: muted, fontSize: 9.5, margin: [0, 1, 0, 0] });
  }
  return titles;
}
