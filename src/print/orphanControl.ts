import type { Node, NodeQueries } from 'pdfmake/interfaces';

export interface OrphanControlOptions {
  /** Blocks that must start a page. */
  forceNewPageIds?: string[];
  orphanHeadlineLevel?: number;
  /** Share of the page below which a headline of that level may not start: it needs a few lines after it. */
  orphanRatio?: number;
}

/** A block that begins higher than this share of a page counts as its first one. */
const pageStart = 0.02;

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
    if (block.id && forceNewPageIds.includes(block.id)) return ratio !== undefined && ratio > pageStart;
    if (block.headlineLevel !== orphanHeadlineLevel) return false;
    return ratio === undefined ? queries.getFollowingNodesOnPage().length === 0 : ratio >= orphanRatio;
  };
}
