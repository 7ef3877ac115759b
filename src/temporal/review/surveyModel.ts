import { isRecord } from '../../core/isRecord';
import type { LonLatRing } from '../../core/publicFeature';
import type { LonLatBox } from '../../core/webMercator';
import { compareTexts } from '../compareTexts';

/**
 * The review of a property through the years: for each year an observation with a picture from before and one from
 * after, and the polygons of what changed, drawn by an interpreter.
 */

export type TemporalClass = 'exploracao_seletiva' | 'degradacao' | 'corte_raso' | 'outra';
export type CampaignStatus = 'rascunho' | 'em_revisao' | 'revisado';
export type ObservationStatus = 'rascunho' | 'revisado_com_ocorrencia' | 'revisado_sem_ocorrencia';
export type InterpretationConfidence = 'baixa' | 'media' | 'alta';
export type SceneRole = 'anterior' | 'posterior' | 'referencia';
/** The roles of the two pictures that are compared. */
export type EditedRole = Exclude<SceneRole, 'referencia'>;

export const editedRoles: readonly EditedRole[] = ['anterior', 'posterior'];

export interface TemporalCampaign {
  id: string;
  name: string;
  method: string;
  status: CampaignStatus;
  reviewer?: string;
  createdAt?: string;
}

export interface TemporalScene {
  id: string;
  role: SceneRole;
  /** YYYY-MM-DD */
  acquisitionDate?: string;
  provider?: string;
  sensor?: string;
  product?: string;
  reference?: string;
  sourceUrl?: string;
  spatialResolutionM?: number;
  cloudCoverPct?: number;
  notes?: string;
  /** The id of the picture, which itself stays on the device that attached it. */
  attachmentId?: string;
  previewAttachmentId?: string;
  attachmentFileName?: string;
  attachmentMimeType?: string;
  attachmentSize?: number;
  attachmentLastModified?: number;
  attachmentSha256?: string;
  attachmentSavedAt?: string;
  /** Known only of pictures that the program took itself. */
  attachmentBox?: LonLatBox;
}

export interface TemporalObservation {
  id: string;
  year: number;
  status: ObservationStatus;
  scenes: TemporalScene[];
  createdAt: string;
  updatedAt: string;
  confidence?: InterpretationConfidence;
  notes?: string;
  reviewer?: string;
}

export interface TemporalVector {
  id: string;
  year: number;
  classe: TemporalClass;
  /** Closed rings, the outer one first. */
  rings: LonLatRing[];
  source: 'desenho' | 'importado';
  createdAt: string;
  label?: string;
  observationId?: string;
  confidence?: InterpretationConfidence;
  notes?: string;
  areaHa?: number;
  /** When its class or its outline was last corrected. */
  updatedAt?: string;
}

export interface TemporalSurvey {
  schemaVersion: 2;
  campaign: TemporalCampaign;
  observations: TemporalObservation[];
  vectors: TemporalVector[];
  /** In ascending order, each year once. */
  reviewedYears: number[];
  imagerySource: string;
  updatedAt: string;
  /** How often each window has changed the survey. Tells whether one of two copies has all changes of the other. */
  changes?: Record<string, number>;
  /** The `updatedAt` of the last counted change. It differs from `updatedAt` after a change by an older version. */
  countedAt?: string;
  /** Ids of deleted observations and polygons, so that another copy doesn't bring them back. */
  removed?: string[];
}

/** A polygon with less area is a slip of the finger, and one with less within the property only touches it. */
export const leastPolygonM2 = 1;

export const minSurveyYear = 1985;
/** The year in which the program was started. */
export const maxSurveyYear = new Date().getFullYear();

/**
 * The latest year that may take the place of this one. If the phone's clock was set back, a survey has years that now
 * lie in the future: they stay possible.
 */
export const latestYearBeside = (year: number) => Math.max(maxSurveyYear, year);

