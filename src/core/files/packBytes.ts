/** Numbers as the bytes of a binary file, one after the other. */

/** Whole numbers of four bytes, the highest byte first. */
export const bigInts = (values: readonly number[]) =>
  packNumbers(values, 4, (view, place, value) => view.setInt32(place, value));

/** Whole numbers of four bytes, the lowest byte first. */
export const littleInts = (values: readonly number[]) =>
  packNumbers(values, 4, (view, place, value) => view.setInt32(place, value, true));

/** Whole numbers of two bytes, the lowest byte first. */
export const littleShorts = (values: readonly number[]) =>
  packNumbers(values, 2, (view, place, value) => view.setUint16(place, value, true));

/** Numbers with decimals, of eight bytes, the lowest byte first. */
export const doubles = (values: readonly number[]) =>
  packNumbers(values, 8, (view, place, value) => view.setFloat64(place, value, true));

function packNumbers(
  values: readonly number[],
  size: number,
  write: (view: DataView, place: number, value: number) => void,
): Uint8Array {
  const view = new DataView(new ArrayBuffer(size * values.length));
  values.forEach((value, i) => {
    write(view, size * i, value);
  });
  return new Uint8Array(view.buffer);
}

export function joinBytes(parts: readonly Uint8Array[]): Uint8Array {
  const bytes = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let place = 0;
  for (const part of parts) {
    bytes.set(part, place);
    place += part.length;
  }
  return bytes;
}
