/**
 * A small baseline JPEG encoder: YCbCr with halved colour planes and the tables that the standard suggests. It is our
 * own because the map waits for each tile: one takes 3 to 6 ms here, and 44 to 71 with jpeg-js.
 */

// biome-ignore format: eight columns, as the tables are printed
const luminanceSteps = [
  16, 11, 10, 16, 24, 40, 51, 61,
  12, 12, 14, 19, 26, 58, 60, 55,
  14, 13, 16, 24, 40, 57, 69, 56,
  14, 17, 22, 29, 51, 87, 80, 62,
  18, 22, 37, 56, 68, 109, 103, 77,
  24, 35, 55, 64, 81, 104, 113, 92,
  49, 64, 78, 87, 103, 121, 120, 101,
  72, 92, 95, 98, 112, 100, 103, 99,
];
// biome-ignore format: eight columns, as the tables are printed
const colourSteps = [
  17, 18, 24, 47, 99, 99, 99, 99,
  18, 21, 26, 66, 99, 99, 99, 99,
  24, 26, 56, 99, 99, 99, 99, 99,
  47, 66, 99, 99, 99, 99, 99, 99,
  ...new Array(32).fill(99),
];
/** The fast transform below multiplies row and column k by this; `buildFactors` divides it out again. */
const transformScale = [1, 1.387039845, 1.306562965, 1.175875602, 1, 0.785694958, 0.5411961, 0.275899379];

/** Position in the 8 × 8 block of the k-th coefficient on the diagonal walk. */
const zigzag = [...new Array(64).keys()].sort((a, b) => diagonalRank(a) - diagonalRank(b));
/** The first coefficient, the block's mean, is written in a way of its own. */
const zigzagAfterMean = zigzag.slice(1);

function diagonalRank(position: number) {
  const row = position >> 3;
  const column = position & 7;
  const diagonal = row + column;
  return diagonal * 8 + (diagonal % 2 ? row : column);
}

/** Codes of 1 to 16 bits: how many there are of each length, and what they stand for in that order. */
interface Codes {
  counts: number[];
  symbols: number[];
}

const sizeCodes: Codes = {
  counts: [0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0],
  symbols: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11],
};
const runCodes: Codes = {
  counts: [0, 2, 1, 3, 3, 2, 4, 3, 5, 5, 4, 4, 0, 0, 1, 125],
  symbols: listRunSymbols(),
};

/** Zeros before a coefficient in the high half, its bit length in the low half; the rare ones follow in order. */
function listRunSymbols() {
  const frequent = [
    0x01, 0x02, 0x03, 0x00, 0x04, 0x11, 0x05, 0x12, 0x21, 0x31, 0x41, 0x06, 0x13, 0x51, 0x61, 0x07, 0x22,
    0x71, 0x14, 0x32, 0x81, 0x91, 0xa1, 0x08, 0x23, 0x42, 0xb1, 0xc1, 0x15, 0x52, 0xd1, 0xf0, 0x24, 0x33,
    0x62, 0x72, 0x82,
  ];
  const rare: number[] = [];
  for (let symbol = 1; symbol < 256; symbol++) {
    const bits = symbol & 15;
    if (bits >= 1 && bits <= 10 && !frequent.includes(symbol)) rare.push(symbol);
  }
  return [...frequent, ...rare];
}

/** For each symbol its code with the length in the lowest five bits. */
function buildCodeTable({ counts, symbols }: Codes) {
  const table = new Int32Array(256);
  let code = 0;
  let first = 0;
  counts.forEach((count, index) => {
    for (const symbol of symbols.slice(first, first + count)) table[symbol] = (code++ << 5) | (index + 1);
    code <<= 1;
    first += count;
  });
  return table;
}

const sizeTable = buildCodeTable(sizeCodes);
const runTable = buildCodeTable(runCodes);

function scaleSteps(steps: number[], quality: number) {
  const percent = quality < 50 ? 5000 / quality : 200 - quality * 2;
  return steps.map((step) => Math.min(255, Math.max(1, Math.floor((step * percent + 50) / 100))));
}

/** Factors that turn transformed values into quantised ones. */
function buildFactors(steps: number[]) {
  return Float32Array.from(steps, (step, position) => {
    const [row, column] = [position >> 3, position & 7];
    return 1 / (step * transformScale[row]! * transformScale[column]! * 8);
  });
}

