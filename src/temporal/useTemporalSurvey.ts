import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { decodeText } from '../core/decodeText';
import { geometryAreaM2, squareMetresToHectares } from '../core/geometry/pieces';
import type { LonLat, PublicFeature } from '../core/publicFeature';
import type { LatLon, PropertyInfo } from '../core/records';
import { tellFailure } from '../platform/failureText';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { recordToolUsage } from '../platform/usageLog';
import { getUserScope } from '../platform/userScope';
import { useLatestState } from '../ui/hooks/useLatestState';
import { useTimer } from '../ui/hooks/useTimer';
import {
  deleteEvidence,
  evidenceStoreRole,
  getEvidenceDataUrl,
  noAttachment,
  putEvidence,
  sceneAttachmentFields,
} from './evidenceStore';
import { storeHistoricalPair } from './historicalPair';
import { addImportedVectors, firstObservation, prepareSurvey } from './openSurvey';
import type { WaybackRelease } from './releases';
import { temporalSurveyKey, vectorDedupKey } from './surveyKey';
import {
  changeObservation,
  changeScene,
  changeSurvey,
  type EditedRole,
  editedRoles,
  emptyTemporalSurvey,
  maxSurveyYear,
  newDrawnVectorId,
  newObservation,
  normalizeTemporalSurvey,
  putScene,
  readTemporalSurvey,
  sceneOfRole,
  type TemporalCampaign,
  type TemporalClass,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
  type TemporalVector,
  withObservations,
} from './surveyModel';
import {
  canProjectCarry,
  chooseLaterSurvey,
  followStoredSurveys,
  loadTemporalSurvey,
  saveTemporalSurvey,
} from './surveyStore';
import type { TemporalVectorImportResult } from './temporalVectorImport';

/** Surveys of the open project, by the key of their perimeter, and who keeps them there. */
export interface KeptSurveys {
  surveys: Readonly<Record<string, unknown>>;
  keep: (key: string, survey: unknown) => void;
}

/** The map's drawing, which is lent to the survey while one is open. */
export interface SurveyGround {
  drawn: () => readonly LatLon[];
  /** Puts the user's drawing aside and begins with another, as a rule an empty one. */
  borrow: (drawn: readonly LatLon[]) => void;
  giveBack: () => void;
  clear: () => void;
  undo: () => void;
  tell: (text: string, isDone?: boolean) => void;
}

export type TemporalSaveState = 'idle' | 'saving' | 'saved' | 'error';

interface SurveyState {
  /** The property under review; none while no survey is open. */
  feature?: PublicFeature;
  key: string;
  /** Who opened it. */
  owner: string | null;
  survey: TemporalSurvey;
  activeYear: number;
  activeClass: TemporalClass;
  activeObservationId: string;
  saveState: TemporalSaveState;
  /** Too large to go with the project to other devices. */
  staysHere: boolean;
  /** Of the active observation. */
  previews: Record<EditedRole, string | null>;
  busyRoles: Partial<Record<EditedRole, boolean>>;
  evidenceError?: string;
  /** The report is being made. */
  isReporting: boolean;
}

const noPreviews = { anterior: null, posterior: null };
const closedSurvey = (): SurveyState => ({
  key: '',
  owner: getUserScope(),
  survey: emptyTemporalSurvey(),
  activeYear: maxSurveyYear,
  activeClass: 'exploracao_seletiva',
  activeObservationId: '',
  saveState: 'idle',
  staysHere: false,
  previews: noPreviews,
  busyRoles: {},
  isReporting: false,
});

const saveDelayMs = 350;
const doubleTapMs = 500;
/** A slip of the finger. */
const leastAreaHa = 0.0001;

export interface OpenTemporalSurvey extends SurveyState {
  activeObservation?: TemporalObservation;
  start: (feature: PublicFeature) => Promise<void>;
  close: () => Promise<void>;
  updateCampaign: (fields: Partial<TemporalCampaign>) => void;
  addObservation: (year: number) => void;
  selectObservation: (id: string) => void;
  updateObservation: (id: string, fields: Partial<TemporalObservation>) => void;
  updateScene: (observationId: string, role: EditedRole, fields: Partial<TemporalScene>) => void;
  attachEvidence: (role: EditedRole, file: File) => Promise<void>;
  removeEvidence: (role: EditedRole) => Promise<void>;
  setYear: (year: number) => void;
  setClass: (classe: TemporalClass) => void;
  setImagery: (text: string) => void;
  commitPolygon: () => void;
  undoVertex: () => void;
  clearPending: () => void;
  deleteVector: (id: string) => void;
  importFile: (file: File) => Promise<void>;
  issueReport: (propertyInfo?: PropertyInfo) => Promise<void>;
  /** Two old pictures as the evidence of the active observation. Throws why not. */
  attachPair: (before: WaybackRelease | undefined, after: WaybackRelease | undefined) => Promise<void>;
}