export function isValidSurveyYear(year: unknown): year is number {
  return Number.isInteger(year) && (year as number) >= minSurveyYear && (year as number) <= maxSurveyYear;
}

const now = () => new Date().toISOString();

export const emptyCampaign: TemporalCampaign = {
  id: '',
  name: '',
  method: 'fotointerpretacao_visual',
  status: 'rascunho',
};

export function emptyTemporalSurvey(): TemporalSurvey {
  return {
    schemaVersion: 2,
    campaign: { ...emptyCampaign },
    observations: [],
    vectors: [],
    reviewedYears: [],
    imagerySource: '',
    updatedAt: now(),
  };
}

let idCount = 0;

/** A new id, also on platforms without `randomUUID`. */
export function newPrefixedId(prefix: 'camp' | 'obs' | 'scene'): string {
  idCount += 1;
  const own = globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${idCount.toString(36)}`;
  return `${prefix}-${own}`;
}

let drawnCount = 0;

export function newDrawnVectorId(): string {
  drawnCount += 1;
  return `des-${Date.now().toString(36)}-${drawnCount.toString(36)}`;
}

export function newObservation(
  year: number,
  fields: Partial<Pick<TemporalObservation, 'notes' | 'reviewer'>> = {},
): TemporalObservation {
  const at = now();
  return {
    id: newPrefixedId('obs'),
    year,
    status: 'rascunho',
    scenes: [],
    ...fields,
    createdAt: at,
    updatedAt: at,
  };
}

export function isReviewedObservation({ status }: Pick<TemporalObservation, 'status'>): boolean {
  return status !== 'rascunho';
}

const listYears = (years: Iterable<number>) => [...new Set(years)].sort((a, b) => a - b);

export function reviewedYearsOf(observations: readonly TemporalObservation[]): number[] {
  return listYears(observations.filter(isReviewedObservation).map(({ year }) => year));
}

/** Brings a survey, which an older version may have stored, into today's form. */
export function normalizeTemporalSurvey(
  survey: Partial<Omit<TemporalSurvey, 'schemaVersion'>> | null | undefined,
): TemporalSurvey {
  if (!survey) return emptyTemporalSurvey();
  const observations = Array.isArray(survey.observations) ? survey.observations : [];
  const reviewedYears = Array.isArray(survey.reviewedYears) ? survey.reviewedYears : [];
  const ofObservations = reviewedYearsOf(observations.filter(isRecord) as typeof observations);
  return {
    ...(survey as TemporalSurvey),
    schemaVersion: 2,
    campaign: survey.campaign ?? { ...emptyCampaign },
    observations,
    reviewedYears: listYears([...reviewedYears, ...ofObservations].filter(isValidSurveyYear)),
  };
}

export function scenesWithRole({ scenes }: TemporalObservation, role: SceneRole): TemporalScene[] {
  return scenes.filter((scene) => scene.role === role);
}

export function sceneOfRole(
  observation: TemporalObservation | undefined,
  role: SceneRole,
): TemporalScene | undefined {
  return observation?.scenes.find((scene) => scene.role === role);
}

/** Whether the survey has no content yet. */
export function isEmptyTemporalSurvey(survey: TemporalSurvey): boolean {
  const { campaign, vectors, observations, imagerySource, reviewedYears } = survey;
  const { id, name, reviewer = '', createdAt, status, method } = campaign;
  return (
    vectors.length === 0 &&
    observations.length === 0 &&
    reviewedYears.length === 0 &&
    [id, name, reviewer, imagerySource].every((text) => !text.trim()) &&
    !createdAt &&
    status === emptyCampaign.status &&
    method === emptyCampaign.method
  );
}

/** The observations, the latest year first; those of one year in the order in which they were added. */
export function listObservationsByYear(observations: readonly TemporalObservation[]): TemporalObservation[] {
  return observations.toSorted((a, b) => b.year - a.year || compareTexts(a.createdAt, b.createdAt));
}
