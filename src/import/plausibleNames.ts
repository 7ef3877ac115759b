/** Tells names such as "M-01", "V7" or "123" from heights, distances, angles and remarks. */
export function isPlausibleVertexName(text: string): boolean {
  if (text === '' || text.length > 24) return false;
  if (/[=²º°'"]/.test(text)) return false;
  if (/^-?\d+[.,]\d/.test(text) || isLongNumber(text)) return false;
  if (/\d\s*(?:m2?|ha|km)$/i.test(text)) return false;
  return /\d/.test(text) || /^[a-z]{1,3}$/i.test(text);
}

/** "1001" is a point's number under PONTO, and by itself more likely a measure. */
export const isLongNumber = (text: string) => /^\d{4,}$/.test(text);

/** A height or an area: with its unit, or with as many decimals as no name has. */
const measuresBehind =
  /(?:\s+(?:\p{L}+\s*[=:]\s*)?\d[\d.]*(?:[.,]\d{2,}(?:\s*(?:m[²2]?|ha))?|\s*(?:m[²2]?|ha)))+$/iu;

/** The name in a text that also tells the height or the area below it: "M-01 812,35", "Lote 3 450,00 m²". */
export function dropMeasures(text: string): string {
  const name = text.trim().replace(measuresBehind, '');
  return /\d/.test(name) ? name : text.trim();
}
