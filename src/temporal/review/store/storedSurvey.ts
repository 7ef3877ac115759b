import { isRecord } from '../../../core/checks';
import { isFiniteNumber } from '../../../core/numbers';
import type { LonLat } from '../../../core/records';
import { normalizeTemporalSurvey, type OlderSurvey } from '../record/emptySurvey';
import {
  type ChangeCount,
  campaignStatusLabels,
  confidenceLabels,
  isStorableYear,
  isValidSurveyYear,
  observationStatusLabels,
  type TemporalCampaign,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
  type TemporalVector,
  temporalClassLabels,
} from '../record/surveyModel';

/** The rules for a survey that is stored or read: each field with the values that it may have. */

type Test = (value: unknown) => boolean;

const isText = (value: unknown) => typeof value === 'string';
const isFilledText = (value: unknown) => typeof value === 'string' && value !== '';
const isNotNegative = (value: unknown) => isFiniteNumber(value) && value >= 0;
const optional =
  (test: Test): Test =>
  (value) =>
    value === undefined || test(value);
const oneOf =
  (...codes: string[]) =>
  (value: unknown) =>
    codes.some((code) => code === value);
const keyOf = (labels: Record<string, string>) => oneOf(...Object.keys(labels));
const listOf = (test: Test) => (value: unknown) => Array.isArray(value) && value.every(test);

/** Asks for a rule for each field of the record, also for one that is added later. */
const fits =
  <Stored>(rules: Record<keyof Stored, Test>) =>
  (value: unknown): value is Stored =>
    isRecord(value) && Object.entries<Test>(rules).every(([name, test]) => test(value[name]));

/** A list whose elements pass the test and have different ids. */
const uniqueListOf =
  <Stored extends { id: string }>(test: (value: unknown) => value is Stored) =>
  (value: unknown) =>
    Array.isArray(value) && value.every(test) && new Set(value.map(({ id }) => id)).size === value.length;

const changeCountRules: Record<keyof ChangeCount, Test> = {
  updatedAt: isFilledText,
  changes: optional((value) => isRecord(value) && Object.values(value).every(isNotNegative)),
  countedAt: optional(isText),
};

export const isValidCampaign = fits<TemporalCampaign>({
  id: isText,
  name: isText,
  method: isText,
  status: keyOf(campaignStatusLabels),
  reviewer: optional(isText),
  createdAt: optional(isText),
});

export const isValidTemporalScene = fits<TemporalScene>({
  id: isFilledText,
  role: oneOf('anterior', 'posterior', 'referencia'),
  acquisitionDate: optional(isText),
  provider: optional(isText),
  sensor: optional(isText),
  product: optional(isText),
  reference: optional(isText),
  sourceUrl: optional(isText),
  attachmentId: optional(isText),
  previewAttachmentId: optional(isText),
  attachmentFileName: optional(isText),
  attachmentSavedAt: optional(isText),
  notes: optional(isText),
  attachmentMimeType: optional(oneOf('image/jpeg', 'image/png')),
  spatialResolutionM: optional((value) => isFiniteNumber(value) && value > 0),
  cloudCoverPct: optional((value) => isFiniteNumber(value) && value >= 0 && value <= 100),
  attachmentSize: optional(isNotNegative),
  attachmentLastModified: optional(isNotNegative),
  attachmentBox: optional(
    (value) => Array.isArray(value) && value.length === 4 && value.every(isFiniteNumber),
  ),
  attachmentSha256: optional((value) => typeof value === 'string' && /^[0-9a-f]{64}$/i.test(value)),
});

export const isValidTemporalObservation = fits<TemporalObservation>({
  id: isFilledText,
  year: isStorableYear,
  status: keyOf(observationStatusLabels),
  scenes: uniqueListOf(isValidTemporalScene),
  createdAt: isFilledText,
  ...changeCountRules,
  confidence: optional(keyOf(confidenceLabels)),
  notes: optional(isText),
  reviewer: optional(isText),
});

