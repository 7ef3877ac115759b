/**
 * Drawn farmland seen from above: fields, woods, a river, roads. Every pixel is a function of its place in the
 * world, so pictures made apart meet at their edges and show the same fields at every zoom.
 */

const worldM = 40_075_016.686;
const blockM = 1600;
const roadHalfWidthM = 7;
/** Slow shapes are computed on every eighth pixel and run straight between. */
const nodeSpacing = 8;

const fieldColours = [
  [122, 138, 74],
  [92, 122, 58],
  [146, 150, 92],
  [164, 122, 82],
  [186, 166, 112],
  [104, 134, 70],
  [134, 112, 76],
  [78, 108, 54],
];
/** All fields together, where a pixel is larger than one of them. */
const mixedFieldColour = [128, 126, 74];
const woodColour = [52, 74, 42];
const waterColour = [66, 84, 76];
const roadColour = [196, 160, 118];

const grainSize = 512;
const grain = new Float32Array(grainSize * grainSize);
let seed = 20_011;
for (let i = 0; i < grain.length; i++) {
  seed = (seed * 16_807) % 2_147_483_647;
  grain[i] = seed / 2_147_483_647;
}

function grainAt(column, row, layer) {
  const x = (column + layer * 157) & (grainSize - 1);
  const y = (row + layer * 311) & (grainSize - 1);
  return grain[y * grainSize + x];
}

/** Smooth hills between 0 and 1, as wide as the wavelength. */
function hills(xM, yM, wavelengthM, layer) {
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

/** The slow shapes at one place: how far the fields are bent, how near wood and water are, how light the soil is. */
function shapesAt(xM, yM, out, at) {
  out[at] = (hills(xM, yM, 900, 1) - 0.5) * 260;
  out[at + 1] = (hills(xM, yM, 900, 2) - 0.5) * 260;
  out[at + 2] = hills(xM, yM, 1500, 3) * 0.6 + hills(xM, yM, 420, 4) * 0.25 + hills(xM, yM, 40_000, 5) * 0.15;
  const course = hills(xM, yM, 11_000, 6) + (hills(xM, yM, 1700, 7) - 0.5) * 0.12;
  out[at + 3] = Math.abs(course - 0.5);
  out[at + 4] = (hills(xM, yM, 90_000, 8) - 0.5) * 36 + (hills(xM, yM, 60, 9) - 0.5) * 18;
}
const shapeCount = 5;

/**
 * @param {{ left: number, top: number, right: number, bottom: number }} extent in shares of the Web-Mercator square
 * @returns {Uint8ClampedArray} three bytes a pixel, row by row
 */
export function drawGround({ left, top, right, bottom }, width, height) {
  const stepX = (right - left) / width;
  const stepY = (bottom - top) / height;
  const rgb = new Uint8ClampedArray(width * height * 3);

  const columns = Math.ceil(width / nodeSpacing) + 1;
  const rows = Math.ceil(height / nodeSpacing) + 1;
  const nodes = new Float32Array(columns * rows * shapeCount);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const xM = (left + column * nodeSpacing * stepX) * worldM;
      const yM = (top + row * nodeSpacing * stepY) * worldM;
      shapesAt(xM, yM, nodes, (row * columns + column) * shapeCount);
    }
  }

  // The finest grain is one pixel wide; the level is the zoom at which that pixel belongs to the world's grid.
  const level = Math.round(-Math.log2(stepX));
  const grainCells = 2 ** level;
  const pixelM = stepX * worldM;
  const roadHalfM = Math.max(roadHalfWidthM, pixelM * 0.6);
  const showsFields = pixelM < blockM / 8;
  const here = new Float64Array(shapeCount);
  const change = new Float64Array(shapeCount);
  let blockColumn = Number.NaN;
  let blockRow = Number.NaN;
  let fieldsAcross = 1;
  let fieldsDown = 1;

  for (let y = 0; y < height; y++) {
    const nodeRow = Math.floor(y / nodeSpacing);
    const fy = y / nodeSpacing - nodeRow;
    const worldY = top + (y + 0.5) * stepY;
    const yM = worldY * worldM;
    const grainRow = Math.floor(worldY * grainCells) % (1 << 30);
    for (let x = 0; x < width; x++) {
      if (x % nodeSpacing === 0) {
        const north = (nodeRow * columns + x / nodeSpacing) * shapeCount;
        const south = north + columns * shapeCount;
        for (let k = 0; k < shapeCount; k++) {
          const west = nodes[north + k] * (1 - fy) + nodes[south + k] * fy;
          const east = nodes[north + shapeCount + k] * (1 - fy) + nodes[south + shapeCount + k] * fy;
          here[k] = west;
          change[k] = (east - west) / nodeSpacing;
        }
      } else {
        for (let k = 0; k < shapeCount; k++) here[k] += change[k];
      }
      const worldX = left + (x + 0.5) * stepX;
      const grainColumn = Math.floor(worldX * grainCells) % (1 << 30);
      const rough =
        grainAt(grainColumn, grainRow, level) * 0.2 +
        grainAt(grainColumn >> 1, grainRow >> 1, level - 1) * 0.6 +
        grainAt(grainColumn >> 2, grainRow >> 2, level - 2) * 0.2 -
        0.5;

      let colour = woodColour;
      let roughness = 100;
      if (here[3] < 0.012) {
        colour = waterColour;
        roughness = 64;
      } else if (here[2] < 0.6 && here[3] > 0.022) {
        colour = mixedFieldColour;
        roughness = 80;
        if (showsFields) {
          const u = (worldX * worldM + here[0]) / blockM;
          const v = (yM + here[1]) / blockM;
          const column = Math.floor(u);
          const row = Math.floor(v);
          if (column !== blockColumn || row !== blockRow) {
            blockColumn = column;
            blockRow = row;
            fieldsAcross = 1 + Math.floor(grainAt(column, row, 10) * 3.99);
            fieldsDown = 1 + Math.floor(grainAt(column, row, 11) * 2.99);
          }
          const fu = u - column;
          const fv = v - row;
          if (Math.min(fu, 1 - fu, fv, 1 - fv) * blockM < roadHalfM) {
            colour = roadColour;
            roughness = 70;
          } else {
            const field = Math.floor(fu * fieldsAcross) + 4 * Math.floor(fv * fieldsDown);
            colour = fieldColours[Math.floor(grainAt(column * 3 + field, row * 5 + field, 12) * 7.99)];
          }
        }
      }
      const shade = rough * roughness + here[4];
      const at = (y * width + x) * 3;
      rgb[at] = colour[0] + shade;
      rgb[at + 1] = colour[1] + shade;
      rgb[at + 2] = colour[2] + shade * 0.8;
    }
  }
  return rgb;
}
