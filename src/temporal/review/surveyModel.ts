import { isRecord } from '../../core/isRecord';
import type { LonLat, LonLatRing } from '../../core/publicFeature';
import { showsYear } from '../imagery/shownYear';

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

export const minSurveyYear = 1985;
/** The year in which the program was started. */
export const maxSurveyYear = new Date().getFullYear();

export function isValidSurveyYear(year: unknown): year is number {
  return Number.isInteger(year) && (year as number) >= minSurveyYear && (year as number) <= maxSurveyYear;
}

/** A stored year may lie in the future, since the phone's clock may have been set back: that is no damaged record. */
const isStorableYear = (year: unknown) => Number.isInteger(year) && (year as number) >= minSurveyYear;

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

/** The beginning of the scene's day in milliseconds, UTC; null for a date that doesn't exist. */
export function sceneAcquisitionTime({ acquisitionDate }: TemporalScene): number | null {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(acquisitionDate ?? '');
  if (!parts) return null;
  const time = Date.parse(`${acquisitionDate}T00:00:00Z`);
  const isSame = !Number.isNaN(time) && new Date(time).toISOString().slice(0, 10) === acquisitionDate;
  return isSame ? time : null;
}

// --- What may be stored ---

const isText = (value: unknown) => typeof value === 'string';
const isFilledText = (value: unknown) => typeof value === 'string' && value !== '';
const isFiniteNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);
const isNotNegative = (value: unknown) => isFiniteNumber(value) && value >= 0;
const optional = (test: (value: unknown) => boolean) => (value: unknown) =>
  value === undefined || test(value);
const oneOf =
  (...codes: string[]) =>
  (value: unknown) =>
    codes.includes(value as string);
