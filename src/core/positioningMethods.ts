/** Who or what found a vertex's position. */
type Positioning = 'receiver' | 'total station' | 'office';

/** By the second letter of SIGEF's codes. What was computed, or read from pictures and maps, nobody measured. */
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
