import { exampleVertices } from '../../src/app/openProject/exampleFarm.ts';
import { chance, choose, digits, hexText } from './chance.ts';
import { type Leaf, type Line, leaves, lines } from './division.ts';
import { farmClearings } from './landUse.ts';
import {
  farmBox,
  firstClearingYear,
  lastYear,
  municipality,
  type Rectangle,
  type Reserve,
  reserves,
  riverBand,
  type Settlement,
  settlements,
  town,
} from './layout.ts';
import { pairsOf } from './lists.ts';
import {
  type Area,
  boxOf,
  cornersOf,
  describeArea,
  onLine,
  outline,
  outlineAlone,
  placesBetween,
  registerCorners,
} from './outlines.ts';
import { fromLonLat, type Position, toLonLat, toPlane } from './plane.ts';
import { closeRing } from './rings.ts';

/**
 * Porto Sereno, a municipality that exists only here: the land around the example farm with its river, roads, some
 * 5,500 properties, reserves, and clearings by year. It is ruled on the straight grid (see plane.ts) by cutting
 * rectangles in two until each is one property, so that neighbours share every vertex of their boundary. Whatever a
 * service of the stand-in world answers is computed from what this file exports.
 */

export { farmClearings, lastYear, municipality };

// -- The example farm and those who border it ------------------------------------------------------------------------

const farmRing = exampleVertices.map(({ lat, lon }): Position => [lon, lat]);
/** Vertices of the farm at which two neighbours meet. */
const meetingVertices = [0, 3, 8, 10, 11, 13];

/** The land between the farm and its surroundings, cut from the farm's corners outwards. */
function listFarmNeighbours() {
  const inner = farmRing.map(fromLonLat);
  const outer = outline(cornersOf(farmBox)).reverse();
  const bearing = ([x, y]: Position) => Math.atan2(y, x);
  const turnBetween = (a: number, b: number) => Math.abs(Math.atan2(Math.sin(a - b), Math.cos(a - b)));
  const cuts = inner.flatMap((position, vertex) => {
    if (!meetingVertices.includes(vertex)) return [];
    const turns = outer.map((other) => turnBetween(bearing(other), bearing(position)));
    return [{ inner: vertex, outer: turns.indexOf(Math.min(...turns)) }];
  });
  const walk = (ring: Position[], from: number, to: number) =>
    from <= to ? ring.slice(from, to + 1) : [...ring.slice(from), ...ring.slice(0, to + 1)];
  return pairsOf(closeRing(cuts)).map(([from, to]) => [
    ...walk(outer, from.outer, to.outer),
    ...walk(inner, from.inner, to.inner).reverse(),
  ]);
}

// -- Properties ------------------------------------------------------------------------------------------------------

// biome-ignore format: lists of words
const givenNames = ['Antônio', 'Benedita', 'Conceição', 'Davi', 'Elza', 'Francisco', 'Graça', 'Honório', 'Iracema', 'João', 'Lúcia', 'Márcio', 'Natália', 'Osvaldo', 'Perpétua', 'Raimundo', 'Sebastião', 'Tereza', 'Valdir', 'Zélia'];
// biome-ignore format: lists of words
const surnames = ['Abreu', 'Barros', 'Cabral', 'Damasceno', 'Evangelista', 'Furtado', 'Gusmão', 'Lobato', 'Magalhães', 'Negrão', 'Pantoja', 'Queiroz', 'Rocha', 'Seabra', 'Trindade', 'Valente'];
// biome-ignore format: lists of words
const farmNames = ['Boa Vista', 'Santa Rita', 'São João', 'Bom Sossego', 'Água Branca', 'Três Irmãos', 'Nova Aliança', 'Paraíso', 'Santo Antônio', 'Açaizal', 'Bela Aurora', 'Recanto Verde', 'Morada do Sol', 'Ponta da Mata', 'Cachoeira', 'Vitória', 'Ouro Verde', 'São Benedito', 'Castanheira', 'Esperança'];

function nameProperty(index: number, areaHa: number, lot?: number) {
  if (lot) return `Lote ${lot}`;
  const kind = areaHa > 150 ? 'Fazenda' : areaHa > 20 ? 'Sítio' : 'Chácara';
  const name = choose(farmNames, index, 11);
  return chance(index, 12) < 0.5
    ? `${kind} ${name}`
    : `${kind} ${name} ${choose(['I', 'II', 'III', 'IV'], index, 13)}`;
}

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
    owner: isExample
      ? 'Proprietário de exemplo'
      : `${choose(givenNames, index, 26)} ${choose(surnames, index, 27)} ${choose(surnames, index, 28)}`,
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

const lotCounts = new Map<Settlement, number>();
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
  { planeRing: farmRing.map(fromLonLat) },
  ...listFarmNeighbours().map((planeRing) => ({ planeRing })),
  ...propertyOutlines.map(({ corners, ...ownership }) => ({ planeRing: outline(corners), ...ownership })),
].map(({ planeRing, ...ownership }, index) => registerProperty(index, planeRing, ownership));

// -- Everything else that the services know --------------------------------------------------------------------------

const describePlace = <Place extends Rectangle>(place: Place): Place & Area => ({
  ...place,
  ...describeArea(outline(cornersOf(place))),
});

export const protectedAreas = reserves.filter((reserve) => reserve.kind === 'protected').map(describePlace);
export const indigenousLands = reserves.filter((reserve) => reserve.kind === 'indigenous').map(describePlace);
export const settlementProjects = settlements.map((settlement) => ({
  ...describePlace(settlement),
  lots: lotCounts.get(settlement) ?? 0,
}));
export const river = { name: 'Rio Sereno', ...describePlace({ ...municipality.extent, ...riverBand }) };
export const boundary = describePlace(municipality.extent);
export const townArea = describePlace(town);

