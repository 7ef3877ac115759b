import { sidesOf } from '../../core/geometry/ring';
import type { ConfrontanteList, ParsedData, PropertyInfo } from '../../core/records';
import { joinWords } from '../../core/texts';
import { cleanLotRing } from './cleanLotRing';
import { type FrontLine, segmentOnRoad } from './frontage';
import {
  createNeighbourFinder,
  createOuterNeighbourFinder,
  roadAsNeighbour,
  type TractSide,
} from './lotNeighbours';
import type { NamedLot } from './lots';
import { createRingSurveyor, type TractOutline } from './tractCorners';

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
  const parentName = tract.propertyInfo.nomeImovel.trim();
  return outlined.flatMap(({ areaM2, color, name, outline }, index) => {
    if (outline.length < 3) return [];
    return {
      index,
      label: name,
      areaM2,
      color,
      parsedData: toSurvey(outline),
      propertyInfo: {
        ...tract.propertyInfo,
        nomeImovel: parentName ? `${parentName} — ${name}` : name,
        matricula: '',
        areaDeclared: '',
      },
      confrontantes: sidesOf(outline).map(([from, to], side) => {
        if (road && segmentOnRoad(from, to, road)) return roadAsNeighbour;
        const neighbours = findNeighbours(index, side).flatMap((other) => lots[other]?.name ?? []);
        return joinWords(neighbours) || findOuterNeighbour(from, to);
      }),
    };
  });
}
