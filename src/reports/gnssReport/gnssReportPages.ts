import type { Content } from 'pdfmake/interfaces';
import { rule } from '../../print/blocks';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  createOrphanControl,
} from '../../print/pageFurniture';
import { getPageHeight, type PageOrientation, pageSizes } from '../../print/paper';
import {
  defaultMargin,
  defaultWidth,
  type PanelKitPalette,
  panelPageMargins,
  panelKitTypeScale as type,
} from './gnssReportLook';

/** What stands on every page of the GNSS report. */

interface PanelFooterFacts {
  company: string;
  docLabel: string;
  dateLabel: string;
  note?: string;
}

export function pageFooter(
  { accent, muted }: PanelKitPalette,
  { company, docLabel, dateLabel, note }: PanelFooterFacts,
  { margin = defaultMargin, width = defaultWidth } = {},
): (page: number, pageCount: number) => Content {
  const look = {
    marginX: margin,
    width,
    rule: { thickness: 0.8, color: accent },
    gap: 4,
    color: muted,
    left: company,
    middle: `${docLabel} · ${dateLabel}`,
    middleFont: { size: 7.5 },
  };
  const buildNote = (text: string): Content => ({
    text,
    fontSize: 6.8,
    italics: true,
    color: muted,
    alignment: 'center',
    margin: [0, 2, 0, 0],
  });
  return (page, pageCount) =>
    buildPageFooter({ ...look, below: note ? buildNote(note) : undefined }, page, pageCount);
}

/** None on the first page, which has its cover band. */
export function pageHeader(
  { primary, muted, soft }: PanelKitPalette,
  { company, docLabel }: { company: string; docLabel: string },
  { margin = defaultMargin, width = defaultWidth } = {},
): (page: number) => Content | undefined {
  const buildHeader = (): Content => ({
    stack: [
      buildRunningHeader(
        { marginX: margin, top: 16, width },
        { text: company, size: type.small, color: primary },
        { text: docLabel, size: 7.5, color: muted, letterSpacing: 0.6 },
      ),
      rule(width, 0.6, soft, [margin, 5, margin, 0]),
    ],
  });
  return (page) => (page === 1 ? undefined : buildHeader());
}

/** The letterhead, or a bar down the left edge. */
export function buildPageBackground(
  { primary }: PanelKitPalette,
  orientation: PageOrientation = 'portrait',
  letterhead?: string,
): () => Content {
  const bar = { w: 5, h: getPageHeight(orientation), color: primary };
  return () => buildBackground(letterhead, [bar], pageSizes[orientation]);
}

/** Points that a heading needs below its start, or it moves to the next page. */
const headingReserve = 110;

export function createPageOrphanControl({ orientation = 'portrait' as PageOrientation } = {}) {
  const usable = getPageHeight(orientation) - panelPageMargins.top - panelPageMargins.bottom;
  return createOrphanControl({ orphanRatio: (usable - headingReserve) / usable });
}
