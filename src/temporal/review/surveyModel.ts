import { isRecord } from '../../core/isRecord';
import type { LonLatRing } from '../../core/publicFeature';
import { compareTexts } from '../compareTexts';

/**
 * The review of a property through the years: for each year an observation with a picture from before and one from
 * after, and the polygons of what changed, drawn by an interpreter.
 */

export type TemporalClass = 'exploracao_seletiva' | 'degradacao' | 'corte_raso' | 'outra';
type CampaignStatus = 'rascunho' | 'em_revisao' | 'revisado';
type ObservationStatus = 'rascunho' | 'revisado_com_ocorrencia' | 'revisado_sem_ocorrencia';
export type InterpretationConfidence = 'baixa' | 'media' | 'alta';
export type SceneRole = 'anterior' | 'posterior' | 'referencia';
/** The roles of the two pictures that are compared. */
export type EditedRole = Exclude<SceneRole, 'referencia'>;

export const temporalClassLabels: Record<TemporalClass, string> = {
  exploracao_seletiva: 'Exploração seletiva',
  degradacao: 'Degradação florestal',
  corte_raso: 'Corte raso',
  outra: 'Outra intervenção',
};
export const temporalClassOrder = Object.keys(temporalClassLabels) as TemporalClass[];

export const temporalClassColors: Record<TemporalClass, string> = {
  exploracao_seletiva: '#D97706',
  degradacao: '#B45309',
  corte_raso: '#DC2626',
  outra: '#64748B',
};

export const observationStatusLabels: Record<ObservationStatus, string> = {
  rascunho: 'Rascunho',
  revisado_com_ocorrencia: 'Revisado — com ocorrência',
  revisado_sem_ocorrencia: 'Revisado — sem ocorrência',
};

export const campaignStatusLabels: Record<CampaignStatus, string> = {
  rascunho: 'Rascunho',
  em_revisao: 'Em revisão',
  revisado: 'Revisado',
};

export const confidenceLabels: Record<InterpretationConfidence, string> = {
  baixa: 'Baixa',
  media: 'Média',
  alta: 'Alta',
};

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
  /** West, south, east and north; known only of pictures that the program took itself. */
  attachmentBox?: readonly [number, number, number, number];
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

export function isValidSurveyYear(year: unknown): year is number {
  return Number.isInteger(year) && (year as number) >= minSurveyYear && (year as number) <= maxSurveyYear;
}

const now = () => new Date().toISOString();
/** The present time, but always later than the change before, even if the clock was set back. */
const timeAfter = (before: string) =>
  new Date(Math.max(Date.now(), Date.parse(before) + 1 || 0)).toISOString();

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

/** The name under which this window counts its changes. */
const windowId = `w${Math.random().toString(36).slice(2, 8)}`;
/** Only the last windows are kept in the list. */
const mostWindows = 60;
/** An entry for older versions, which count no changes; its count is the time of their last change. */
const notCounting = 'not-counting';

/** How often each window has changed the survey, with an entry for changes by older versions. */
export function countsOf({ changes = {}, countedAt, updatedAt }: TemporalSurvey): Record<string, number> {
  if (countedAt === updatedAt) return changes;
  return { ...changes, [notCounting]: Date.parse(updatedAt) || 0 };
}

function countChange(changes: Record<string, number>): Record<string, number> {
  const { [windowId]: own = 0, ...others } = changes;
  return { ...Object.fromEntries(Object.entries(others).slice(1 - mostWindows)), [windowId]: own + 1 };
}

export function changeSurvey(survey: TemporalSurvey, change: Partial<TemporalSurvey>): TemporalSurvey {
  const updatedAt = timeAfter(survey.updatedAt);
  return normalizeTemporalSurvey({
    ...survey,
    ...change,
    changes: countChange(change.changes ?? countsOf(survey)),
    countedAt: updatedAt,
    updatedAt,
  });
}

/** Replaces the observations, and with them the list of reviewed years, which follows from them. */
export function withObservations(
  survey: TemporalSurvey,
  observations: TemporalObservation[],
  change: Partial<TemporalSurvey> = {},
): TemporalSurvey {
  return changeSurvey(survey, { ...change, observations, reviewedYears: reviewedYearsOf(observations) });
}

export function changeObservation(
  survey: TemporalSurvey,
  id: string,
  change: (observation: TemporalObservation) => Partial<TemporalObservation>,
): TemporalSurvey {
  return withObservations(
    survey,
    survey.observations.map((observation) =>
      observation.id === id ? { ...observation, ...change(observation), updatedAt: now() } : observation,
    ),
  );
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

/** Changes the observation's first scene of the role, or adds one. */
export function changeScene(
  survey: TemporalSurvey,
  observationId: string,
  role: EditedRole,
  fields: Partial<TemporalScene>,
): TemporalSurvey {
  return changeObservation(survey, observationId, (observation) => ({
    scenes: putScene(observation, role, fields),
  }));
}

export function putScene(
  observation: TemporalObservation,
  role: EditedRole,
  fields: Partial<TemporalScene>,
): TemporalScene[] {
  const former = sceneOfRole(observation, role) ?? { id: newPrefixedId('scene'), role };
  const scene = { ...former, ...fields, role };
  const { scenes } = observation;
  return scenes.includes(former) ? scenes.map((one) => (one === former ? scene : one)) : [...scenes, scene];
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
