/*
 * Builds the published list of grain warehouses once, when the module loads, placing them at the
 * town and villages of the made-up municipality so that they agree with its map.
 */
import { municipality } from './layout.ts';
import { townCentre, villages } from './municipality.ts';
import type { Position } from './plane.ts';

/** A grain warehouse, under the short names that the published list has. */
interface Warehouse {
  /** Its name. */
  n: string;
  /** Its municipality. */
  m: string;
  uf: string;
  la: number;
  lo: number;
  /** How many tonnes it holds. */
  c: number;
}

/**
 * Positions come longitude first and are split into lo and la. The last argument is for a
 * warehouse in another municipality; the state stays the same.
 */
const describeWarehouse = (
  name: string,
  tonnes: number,
  [lon, lat]: Position,
  place = municipality.name,
): Warehouse => ({ n: name, m: place, uf: municipality.uf, la: lat, lo: lon, c: tonnes });

/**
 * Throws while the module loads, so a renamed village shows at once.
 */
function findVillage(name: string) {
  const village = villages.find((each) => each.name === name);
  if (!village) throw new Error(`There is no village ${name}`);
  return village.position;
}

export const warehouses: readonly Warehouse[] = [
  describeWarehouse('Armazém Beira-Rio', 12_000, townCentre),
  describeWarehouse('Cooperativa Três Marcos', 5400, findVillage('Vila Três Marcos')),
  describeWarehouse('Silos da Aurora', 30_000, findVillage('Vila Aurora')),
  describeWarehouse('Armazém Alto da Serra', 8000, [-48.2, -1.9], 'Alto da Serra Azul'),
];
