import { splitAtCodes } from '../../core/vertexNames';

/** Escaped text whose vertex codes stay in one line. */
export function keepCodesWhole(markup: string): string {
  return splitAtCodes(markup)
    .map(({ text, isCode }) => (isCode ? `<span style="white-space:nowrap">${text}</span>` : text))
    .join('');
}
