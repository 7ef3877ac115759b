/*
 * Holds the plan of the municipality as rectangles in metres: its extent, the river, farm, town,
 * settlements and reserves, and the eight municipalities around it. Across all of them u grows
 * eastwards and v northwards. The neighbours are derived from the extent, so they move along when
 * it changes. lastYear is worked out once, when the module loads.
 */
import { dayMs } from '../../src/core/dates.ts';
import type { Position } from './plane.ts';

/** A part of the straight grid, in metres from the example farm. */
export interface Rectangle {
  /**
   * The west edge; in the rectangles laid out below, u0 is less than u1 and v0 less than v1.
   */
  u0: number;
  v0: number;
  u1: number;
  v1: number;
}

/**
 * Runs counter-clockwise from the south-west corner and doesn't repeat it at the end, so whoever
 * needs a closed ring must add it.
 */
export const cornersOf = ({ u0, v0, u1, v1 }: Rectangle): Position[] => [
  [u0, v0],
  [u1, v0],
  [u1, v1],
  [u0, v1],
];

export interface Settlement extends Rectangle {
  kind: 'settlement';
  name: string;
  code: string;
  year: number;
}

interface ProtectedArea extends Rectangle {
  kind: 'protected';
  name: string;
  category: string;
  group: string;
  year: number;
  act: string;
}

interface IndigenousLand extends Rectangle {
  kind: 'indigenous';
  name: string;
  people: string;
  phase: string;
  year: number;
  act: string;
}

/**
 * The kind tells the two apart, and with it whether category and group or people and phase are
 * there.
 */
export type Reserve = ProtectedArea | IndigenousLand;

/** Where the parts of the municipality lie on the straight grid, in metres from the example farm. */
export const municipality = {
  code: '1509998',
  name: 'Porto Sereno',
  state: 'Pará',
  uf: 'PA',
  extent: { u0: -31_000, v0: -27_000, u1: 33_000, v1: 29_000 },
};

/**
 * Has no u0 and u1, only a width of 90 m from south to north.
 */
export const riverBand = { v0: 5960, v1: 6050 };
export const farmBox = { kind: 'farm' as const, u0: -1400, v0: -1850, u1: 1400, v1: 1850 };
export const town = { kind: 'town' as const, u0: 8000, v0: 3400, u1: 10_400, v1: 5400 };

export const settlements: Settlement[] = [
  {
    kind: 'settlement',
    name: 'PA Boa Esperança',
    code: 'PA0901000',
    year: 1998,
    u0: 4000,
    v0: -24_000,
    u1: 14_000,
    v1: -13_000,
  },
  {
    kind: 'settlement',
    name: 'PA Nova Vida do Igarapé',
    code: 'PA0902000',
    year: 2004,
    u0: -26_000,
    v0: -12_000,
    u1: -17_500,
    v1: -4000,
  },
];

export const reserves: Reserve[] = [
  {
    kind: 'protected',
    name: 'Reserva Biológica do Igarapé Fundo',
    category: 'REBIO',
    group: 'PI',
    year: 1996,
    act: 'Decreto sem número de 14/06/1996',
    u0: -29_000,
    v0: 10_000,
    u1: -16_000,
    v1: 25_000,
  },
  {
    kind: 'protected',
    name: 'Floresta Nacional de Porto Sereno',
    category: 'FLONA',
    group: 'US',
    year: 2006,
    act: 'Decreto sem número de 13/02/2006',
    u0: 20_000,
    v0: -25_000,
    u1: 31_000,
    v1: -16_000,
  },
  {
    kind: 'indigenous',
    name: 'Igarapé das Garças',
    people: 'Povo das Garças',
    phase: 'Regularizada',
    year: 2003,
    act: 'Decreto sem número de 27/10/2003',
    u0: 17_000,
    v0: 9000,
    u1: 31_000,
    v1: 24_000,
  },
];

/** The last year of which a whole yearly survey of the clearings is out. */
export const lastYear = new Date(Date.now() - 90 * dayMs).getFullYear();
/**
 * listOpenings adds a varying number of years to this for the first later clearing of a property.
 */
export const firstClearingYear = 2008;

const neighbourReachM = 45_000;
const { u0, v0, u1, v1 } = municipality.extent;
/**
 * Each side fixes one axis only: two of them make a corner neighbour, and one with the
 * municipality's own range makes the neighbour beside it. West, for example, runs from -76,000 to
 * -31,000, so it shares an edge with the municipality.
 */
const west = { u0: u0 - neighbourReachM, u1: u0 };
const east = { u0: u1, u1: u1 + neighbourReachM };
const south = { v0: v0 - neighbourReachM, v1: v0 };
const north = { v0: v1, v1: v1 + neighbourReachM };

/** The municipalities around. */
export const neighbourLands = [
  { code: '1509980', name: 'Vale do Sereno', ...south, ...west },
  { code: '1509981', name: 'Santa Aurora', ...south, u0, u1 },
  { code: '1509982', name: 'Lago Formoso', ...south, ...east },
  { code: '1509983', name: 'Campo da Anta', v0, v1, ...west },
  { code: '1509985', name: 'Nova Ribeira', v0, v1, ...east },
  { code: '1509986', name: 'Monte Sereno', ...north, ...west },
  { code: '1509987', name: 'Alto da Serra Azul', ...north, u0, u1 },
  { code: '1509988', name: 'São Lázaro do Norte', ...north, ...east },
];
