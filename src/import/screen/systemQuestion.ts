import { isRecord } from '../../core/checks';
import type { PlaneVertex } from '../../core/records';
import { readCoordinateSystem } from '../../core/systems/coordinateSystem';
import { guessSystem } from '../../core/systems/namedSystem';
import { agreesWithSirgas, parseCoordinateSystem } from '../../core/systems/systemText';
import { leastEasting } from '../../core/systems/utmZones';
import { readJson, writeJson } from '../../platform/store/keyValueStore';
import { userKey } from '../../platform/store/userScope';
import {
  type CoordinateSystemChoice,
  chosenCoordinateSystem,
  noCoordinateSystem,
} from '../../ui/fields/CoordinateSystemFields';
import { exchangeAxes } from '../normalize';
import type { ImportResult } from '../results';

/**
 * What the user is asked about the coordinate system: everything ("system"), which has to be answered; the zone, with
 * the likeliest one suggested; only the datum, where degrees tell the zone; or nothing.
 */
type SystemQuestion = 'system' | 'zone' | 'datum' | 'none';

export const ownSystemText = ({ coordSystem, info }: ImportResult) =>
  coordSystem ?? info?.coordinateSystem ?? '';

/** Whether a total station or a plan counts from a point of its own, which no zone can place. */
const isLocalGrid = (points: readonly PlaneVertex[]) => points.every(({ e }) => Math.abs(e) < leastEasting);

/** Points that count from a place of their own have no system. */
export function isLocalSurvey(result: ImportResult): boolean {
  const { points, needsAxisOrder } = result;
  // Near the equator northings are small, too: what is taken for the easting may be one.
  const mayBeExchanged = needsAxisOrder && !isLocalGrid(exchangeAxes(points));
  return !ownSystemText(result) && isLocalGrid(points) && !mayBeExchanged;
}

export function findSystemQuestion(result: ImportResult): SystemQuestion {
  if (isLocalSurvey(result)) return 'none';
  if (result.needsCoordinateSystem) return 'system';
  if (result.isDatumAssumed) return 'datum';
  return readCoordinateSystem(ownSystemText(result)).projection === 'UTM' ? 'none' : 'zone';
}

/** What a title block says of the system. */
export function suggestNamedSystem({ suggestedSystem }: ImportResult): CoordinateSystemChoice {
  const { datum, zone, hemisphere } = parseCoordinateSystem(suggestedSystem);
  return { datum, zone: String(zone ?? ''), hemisphere: hemisphere ?? '' };
}

/** What the fields begin with. `last` is the system of the survey before. */
export function suggestSystem(
  result: ImportResult,
  question: SystemQuestion,
  last: CoordinateSystemChoice | undefined,
): CoordinateSystemChoice {
  const [first] = result.points;
  if (!first || question === 'none') return noCoordinateSystem;
  if (question === 'system') return suggestNamedSystem(result);
  const isNamed = readCoordinateSystem(ownSystemText(result)).projection === 'UTM';
  const named = (!isNamed && result.suggestedSystem) || ownSystemText(result);
  const own = guessSystem(named, first);
  const ownZone = String(Number.parseInt(own.zone, 10));
  if (question === 'datum') {
    // KML is always in WGS 84, and so are most drawings of map programs. Lists come from receivers that measure in
    // SIRGAS 2000, Brazil's own datum.
    const isOfMap = ['kml', 'dxf', 'dwg'].includes(result.detectedFormat);
    const usual = isOfMap ? 'WGS 84' : 'SIRGAS 2000';
    // The degrees are read as those of SIRGAS 2000, whatever other datum a text of the file names.
    const named = suggestNamedSystem(result).datum;
    const datum = named && agreesWithSirgas(named) ? named : usual;
    return { datum, zone: ownZone, hemisphere: own.hemisphere };
  }
  // What the file tells goes before the system of an earlier survey.
  const isTold = own.projection === 'UTM' || own.hemisphere === 'N';
  return {
    datum: parseCoordinateSystem(ownSystemText(result)).datum || own.datum || 'SIRGAS 2000',
    zone: (own.projection !== 'UTM' && last?.zone) || ownZone,
    hemisphere: (!isTold && last?.hemisphere) || own.hemisphere,
    isGuess: true,
  };
}

interface SystemAnswer {
  /** The text of the chosen system. */
  system?: string;
  /** Nobody confirmed the suggested zone. */
  isZoneGuessed: boolean;
  /** More has to be said before the survey can be used. */
  isIncomplete: boolean;
}

export function readSystemAnswer(question: SystemQuestion, choice: CoordinateSystemChoice): SystemAnswer {
  const system = chosenCoordinateSystem(choice);
  const isBegun = [choice.datum, choice.zone, choice.hemisphere].some(Boolean);
  return {
    system,
    isZoneGuessed: question === 'zone' && (!system || choice.isGuess === true),
    isIncomplete: !system && (question === 'system' || isBegun),
  };
}

const lastSystemKey = () => userKey('velunor:import:last-system:v1');

/** The system that the user last named for a survey whose file didn't. */
export function loadLastSystem(): CoordinateSystemChoice | undefined {
  const stored = readJson(lastSystemKey());
  if (!isRecord(stored)) return undefined;
  const { datum, zone, hemisphere } = stored;
  const isWhole = [datum, zone, hemisphere].every((part) => typeof part === 'string');
  return isWhole ? ({ datum, zone, hemisphere } as CoordinateSystemChoice) : undefined;
}

export function keepLastSystem(choice: CoordinateSystemChoice): void {
  if (choice.isGuess || !chosenCoordinateSystem(choice)) return;
  writeJson(lastSystemKey(), choice);
}