const reserveOf = ({ place }: Leaf) =>
  place?.kind === 'protected' || place?.kind === 'indigenous' ? place : undefined;

interface ClearedLand {
  year: number;
  planeRing: Position[];
  reserve?: Reserve;
}

/** Deforestation as the yearly survey maps it: each with its ring, area and the day of the picture. */
export const clearings = [
  ...farmClearings.map(({ year, corners }) => ({ year, planeRing: corners })),
  ...leaves.flatMap((leaf) =>
    leaf.strips
      .filter(({ year }) => year >= firstClearingYear)
      .map((strip) => ({ planeRing: outlineAlone(strip), reserve: reserveOf(leaf), year: strip.year })),
  ),
].map(({ planeRing, ...clearing }: ClearedLand, index) => ({
  index,
  ...clearing,
  ...describeArea(planeRing),
  date: `${clearing.year}-${choose(['07', '08'], index, 71)}-${String(1 + (index % 28)).padStart(2, '0')}`,
}));

export const recentClearings = clearings.filter(({ year }) => year >= lastYear - 1);

/** Land that may not be used since it was cleared without a licence. */
export const embargoes = clearings
  .filter(
    ({ index, year, reserve }) =>
      index >= farmClearings.length && (reserve || (year > 2010 && chance(index, 72) < 0.05)),
  )
  .map((clearing, index) => ({
    ...clearing,
    number: digits(6, index, 73),
    fine: digits(7, index, 74),
    process: `02001.${digits(6, index, 75)}/${clearing.year + 1}-${digits(2, index, 76)}`,
    name: `${choose(givenNames, index, 77)} ${choose(surnames, index, 78)}`,
  }));

/** Roads, tracks and streams as lines in degrees. */
export const ways = lines.map(({ axis, at, from, to, kind }, index) => {
  const line = [from, ...placesBetween(axis, at, from, to), to].map((along) =>
    toLonLat(toPlane(onLine(axis, at, along))),
  );
  return { index, kind, line, box: boxOf(line), name: nameWay(kind, index) };
});

/** Large tracts that the state once parcelled out. */
export const glebas = [
  { name: 'Gleba Sereno I', process: '1978/0417', u0: -31_000, v0: -27_000, u1: -4000, v1: -9000 },
  { name: 'Gleba Sereno II', process: '1979/0092', u0: -4000, v0: -27_000, u1: 33_000, v1: -4000 },
  { name: 'Gleba Água Preta', process: '1981/1203', u0: -31_000, v0: 6050, u1: 4000, v1: 29_000 },
].map((gleba) => ({ ...gleba, ...describeArea(outlineAlone(gleba)) }));

/** Villages stand where roads meet; the river's mouth and the town have their own names. */
export const villages = (
  [
    ['Vila Aurora', -12_000, -16_000],
    ['Vila São Bento', -8000, 13_000],
    ['Vila Ponta da Mata', 14_000, -13_000],
    ['Vila do Açaí', 4000, 12_000],
    ['Vila Três Marcos', -17_500, -4000],
    ['Vila Bela Cruz', 17_000, -4000],
    ['Vila Cachoeirinha', -4000, -9000],
  ] as const
).map(([name, u, v]) => ({ name, position: toLonLat(toPlane([u, v])) }));

export const townCentre = toLonLat(toPlane([9200, 4400]));

export const streets = [
  'Avenida Beira-Rio',
  'Rua das Mangueiras',
  'Rua Quinze de Agosto',
  'Travessa do Porto',
  'Rua da Feira',
  'Rua São Benedito',
  'Travessa dos Pescadores',
].map((name, index) => ({ name, position: toLonLat(toPlane([8300 + 300 * index, 5300 - 240 * index])) }));

function nameWay(kind: Line['kind'], index: number) {
  if (kind === 'stream')
    return `Igarapé ${choose(['do Meio', 'Grande', 'da Anta', 'Açu', 'da Pedra', 'Mirim', 'do Tucano'], index, 81)}`;
  if (kind === 'track') return undefined;
  return chance(index, 82) < 0.4 ? `Ramal ${choose(farmNames, index, 83)}` : `PA-${400 + (index % 90)}`;
}

const neighbourReachM = 45_000;

/** The municipalities around, which share their borders with this one. */
export const neighbourMunicipalities = (() => {
  const { u0, v0, u1, v1 } = municipality.extent;
  const west = { u0: u0 - neighbourReachM, u1: u0 };
  const east = { u0: u1, u1: u1 + neighbourReachM };
  const south = { v0: v0 - neighbourReachM, v1: v0 };
  const north = { v0: v1, v1: v1 + neighbourReachM };
  const neighbours = [
    { code: '1509980', name: 'Vale do Sereno', ...south, ...west },
    { code: '1509981', name: 'Santa Aurora', ...south, u0, u1 },
    { code: '1509982', name: 'Lago Formoso', ...south, ...east },
    { code: '1509983', name: 'Campo da Anta', v0, v1, ...west },
    { code: '1509985', name: 'Nova Ribeira', v0, v1, ...east },
    { code: '1509986', name: 'Monte Sereno', ...north, ...west },
    { code: '1509987', name: 'Alto da Serra Azul', ...north, u0, u1 },
    { code: '1509988', name: 'São Lázaro do Norte', ...north, ...east },
  ];
  for (const neighbour of neighbours) registerCorners(cornersOf(neighbour));
  return neighbours.map(describePlace);
})();
