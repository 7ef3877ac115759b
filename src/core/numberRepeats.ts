/**
 * The texts with a number on each that comes again, such as "Lote (2)". A number that would repeat another text is
 * passed over.
 */
export function numberRepeats(
  texts: readonly string[],
  addNumber: (text: string, occurrence: number) => string,
): string[] {
  const taken = new Set(texts);
  // Long lists of points rarely have any.
  if (taken.size === texts.length) return [...texts];
  const occurrences = new Map<string, number>();
  return texts.map((text) => {
    let occurrence = (occurrences.get(text) ?? 0) + 1;
    let numbered = text;
    if (occurrence > 1) {
      numbered = addNumber(text, occurrence);
      while (taken.has(numbered)) numbered = addNumber(text, ++occurrence);
      taken.add(numbered);
    }
    occurrences.set(text, occurrence);
    return numbered;
  });
}
