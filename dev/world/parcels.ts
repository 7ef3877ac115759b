import { leaves } from './division.ts';
import { cornersOf, type Rectangle, type Settlement } from './layout.ts';
import type { Position } from './plane.ts';

/** The pieces of the municipality's land that have an owner, by their corners on the straight grid. */

export interface Ownership {
  settlement?: Settlement;
  /** Its number in the settlement. */
  lot?: number;
}

/** What is left of a rectangle without one of its corners. */
function cornersWithout(land: Rectangle, corner: Rectangle): Position[] {
  const inside: Position = [
    corner.u0 === land.u0 ? corner.u1 : corner.u0,
    corner.v0 === land.v0 ? corner.v1 : corner.v0,
  ];
  return cornersOf(land).flatMap(([u, v]): Position[] => {
    const isTaken = (u === corner.u0 || u === corner.u1) && (v === corner.v0 || v === corner.v1);
    if (!isTaken) return [[u, v]];
    const isFirstAlongU = (u === land.u0) === (v === land.v1);
    const before: Position = isFirstAlongU ? [inside[0], v] : [u, inside[1]];
    const after: Position = isFirstAlongU ? [u, inside[1]] : [inside[0], v];
    return [before, inside, after];
  });
}

/** How many lots each settlement has. */
export const lotCounts = new Map<Settlement, number>();

function numberLot(settlement: Settlement) {
  const lot = (lotCounts.get(settlement) ?? 0) + 1;
  lotCounts.set(settlement, lot);
  return lot;
}

export const parcels = leaves
  .filter(({ kind }) => kind === 'land')
  .flatMap((leaf): (Ownership & { corners: Position[] })[] => {
    const { settlement, corner } = leaf;
    const ownership = { settlement, lot: settlement && numberLot(settlement) };
    const shapes = corner ? [cornersWithout(leaf, corner), cornersOf(corner)] : [cornersOf(leaf)];
    return shapes.map((corners) => ({ corners, ...ownership }));
  });
