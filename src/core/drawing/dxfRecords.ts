export interface DxfGroup {
  code: number;
  /** As the line stands, untrimmed. */
  val: string;
}

/** A group 0 with the groups that follow it. */
export interface DxfRecord {
  /** The trimmed value of group 0, for example "LINE". */
  type: string;
  codes: DxfGroup[];
}

/** Bits of group 70. Meshes are surfaces, whose vertices are no outline. */
export const polylineFlags = { closed: 1, spatial: 8, mesh: 16 | 64 };

/** The same group of a vertex: it only steers a curve, and is not on the line. */
export const splineFrameFlag = 16;

/** The first value of a group, trimmed. */
export function dxfGroupText(record: DxfRecord, code: number, fallback = ''): string {
  return record.codes.find((group) => group.code === code)?.val.trim() ?? fallback;
}

/** NaN for anything but a plain number; an empty line is no 0. Macros of Brazilian spreadsheets write a decimal comma. */
export function readDxfNumber(val: string): number {
  const number = Number(val.includes(',') ? val.replace(',', '.') : val);
  return number === 0 && val.trim() === '' ? Number.NaN : number;
}
