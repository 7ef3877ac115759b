import { boxOfRings } from '../../src/core/earth/lonLatBox.ts';
import { type Area, describeArea, middleOf } from './areas.ts';
import { chance, choose } from './chance.ts';
import { type Line, lines } from './division.ts';
import {
  cornersOf,
  municipality,
  neighbourLands,
  type Rectangle,
  reserves,
  riverBand,
  settlements,
  town,
} from './layout.ts';
import { farmNames } from './names.ts';
import { onLine, outline, outlineAlone, placesBetween } from './outlines.ts';
import { lotCounts } from './parcels.ts';
import { toLonLat, toPlane } from './plane.ts';

/**
 * Porto Sereno, a municipality that exists only here: the land around the example farm with its river, roads,
 * properties, reserves, and clearings by year. It is ruled on the straight grid (see `plane.ts`) by cutting rectangles in
 * two until each is one property. Whatever a service of the stand-in world answers is computed from what this file and
 * `properties.ts` export.
 */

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

/** Roads, tracks and streams as lines in degrees. */
export const ways = lines.map(({ axis, at, from, to, kind }, index) => {
  const line = [from, ...placesBetween(axis, at, from, to), to].map((along) =>
    toLonLat(toPlane(onLine(axis, at, along))),
  );
  return { index, kind, line, box: boxOfRings([line]), name: nameWay(kind, index) };
});

const { u0, v0, u1, v1 } = municipality.extent;

/** Large tracts that the state once parcelled out, from the municipality's border inwards. */
export const glebas = [
  { name: 'Gleba Sereno I', process: '1978/0417', u0, v0, u1: -4000, v1: -9000 },
  { name: 'Gleba Sereno II', process: '1979/0092', u0: -4000, v0, u1, v1: -4000 },
  { name: 'Gleba Água Preta', process: '1981/1203', u0, v0: riverBand.v1, u1: 4000, v1 },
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

export const townCentre = toLonLat(toPlane(middleOf([town.u0, town.v0, town.u1, town.v1])));

export const streets = [
  'Avenida Beira-Rio',
  'Rua das Mangueiras',
  'Rua Quinze de Agosto',
  'Travessa do Porto',
  'Rua da Feira',
  'Rua São Benedito',
  'Travessa dos Pescadores',
].map((name, index) => ({
  name,
  position: toLonLat(toPlane([town.u0 + 300 * (index + 1), town.v1 - 100 - 240 * index])),
}));

function nameWay(kind: Line['kind'], index: number) {
  if (kind === 'stream')
    return `Igarapé ${choose(['do Meio', 'Grande', 'da Anta', 'Açu', 'da Pedra', 'Mirim', 'do Tucano'], index, 81)}`;
  if (kind === 'track') return undefined;
  return chance(index, 82) < 0.4 ? `Ramal ${choose(farmNames, index, 83)}` : `PA-${400 + (index % 90)}`;
}

/** The municipalities around, which share their borders with this one. */
export const neighbourMunicipalities = neighbourLands.map(describePlace);