export function isValidStoredRing(ring: unknown): boolean {
  if (!Array.isArray(ring) || ring.length < 4) return false;
  const areSound = ring.every(
    (position) =>
      Array.isArray(position) &&
      isFiniteNumber(position[0]) &&
      isFiniteNumber(position[1]) &&
      Math.abs(position[0]) <= 180 &&
      Math.abs(position[1]) <= 90,
  );
  if (!areSound) return false;
  // Compares numbers, not texts: a large review has a hundred thousand positions and is checked at each save.
  const [first] = ring;
  const second = ring.find((position) => !isSamePlace(position, first));
  const third = ring.find((position) => !isSamePlace(position, first) && !isSamePlace(position, second));
  return isSamePlace(ring.at(-1), first) && third !== undefined;
}

const isSamePlace = (one: LonLat, other: LonLat) => one[0] === other[0] && one[1] === other[1];

export const isValidTemporalVector = fits<TemporalVector>({
  id: isFilledText,
  year: isStorableYear,
  classe: keyOf(temporalClassLabels),
  source: oneOf('desenho', 'importado'),
  createdAt: isFilledText,
  rings: (value) => Array.isArray(value) && value.length > 0 && value.every(isValidStoredRing),
  label: optional(isText),
  observationId: optional(isFilledText),
  confidence: optional(keyOf(confidenceLabels)),
  notes: optional(isText),
  areaHa: optional(isNotNegative),
  updatedAt: optional(isText),
});

export const isValidTemporalSurvey = fits<OlderSurvey>({
  schemaVersion: optional((value) => value === 2),
  campaign: optional(isValidCampaign),
  observations: optional(uniqueListOf(isValidTemporalObservation)),
  vectors: uniqueListOf(isValidTemporalVector),
  imagerySource: isText,
  ...changeCountRules,
  reviewedYears: optional(listOf(isValidSurveyYear)),
  removed: optional(listOf(isText)),
});

/** A stored survey in today's form; null when it is damaged or comes from a later version. */
export function readTemporalSurvey(value: unknown): TemporalSurvey | null {
  if (!isRecord(value) || Number(value.schemaVersion) > 2) return null;
  const years = Array.isArray(value.reviewedYears) ? value.reviewedYears : [];
  // A year that no review can have makes no damaged record.
  const survey = { ...value, reviewedYears: years.filter(isValidSurveyYear) };
  return isValidTemporalSurvey(survey) ? normalizeTemporalSurvey(survey) : null;
}

/** A survey as the device stores it. */
export interface StoredSurvey {
  survey: TemporalSurvey;
  savedAt: string;
}

/** Null for an entry that is damaged, comes from a later version or isn't there. */
export function readStoredSurvey(entry: unknown): StoredSurvey | null {
  if (!isRecord(entry) || typeof entry.savedAt !== 'string' || !entry.savedAt) return null;
  const survey = readTemporalSurvey(entry.survey);
  return survey && { survey, savedAt: entry.savedAt };
}

/**
 * A review whose text is longer, with some 2,000 polygons, is stored as a large record of its own: among the small
 * records it would take the room of the projects.
 */
const mostSmallLength = 1_000_000;
/** A longer one isn't stored with its project either. */
const mostCarriedLength = 2_000_000;

export const isLargeSurvey = (survey: TemporalSurvey) => textLength(survey) > mostSmallLength;

/** The text lengths of lists of polygons, which make up most of a survey and don't change while somebody types. */
const listLengths = new WeakMap<TemporalSurvey['vectors'], number>();

function textLength({ vectors, ...rest }: TemporalSurvey): number {
  const length = listLengths.get(vectors) ?? JSON.stringify(vectors).length;
  listLengths.set(vectors, length);
  return length + JSON.stringify(rest).length;
}

/** Whether the project can store the review. A larger one would keep the project itself from being saved. */
export const canProjectCarry = (survey: TemporalSurvey) => textLength(survey) <= mostCarriedLength;
