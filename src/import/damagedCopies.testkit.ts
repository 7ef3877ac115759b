import type { ImportResult } from './results';

/** Test support: damaged copies of a good file, the same ones for the same seed. */

interface DamagedCopy {
  /** Says how to make this copy again, for a failing test's message. */
  label: string;
  kind: 'emptied' | 'cut' | 'flipped' | 'blanked';
  bytes: Uint8Array<ArrayBuffer>;
}

/** Names under which a good file may arrive after somebody renamed it. */
export const renamedExtensions = [
  '.ods',
  '.pdf',
  '.html',
  '.csv',
  '.kml',
  '.dxf',
  '.dwg',
  '.txt',
  '.xyz',
  '',
];

/** Numbers in [0, 1) that repeat for the same seed. */
function seededRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = state;
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** One emptied copy, then by turns cut-off copies, copies with flipped bits and copies with a zeroed stretch. */
export function* damagedCopies(bytes: Uint8Array, count = 60, seed = 1): Generator<DamagedCopy> {
  const random = seededRandom(seed);
  const place = () => Math.floor(random() * bytes.length);
  yield { kind: 'emptied', label: 'emptied', bytes: new Uint8Array(0) };
  for (let i = 1; i < count; i++) {
    if (i % 3 === 0) {
      const length = place();
      yield { kind: 'cut', label: `cut to ${length} bytes`, bytes: new Uint8Array(bytes.slice(0, length)) };
      continue;
    }
    const copy = new Uint8Array(bytes);
    if (i % 3 === 1) {
      // One flipped bit is the copy hardest to notice; many are what a bad card leaves.
      const flips = i % 2 === 0 ? 1 : 1 + Math.floor(random() * 40);
      for (let k = 0; k < flips; k++) copy[place()]! ^= 1 << Math.floor(random() * 8);
      yield { kind: 'flipped', label: `copy ${i} of seed ${seed}: ${flips} flipped bits`, bytes: copy };
    } else {
      const start = place();
      const end = Math.min(bytes.length, start + 1 + Math.floor(random() * 512));
      copy.fill(0, start, end);
      yield { kind: 'blanked', label: `zeros from ${start} to ${end}`, bytes: copy };
    }
  }
}

/**
 * What is wrong with an import result whatever the file was: nothing to show, no reason given, or points
 * that are not numbers. Undefined for a sound result.
 */
export function findResultFault(result: ImportResult): string | undefined {
  const fatal = result.errors.find((issue) => issue.fatal);
  for (const issue of [...result.errors, ...result.warnings]) {
    if (!issue.code || !issue.message.trim())
      return `an issue without code or message: ${JSON.stringify(issue)}`;
    if (/undefined|NaN|\[object/.test(issue.message)) return `a message with a hole: ${issue.message}`;
  }
  if (fatal) return result.points.length > 0 ? 'points beside a fatal error' : undefined;
  const asksForChoice =
    result.needsColumnMapping ||
    result.needsOdsSheetSelection ||
    result.needsPdfParcelSelection ||
    result.needsCadParcelSelection;
  if (result.points.length === 0 && !asksForChoice && result.errors.length === 0) {
    return 'no point, no choice and no error';
  }
  const odd = result.points.find((p) => ![p.e, p.n, p.h, p.pdop, p.hrms, p.vrms].every(Number.isFinite));
  if (odd) return `a point that is not numbers: ${JSON.stringify(odd)}`;
  if (new Set(result.points.map((p) => p.id)).size !== result.points.length) return 'point ids repeat';
  return undefined;
}
