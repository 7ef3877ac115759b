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
