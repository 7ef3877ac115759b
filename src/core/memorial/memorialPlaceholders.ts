import { isNonBlank } from '../texts';

/**
 * What the memorials print at the signature for facts that nobody gave: to be filled in before it is signed. A neighbour's
 * stands in `memorialSentences.ts`.
 */
export const memorialPlaceholders = {
  technician: '[RESPONSÁVEL TÉCNICO]',
  number: '[NÚMERO]',
  place: '[LOCAL]',
  date: '[DATA]',
} as const;

export function orPlaceholder(text: string, placeholder: string): string {
  return isNonBlank(text) ? text : placeholder;
}
