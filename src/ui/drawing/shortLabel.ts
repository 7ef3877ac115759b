import { cutText } from '../../core/texts';

/** The beginning of a name, no longer than there is room for in a drawing. */
export function shortLabel(text: string, longest: number): string {
  return text.length > longest ? `${cutText(text, longest - 1).trimEnd()}…` : text;
}

const vertexLongest = 16;
const vertexEnding = 6;

/** Keeps the end of a vertex's name, where neighbours differ: "Fazenda Boa Vista-1" and "Fazenda Boa Vista-2". */
export function shortVertexName(text: string): string {
  if (text.length <= vertexLongest) return text;
  return (
    shortLabel(text, vertexLongest - vertexEnding) + text.slice(-vertexEnding).replace(/^\p{Surrogate}/u, '')
  );
}
