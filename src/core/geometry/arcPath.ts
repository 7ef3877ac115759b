/** A circular arc as path data; angles in degrees, clockwise from twelve o'clock. */
export function arcPath(cx: number, cy: number, r: number, startDeg: number, endDeg: number): string {
  const pointAt = (degrees: number) => {
    const angle = ((degrees - 90) * Math.PI) / 180;
    return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)].map((value) => value.toFixed(3)).join(' ');
  };
  return `M ${pointAt(startDeg)} A ${r} ${r} 0 ${endDeg - startDeg > 180 ? 1 : 0} 1 ${pointAt(endDeg)}`;
}