export function useTemporalSurvey(ground: SurveyGround, kept: KeptSurveys): OpenTemporalSurvey {
  const { value: state, latest, update } = useLatestState(closedSurvey);
  const timer = useTimer(saveDelayMs);
  const { feature, survey, activeObservationId } = state;

  const change = (next: (survey: TemporalSurvey) => TemporalSurvey) =>
    update((open) => ({ ...open, survey: next(open.survey) }));
  const findActive = () => latest().survey.observations.find(({ id }) => id === latest().activeObservationId);

  /** Answers what went wrong. */
  async function save(): Promise<string | undefined> {
    timer.cancel();
    const { feature: open, key, survey: given, owner } = latest();
    // Somebody else may have signed in since.
    if (!open || owner !== getUserScope()) return undefined;
    const saved = normalizeTemporalSurvey(given);
    const { ok, message } = await saveTemporalSurvey(key, saved);
    const staysHere = !canProjectCarry(saved);
    const isKept = readTemporalSurvey(kept.surveys[key])?.updatedAt === saved.updatedAt;
    if (ok && !staysHere && !isKept) kept.keep(key, saved);
    // What was changed meanwhile is still to be saved.
    if (latest().survey === given)
      update((now) => ({ ...now, staysHere, saveState: ok ? 'saved' : 'error' }));
    return ok ? undefined : message;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the survey begins the wait anew
  useEffect(() => {
    if (!feature) return;
    update((open) => ({ ...open, saveState: 'saving' }));
    timer.start(save);
  }, [feature, survey]);
  const keepAll = useEffectEvent(() => {
    const { feature: open, key, activeObservationId: observationId, owner } = latest();
    if (open && owner === getUserScope()) keepOutline({ key, observationId, drawn: ground.drawn() });
    timer.flush();
  });
  // What was changed just before the map is left, or put aside by the phone, is saved at once.
  useLayoutEffect(() => {
    const leave = () => keepAll();
    const leaveWhenHidden = () => document.visibilityState === 'hidden' && keepAll();
    document.addEventListener('visibilitychange', leaveWhenHidden);
    window.addEventListener('pagehide', leave);
    return () => {
      document.removeEventListener('visibilitychange', leaveWhenHidden);
      window.removeEventListener('pagehide', leave);
      keepAll();
    };
  }, []);
  // Otherwise the next word typed here would take away what another window has added.
  const takeLater = useEffectEvent(async () => {
    const { feature: open, key, survey: own, owner } = latest();
    if (!open || timer.isPending() || owner !== getUserScope()) return;
    const stored = await loadTemporalSurvey(key);
    if (stored && stored.updatedAt > own.updatedAt && latest().survey === own) change(() => stored);
  });
  useEffect(() => followStoredSurveys(() => void takeLater()), []);
  useEvidencePreviews(state, update);

  /**
   * The pictures are stored by now, in place of the former ones: the survey that they were taken for has to know of them
   * also when it, or the map, was left meanwhile.
   */
  async function keepPictures(surveyKey: string, next: (survey: TemporalSurvey) => TemporalSurvey) {
    if (latest().key === surveyKey) {
      change(next);
      await save();
      return;
    }
    const stored = await loadTemporalSurvey(surveyKey);
    if (stored) await saveTemporalSurvey(surveyKey, next(stored));
  }

  /** A picture takes a while: what it brings belongs to the observation that was active when it began. */
  async function changeEvidence(
    role: EditedRole,
    work: (place: { surveyKey: string; observationId: string }) => Promise<Partial<TemporalScene>>,
    failure: string,
  ) {
    const { key: surveyKey } = latest();
    const observationId = findActive()?.id;
    if (!surveyKey || !observationId) return;
    const isStillOpen = () => latest().key === surveyKey;
    const setBusy = (isBusy: boolean) =>
      update((open) => ({ ...open, busyRoles: { ...open.busyRoles, [role]: isBusy } }));
    update((open) => ({ ...open, evidenceError: undefined }));
    setBusy(true);
    try {
      const fields = await work({ surveyKey, observationId });
      await keepPictures(surveyKey, (now) => changeScene(now, observationId, role, fields));
    } catch (error) {
      if (isStillOpen()) update((open) => ({ ...open, evidenceError: tellFailure(error, failure) }));
    } finally {
      if (isStillOpen()) setBusy(false);
    }
  }

  return {
    ...state,
    activeObservation: survey.observations.find(({ id }) => id === activeObservationId),
    async start(chosen) {
      const { sourceId: source, geometry } = chosen;
      recordToolUsage('satellite', 'temporal_survey', 'open', {
        label: 'Levantamento temporal',
        metadata: { source },
      });
      const key = chosen.surveyKey ?? temporalSurveyKey(geometry);
      if (!key) {
        ground.tell('Esta feição não tem geometria utilizável para o levantamento.');
        return;
      }
      const inProject = kept.surveys[key];
      const ofProject = readTemporalSurvey(inProject);
      if (inProject !== undefined && !ofProject) kept.keep(`${key}:unread`, inProject);
      const stored = chooseLaterSurvey(ofProject, await loadTemporalSurvey(key));
      // A second tap may have opened it meanwhile.
      if (latest().key === key) return;
      const opened = prepareSurvey(stored, chosen);
      const left = takeOutline(key);
      const drawnFor = opened.observations.find(({ id }) => id === left?.observationId);
      const active = drawnFor ?? firstObservation(opened);
      update((before) => ({
        ...closedSurvey(),
        activeClass: before.activeClass,
        feature: chosen,
        key,
        survey: opened,
        activeYear: active?.year ?? maxSurveyYear,
        activeObservationId: active?.id ?? '',
        saveState: stored ? 'saved' : 'idle',
      }));
      ground.borrow((drawnFor && left?.drawn) ?? []);
    },
    async close() {
      const { key, activeObservationId: observationId } = latest();
      const failure = await save();
      if (failure !== undefined) ground.tell(failure);
      // A second tap may have closed it meanwhile.
      if (failure !== undefined || latest().key !== key) return;
      keepOutline({ key, observationId, drawn: ground.drawn() });
      update(closedSurvey);
      ground.giveBack();
    },
    updateCampaign: (fields) =>
      change((now) => changeSurvey(now, { campaign: { ...now.campaign, ...fields } })),
    addObservation(year) {
      const { campaign, observations } = latest().survey;
      const last = observations.at(-1);
      // Two quick taps mean one: nothing takes an observation away again.
      if (last?.year === year && Date.now() - Date.parse(last.createdAt) < doubleTapMs) return;
      const { reviewer } = campaign;
      const observation = newObservation(year, reviewer === undefined ? {} : { reviewer });
      change((now) => withObservations(now, [...now.observations, observation]));
      update((open) => ({ ...open, activeYear: year, activeObservationId: observation.id }));
      ground.clear();
    },
    selectObservation(id) {
      const year = latest().survey.observations.find((one) => one.id === id)?.year;
      update((open) => ({ ...open, activeObservationId: id, activeYear: year ?? open.activeYear }));
      ground.clear();
    },
    updateObservation(id, fields) {
      const { survey: open } = latest();
      const observation = open.observations.find((one) => one.id === id);
      if (!observation) return;
      const isLinked = (vector: TemporalVector) => vector.observationId === id;
      if (fields.status === 'revisado_sem_ocorrencia' && open.vectors.some(isLinked)) {
        ground.tell('Esta observação possui polígonos. Remova-os ou mantenha o resultado “com ocorrência”.');
        return;
      }
      const year = fields.year ?? observation.year;
      change((now) => {
        const vectors = now.vectors.map((vector) => (isLinked(vector) ? { ...vector, year } : vector));
        return changeObservation({ ...now, vectors }, id, () => ({ ...fields, year }));
      });
      if (latest().activeObservationId === id) update((now) => ({ ...now, activeYear: year }));
    },
    updateScene: (id, role, fields) => change((now) => changeScene(now, id, role, fields)),
    attachEvidence: (role, file) =>
      changeEvidence(
        role,
        async (place) =>
          sceneAttachmentFields(await putEvidence({ ...place, role: evidenceStoreRole(role) }, file)),
        'Não foi possível anexar a evidência.',
      ),
    removeEvidence: (role) =>
      changeEvidence(
        role,
        async (place) => {
          await deleteEvidence({ ...place, role: evidenceStoreRole(role) });
          return noAttachment;
        },
        'Não foi possível remover a evidência.',
      ),
    setYear: (activeYear) => update((open) => ({ ...open, activeYear })),
    setClass: (activeClass) => update((open) => ({ ...open, activeClass })),
    setImagery: (imagerySource) => change((now) => changeSurvey(now, { imagerySource })),
    commitPolygon() {
      const { survey: open, activeClass } = latest();
      const drawn = buildDrawnVector(ground.drawn(), findActive(), activeClass, open.vectors);
      if (typeof drawn === 'string') ground.tell(drawn);
      if (!drawn || typeof drawn === 'string') return;
      change((now) => changeSurvey(now, { vectors: [...now.vectors, drawn] }));
      ground.clear();
    },
    undoVertex: ground.undo,
    clearPending: ground.clear,
    deleteVector: (id) =>
      change((now) => changeSurvey(now, { vectors: now.vectors.filter((vector) => vector.id !== id) })),
    async importFile(file) {
      const { name } = file;
      recordToolUsage('satellite', 'temporal_survey_import', 'import', {
        label: 'Importar vetorizacao temporal',
        metadata: { name },
      });
      if (/\.kmz$/i.test(name)) {
        ground.tell(
          'KMZ ainda não é aceito neste levantamento. Exporte como KML ou GeoJSON e tente novamente.',
        );
        return;
      }
      const { key } = latest();
      const bytes = await file.arrayBuffer().catch(() => undefined);
      if (bytes === undefined) {
        ground.tell('Não foi possível ler o arquivo selecionado.');
        return;
      }
      try {
        const { importTemporalVectors } = await import('./temporalVectorImport');
        // The survey may have been closed meanwhile.
        if (!key || latest().key !== key) return;
        const { activeYear, activeClass, activeObservationId: activeId } = latest();
        const text = decodeText(new Uint8Array(bytes));
        const found = importTemporalVectors(text, name, activeYear, activeClass);
        const { addedCount, vectors, observations } = addImportedVectors(
          latest().survey,
          found.vectors,
          activeId,
        );
        if (addedCount > 0) {
          change((now) => withObservations(now, observations, { vectors }));
          // Thousands of polygons take a moment to store: more than a page has that is being closed.
          await save();
        }
        ground.tell(describeImport(found, addedCount), addedCount > 0);
      } catch (error) {
        ground.tell(tellFailure(error, 'Não foi possível ler este arquivo de vetorização.'));
      }
    },
    async issueReport(propertyInfo) {
      const { feature: reviewed, key, survey: open, isReporting } = latest();
      if (!reviewed || isReporting) return;
      update((now) => ({ ...now, isReporting: true }));
      const problem = await import('./issueTemporalReport').then(
        ({ issueTemporalReport }) =>
          issueTemporalReport({ feature: reviewed, key, survey: open, propertyInfo }),
        () => 'Não foi possível gerar o laudo temporal.',
      );
      update((now) => ({ ...now, isReporting: false }));
      if (problem) ground.tell(problem);
    },
    async attachPair(before, after) {
      const { key: surveyKey, feature: open } = latest();
      const observationId = findActive()?.id;
      if (!surveyKey || !open || !observationId) {
        throw new Error('Abra um levantamento temporal e selecione uma observação antes de salvar as cenas.');
      }
      update((now) => ({ ...now, evidenceError: undefined }));
      const { geometry } = open;
      const stored = await storeHistoricalPair({ geometry, before, after }, { surveyKey, observationId });
      await keepPictures(surveyKey, (now) => ({
        ...changeObservation(now, observationId, (observation) => ({
          scenes: editedRoles.reduce(
            (scenes, role) => putScene({ ...observation, scenes }, role, stored[role]),
            observation.scenes,
          ),
        })),
        imagerySource: 'Esri World Imagery Wayback',
      }));
    },
  };
}

interface UnfinishedOutline {
  key: string;
  observationId: string;
  drawn: readonly LatLon[];
}

const outlineKey = () => `velunor:temporal-outline:v1:${getUserScope() ?? 'local'}`;

/** The polygon under the finger outlasts a slip to the edge of the screen, and a page that the phone put away. */
function keepOutline(outline: UnfinishedOutline): void {
  if (outline.drawn.length < 3) removeKey(outlineKey());
  else writeJson(outlineKey(), outline);
}

function takeOutline(key: string): UnfinishedOutline | undefined {
  const outline = readJson(outlineKey()) as UnfinishedOutline | undefined;
  if (outline?.key !== key) return undefined;
  removeKey(outlineKey());
  return outline;
}

/** The polygon under the finger as one of the survey; a text says why not, nothing that it isn't finished. */
export function buildDrawnVector(
  drawn: readonly LatLon[],
  observation: TemporalObservation | undefined,
  classe: TemporalClass,
  vectors: readonly TemporalVector[],
): TemporalVector | string | undefined {
  if (!observation) return 'Crie ou selecione uma observação antes de vetorizar.';
  if (observation.status === 'revisado_sem_ocorrencia') {
    return 'Esta observação foi concluída sem ocorrência. Altere o resultado antes de vetorizar.';
  }
  if (drawn.length < 3) return undefined;
  const ring = [...drawn, drawn[0]!].map(({ lat, lon }): LonLat => [lon, lat]);
  const areaHa = squareMetresToHectares(geometryAreaM2({ type: 'Polygon', coordinates: [ring] }));
  if (!(areaHa >= leastAreaHa)) {
    return 'O polígono é degenerado ou tem área inferior a 1 m². Revise os pontos.';
  }
  const vector: TemporalVector = {
    id: newDrawnVectorId(),
    year: observation.year,
    classe,
    rings: [ring],
    source: 'desenho',
    areaHa,
    observationId: observation.id,
    createdAt: new Date().toISOString(),
  };
  const key = vectorDedupKey(vector);
  return key !== null && vectors.some((other) => vectorDedupKey(other) === key)
    ? 'Este polígono já está registrado no mesmo ano e classe.'
    : vector;
}

export function describeImport(
  { vectors, skipped, issues }: TemporalVectorImportResult,
  addedCount: number,
): string {
  const [issue] = issues;
  if (vectors.length === 0) return issue?.message ?? 'Nenhum polígono encontrado no arquivo (GeoJSON/KML).';
  if (addedCount === 0) return 'Todos os polígonos deste arquivo já estavam no levantamento.';
  const ignored = skipped + vectors.length - addedCount;
  const confirm = 'Confirme separadamente os anos cujas imagens foram revisadas.';
  const added = `${addedCount} polígono(s) importado(s)`;
  if (ignored === 0) return `${added}. ${confirm}`;
  return [`${added}; ${ignored} item(ns) ignorado(s).`, ...(issue ? [issue.message] : []), confirm].join(' ');
}

/** Shows the pictures of the active observation, as far as this device has them. */
function useEvidencePreviews(
  { key: surveyKey, survey, activeObservationId }: SurveyState,
  update: (change: (state: SurveyState) => SurveyState) => void,
): void {
  const observation = survey.observations.find(({ id }) => id === activeObservationId);
  const attached = editedRoles.map((role) => sceneOfRole(observation, role));
  const attachments = attached.map((scene) => [scene?.attachmentId, scene?.attachmentSavedAt].join());
  const load = useEffectEvent(async (): Promise<Partial<SurveyState>> => {
    if (attached.every((scene) => !scene?.attachmentId)) return { previews: noPreviews };
    const problems: string[] = [];
    const [anterior = null, posterior = null] = await Promise.all(
      attached.map(async (scene, index) => {
        const role = evidenceStoreRole(editedRoles[index]!);
        const place = { surveyKey, observationId: activeObservationId, role };
        try {
          return scene?.attachmentId ? await getEvidenceDataUrl(place, scene.attachmentSha256) : null;
        } catch (error) {
          problems.push(tellFailure(error, 'Não foi possível carregar as evidências.'));
          return null;
        }
      }),
    );
    const isElsewhere = !anterior && !posterior;
    return {
      previews: { anterior, posterior },
      evidenceError:
        problems[0] ??
        (isElsewhere
          ? 'Os metadados das imagens foram sincronizados, mas os arquivos não estão neste aparelho.'
          : undefined),
    };
  });
  const key = [surveyKey, activeObservationId, ...attachments].join(' ');
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the pictures
  useEffect(() => {
    let isDropped = false;
    update((open) => ({ ...open, previews: noPreviews, evidenceError: undefined }));
    if (!surveyKey) return;
    update((open) => ({ ...open, busyRoles: { anterior: true, posterior: true } }));
    void load().then((loaded) => {
      if (!isDropped) update((open) => ({ ...open, ...loaded, busyRoles: {} }));
    });
    return () => {
      isDropped = true;
    };
  }, [key]);
}
