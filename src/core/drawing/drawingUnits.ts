import { extentDiagonal, type PlanePoint } from '../geometry/ring';
import { isEasting, isNorthing, southernNorthing } from '../systems/utmZones';

/** Metres; northings in Brazil, south of the equator, are greater than this. */
const surveyedNorthing = 6_000_000;

/**
 * Whether a place in metres lies where UTM coordinates do. Drawings that count from an origin of their own hardly
 * reach that far.
 */
export const isSurveyedPlace = ({ x, y }: PlanePoint, metres = 1) =>
  isEasting(x * metres) && isNorthing(y * metres) && y * metres > surveyedNorthing;

export interface DrawingUnit {
  /** In Portuguese, as "metros". */
  name: string;
  metres: number;
}

const metre: DrawingUnit = { name: 'metros', metres: 1 };
const millimetres: DrawingUnit = { name: 'milímetros', metres: 0.001 };
const centimetres: DrawingUnit = { name: 'centímetros', metres: 0.01 };

/** By the number that a drawing's header has for them ($INSUNITS). */
const units: Record<number, DrawingUnit> = {
  4: millimetres,
  5: centimetres,
  7: { name: 'quilômetros', metres: 1000 },
  14: { name: 'decímetros', metres: 0.1 },
};

/**
 * A drawing that is smaller than this in the unit of its header was drawn in metres: "millimetres" is only what new
 * drawings say by default.
 */
const smallestDrawingM = 5;

/**
 * The unit of a drawing that is not in metres. Its places make it certain when they are those of a survey in that unit
 * alone; otherwise there is only the header's word.
 */
export function findDrawingUnit(
  places: readonly PlanePoint[],
  headerUnit = 0,
): { unit: DrawingUnit; isCertain: boolean } | undefined {
  // Beside a survey many drawings keep a frame or a forgotten line at their origin.
  const arePlacedIn = (metres: number) => {
    let placed = 0;
    for (const place of places) if (isSurveyedPlace(place, metres)) placed++;
    return placed >= 3 && placed >= places.length / 2;
  };
  if (arePlacedIn(1)) return undefined;
  const declared = units[headerUnit];
  const certain = [declared, millimetres, centimetres].find((unit) => unit && arePlacedIn(unit.metres));
  if (certain) return { unit: certain, isCertain: true };
  const isPlausible = declared && extentDiagonal(places) * declared.metres >= smallestDrawingM;
  return isPlausible ? { unit: declared, isCertain: false } : undefined;
}

const surveyUnits = [metre, millimetres, centimetres];

/** The unit that puts a place where surveys south of the equator lie: at most one does. */
export function findUnitOfPlace(place: PlanePoint): DrawingUnit | undefined {
  return surveyUnits.find(({ metres }) => isSurveyedPlace(place, metres));
}

/** The unit that puts most places where surveys of a UTM zone lie; the metre when none does. */
export function findUnitOfSurvey(places: readonly PlanePoint[], zone: string): DrawingUnit {
  const isNorthern = /n$/i.test(zone);
  const countPlaced = ({ metres }: DrawingUnit) => {
    let placed = 0;
    for (const place of places) {
      const [e, n] = [place.x * metres, place.y * metres];
      const isInNorth = isNorthern && isEasting(e) && n >= 0 && n < southernNorthing;
      if (isInNorth || isSurveyedPlace(place, metres)) placed++;
    }
    return placed;
  };
  const counts = surveyUnits.map(countPlaced);
  return surveyUnits[counts.indexOf(Math.max(...counts))]!;
}

/** The unit that the header of a DXF text names; 0 for none. */
export function readDxfHeaderUnit(text: string): number {
  const name = text.indexOf('$INSUNITS');
  const value = name < 0 ? null : /^\$INSUNITS\s+70\s+(\d+)/.exec(text.slice(name, name + 60));
  return Number(value?.[1] ?? 0);
}