const keyOf = (labels: Record<string, string>) => oneOf(...Object.keys(labels));
const listOf = (test: (value: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) && value.every(test);

type Rules = Record<string, (value: unknown) => boolean>;
const fits = (rules: Rules) => (value: unknown) =>
  isRecord(value) && Object.entries(rules).every(([name, test]) => test(value[name]));

/** A list whose elements pass the test and have different ids. */
const uniqueListOf = (test: (value: unknown) => boolean) => (value: unknown) =>
  listOf(test)(value) &&
  new Set((value as { id: string }[]).map(({ id }) => id)).size === (value as unknown[]).length;

export const isValidCampaign = fits({
  id: isText,
  name: isText,
  method: isText,
  status: keyOf(campaignStatusLabels),
  reviewer: optional(isText),
  createdAt: optional(isText),
});

export const isValidTemporalScene = fits({
  id: isFilledText,
  role: oneOf('anterior', 'posterior', 'referencia'),
  ...Object.fromEntries(
    [
      'acquisitionDate',
      'provider',
      'sensor',
      'product',
      'reference',
      'sourceUrl',
      'attachmentId',
      'previewAttachmentId',
      'attachmentFileName',
      'attachmentSavedAt',
      'notes',
    ].map((name) => [name, optional(isText)]),
  ),
  attachmentMimeType: optional(oneOf('image/jpeg', 'image/png')),
  spatialResolutionM: optional((value) => isFiniteNumber(value) && value > 0),
  cloudCoverPct: optional((value) => isFiniteNumber(value) && value >= 0 && value <= 100),
  attachmentSize: optional(isNotNegative),
  attachmentLastModified: optional(isNotNegative),
  attachmentBox: optional((value) => listOf(isFiniteNumber)(value) && (value as number[]).length === 4),
  attachmentSha256: optional((value) => typeof value === 'string' && /^[0-9a-f]{64}$/i.test(value)),
});

export const isValidTemporalObservation = fits({
  id: isFilledText,
  year: isStorableYear,
  status: keyOf(observationStatusLabels),
  scenes: uniqueListOf(isValidTemporalScene),
  createdAt: isFilledText,
  updatedAt: isFilledText,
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

export const isValidTemporalVector = fits({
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

export const isValidTemporalSurvey: (value: unknown) => boolean = fits({
  schemaVersion: optional((value) => value === 2),
  campaign: optional(isValidCampaign),
  observations: optional(uniqueListOf(isValidTemporalObservation)),
  vectors: uniqueListOf(isValidTemporalVector),
  imagerySource: isText,
  updatedAt: isFilledText,
  reviewedYears: optional(listOf(isValidSurveyYear)),
  changes: optional((value) => isRecord(value) && Object.values(value).every(isNotNegative)),
  countedAt: optional(isText),
  removed: optional(listOf(isText)),
});

/** A stored survey in today's form; null when it is damaged or comes from a later version. */
export function readTemporalSurvey(value: unknown): TemporalSurvey | null {
  if (!isRecord(value) || Number(value.schemaVersion) > 2) return null;
  const survey = normalizeTemporalSurvey(value);
  return isValidTemporalSurvey(survey) ? survey : null;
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

// --- What a report asks for ---

const issueMessages = {
  'campaign-name-required': 'Informe um nome para a campanha temporal antes de emitir o relatório.',
  'reviewed-observation-required': 'Revise ao menos uma observação temporal antes de emitir o relatório.',
  'vector-observation-required': 'Todo vetor deve estar vinculado a uma observação temporal.',
  'vector-observation-not-found': 'O vetor aponta para uma observação que não existe.',
  'vector-year-mismatch': 'O ano do vetor deve ser igual ao ano da observação vinculada.',
  'observation-vector-required':
    'Uma observação revisada com ocorrência exige ao menos um vetor do mesmo ano.',
  'observation-vector-forbidden':
    'Uma observação revisada sem ocorrência não pode possuir vetores vinculados.',
  'evidence-role-duplicated': 'Use somente uma cena anterior e uma cena posterior por observação.',
  'evidence-before-required': 'Anexe e date a cena anterior da observação revisada.',
  'evidence-after-required': 'Anexe e date a cena posterior da observação revisada.',
  'evidence-date-invalid': 'As datas das cenas devem usar uma data de calendário válida.',
  'evidence-chronology-invalid':
    'A cena anterior deve preceder a posterior e o intervalo deve abranger o ano observado.',
} as const;

type TemporalIssueCode = keyof typeof issueMessages;

export interface TemporalIssue {
  code: TemporalIssueCode;
  message: string;
  observationId?: string;
  vectorId?: string;
}

export interface TemporalValidation {
  ok: boolean;
  issues: TemporalIssue[];
}

export function validateTemporalSurvey(given: TemporalSurvey): TemporalValidation {
  const { campaign, observations, vectors } = normalizeTemporalSurvey(given);
  const reviewed = observations.filter(isReviewedObservation);
  const issues: TemporalIssue[] = [];
  const report = (code: TemporalIssueCode, about: Pick<TemporalIssue, 'observationId' | 'vectorId'> = {}) =>
    issues.push({ code, message: issueMessages[code], ...about });
  if (!campaign.name.trim()) report('campaign-name-required');
  if (reviewed.length === 0) report('reviewed-observation-required');
  for (const { id: vectorId, observationId, year } of vectors) {
    const observation = observations.find(({ id }) => id === observationId);
    if (!observationId) report('vector-observation-required', { vectorId });
    else if (!observation) report('vector-observation-not-found', { vectorId });
    else if (observation.year !== year) report('vector-year-mismatch', { vectorId, observationId });
  }
  for (const observation of reviewed) {
    const linked = vectors.filter(({ observationId }) => observationId === observation.id);
    for (const code of findObservationIssues(observation, linked)) {
      report(code, { observationId: observation.id });
    }
  }
  return { ok: issues.length === 0, issues };
}

export function findObservationIssues(
  observation: TemporalObservation,
  linked: readonly TemporalVector[],
): TemporalIssueCode[] {
  const { status, year } = observation;
  const codes: TemporalIssueCode[] = [];
  const hasOccurrence = status === 'revisado_com_ocorrencia';
  if (hasOccurrence && !linked.some((vector) => vector.year === year))
    codes.push('observation-vector-required');
  if (!hasOccurrence && linked.length > 0) codes.push('observation-vector-forbidden');
  if (editedRoles.some((role) => scenesWithRole(observation, role).length > 1)) {
    codes.push('evidence-role-duplicated');
  }
  const [before, after] = editedRoles.map((role) => sceneOfRole(observation, role));
  const isMissing = (scene: TemporalScene | undefined) => !scene?.attachmentId || !scene.acquisitionDate;
  if (isMissing(before)) codes.push('evidence-before-required');
  if (isMissing(after)) codes.push('evidence-after-required');
  const timeOf = (scene: TemporalScene | undefined) => {
    if (!scene?.acquisitionDate) return undefined;
    return isInFuture(scene.acquisitionDate) ? null : sceneAcquisitionTime(scene);
  };
  const [from, to] = [timeOf(before), timeOf(after)];
  if (from === null || to === null) codes.push('evidence-date-invalid');
  else if (from !== undefined && to !== undefined && !showsYear(from, to, year)) {
    codes.push('evidence-chronology-invalid');
  }
  return codes;
}

/** Whether a day lies in the future: then either the date of the picture or the device's clock is wrong. */
export const isInFuture = (day: string) => Date.parse(day) > Date.now();

/** The survey as the report uses it: only reviewed observations, and only the polygons of confirmed occurrences. */
export function reviewedSurveyForReport(given: TemporalSurvey): TemporalSurvey {
  const survey = normalizeTemporalSurvey(given);
  const observations = survey.observations.filter(isReviewedObservation);
  const occurrences = new Map(
    observations
      .filter(({ status }) => status === 'revisado_com_ocorrencia')
      .map(({ id, year }) => [id, year]),
  );
  return {
    ...survey,
    observations,
    vectors: survey.vectors.filter(
      ({ observationId, year }) => observationId !== undefined && occurrences.get(observationId) === year,
    ),
    reviewedYears: reviewedYearsOf(observations),
  };
}

/** The observations, the latest year first; those of one year in the order in which they were added. */
export function listObservationsByYear(observations: readonly TemporalObservation[]): TemporalObservation[] {
  return observations.toSorted(
    (a, b) => b.year - a.year || (a.createdAt < b.createdAt ? -1 : a.createdAt > b.createdAt ? 1 : 0),
  );
}
