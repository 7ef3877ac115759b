import { describeArea } from './areas.ts';
import { chance, digits, hexText } from './chance.ts';
import { writeDate } from './days.ts';
import { farmRing, listFarmNeighbours } from './farmNeighbours.ts';
import { lastYear, municipality } from './layout.ts';
import { nameOwner, nameProperty } from './names.ts';
import { outline } from './outlines.ts';
import { type Ownership, parcels } from './parcels.ts';
import type { Position } from './plane.ts';

/** Some 5,500 properties, which share every vertex of their boundaries with their neighbours. */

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
    date: writeDate(year, month, 1 + (index % 28)),
    /** Number of the certified parcel, of which the other properties have none. */
    parcelCode: isCertified ? uuid.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-') : undefined,
    /** Certificates older than the parcels' own register. */
    oldCertificate:
      !isCertified && chance(index, 32) < 0.15
        ? `15${digits(10, index, 33)}-${digits(2, index, 34)}`
        : undefined,
  };
}

/** The example farm comes first, then those who border it. */
export const properties = [
  { planeRing: farmRing },
  ...listFarmNeighbours().map((planeRing) => ({ planeRing })),
  ...parcels.map(({ corners, ...ownership }) => ({ planeRing: outline(corners), ...ownership })),
].map(({ planeRing, ...ownership }, index) => registerProperty(index, planeRing, ownership));
