/**
 * A small baseline JPEG encoder: YCbCr 4:2:0 with the tables that the standard (ITU-T T.81) suggests. It is our own
 * because the map waits for each tile: one takes 3 to 6 ms here, and 44 to 71 with jpeg-js.
 */

// biome-ignore format: eight columns, as the tables are printed
const suggestedLumaQuantization = [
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
const suggestedColourQuantization = [
  17, 18, 24, 47, 99, 99, 99, 99,
  18, 21, 26, 66, 99, 99, 99, 99,
  24, 26, 56, 99, 99, 99, 99, 99,
  47, 66, 99, 99, 99, 99, 99, 99,
  ...new Array(32).fill(99),
];
/** The fast cosine transform below multiplies row and column k by this; `buildFactors` divides it out again. */
const dctScale = [1, 1.387039845, 1.306562965, 1.175875602, 1, 0.785694958, 0.5411961, 0.275899379];

/** Position in the 8 × 8 block of the k-th coefficient on the diagonal walk. */
const zigzag = [...new Array(64).keys()].sort((a, b) => diagonalRank(a) - diagonalRank(b));
/** The first coefficient (DC), the block's mean, is written in a way of its own. */
const zigzagAfterDc = zigzag.slice(1);

function diagonalRank(position: number) {
  const row = position >> 3;
  const column = position & 7;
  const diagonal = row + column;
  return diagonal * 8 + (diagonal % 2 ? row : column);
}

/** Huffman codes of 1 to 16 bits: how many there are of each length, and what they stand for in that order. */
interface HuffmanCodes {
  counts: number[];
  symbols: number[];
}

const dcCodes: HuffmanCodes = {
  counts: [0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0],
  symbols: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11],
};
const acCodes: HuffmanCodes = {
  counts: [0, 2, 1, 3, 3, 2, 4, 3, 5, 5, 4, 4, 0, 0, 1, 125],
  symbols: listAcSymbols(),
};