/** Transforms a row (stride 1) or a column (stride 8) of an 8 × 8 block in place. */
function transformLine(block: Float32Array, start: number, stride: number) {
  const read = (k: number) => block[start + k * stride]!;
  const write = (k: number, value: number) => {
    block[start + k * stride] = value;
  };
  const s07 = read(0) + read(7);
  const d07 = read(0) - read(7);
  const s16 = read(1) + read(6);
  const d16 = read(1) - read(6);
  const s25 = read(2) + read(5);
  const d25 = read(2) - read(5);
  const s34 = read(3) + read(4);
  const d34 = read(3) - read(4);

  const even0 = s07 + s34;
  const even3 = s07 - s34;
  const even1 = s16 + s25;
  const turned = (s16 - s25 + even3) * Math.SQRT1_2;
  write(0, even0 + even1);
  write(4, even0 - even1);
  write(2, even3 + turned);
  write(6, even3 - turned);

  const odd0 = d34 + d25;
  const odd1 = (d25 + d16) * Math.SQRT1_2;
  const odd2 = d16 + d07;
  const shared = (odd0 - odd2) * 0.382683433;
  const low = odd0 * 0.5411961 + shared;
  const high = odd2 * 1.306562965 + shared;
  const sum = d07 + odd1;
  const difference = d07 - odd1;
  write(5, difference + low);
  write(3, difference - low);
  write(1, sum + high);
  write(7, sum - high);
}

class BitWriter {
  bytes = new Uint8Array(1 << 16);
  length = 0;
  #pending = 0;
  #pendingBits = 0;

  /** Makes room for this many bytes more. */
  reserve(count: number) {
    if (this.length + count <= this.bytes.length) return;
    const larger = new Uint8Array(Math.max(this.bytes.length * 2, this.length + count));
    larger.set(this.bytes);
    this.bytes = larger;
  }

  write(...values: number[]) {
    this.reserve(values.length);
    for (const value of values) this.bytes[this.length++] = value;
  }

