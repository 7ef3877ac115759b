import { beginRingAt, valueAround } from '../../core/geometry/ring';

const ringSeparator = ';';

/** The ring, begun at the corner that gives the first text in alphabetical order. */
function minimalRotation(places: readonly string[]): string[] {
  const count = places.length;
  let start = 0;
  for (let other = 1; other < count; other++) {
    let step = 0;
    while (step < count && valueAround(places, start + step) === valueAround(places, other + step)) step++;
    if (step < count && valueAround(places, other + step) < valueAround(places, start + step)) start = other;
  }
  return beginRingAt(places, start);
}

/** One text for a ring, whichever corner it begins at and whichever way it runs. */
export function minimalRingText(places: readonly string[]): string {
  const forward = minimalRotation(places).join(ringSeparator);
  const backward = minimalRotation(places.toReversed()).join(ringSeparator);
  if (forward < backward) return forward;
  return backward;
}