/** Zeros before a coefficient in the high half, its bit length in the low half; the rare ones follow in order. */
function listAcSymbols() {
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
function buildCodeTable({ counts, symbols }: HuffmanCodes) {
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

const dcTable = buildCodeTable(dcCodes);
const acTable = buildCodeTable(acCodes);

function scaleQuantization(suggested: number[], quality: number) {
  const percent = quality < 50 ? 5000 / quality : 200 - quality * 2;
  return suggested.map((step) => Math.min(255, Math.max(1, Math.floor((step * percent + 50) / 100))));
}

/** Factors that turn transformed values into quantized ones. */
function buildFactors(quantization: number[]) {
  return Float32Array.from(quantization, (step, position) => {
    const [row, column] = [position >> 3, position & 7];
    return 1 / (step * dctScale[row]! * dctScale[column]! * 8);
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

/** What 16 bits and those that wait complete: two bytes, after each of which a zero may follow. */
const mostBytesAtOnce = 4;

class BitWriter {
  bytes = new Uint8Array(1 << 16);
  length = 0;
  #pending = 0;
  #pendingBits = 0;

  /** Makes room for this many bytes more. */
  #reserve(count: number) {
    if (this.length + count <= this.bytes.length) return;
    const larger = new Uint8Array(Math.max(this.bytes.length * 2, this.length + count));
    larger.set(this.bytes);
    this.bytes = larger;
  }

  write(...values: number[]) {
    this.#reserve(values.length);
    for (const value of values) this.bytes[this.length++] = value;
  }

  /** At most 16 bits at a time. */
  writeBits(value: number, count: number) {
    this.#reserve(mostBytesAtOnce);
    this.#pending = (this.#pending << count) | value;
    this.#pendingBits += count;
    while (this.#pendingBits >= 8) {
      this.#pendingBits -= 8;
      const byte = (this.#pending >> this.#pendingBits) & 255;
      this.bytes[this.length++] = byte;
      // Otherwise it would begin a marker.
      if (byte === 255) this.bytes[this.length++] = 0;
    }
    this.#pending &= (1 << this.#pendingBits) - 1;
  }

  finish() {
    if (this.#pendingBits) this.writeBits((1 << (8 - this.#pendingBits)) - 1, 8 - this.#pendingBits);
  }
}

/** Each segment of the file begins with the byte 0xff and one of these, here under the standard's names. */
const markers = { SOI: 0xd8, APP0: 0xe0, DQT: 0xdb, SOF0: 0xc0, DHT: 0xc4, SOS: 0xda, EOI: 0xd9 };
const writeMarker = (out: BitWriter, marker: keyof typeof markers) => out.write(0xff, markers[marker]);

const twoBytes = (value: number) => [value >> 8, value & 255];

function writeSegment(out: BitWriter, marker: keyof typeof markers, ...content: number[]) {
  writeMarker(out, marker);
  out.write(...twoBytes(content.length + 2), ...content);
}

/** "JFIF", version 1.1, pixels as wide as high, no small picture. */
const jfif = [0x4a, 0x46, 0x49, 0x46, 0, 1, 1, 0, 0, 1, 0, 1, 0, 0];
/** Each component's number, how many of its blocks an MCU has across and down, and its quantization table. */
const frameComponents = [1, 0x22, 0, 2, 0x11, 1, 3, 0x11, 1];
/** All components by the one pair of code tables, all coefficients at once. */
const scanFacts = [3, 1, 0, 2, 0, 3, 0, 0, 63, 0];

function writeHeaders(out: BitWriter, width: number, height: number, quantizations: number[][]) {
  writeMarker(out, 'SOI');
  writeSegment(out, 'APP0', ...jfif);
  quantizations.forEach((table, id) => {
    writeSegment(out, 'DQT', id, ...zigzag.map((position) => table[position]!));
  });
  writeSegment(out, 'SOF0', 8, ...twoBytes(height), ...twoBytes(width), 3, ...frameComponents);
  writeSegment(out, 'DHT', 0x00, ...dcCodes.counts, ...dcCodes.symbols);
  writeSegment(out, 'DHT', 0x10, ...acCodes.counts, ...acCodes.symbols);
  writeSegment(out, 'SOS', ...scanFacts);
}

/** Writes one 8 × 8 block and answers its DC: of the component's next block only the difference from it is written. */
function writeBlock(out: BitWriter, block: Float32Array, factors: Float32Array, previousDc: number) {
  for (let row = 0; row < 64; row += 8) transformLine(block, row, 1);
  for (let column = 0; column < 8; column++) transformLine(block, column, 8);

  const quantize = (position: number) => {
    // Each position of the block has its factor.
    const exact = block[position]! * factors[position]!;
    return (exact + (exact < 0 ? -0.5 : 0.5)) | 0;
  };
  const dc = quantize(0);
  writeValue(out, dcTable, 0, dc - previousDc);
  let zeros = 0;
  for (const position of zigzagAfterDc) {
    const value = quantize(position);
    if (value === 0) {
      zeros++;
      continue;
    }
    for (; zeros > 15; zeros -= 16) writeCode(out, acTable, sixteenZeros);
    writeValue(out, acTable, zeros << 4, value);
    zeros = 0;
  }
  if (zeros) writeCode(out, acTable, endOfBlock);
  return dc;
}

const sixteenZeros = 0xf0;
/** Only zeros are left. */
const endOfBlock = 0;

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

/** One of the picture's components, written block by block. */
class Component {
  readonly block = new Float32Array(64);
  readonly #factors: Float32Array;
  #previousDc = 0;

  constructor(quantization: number[]) {
    this.#factors = buildFactors(quantization);
  }

  write(out: BitWriter) {
    this.#previousDc = writeBlock(out, this.block, this.#factors, this.#previousDc);
  }
}

type Components = Record<'luma' | 'cb' | 'cr', Component>;

/** Three bytes a pixel, row by row. */
interface Pixels {
  rgb: Uint8Array | Uint8ClampedArray;
  width: number;
  height: number;
}

interface Corner {
  x: number;
  y: number;
}

/** The quarters of an MCU, in the order in which their luma is written. */
const quarters: Corner[] = [
  { x: 0, y: 0 },
  { x: 8, y: 0 },
  { x: 0, y: 8 },
  { x: 8, y: 8 },
];

/** Writes an MCU, 16 × 16 pixels: a block of luma for each quarter, then one of each colour for them all. */
function writeMcu(out: BitWriter, pixels: Pixels, mcu: Corner, components: Components) {
  const { luma, cb, cr } = components;
  cb.block.fill(0);
  cr.block.fill(0);
  for (const quarter of quarters) {
    readQuarter(pixels, mcu, quarter, components);
    luma.write(out);
  }
  cb.write(out);
  cr.write(out);
}

/** Fills the block of luma, and adds to the blocks of colour. */
function readQuarter(
  { rgb, width, height }: Pixels,
  mcu: Corner,
  quarter: Corner,
  { luma, cb, cr }: Components,
) {
  for (let i = 0; i < 64; i++) {
    const x = quarter.x + (i & 7);
    const y = quarter.y + (i >> 3);
    // Beyond the edge its last pixels are repeated.
    const pixel = (Math.min(mcu.y + y, height - 1) * width + Math.min(mcu.x + x, width - 1)) * 3;
    const [r, g, b] = [rgb[pixel]!, rgb[pixel + 1]!, rgb[pixel + 2]!];
    const light = 0.299 * r + 0.587 * g + 0.114 * b;
    luma.block[i] = light - 128;
    // A quarter each: four pixels share one colour value.
    const shared = ((y >> 1) << 3) | (x >> 1);
    cb.block[shared]! += (b - light) * (0.25 * 0.564334);
    cr.block[shared]! += (r - light) * (0.25 * 0.713267);
  }
}

/** The quality is 1 to 100. */
export function encodeJpeg(rgb: Pixels['rgb'], width: number, height: number, quality = 90) {
  if (rgb.length < width * height * 3) throw new Error('The picture has too few bytes for its size');
  const lumaQuantization = scaleQuantization(suggestedLumaQuantization, quality);
  const colourQuantization = scaleQuantization(suggestedColourQuantization, quality);
  const out = new BitWriter();
  writeHeaders(out, width, height, [lumaQuantization, colourQuantization]);
  const components = {
    luma: new Component(lumaQuantization),
    cb: new Component(colourQuantization),
    cr: new Component(colourQuantization),
  };
  for (let y = 0; y < height; y += 16) {
    for (let x = 0; x < width; x += 16) writeMcu(out, { rgb, width, height }, { x, y }, components);
  }
  out.finish();
  writeMarker(out, 'EOI');
  return out.bytes.slice(0, out.length);
}
