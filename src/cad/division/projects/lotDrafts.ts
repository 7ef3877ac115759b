import { sidesOf } from '../../../core/geometry/ring';
import type { ConfrontanteList, LatLon, ParsedData, PropertyInfo, SigefData } from '../../../core/records';
import type { BoundaryFacts } from '../../../core/survey/confrontantes';
import { joinWords } from '../../../core/texts';
import type { ParcelInfo } from '../../../project/savedProject';
import { segmentOnRoad } from '../cutting/frontage';
import type { FrontLine } from '../divisionRecords';
import type { NamedLot } from '../lots';
import { createRingSurveyor, nameEnds, type TractOutline } from './lotGround';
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

const samePlaceDeg = 1e-7;

function isSamePlace(a: LatLon, b: LatLon): boolean {
  return Math.abs(a.lat - b.lat) < samePlaceDeg && Math.abs(a.lon - b.lon) < samePlaceDeg;
}
