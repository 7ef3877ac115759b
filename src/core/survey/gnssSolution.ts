import type { SurveyPoint } from '../records';
import { readPositioning } from './incraCodes';

/** How a receiver found a position: to the centimetre, to some decimetres, or by itself alone. */
export const fixedSolution = 'Fixo';
const floatSolution = 'Float';
/** Points that no receiver measured are given it, too. */
export const autonomousSolution = 'Autônomo';

/** What receivers and their programs write for it. The first that fits counts: not all that say "fix" are fixed. */
const writtenSolutions: readonly [RegExp, string][] = [
  // "No Fix", "Não fixo", "Unfixed"
  [/(?:not?|n[aã]o|sem|un)[\s_-]*fix|fix[\s_-]*fail|invalid/, autonomousSolution],
  // "RTK GPS Fix"
  [/(?:rtk|ppk).*fix|fix.*(?:rtk|ppk)/, fixedSolution],
  // "GPS Fix" and "3D-Fix" only say that a phone has a position; "GNSS Fixo" is fixed.
  [/(?:gps|gnss|[23]d|single|sbas|aut[oôó]nom\w*)[\s_-]*fix(?![a-z])/, autonomousSolution],
  [/fix|fij[oa]|^1$/, fixedSolution],
  [/float|flutuante|flotante|^2$/, floatSolution],
  [/aut[oôó]n|single|sbas|d-?g(?:ps|nss)|code|c[oó]digo|^0$/, autonomousSolution],
];

const findSolution = (written: string) => {
  const lower = written.toLowerCase();
  return writtenSolutions.find(([pattern]) => pattern.test(lower))?.[1];
};

/** A word that nobody here knows stays as it was written. */
export const readSolutionWord = (written: string): string => findSolution(written) ?? written;

/** The numbers of receivers' own messages (NMEA), which mean otherwise than elsewhere: there 1 is no fixed solution. */
const nmeaSolutions = new Map([
  ['1', autonomousSolution],
  ['2', autonomousSolution],
  ['3', autonomousSolution],
  ['4', fixedSolution],
  ['5', floatSolution],
]);

export const readNmeaQuality = (written: string): string =>
  nmeaSolutions.get(written) ?? readSolutionWord(written);

/** These stand among solutions but tell none: how somebody measured. */
const methodWord = /rtk|pp[pk]|st[aá]t|base|phase|fase/i;

/** Whether a text is about how a position was found, whatever `readSolutionWord` makes of it. */
export const namesSolution = (text: string) =>
  findSolution(text) !== undefined || methodWord.test(text) || /^[345]$/.test(text);

export function isFixedSolution({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return solution === fixedSolution;
}

export function isFloatSolution({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return solution === floatSolution;
}

/** The station that the others are measured from: its own position was given to it. */
export function isBaseStation({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return /^\s*base\s*$/i.test(solution);
}

/** What a point is given that was measured, in a file that names no solution. */
export const untoldSolution = 'Desconhecido';

/**
 * Whether the file keeps to itself how the position was solved: SIGEF's spreadsheets name no solution, others only a
 * method ("RTK", "Estático"). That is no bad solution; any other word than "Fixo" is one.
 */
export function isUnknownSolution(point: Pick<SurveyPoint, 'solution'>): boolean {
  const word = point.solution.trim();
  if (word === '' || word === untoldSolution) return true;
  return !isBaseStation(point) && findSolution(word) === undefined && methodWord.test(word);
}

/** Whatever is neither fixed nor float, a missing solution included. */
export const isAutonomousSolution = (point: Pick<SurveyPoint, 'solution'>): boolean =>
  !isFixedSolution(point) && !isFloatSolution(point) && !isBaseStation(point);

/** Whether a receiver found the position less well than to the centimetre. What nobody tells is no weak solution. */
export const hasWeakSolution = (point: Pick<SurveyPoint, 'solution'>): boolean =>
  !isFixedSolution(point) && !isBaseStation(point) && !isUnknownSolution(point);

/** Whether a receiver measured the point: it wasn't typed, traced or imported without a word on its quality. */
export function pointHasGnssData(
  point: Pick<SurveyPoint, 'solution' | 'pdop' | 'hrms' | 'vrms' | 'positioningMethod'>,
): boolean {
  const positioning = readPositioning(point.positioningMethod);
  // What was positioned otherwise has a precision too.
  if (positioning && positioning !== 'receiver') return false;
  return point.pdop > 0 || point.hrms > 0 || point.vrms > 0 || !isAutonomousSolution(point);
}
