import { readCoordinateSystem } from '../core/coordinateSystem';
import { isRecord } from '../core/isRecord';
import { readJson, writeJson } from '../platform/keyValueStore';
import { userKey } from '../platform/userScope';
import {
  type CoordinateSystemChoice,
  chosenCoordinateSystem,
  noCoordinateSystem,
} from '../ui/CoordinateSystemFields';
import { guessSystem, isLocalGrid } from './namedSystem';
import type { ImportResult } from './results';

/**
 * What has to be asked of a survey's coordinate system: all of it ("system"), where nothing goes on without an answer;
 * the zone, of which the likeliest is suggested; or only the datum of degrees, which tell their zone.
 */
export type SystemQuestion = 'system' | 'zone' | 'datum' | 'none';

export const ownSystemText = ({ coordSystem, info }: ImportResult) =>
  coordSystem ?? info?.coordinateSystem ?? '';

/** Points that count from a place of their own have no system. */
export const isLocalSurvey = (result: ImportResult) => !ownSystemText(result) && isLocalGrid(result.points);

export function findSystemQuestion(result: ImportResult): SystemQuestion {
  if (isLocalSurvey(result)) return 'none';
  if (result.needsCoordinateSystem) return 'system';
  if (result.isDatumAssumed) return 'datum';
  return readCoordinateSystem(ownSystemText(result)).projection === 'UTM' ? 'none' : 'zone';
}

/** What the fields begin with. `last` is the system of the survey before. */
export function suggestSystem(
  result: ImportResult,
  question: SystemQuestion,
  last: CoordinateSystemChoice | undefined,
): CoordinateSystemChoice {
  const [first] = result.points;
  if (!first || question === 'none' || question === 'system') return noCoordinateSystem;
  const own = guessSystem(ownSystemText(result), first);
  const ownZone = String(Number.parseInt(own.zone, 10));
  if (question === 'datum') {
    // KML has no other, while the receivers that write lists measure in Brazil's own.
    const datum = result.detectedFormat === 'kml' ? 'WGS 84' : 'SIRGAS 2000';
    return { datum, zone: ownZone, hemisphere: own.hemisphere };
  }
  // Numbers or words of the file go before what another survey was in.
  const isTold = own.projection === 'UTM' || own.hemisphere === 'N';
  return {
    datum: own.datum || 'SIRGAS 2000',
    zone: (own.projection !== 'UTM' && last?.zone) || ownZone,
    hemisphere: (!isTold && last?.hemisphere) || own.hemisphere,
    isGuess: true,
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
