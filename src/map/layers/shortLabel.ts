/** As much of a name as finds room beside its neighbours on the map. */
export function shortLabel(text: string, longest = 16): string {
  return text.length > longest ? `${text.slice(0, longest - 1).trimEnd()}…` : text;
}
