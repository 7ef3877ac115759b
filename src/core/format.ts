/** Printed for a missing text or value in reports and tables. */
export const missingMark = '—';
export const notInformedText = 'Não informado';
/** A line left to be filled by hand. */
export const handwritingLine = '_'.repeat(30);
/** Joins "encerra" and "se" so that the line never breaks between them. */
export const laudoNonBreakingHyphen = '\u2011';

// --- Numbers ---

/**
 * pt-BR number with exactly `decimals` decimals. `toFixed` rounds the exact binary value, ties away from zero;
 * `Intl.NumberFormat` rounds the shortest decimal instead and would print 1,01 for 1.005.
 */
export function formatDecimal(value: number, decimals = 4): string {
  if (!Number.isFinite(value)) return Number.isNaN(value) ? 'NaN' : value > 0 ? '∞' : '-∞';
  const text = Math.abs(value) < 1e21 ? value.toFixed(decimals) : toFixedHuge(value, decimals);
  const integerEnd = decimals > 0 ? text.length - decimals - 1 : text.length;
  const integerStart = text.startsWith('-') ? 1 : 0;
  let groupStart = integerStart + ((integerEnd - integerStart) % 3 || 3);
  let grouped = text.slice(0, groupStart);
  for (; groupStart < integerEnd; groupStart += 3) grouped += `.${text.slice(groupStart, groupStart + 3)}`;
  return decimals > 0 ? `${grouped},${text.slice(integerEnd + 1)}` : grouped;
}

/** From 1e21 on `toFixed` answers in exponent notation; such numbers are always whole. */
function toFixedHuge(value: number, decimals: number): string {
  return decimals > 0 ? `${BigInt(value)}.${'0'.repeat(decimals)}` : String(BigInt(value));
}

export function formatCoordinate(metres: number): string {
  return formatDecimal(metres, 3);
}

// --- Areas ---

export const squareMetresPerHectare = 10_000;

export function formatArea(squareMetres: number): string {
  if (squareMetres < squareMetresPerHectare) return `${formatDecimal(squareMetres, 4)} m²`;
  return `${formatHa(squareMetres, 4)} (${formatDecimal(squareMetres, 2)} m²)`;
}

/** Hectares whatever the size, then square metres. */
export function formatAreaBothUnits(squareMetres: number): string {
  return `${formatHa(squareMetres, 4)}  (${formatDecimal(squareMetres, 2)} m²)`;
}

const formatHa = (squareMetres: number, decimals: number) =>
  `${formatDecimal(squareMetres / squareMetresPerHectare, decimals)} ha`;

/** The area of a property while it is typed vertex by vertex. */
export function formatAreaCompact(squareMetres: number): string {
  return squareMetres >= squareMetresPerHectare
    ? formatHa(squareMetres, 4)
    : `${formatDecimal(squareMetres, 2)} m²`;
}

export function formatCadArea(squareMetres: number): string {
  return squareMetres < squareMetresPerHectare
    ? `${formatDecimal(squareMetres, 1)} m²`
    : formatHa(squareMetres, 4);
}

export function formatHectares(squareMetres: number): string {
  return formatHa(squareMetres, 2);
}

/** "1,23 ha · 12.345 m²"; the empty text without an area. */
export function formatLotArea(squareMetres: number | null | undefined): string {
  if (!squareMetres || !Number.isFinite(squareMetres)) return '';
  return `${formatHectares(squareMetres)} · ${formatDecimal(squareMetres, 0)} m²`;
}

/** The area on the card of a feature of the map. */
export function formatFeatureArea(areaHa: number): string {
  if (areaHa < 0.1) return `${Math.round(areaHa * squareMetresPerHectare)} m²`;
  return `${formatDecimal(areaHa, areaHa < 100 ? 4 : 2)} ha`;
}

/** An area in the review of a property through the years. */
export function formatTemporalArea(areaHa: number | undefined): string {
  if (areaHa === undefined || !Number.isFinite(areaHa)) return missingMark;
  if (areaHa < 0.1) return `${(areaHa * squareMetresPerHectare).toFixed(0)} m²`;
  return `${formatReportHa(areaHa)} ha`;
}

