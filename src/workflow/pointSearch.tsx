/*
 * Finds points by a part of their name, regardless of case, and says so when none fits.
 */
import type { SurveyPoint } from '../core/records';
import { Notice } from '../ui/Notice';

export function filterByName(points: readonly SurveyPoint[], search: string): readonly SurveyPoint[] {
  // A phone's keyboard leaves a blank after each word.
  const sought = search.trim().toLowerCase();
  // Without a search text the given array itself comes back, not a copy.
  return sought ? points.filter(({ name }) => name.toLowerCase().includes(sought)) : points;
}

export function NoSuchPoint({ search }: { search: string }) {
  return <Notice tone="neutral">Nenhum ponto com “{search}” no nome.</Notice>;
}
