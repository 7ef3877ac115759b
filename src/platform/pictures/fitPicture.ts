interface PictureSize {
  width: number;
  height: number;
}

/** The size at which a picture is kept: its longest side shortened to the limit, or drawn out to it if it may grow. */
export function fitPicture(
  { width, height }: PictureSize,
  longestSidePx: number,
  { mayGrow = false } = {},
): PictureSize {
  const fittingScale = longestSidePx / Math.max(width, height);
  const scale = mayGrow ? fittingScale : Math.min(1, fittingScale);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}
