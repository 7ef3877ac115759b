import { areBoxesApart, findBox, type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import type { ConfrontanteList, LatLon, ParsedData, PropertyInfo, SigefData } from '../../../core/records';
import { type BoundaryFacts, joinBoundaries } from '../../../core/survey/confrontantes';
import { joinWords } from '../../../core/texts';
import type { ParcelInfo } from '../../../project/savedProject';
import { isSamePoint, listSharedLengths, localProjection, type Side } from '../cutting/divisionFrame';
import { segmentOnRoad } from '../cutting/frontage';
import type { FrontLine } from '../divisionRecords';
import type { NamedLot } from '../lots';
import { createRingSurveyor, nameEnds, type TractOutline } from './lotGround';

/** A lot ready to become a project. */
export interface LotDraft {
  index: number;
  label: string;
  areaM2: number;
  color: string;
  parsedData: ParsedData;
  propertyInfo: PropertyInfo;
  confrontantes: ConfrontanteList;
}

/** What is known of a divided tract. */
export interface Tract extends TractOutline {
  propertyInfo: PropertyInfo;
  sigef?: Partial<SigefData>;
  /** With the neighbours that were filled in for it. */
  sides?: readonly TractSide[];
}

/**
 * The lots that have an outline, each with its neighbours as far as the division knows them, and with what the tract's
 * property information says of owner, place and technician.
 */
export function buildLotDrafts(
  lots: readonly NamedLot[],
  tract: Tract,
  road: FrontLine | undefined,
): LotDraft[] {
  const outlined = lots.map((lot) => ({ ...lot, outline: cleanLotRing(lot.ring) }));
  const outlines = outlined.map(({ outline }) => outline);
  const toSurvey = createRingSurveyor(tract, outlines);
  const findNeighbours = createNeighbourFinder(outlines);
  const findOuterNeighbour = createOuterNeighbourFinder(tract.sides ?? []);
  const ofTract = { ...tract.propertyInfo, matricula: '', areaDeclared: '' };
  // A type of boundary that was chosen for all of the tract's sides is none of those between lots.
  const importedSigef = { ...tract.sigef, tipoLimite: '' };
  return outlined.flatMap(({ areaM2, color, name: label, outline }, index) => {
    if (outline.length < 3) return [];
    const survey = toSurvey(outline);
    const sides = sidesOf(outline).map((ends, side): BoundaryFacts => {
      const names = findNeighbours(index, side).flatMap((other) => lots[other]?.name ?? []);
      if (names.length > 0) return { confrontante: joinWords(names), isLot: true };
      const facts = findOuterNeighbour(ends);
      const isUnnamedRoad = !facts.confrontante && road && segmentOnRoad(...ends, road);
      return isUnnamedRoad ? { ...facts, confrontante: roadAsNeighbour } : facts;
    });
    const boundaries = nameEnds(sides, survey.points);
    return {
      index,
      label,
      areaM2,
      color,
      parsedData: { ...survey, boundaries, prefilledInfo: ofTract, importedSigef },
      propertyInfo: { ...ofTract, nomeImovel: titleOf(ofTract, { label }) },
      confrontantes: boundaries.map(({ confrontante = '' }) => confrontante),
    };
  });
}

const untitledTract = 'Área subdividida';

/** What a division calls the tract or, beside its number, a lot of it. */
export function titleOf({ nomeImovel = '' }: Partial<PropertyInfo>, lot?: Pick<ParcelInfo, 'label'>): string {
  const tractName = nomeImovel.trim();
  if (!lot) return tractName || untitledTract;
  return tractName ? `${tractName} — ${lot.label}` : lot.label;
}

const samePlaceDeg = 1e-7;

function isSamePlace(a: LatLon, b: LatLon): boolean {
  return Math.abs(a.lat - b.lat) < samePlaceDeg && Math.abs(a.lon - b.lon) < samePlaceDeg;
}

/** The ring without repeated vertices; fewer than three are no lot. */
export function cleanLotRing(ring: readonly LatLon[]): LatLon[] {
  const clean: LatLon[] = [];
  for (const vertex of ring) {
    const last = clean.at(-1);
    if (!last || !isSamePlace(last, vertex)) clean.push(vertex);
  }
  const [first, ...others] = clean;
  const last = others.at(-1);
  if (first && last && isSamePlace(first, last)) clean.pop();
  return clean;
}

/** The corners of a cut stand on whole millimetres, a little beside the sides that they end on. */
const besideM = 0.1;
/** Lots that touch for less only meet in a corner. */
const leastSharedM = 0.2;

/** Who lies beyond a side along the road that the lots open on. */
export const roadAsNeighbour = 'Estrada / via de acesso';

/** Tells which lots lie beyond a side of a lot: of one that was divided again there can be several. */
export function createNeighbourFinder(
  rings: readonly (readonly LatLon[])[],
): (lot: number, side: number) => number[] {
  const first = rings.flat()[0];
  if (!first) return () => [];
  const { fwd } = localProjection(first);
  const lots = rings.map((ring) => {
    const points = ring.map(fwd);
    const sides = sidesOf(points);
    return { sides, boundary: sides.filter((side) => !isWayBetweenParts(side, sides)), box: findBox(points) };
  });
  return (lot, side) => {
    const ends = lots[lot]?.sides[side];
    if (!ends) return [];
    const box = findBox(ends);
    return lots.flatMap((other, index) => {
      const isBeside =
        index !== lot && !areBoxesApart(other.box, box, besideM) && sharesSide(other.boundary, ...ends);
      return isBeside ? [index] : [];
    });
  };
}

/** A side of the tract and what lies beyond it. */
export interface TractSide extends BoundaryFacts {
  from: LatLon;
  to: LatLon;
}

/** Tells what lies beyond a lot's side that runs on the tract's own boundary; nothing where that is unknown. */
export function createOuterNeighbourFinder(
  sides: readonly TractSide[],
): (ends: readonly [from: LatLon, to: LatLon]) => BoundaryFacts {
  const [first] = sides;
  if (!first) return () => joinBoundaries([]);
  const { fwd } = localProjection(first.from);
  const known = sides.map((side) => ({ side, ends: [fwd(side.from), fwd(side.to)] as const }));
  return ([from, to]) => {
    const [start, end] = [fwd(from), fwd(to)];
    return joinBoundaries(known.flatMap(({ side, ends }) => (sharesSide([ends], start, end) ? side : [])));
  };
}

/** A lot in parts has land on neither side of the line that joins them, which its ring runs there and back. */
const isWayBetweenParts = ([from, to]: Side, sides: readonly Side[]) =>
  sides.some(([start, end]) => isSamePoint(start, to) && isSamePoint(end, from));

function sharesSide(sides: readonly Side[], from: PlanePoint, to: PlanePoint): boolean {
  const own: Side = [from, to];
  const lengthM = distanceBetween(from, to);
  const leastM = Math.min(leastSharedM, lengthM / 2);
  return sides.some((other) => {
    // Measured along the longer one: the line of a short side, drawn on, soon leaves the boundary that it is part of.
    const [short, long] = distanceBetween(...other) > lengthM ? [own, other] : [other, own];
    return listSharedLengths(short, long, besideM).some((sharedM) => sharedM > leastM);
  });
}
