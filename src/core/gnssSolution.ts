import { readPositioning } from './positioningMethods';
import type { SurveyPoint } from './records';

/** How a receiver found a position: "Fixo" to the centimetre, "Float" to some decimetres, else by itself. */
export const fixedSolution = 'Fixo';

/** What points are given that no receiver measured, and receivers that found their position alone. */
export const autonomousSolution = 'Autônomo';

/** What receivers and their programs write for it, tested in this order: not all that say "fix" are fixed. */
const writtenSolutions: readonly [RegExp, string][] = [
  [/(?:not?|n[aã]o|sem|un)[\s_-]*fix|fix[\s_-]*fail|invalid/, autonomousSolution],
  [/(?:rtk|ppk).*fix|fix.*(?:rtk|ppk)/, fixedSolution],
  // A phone's "GPS Fix" only says that it has a position.
  [/(?:gps|gnss|[23]d|single|sbas|aut[oôó]nom\w*)[\s_-]*fix(?![a-z])/, autonomousSolution],
  [/fix|fij[oa]|^1$/, fixedSolution],
  [/float|flutuante|flotante|^2$/, 'Float'],
  [/aut[oôó]nom|single|sbas|dgps|^0$/, autonomousSolution],
];

const solutionWord =
  /fix|fij[oa]|float|flutuante|flotante|aut[oôó]n|single|sbas|d-?gps|rtk|pp[pk]|stat|estát|estat|base|code|código|phase|fase|invalid|^[0-5]$/i;

/** Whether a text is about how a position was found, whatever `readSolutionWord` makes of it. */
export const namesSolution = (text: string) => solutionWord.test(text);

/** A word that nobody here knows stays as it was written. */
export function readSolutionWord(written: string): string {
  const lower = written.toLowerCase();
  return writtenSolutions.find(([pattern]) => pattern.test(lower))?.[1] ?? written;
}

export function isFixedSolution({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return solution === fixedSolution;
}

export function isFloatSolution({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return solution === 'Float';
}

/** The station that the others are measured from: its own position was given to it. */
export function isBaseStation({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return /^\s*base\s*$/i.test(solution);
}

/** "PPP" and "Estático" name how somebody measured, not whether the solution was a fixed one. */
const untoldSolution = /^\s*(?:desconhecido)?\s*$|\bpp[pk]\b|est[aá]tic|static/i;

/** Whether the file kept to itself how the position was solved, as SIGEF's spreadsheets do: that is no bad solution. */
export function isUnknownSolution({ solution }: Pick<SurveyPoint, 'solution'>): boolean {
  return untoldSolution.test(solution);
}

/** Whatever is neither fixed nor float, a missing solution included. */
export function isAutonomousSolution(point: Pick<SurveyPoint, 'solution'>): boolean {
  // Nearly all points of a survey without quality data have just this word.
  if (point.solution === autonomousSolution) return true;
  return !isFixedSolution(point) && !isFloatSolution(point) && !isBaseStation(point);
}

/** Whether a receiver found the position less well than to the centimetre. What nobody tells is no weak solution. */
export function hasWeakSolution(point: Pick<SurveyPoint, 'solution'>): boolean {
  return !isFixedSolution(point) && !isUnknownSolution(point) && !isBaseStation(point);
}

/** Whether a receiver measured the point: it wasn't typed, traced or imported without a word on its quality. */
export function pointHasGnssData(
  point: Pick<SurveyPoint, 'solution' | 'pdop' | 'hrms' | 'vrms' | 'positioningMethod'>,
): boolean {
  const positioning = readPositioning(point.positioningMethod);
  // What was positioned otherwise has a precision too.
  if (positioning && positioning !== 'receiver') return false;
  return point.pdop > 0 || point.hrms > 0 || point.vrms > 0 || !isAutonomousSolution(point);
}
