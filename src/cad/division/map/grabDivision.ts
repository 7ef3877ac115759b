import type { Surface } from '../../../surface/surface';
import type { Drag } from '../../../surface/useGestures';
import { groundAt } from '../../../surface/view';
import type { Division } from '../useDivision';

/** Attributes by which what is drawn of a division tells its index to a finger. */
export const grabMarks = {
  cut: 'data-cut-handle',
  preview: 'data-parcel-label',
  applied: 'data-layer-parcel',
} as const;

/** What a finger takes hold of: a cut, or the label of a lot. */
export function grabDivision(
  { panel, applied }: Pick<Division, 'panel' | 'applied'>,
  surface: Surface,
  target: Element,
): Drag | undefined {
  const indexOf = (mark: string) => {
    const text = target.closest(`[${mark}]`)?.getAttribute(mark);
    return text ? Number(text) : undefined;
  };
  const cut = indexOf(grabMarks.cut);
  if (panel && cut !== undefined) {
    const moveTo = panel.grabCut(cut);
    return { move: ({ x, y }) => moveTo(groundAt(surface.latest(), x, y)) };
  }
  const picked = indexOf(grabMarks.preview);
  if (panel && picked !== undefined) return { tap: () => panel.pickLot(picked) };
  const selected = indexOf(grabMarks.applied);
  return applied && selected !== undefined ? { tap: () => applied.selectLot(selected) } : undefined;
}
