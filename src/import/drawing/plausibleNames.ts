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

/** "45°12'" is an angle; in "1º Quinhão" and "Lote Nº 3" the sign belongs to a number. */
const angle = /\d\s*[º°](?!\s*\p{L}{3})/u;

/** Tells areas, angles and what stands behind "=" from names. */
export const isMeasure = (text: string) => /[=²]/.test(text) || angle.test(text);

// --- Measures behind a name ---

const unit = String.raw`\s*(?:m[²2]?|ha)`;

/** A measure has its unit, or as many decimals as no name has. */
const measuredNumber = String.raw`\d[\d.]*(?:[.,]\d{2,}(?:${unit})?|${unit})`;

/** "H=", "Perímetro:", "Área". */
const measureWord = String.raw`(?:\p{L}+\s*[=:]|[áa]rea|cota)\s*`;

/** The number behind these is part of the name: "Mat. 12.341", "Quadra 2 Lote 1.10". */
const numberedWord = String.raw`\s(?:matr?|matr[íi]cula|reg|registro|transcri[çc][ãa]o|lote|n\.?[º°])[.:]*\s+`;

const measure = `(?:${measureWord}|(?<!${numberedWord}))${measuredNumber}`;

const measuresBehind = new RegExp(String.raw`(?:\s+(?:[-–]\s+)?${measure}|\s*\(${measure}\))+$`, 'iu');

/** The name in a text that also tells the height or the area behind it: "M-01 812,35", "Lote 3 (450,00 m²)". */
export function dropMeasures(text: string): string {
  const name = text.trim().replace(measuresBehind, '');
  return /\d/.test(name) ? name : text.trim();
}
