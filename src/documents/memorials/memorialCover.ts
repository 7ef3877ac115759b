/*
 * Picks the cover design that the theme names and lets it build the first page.
 */
import type { Content } from 'pdfmake/interfaces';
import type { PlanTheme } from '../../print/planThemes';
import { buildCenteredCover } from './coverCentered';
import { buildFormalCover } from './coverFormal';
import type { MemorialCoverFacts } from './coverParts';
import { buildSidebarCover } from './coverSidebar';

/** The first page's items; the page has no margins of its own. */
export function buildMemorialCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  return coverDesigns[theme.cover](facts, theme);
}

/**
 * Keyed by the theme's own type, so a new cover name doesn't compile until it has a builder here.
 */
const coverDesigns: Record<PlanTheme['cover'], (facts: MemorialCoverFacts, theme: PlanTheme) => Content[]> = {
  sidebar: buildSidebarCover,
  centered: buildCenteredCover,
  formal: buildFormalCover,
};