/** The figure of every area in hectares in the reports on clearings, without its unit. */
export function formatReportHa(areaHa: number): string {
  return formatDecimal(areaHa, 2);
}

export function formatAreaOrDash(areaHa: number | undefined): string {
  return areaHa === undefined || !Number.isFinite(areaHa) ? missingMark : formatReportHa(areaHa);
}

/** Where a report has little room: large areas without decimals, while a small lot is not 0,0 ha. */
export function shortHectares(areaHa: number, wholeFrom = 100): string {
  return formatDecimal(areaHa, areaHa >= wholeFrom ? 0 : areaHa > 0 && areaHa < 1 ? 2 : 1);
}

/** An area in the large figures of a report's cover and cards. */
export function coverHectares(areaHa: number): string {
  return shortHectares(areaHa, 1000);
}

// --- Distances, counts and measurements ---

export function formatDistance(metres: number): string {
  return `${formatDecimal(metres, 2)} m`;
}

/** "1 foto", "2 fotos"; `many` stands where the plural is not the same word with an s. */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${formatDecimal(count, 0)} ${count === 1 ? one : many}`;
}

export function formatPositiveOrDash(value: number | null | undefined, decimals: number): string {
  return value != null && value > 0 ? formatDecimal(value, decimals) : missingMark;
}

export interface MinAvgMax {
  min: number;
  avg: number;
  max: number;
}

export function formatMinAvgMax(statistics: MinAvgMax | null | undefined, decimals: number): string {
  if (!statistics) return missingMark;
  const { min, avg, max } = statistics;
  return [min, avg, max].map((value) => formatDecimal(value, decimals)).join('  /  ');
}

export function formatScaleFactor(scaleFactor: number): string {
  return formatDecimal(scaleFactor, 6);
}

// --- Angles ---

interface SecondsStyle {
  decimals: number;
  /** The smallest value that would print as 60. */
  carryFrom: number;
}

const memorialSeconds: SecondsStyle = { decimals: 2, carryFrom: 59.995 };
const preciseSeconds: SecondsStyle = { decimals: 3, carryFrom: 59.9995 };
const sheetSeconds: SecondsStyle = { decimals: 1, carryFrom: 59.95 };

function formatDms(angle: number, { decimals, carryFrom }: SecondsStyle): string {
  const wholeDegrees = Math.floor(angle);
  const exactMinutes = (angle - wholeDegrees) * 60;
  const wholeMinutes = Math.floor(exactMinutes);
  const exactSeconds = (exactMinutes - wholeMinutes) * 60;
  const carries = exactSeconds >= carryFrom;
  const minutes = carries ? wholeMinutes + 1 : wholeMinutes;
  const degrees = minutes >= 60 ? wholeDegrees + 1 : wholeDegrees;
  const minutesText = String(minutes >= 60 ? 0 : minutes).padStart(2, '0');
  const secondsText = (carries ? 0 : exactSeconds).toFixed(decimals).padStart(decimals + 3, '0');
  return `${degrees}°${minutesText}'${secondsText}"`;
}

export function formatMemorialDms(degrees: number): string {
  return formatDms(degrees, memorialSeconds);
}

export function formatLatitudeDms(latitude: number): string {
  return formatMemorialDms(Math.abs(latitude)) + (latitude < 0 ? 'S' : 'N');
}

export function formatLongitudeDms(longitude: number): string {
  return formatMemorialDms(Math.abs(longitude)) + (longitude < 0 ? 'W' : 'E');
}

export function formatDmsPrecise(degrees: number): string {
  return formatDms(degrees, preciseSeconds);
}

export function formatLatitudeDmsPrecise(latitude: number | null | undefined): string {
  return latitude == null ? missingMark : formatDmsPrecise(Math.abs(latitude)) + (latitude < 0 ? 'S' : 'N');
}

export function formatLongitudeDmsPrecise(longitude: number | null | undefined): string {
  return longitude == null
    ? missingMark
    : formatDmsPrecise(Math.abs(longitude)) + (longitude < 0 ? 'W' : 'E');
}

export function formatSheetDms(degrees: number): string {
  return (degrees < 0 ? '-' : '') + formatDms(Math.abs(degrees), sheetSeconds);
}

