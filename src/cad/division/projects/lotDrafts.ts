import { arePlacesNear } from '../../../core/geometry/greatCircle';
import { sidesOf } from '../../../core/geometry/ring';
import { zoneOfRing } from '../../../core/geometry/ringMeasures';
import type {
  ConfrontanteList,
  LatLon,
  ParsedData,
  PropertyInfo,
  SigefData,
  SurveyPoint,
} from '../../../core/records';
import type { BoundaryFacts } from '../../../core/survey/confrontantes';
import type { RingVertex } from '../../../core/survey/ringVertex';
import { buildParsedDataFromLatLon } from '../../../core/survey/surveyFromRing';
import { joinWords } from '../../../core/texts';
import type { ParcelInfo } from '../../../project/savedProject';
import { segmentOnRoad } from '../cutting/frontage';
import type { FrontLine } from '../divisionRecords';
import type { NamedLot } from '../lots';
import { nameEnds } from './lotGround';
import {
  createNeighbourFinder,
  createOuterNeighbourFinder,
  roadAsNeighbour,
  type TractSide,
} from './lotNeighbours';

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

export interface TractOutline {
  ring: readonly RingVertex[];
  /** Points of its project. */
  points?: readonly KnownPoint[];
  /** Documents print the vertices' own names. */
  preserveVertexNames?: boolean;
}

/** A point that a project knows, beside where it lies on the plane. */
type KnownPoint = LatLon & Omit<SurveyPoint, 'id' | 'e' | 'n'>;

type Corner = RingVertex & Partial<KnownPoint>;

/** What is known of a divided tract. */
export interface Tract extends TractOutline {
  propertyInfo: PropertyInfo;
  sigef?: Partial<SigefData>;
  /** The project that says so. */
  saidBy?: string;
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
      parsedData: { ...survey, boundaries, prefilledInfo: ofTract, importedSigef, saidBy: tract.saidBy },
      propertyInfo: { ...ofTract, nomeImovel: titleOf(ofTract, { label }) },
      confrontantes: boundaries.map(({ confrontante = '' }) => confrontante),
    };
  });
}

const samePlaceDeg = 1e-7;

/** The ring without repeated vertices; fewer than three are no lot. */
export function cleanLotRing(ring: readonly LatLon[]): LatLon[] {
  const clean: LatLon[] = [];
  for (const vertex of ring) {
    const last = clean.at(-1);
    if (!last || !arePlacesNear(last, vertex, samePlaceDeg)) clean.push(vertex);
  }
  const [first, ...others] = clean;
  const last = others.at(-1);
  if (first && last && arePlacesNear(first, last, samePlaceDeg)) clean.pop();
  return clean;
}

/**
 * Makes the surveys of a tract and its lots. The tract's corners keep what is known of them, in the lots too; all others
 * were computed by the division.
 */
export function createRingSurveyor(
  tract: TractOutline,
  lots: readonly (readonly LatLon[])[] = [],
): (ring: readonly LatLon[]) => ParsedData {
  const corners = listCorners(tract, lots);
  // Neighbours on both sides of a zone's edge print the same corner alike.
  const zone = zoneOfRing(tract.ring);
  return (ring) => {
    const survey = buildParsedDataFromLatLon(ring.map((place) => ({ ...place, zone })));
    const points = survey.points.map((point, index) => {
      const known = corners.find((corner) => isSameTractCorner(corner, ring[index]!));
      const { lat, lon, zone: _, measurement, ...facts } = known ?? dividedCorner(ring[index]!);
      return { ...point, ...measurement, ...facts };
    });
    return { ...survey, points, preserveVertexNames: tract.preserveVertexNames };
  };
}

/**
 * The corners of a tract, then those that only its lots have. Where the tract's have names, each of the others gets one
 * of its own, the same in all lots.
 */
function listCorners(
  { ring, points = [] }: TractOutline,
  lots: readonly (readonly LatLon[])[],
): readonly Corner[] {
  const corners = ring.map(
    (corner): Corner => points.find((point) => isSameTractCorner(point, corner)) ?? corner,
  );
  const isNamed = corners.some(hasOwnName);
  for (const place of lots.flat()) {
    if (!corners.some((corner) => isSameTractCorner(corner, place))) corners.push(dividedCorner(place));
  }
  return isNamed
    ? numberUnnamed(corners, new Set([...points, ...corners].map(({ name }) => name)))
    : corners.map(({ name: _, ...corner }) => corner);
}

function numberUnnamed(corners: readonly Corner[], taken: ReadonlySet<string | undefined>): Corner[] {
  let number = 0;
  return corners.map((corner) => {
    if (corner.name) return corner;
    do number += 1;
    while (taken.has(`D${number}`));
    return { ...corner, name: `D${number}` };
  });
}

/** "P3" in a sketch's own project is a number and no name: each lot counts its corners from P1. */
export const hasOwnName = ({ name = '', source }: Pick<Corner, 'name' | 'source'>) =>
  name !== '' && !(source === 'traced' && /^P\d+$/.test(name));

const dividedCorner = (place: LatLon): Corner => ({ ...place, source: 'divided' });

/** A lot's ring, measured like the whole tract. Corners that were the tract's came about as they did there. */
export function describeLotRing(ring: readonly LatLon[], tract: readonly RingVertex[]): RingVertex[] {
  const zone = zoneOfRing(tract);
  return ring.map((place) => {
    const { source } = tract.find((corner) => isSameTractCorner(corner, place)) ?? { source: 'divided' };
    return { ...place, zone, ...(source && { source }) };
  });
}

/** Two centimetres: so near to a corner a cut ends in it. */
const sameCornerDeg = 2e-7;

const isSameTractCorner = (a: LatLon, b: LatLon) => arePlacesNear(a, b, sameCornerDeg);

const untitledTract = 'Área subdividida';

/** What a division calls the tract or, beside its number, a lot of it. */
export function titleOf({ nomeImovel = '' }: Partial<PropertyInfo>, lot?: Pick<ParcelInfo, 'label'>): string {
  const tractName = nomeImovel.trim();
  if (!lot) return tractName || untitledTract;
  return tractName ? `${tractName} — ${lot.label}` : lot.label;
}