  /** At most 16 bits at a time. */
  writeBits(value: number, count: number) {
    this.#pending = (this.#pending << count) | value;
    this.#pendingBits += count;
    while (this.#pendingBits >= 8) {
      this.#pendingBits -= 8;
      const byte = (this.#pending >> this.#pendingBits) & 255;
      this.bytes[this.length++] = byte;
      if (byte === 255) this.bytes[this.length++] = 0;
    }
    this.#pending &= (1 << this.#pendingBits) - 1;
  }

  finish() {
    if (this.#pendingBits) this.writeBits((1 << (8 - this.#pendingBits)) - 1, 8 - this.#pendingBits);
  }
}

/** What stands behind the byte 0xff and says which part of the file follows. */
const markers = {
  begin: 0xd8,
  application: 0xe0,
  steps: 0xdb,
  frame: 0xc0,
  codes: 0xc4,
  scan: 0xda,
  end: 0xd9,
};
const writeMarker = (out: BitWriter, part: keyof typeof markers) => out.write(0xff, markers[part]);

const twoBytes = (value: number) => [value >> 8, value & 255];

function writePart(out: BitWriter, part: keyof typeof markers, ...content: number[]) {
  writeMarker(out, part);
  out.write(...twoBytes(content.length + 2), ...content);
}

/** "JFIF", version 1.1, pixels as wide as high, no small picture. */
const jfif = [0x4a, 0x46, 0x49, 0x46, 0, 1, 1, 0, 0, 1, 0, 1, 0, 0];
/** Each plane's number, how many of its blocks a square has across and down, and its table of steps. */
const planeFacts = [1, 0x22, 0, 2, 0x11, 1, 3, 0x11, 1];
/** All planes by the one pair of code tables, all coefficients at once. */
const scanFacts = [3, 1, 0, 2, 0, 3, 0, 0, 63, 0];

function writeHeaders(out: BitWriter, width: number, height: number, stepTables: number[][]) {
  writeMarker(out, 'begin');
  writePart(out, 'application', ...jfif);
  stepTables.forEach((steps, id) => {
    writePart(out, 'steps', id, ...zigzag.map((position) => steps[position]!));
  });
  writePart(out, 'frame', 8, ...twoBytes(height), ...twoBytes(width), 3, ...planeFacts);
  writePart(out, 'codes', 0x00, ...sizeCodes.counts, ...sizeCodes.symbols);
  writePart(out, 'codes', 0x10, ...runCodes.counts, ...runCodes.symbols);
  writePart(out, 'scan', ...scanFacts);
}

/** Writes one 8 × 8 block and answers its mean: of the plane's next block only the difference from it is written. */
function writeBlock(out: BitWriter, block: Float32Array, factors: Float32Array, previousMean: number) {
  for (let row = 0; row < 64; row += 8) transformLine(block, row, 1);
  for (let column = 0; column < 8; column++) transformLine(block, column, 8);

  // Each position of the block has its factor.
  const scaled = (position: number) => block[position]! * factors[position]!;
  const mean = Math.round(scaled(0));
  writeValue(out, sizeTable, 0, mean - previousMean);
  let zeros = 0;
  for (const position of zigzagAfterMean) {
    const exact = scaled(position);
    const value = (exact + (exact < 0 ? -0.5 : 0.5)) | 0;
    if (value === 0) {
      zeros++;
      continue;
    }
    for (; zeros > 15; zeros -= 16) writeCode(out, runTable, sixteenZeros);
    writeValue(out, runTable, zeros << 4, value);
    zeros = 0;
  }
  if (zeros) writeCode(out, runTable, onlyZerosLeft);
  return mean;
}

const sixteenZeros = 0xf0;
const onlyZerosLeft = 0;

/** The symbol is a byte, and the table has a code for each. */
function writeCode(out: BitWriter, table: Int32Array, symbol: number) {
  const code = table[symbol]!;
  out.writeBits(code >> 5, code & 31);
}

function writeValue(out: BitWriter, table: Int32Array, run: number, value: number) {
  const bits = 32 - Math.clz32(value < 0 ? -value : value);
  writeCode(out, table, run | bits);
  if (bits) out.writeBits(value < 0 ? value + (1 << bits) - 1 : value, bits);
}

/** One of the picture's planes: its light, its blueness or its redness, written block by block. */
class Plane {
  readonly block = new Float32Array(64);
  readonly #factors: Float32Array;
  #previousMean = 0;

  constructor(steps: number[]) {
    this.#factors = buildFactors(steps);
  }

  write(out: BitWriter) {
    this.#previousMean = writeBlock(out, this.block, this.#factors, this.#previousMean);
  }
}

type Planes = Record<'light' | 'blueness' | 'redness', Plane>;

/** Three bytes a pixel, row by row. */
interface Pixels {
  rgb: Uint8Array | Uint8ClampedArray;
  width: number;
  height: number;
}

/** More bytes than a square of 16 × 16 pixels ever takes. */
const longestSquare = 4096;

interface Corner {
  x: number;
  y: number;
}

/** The quarters of a square of 16 × 16 pixels, in the order in which their light is written. */
const quarters: Corner[] = [
  { x: 0, y: 0 },
  { x: 8, y: 0 },
  { x: 0, y: 8 },
  { x: 8, y: 8 },
];

/** Writes a square of 16 × 16 pixels: a block of light for each quarter, then one of each colour for them all. */
function writeSquare(out: BitWriter, pixels: Pixels, square: Corner, planes: Planes) {
  const { light, blueness, redness } = planes;
  out.reserve(longestSquare);
  blueness.block.fill(0);
  redness.block.fill(0);
  for (const quarter of quarters) {
    readQuarter(pixels, square, quarter, planes);
    light.write(out);
  }
  blueness.write(out);
  redness.write(out);
}

/** Fills the block of light, and adds to the blocks of colour. */
function readQuarter(
  { rgb, width, height }: Pixels,
  square: Corner,
  quarter: Corner,
  { light, blueness, redness }: Planes,
) {
  for (let i = 0; i < 64; i++) {
    const x = quarter.x + (i & 7);
    const y = quarter.y + (i >> 3);
    // Beyond the edge its last pixels are repeated.
    const pixel = (Math.min(square.y + y, height - 1) * width + Math.min(square.x + x, width - 1)) * 3;
    const [r, g, b] = [rgb[pixel]!, rgb[pixel + 1]!, rgb[pixel + 2]!];
    const luma = 0.299 * r + 0.587 * g + 0.114 * b;
    light.block[i] = luma - 128;
    // A quarter each: four pixels share one colour value.
    const shared = ((y >> 1) << 3) | (x >> 1);
    blueness.block[shared]! += (b - luma) * (0.25 * 0.564334);
    redness.block[shared]! += (r - luma) * (0.25 * 0.713267);
  }
}

/** The quality is 1 to 100. */
export function encodeJpeg(rgb: Pixels['rgb'], width: number, height: number, quality = 90) {
  if (rgb.length < width * height * 3) throw new Error('The picture has too few bytes for its size');
  const lightSteps = scaleSteps(luminanceSteps, quality);
  const hueSteps = scaleSteps(colourSteps, quality);
  const out = new BitWriter();
  writeHeaders(out, width, height, [lightSteps, hueSteps]);
  const planes = {
    light: new Plane(lightSteps),
    blueness: new Plane(hueSteps),
    redness: new Plane(hueSteps),
  };
  for (let y = 0; y < height; y += 16) {
    for (let x = 0; x < width; x += 16) writeSquare(out, { rgb, width, height }, { x, y }, planes);
  }
  out.finish();
  writeMarker(out, 'end');
  return out.bytes.slice(0, out.length);
}
