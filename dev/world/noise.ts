/** A square of numbers between 0 and 1, laid over the world like tiles; a power of two on each side. */
const grainSize = 512;
const grain = new Float32Array(grainSize * grainSize);
let seed = 20_011;
for (let i = 0; i < grain.length; i++) {
  seed = (seed * 16_807) % 2_147_483_647;
  grain[i] = seed / 2_147_483_647;
}

/** The same number between 0 and 1 for the same place; the layers differ. */
export function grainAt(column: number, row: number, layer: number) {
  // The grain begins anew beyond its edges.
  const x = (column + layer * 157) & (grainSize - 1);
  const y = (row + layer * 311) & (grainSize - 1);
  return grain[y * grainSize + x]!;
}

/** Smooth hills between 0 and 1, as wide as the wavelength. */
export function hills(xM: number, yM: number, wavelengthM: number, layer: number) {
  const x = xM / wavelengthM;
  const y = yM / wavelengthM;
  const column = Math.floor(x);
  const row = Math.floor(y);
  const fx = x - column;
  const fy = y - row;
  const sx = fx * fx * (3 - 2 * fx);
  const sy = fy * fy * (3 - 2 * fy);
  const north = grainAt(column, row, layer) * (1 - sx) + grainAt(column + 1, row, layer) * sx;
  const south = grainAt(column, row + 1, layer) * (1 - sx) + grainAt(column + 1, row + 1, layer) * sx;
  return north * (1 - sy) + south * sy;
}
