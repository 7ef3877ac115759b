import { chance, digits, hexText } from './chance.ts';
import { leaves } from './division.ts';
import { farmRing, listFarmNeighbours } from './farmNeighbours.ts';
import { lastYear, municipality, type Rectangle, type Settlement } from './layout.ts';
import { nameOwner, nameProperty } from './names.ts';
import { cornersOf, describeArea, outline, registerCorners } from './outlines.ts';
import type { Position } from './plane.ts';

/** Some 5,500 properties, which share every vertex of their boundaries with their neighbours. */

interface Ownership {
  settlement?: Settlement;
  /** Its number in the settlement. */
  lot?: number;
}

function registerProperty(index: number, planeRing: Position[], { settlement, lot }: Ownership) {
  const isExample = index === 0;
  const area = describeArea(planeRing);
  const code = hexText(32, index, 21).toUpperCase();
  const isCertified = isExample || chance(index, 22) < (settlement ? 0.25 : 0.55);
  const year = 2009 + Math.floor(chance(index, 23) * (lastYear - 2009));
  const month = 1 + Math.floor(chance(index, 24) * 12);
  const uuid = hexText(32, index, 25);
  return {
    index,
    ...area,
    name: isExample ? 'Fazenda Modelo' : nameProperty(index, area.areaHa, lot),
    owner: isExample ? 'Proprietário de exemplo' : nameOwner(index),
    settlement,
    carCode: `PA-${municipality.code}-${code}`,
    incraCode: digits(13, index, 29),
    registration: digits(4 + Math.floor(chance(index, 30) * 2), index, 31),
    date: `${year}-${String(month).padStart(2, '0')}-${String(1 + (index % 28)).padStart(2, '0')}`,
    /** Number of the certified parcel, of which the other properties have none. */
    parcelCode: isCertified
      ? [uuid.slice(0, 8), uuid.slice(8, 12), uuid.slice(12, 16), uuid.slice(16, 20), uuid.slice(20)].join(
          '-',
        )
      : undefined,
    /** Certificates older than the parcels' own register. */
    oldCertificate:
      !isCertified && chance(index, 32) < 0.15
        ? `15${digits(10, index, 33)}-${digits(2, index, 34)}`
        : undefined,
  };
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
const propertyOutlines: (Ownership & { corners: Position[] })[] = [];
for (const leaf of leaves) {
  if (leaf.kind !== 'land') {
    registerCorners(cornersOf(leaf));
    continue;
  }
  const { settlement } = leaf;
  const lot = settlement && (lotCounts.get(settlement) ?? 0) + 1;
  if (settlement && lot) lotCounts.set(settlement, lot);
  const shapes = leaf.corner
    ? [cornersWithout(leaf, leaf.corner), cornersOf(leaf.corner)]
    : [cornersOf(leaf)];
  for (const corners of shapes) {
    registerCorners(corners);
    propertyOutlines.push({ corners, settlement, lot });
  }
}

/** The example farm comes first, then those who border it. */
export const properties = [
  { planeRing: farmRing },
  ...listFarmNeighbours().map((planeRing) => ({ planeRing })),
  ...propertyOutlines.map(({ corners, ...ownership }) => ({ planeRing: outline(corners), ...ownership })),
].map(({ planeRing, ...ownership }, index) => registerProperty(index, planeRing, ownership));
