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