export function formatConvergence(degrees: number): string {
  return (degrees < 0 ? '-' : '+') + formatDms(Math.abs(degrees), sheetSeconds);
}

// --- Dates ---

const monthNames = [
  'janeiro',
  'fevereiro',
  'março',
  'abril',
  'maio',
  'junho',
  'julho',
  'agosto',
  'setembro',
  'outubro',
  'novembro',
  'dezembro',
];

export function formatTodayLong(): string {
  return formatLongDate(new Date());
}

export function formatLongDatePtBr(value: string | number | Date | null | undefined): string {
  if (value == null) return notInformedText;
  // A day without a time would be read as UTC midnight: the day before in Brazil.
  const isDayOnly = typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);
  const date = new Date(isDayOnly ? `${value}T00:00` : value);
  return Number.isNaN(date.getTime()) ? notInformedText : formatLongDate(date);
}

function formatLongDate(date: Date): string {
  return `${String(date.getDate()).padStart(2, '0')} de ${monthNames[date.getMonth()]} de ${date.getFullYear()}`;
}

// --- Texts ---

type OptionalText = string | null | undefined;

export function isNonBlank(text: OptionalText): text is string {
  return text != null && text.trim() !== '';
}

export function trimOrEmpty(text: OptionalText): string {
  return text?.trim() ?? '';
}

export function trimOrNone(text: OptionalText): string | undefined {
  return text?.trim() || undefined;
}

export function formatTextOrDash(text: OptionalText): string {
  return trimOrEmpty(text) || missingMark;
}

/** "São João" reads "Sao Joao". */
export function removeAccents(text: string): string {
  return text.normalize('NFD').replace(/[\u0300-\u036F]/g, '');
}

/** Municipality and state. */
export function formatPlace(
  { municipio, uf }: { municipio?: string; uf?: string },
  separator: '/' | ' / ' = '/',
): string {
  return `${formatTextOrDash(municipio)}${separator}${formatTextOrDash(uf)}`;
}

/** The same within a sentence, which leaves out what is missing. */
export function joinPlace({ municipio, uf }: { municipio?: string; uf?: string }): string {
  return [municipio, uf].map(trimOrEmpty).filter(Boolean).join('/');
}

/** Where a document is signed; a line to be filled by hand where nobody said it. */
export function signingPlace({ localLaudo }: { localLaudo: string }): string {
  return localLaudo.trim() || '______';
}

export function formatTextOrNotInformed(text: OptionalText): string {
  return trimOrEmpty(text) || notInformedText;
}

export function formatTextOrBlankLine(text: OptionalText): string {
  return trimOrEmpty(text) || handwritingLine;
}

// --- Coordinate systems ---

export function formatFusoSystemOrDash(system: OptionalText): string {
  return replaceZoneWithFuso(formatTextOrDash(system));
}

export function formatFusoSystemOrNotInformed(system: OptionalText): string {
  return formatTextOrNotInformed(system).replace(/\bzon[ea]s?\b/gi, 'fuso');
}

export function replaceZoneWithFuso(system: string): string {
  return system.replace(/\bzone\b/gi, 'fuso');
}

export function formatCoordinateSystemLabel(system: string): string {
  return replaceZoneWithFuso(system)
    .replace(/\s*_\s*/g, ' / ')
    .replace(/\s{2,}/g, ' ')
    .trim();
}

// --- Phrases of documents ---

/** Many type the council's name with the number, and not all belong to CREA. */
export function formatCreaNumber(text: string): string {
  return /^\s*(crea|cft)/i.test(text) ? text.trim() : `CREA ${text}`;
}

export function formatSegmentLine(segment: {
  fromLabel: string;
  toLabel: string;
  distance: number;
  azimuthDMS: string;
}): string {
  const { fromLabel, toLabel, distance, azimuthDMS } = segment;
  return `${fromLabel}–${toLabel} (${formatDistance(distance)}, Az ${azimuthDMS})`;
}

const wordList = new Intl.ListFormat('pt-BR');

/** "o nome, o e-mail e a senha" */
export const joinWords = (words: readonly string[]): string => wordList.format(words);

/** A label in capitals; the γ of the grid convergence keeps the form surveyors know. */
export function capitalizeLabel(label: string): string {
  return label.toUpperCase().replace('Γ', 'γ');
}
