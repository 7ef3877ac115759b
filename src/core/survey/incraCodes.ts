/** INCRA's codes for how a vertex was positioned, and for what a side of the boundary is. */

export const sigefPositioningMethodCodes: readonly string[] = [
  ...numberedCodes('PG', 9),
  ...numberedCodes('PT', 9),
  ...numberedCodes('PA', 3),
  ...numberedCodes('PS', 4),
  ...numberedCodes('PB', 2),
];

export const sigefBoundaryTypeCodes: readonly string[] = [
  ...numberedCodes('LA', 7),
  ...numberedCodes('LN', 6),
];

function numberedCodes(prefix: string, count: number): string[] {
  return Array.from({ length: count }, (_, i) => `${prefix}${i + 1}`);
}

/** Sheets that were filled by hand say "la1" for LA1. What is no code stays as it was written, to be named to the user. */
export function readSigefCode(written: string | undefined, codes: readonly string[]): string | undefined {
  const text = written?.trim() || undefined;
  const code = text?.toUpperCase();
  return code && codes.includes(code) ? code : text;
}

/** Who or what found a vertex's position. */
type Positioning = 'receiver' | 'total station' | 'office';

/** By the second letter of the method's code. What was computed, or read from pictures and maps, nobody measured. */
const positionings: Record<string, Positioning> = {
  G: 'receiver',
  T: 'total station',
  A: 'office',
  B: 'office',
  S: 'office',
};

/** What a code such as "PG6" says of a vertex; undefined for a text that is no code. */
export function readPositioning(code: string | undefined): Positioning | undefined {
  const letter = code && /^\s*P([GTABS])\d/i.exec(code)?.[1];
  return letter ? positionings[letter.toUpperCase()] : undefined;
}
