import type { Node, NodeQueries } from 'pdfmake/interfaces';

/** A4 in points. */
export const a4PortraitSize = { W: 595.28, H: 841.89 } as const;

export const pageSizes = {
  portrait: a4PortraitSize,
  landscape: { W: a4PortraitSize.H, H: a4PortraitSize.W },
} as const;

export type PageOrientation = keyof typeof pageSizes;

export function getPageWidth(orientation: PageOrientation = 'portrait'): number {
  return pageSizes[orientation].W;
}

export function getPageHeight(orientation: PageOrientation = 'portrait'): number {
  return pageSizes[orientation].H;
}

/** What the side margins leave of a page; a number alone is the margin of an upright one. */
export function computeContentWidth(
  orientationOrMargin: PageOrientation | number = 'portrait',
  margin = 42,
): number {
  if (typeof orientationOrMargin === 'number') return a4PortraitSize.W - 2 * orientationOrMargin;
  return getPageWidth(orientationOrMargin) - 2 * margin;
}

export interface OrphanControlOptions {
  /** Blocks that must start a page. */
  forceNewPageIds?: string[];
  orphanHeadlineLevel?: number;
  /** Share of the page below which a headline of that level may not start. */
  orphanRatio?: number;
}

/** The engine's page-break test: no section title stands alone at the foot of a page. */
export function createOrphanControl({
  forceNewPageIds = [],
  orphanHeadlineLevel = 1,
  orphanRatio = 0.86,
}: OrphanControlOptions = {}) {
  return (
    block: Pick<Node, 'id' | 'headlineLevel'> & Partial<Pick<Node, 'startPosition'>>,
    queries: Pick<NodeQueries, 'getFollowingNodesOnPage'>,
  ): boolean => {
    const ratio = block.startPosition?.verticalRatio;
    if (block.id && forceNewPageIds.includes(block.id)) return ratio !== undefined && ratio > 0.02;
    if (block.headlineLevel !== orphanHeadlineLevel) return false;
    return ratio === undefined ? queries.getFollowingNodesOnPage().length === 0 : ratio >= orphanRatio;
  };
}
