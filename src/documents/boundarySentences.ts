import { isNonBlank } from '../core/texts';

/** The boundary sentences of the plain memorial. The memorial's other forms show the rest of that text in tables of their own. */
export function listBoundarySentences(memorialText: string): string[] {
  const lines = memorialText.split('\n');
  const start = lines.indexOf('DESCRIÇÃO DO PERÍMETRO') + 1;
  const length = lines.slice(start).findIndex((line) => line.startsWith('─'));
  return lines.slice(start, start + length).filter(isNonBlank);
}
