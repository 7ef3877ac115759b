/** As much of a name as finds room beside its neighbours on the map. */
export function shortLabel(text: string, longest = 16): string {
  return text.length > longest ? `${text.slice(0, longest - 1).trimEnd()}…` : text;
}

const vertexLongest = 16;
const vertexEnding = 6;

/** Of a vertex's name the end is kept: neighbours differ there, as "Fazenda Boa Vista-1" and "Fazenda Boa Vista-2". */
export function shortVertexName(text: string): string {
  if (text.length <= vertexLongest) return text;
  return shortLabel(text, vertexLongest - vertexEnding) + text.slice(-vertexEnding);
}
