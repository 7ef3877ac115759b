import { useEffect, useEffectEvent, useLayoutEffect, useMemo } from 'react';
import { decodeText } from '../core/decodeText';
import type { PublicFeature } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import { tellFailure } from '../platform/failureText';
import { noteKept } from '../platform/refusedWrites';
import { recordToolUsage } from '../platform/usageLog';
import { getUserScope } from '../platform/userScope';
import { useLatestState } from '../ui/hooks/useLatestState';
import { longestUnsavedMs, useTimer } from '../ui/hooks/useTimer';
import { buildDrawnVector, describeImport, describeOutside } from './drawnVector';
import {
  deleteEvidence,
  evidenceStoreRole,
  noAttachment,
  putEvidence,
  sceneAttachmentFields,
} from './evidenceStore';
import { storeHistoricalPair } from './historicalPair';
import { chooseLaterSurvey } from './joinSurveys';
import {
  addImportedVectors,
  chooseYear,
  firstObservation,
  prepareSurvey,
  withoutObservation,
} from './openSurvey';
import type { WaybackRelease } from './releases';
import { chooseIssuer, type IssuerChoice, type LendingProject } from './reportIssuer';
import { temporalSurveyKey } from './surveyKey';
import {
  changeObservation,
  changeScene,
  changeSurvey,
  type EditedRole,
  editedRoles,
  emptyTemporalSurvey,
  maxSurveyYear,
  newObservation,
  putScene,
  readTemporalSurvey,
  type TemporalCampaign,
  type TemporalClass,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
  type TemporalVector,
  withObservations,
} from './surveyModel';
import { canProjectCarry } from './surveySize';
import { followStoredSurveys, loadTemporalSurvey, saveTemporalSurvey } from './surveyStore';
import { keepOutline, takeOutline } from './unfinishedOutline';
import { type EvidenceState, noPreviews, useEvidencePreviews } from './useEvidencePreviews';

/** Surveys of the open project, by the key of their perimeter, and who keeps them there. */
export interface KeptSurveys {
  surveys: Readonly<Record<string, unknown>>;
  keep: (key: string, survey: unknown) => void;
  /** The open project itself, if it has a place on earth. */
  project?: LendingProject;
}

/** The map's drawing, which is lent to the survey while one is open. */
export interface SurveyGround {
  drawn: () => readonly LatLon[];
  /** Puts the user's drawing aside and begins with another, as a rule an empty one. */
  borrow: (drawn: readonly LatLon[]) => void;
  giveBack: () => void;
  /** Other points in place of the drawn ones. */
  replace: (drawn: readonly LatLon[]) => void;
  undo: () => void;
  tell: (text: string, isDone?: boolean) => void;
}

export type TemporalSaveState = 'idle' | 'saving' | 'saved' | 'error';

interface SurveyState extends EvidenceState {
  /** The property under review; none while no survey is open. */
  feature?: PublicFeature;
  /** Who opened it. */
  owner: string | null;
  /** Milliseconds since 1970: the second of two quick taps on its button falls on the map. */
  openedAt: number;
  activeYear: number;
  activeClass: TemporalClass;
  /** The polygon whose outline is drawn anew. */
  reshapedId?: string;
  saveState: TemporalSaveState;
  /** Too large to go with the project to other devices. */
  staysHere: boolean;
  /** The report is being made. */
  isReporting: boolean;
  /** The page with all fields lies over the map. */
  isFormOpen: boolean;
  /** What that page has to say: the map's own notices lie beneath it. */
  told?: { text: string; isDone: boolean };
}

const closedSurvey = (): SurveyState => ({
  key: '',
  owner: getUserScope(),
  openedAt: Date.now(),
  survey: emptyTemporalSurvey(),
  activeYear: maxSurveyYear,
  activeClass: 'exploracao_seletiva',
  activeObservationId: '',
  saveState: 'idle',
  staysHere: false,
  previews: noPreviews,
  busyRoles: {},
  isReporting: false,
  isFormOpen: false,
});

interface SurveyPlace {
  surveyKey: string;
  observationId: string;
}

const noIssuer: IssuerChoice = { issuer: null, isLaudo: false, text: '' };
const saveDelayMs = 350;
const doubleTapMs = 500;

export interface OpenTemporalSurvey extends SurveyState {
  activeObservation?: TemporalObservation;
  /** Who signs its report. */
  issuer: IssuerChoice;
  start: (feature: PublicFeature) => Promise<void>;
  close: () => Promise<void>;
  updateCampaign: (fields: Partial<TemporalCampaign>) => void;
  addObservation: (year: number) => void;
  selectObservation: (id: string) => void;
  updateObservation: (id: string, fields: Partial<TemporalObservation>) => void;
  updateScene: (observationId: string, role: EditedRole, fields: Partial<TemporalScene>) => void;
  attachEvidence: (role: EditedRole, file: File) => Promise<void>;
  removeEvidence: (role: EditedRole) => Promise<void>;
  /** For what is drawn next; nothing that is there gets another date. */
  setYear: (year: number) => void;
  removeObservation: (id: string) => void;
  openForm: (isOpen: boolean) => void;
  setClass: (classe: TemporalClass) => void;
  setImagery: (text: string) => void;
  commitPolygon: () => void;
  undoVertex: () => void;
  clearPending: () => void;
  deleteVector: (id: string) => void;
  setVectorClass: (id: string, classe: TemporalClass) => void;
  /** Takes its outline back under the finger. */
  reshapeVector: (id: string) => void;
  importFile: (file: File) => Promise<void>;
  issueReport: () => Promise<void>;
  /** Two old pictures as the evidence of the active observation. Throws why not. */
  attachPair: (before: WaybackRelease | undefined, after: WaybackRelease | undefined) => Promise<void>;
}

export function useTemporalSurvey(ground: SurveyGround, kept: KeptSurveys): OpenTemporalSurvey {
  const { value: state, latest, update } = useLatestState(closedSurvey);
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const { feature, survey, activeObservationId } = state;

  const change = (next: (survey: TemporalSurvey) => TemporalSurvey) =>
    update((open) => ({ ...open, survey: next(open.survey) }));
  const tell = (text: string, isDone = false) => {
    if (latest().isFormOpen) update((open) => ({ ...open, told: { text, isDone } }));
    else ground.tell(text, isDone);
  };
  const clearDrawing = () => {
    ground.replace([]);
    update((open) => ({ ...open, reshapedId: undefined }));
  };
  const issuer = useMemo(
    () => (feature ? chooseIssuer(feature.geometry, kept.project) : noIssuer),
    [feature, kept.project],
  );
  const findActive = () => latest().survey.observations.find(({ id }) => id === latest().activeObservationId);

  /** Answers what went wrong. */
  async function save(): Promise<string | undefined> {
    timer.cancel();
    const { feature: open, key, survey: given, owner } = latest();
    // Somebody else may have signed in since.
    if (!open || owner !== getUserScope()) return undefined;
    const { ok, message, reason, survey: saved = given } = await saveTemporalSurvey(key, given);
    noteKept('o levantamento temporal', reason !== 'quota-exceeded');
    const staysHere = !canProjectCarry(saved);
    const isKept = readTemporalSurvey(kept.surveys[key])?.updatedAt === saved.updatedAt;
    if (ok && !staysHere && !isKept) kept.keep(key, saved);
    // What was changed meanwhile is still to be saved.
    if (latest().survey === given) {
      const isJoined = saved.updatedAt !== given.updatedAt;
      const survey = isJoined ? saved : given;
      update((now) => ({ ...now, survey, staysHere, saveState: ok ? 'saved' : 'error' }));
    }
    return ok ? undefined : message;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the survey begins the wait anew
  useEffect(() => {
    if (!feature) return;
    update((open) => ({ ...open, saveState: 'saving' }));
    timer.start(save);
  }, [feature, survey]);
  const keepAll = useEffectEvent(() => {
    const { feature: open, key, activeObservationId: observationId, reshapedId, owner } = latest();
    if (open && owner === getUserScope()) {
      keepOutline({ key, observationId, reshapedId, drawn: ground.drawn() });
    }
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
    const later = chooseLaterSurvey(own, stored)!;
    if (later !== own && latest().survey === own) change(() => later);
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
    work: (place: SurveyPlace) => Promise<Partial<TemporalScene>>,
    failure: string,
    finish?: (place: SurveyPlace) => Promise<void>,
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
      await finish?.({ surveyKey, observationId });
    } catch (error) {
      if (isStillOpen()) update((open) => ({ ...open, evidenceError: tellFailure(error, failure) }));
    } finally {
      if (isStillOpen()) setBusy(false);
    }
  }

  return {
    ...state,
    issuer,
    activeObservation: survey.observations.find(({ id }) => id === activeObservationId),
    async start(chosen) {
      const { sourceId: source, geometry } = chosen;
      recordToolUsage('satellite', 'temporal_survey', 'open', {
        label: 'Levantamento temporal',
        metadata: { source },
      });
      const key = chosen.surveyKey ?? temporalSurveyKey(geometry);
      if (!key) {
        tell('Esta feição não tem geometria utilizável para o levantamento.');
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
        reshapedId: left?.reshapedId,
        saveState: stored ? 'saved' : 'idle',
      }));
      ground.borrow((drawnFor && left?.drawn) ?? []);
    },
    async close() {
      const { key, activeObservationId: observationId, reshapedId } = latest();
      const failure = await save();
      if (failure !== undefined) tell(failure);
      // A second tap may have closed it meanwhile.
      if (failure !== undefined || latest().key !== key) return;
      keepOutline({ key, observationId, reshapedId, drawn: ground.drawn() });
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
      clearDrawing();
    },
    selectObservation(id) {
      const year = latest().survey.observations.find((one) => one.id === id)?.year;
      update((open) => ({ ...open, activeObservationId: id, activeYear: year ?? open.activeYear }));
      clearDrawing();
    },
    removeObservation(id) {
      const { key: surveyKey } = latest();
      change((now) => withoutObservation(now, id));
      const next = firstObservation(latest().survey);
      if (latest().activeObservationId === id) {
        clearDrawing();
        update((open) => ({
          ...open,
          activeObservationId: next?.id ?? '',
          activeYear: next?.year ?? open.activeYear,
        }));
      }
      const places = editedRoles.map((role) => ({
        surveyKey,
        observationId: id,
        role: evidenceStoreRole(role),
      }));
      // The survey first: else a flat battery would leave it with pictures that are gone.
      void save().then(async (failure) => {
        if (failure === undefined) await Promise.all(places.map(deleteEvidence)).catch(() => {});
      });
    },
    openForm: (isFormOpen) => update((open) => ({ ...open, isFormOpen, told: undefined })),
    updateObservation(id, fields) {
      const { survey: open } = latest();
      const observation = open.observations.find((one) => one.id === id);
      if (!observation) return;
      const isLinked = (vector: TemporalVector) => vector.observationId === id;
      if (fields.status === 'revisado_sem_ocorrencia' && open.vectors.some(isLinked)) {
        tell('Esta observação possui polígonos. Remova-os ou mantenha o resultado “com ocorrência”.');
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
        async () => noAttachment,
        'Não foi possível remover a evidência.',
        // The survey first: else a flat battery would leave it with a picture that is gone.
        (place) => deleteEvidence({ ...place, role: evidenceStoreRole(role) }),
      ),
    setYear(year) {
      const { survey: open, activeObservationId: active } = latest();
      const chosen = chooseYear(open, active, year);
      update((now) => ({
        ...now,
        survey: chosen.survey,
        activeObservationId: chosen.observationId,
        activeYear: year,
      }));
    },
    setClass: (activeClass) => update((open) => ({ ...open, activeClass })),
    setImagery: (imagerySource) => change((now) => changeSurvey(now, { imagerySource })),
    commitPolygon() {
      const { survey: open, activeClass, reshapedId, feature: property } = latest();
      const reshaped = open.vectors.find(({ id }) => id === reshapedId);
      const others = open.vectors.filter((vector) => vector !== reshaped);
      const drawn = buildDrawnVector(ground.drawn(), findActive(), activeClass, others);
      if (typeof drawn === 'string') tell(drawn);
      if (!drawn || typeof drawn === 'string') return;
      const rings = [...drawn.rings, ...(reshaped?.rings.slice(1) ?? [])];
      const updatedAt = new Date().toISOString();
      const vectors = reshaped
        ? open.vectors.map((vector) =>
            vector === reshaped ? { ...vector, rings, classe: activeClass, updatedAt } : vector,
          )
        : [...open.vectors, drawn];
      change((now) => changeSurvey(now, { vectors }));
      clearDrawing();
      const outside = property && describeOutside(property.geometry, drawn);
      if (outside) tell(outside);
    },
    undoVertex: ground.undo,
    clearPending: clearDrawing,
    deleteVector: (id) =>
      change((now) =>
        changeSurvey(now, {
          vectors: now.vectors.filter((vector) => vector.id !== id),
          removed: [...(now.removed ?? []), id],
        }),
      ),
    setVectorClass: (id, classe) =>
      change((now) => {
        const updatedAt = new Date().toISOString();
        const correct = (vector: TemporalVector) =>
          vector.id === id ? { ...vector, classe, updatedAt } : vector;
        return changeSurvey(now, { vectors: now.vectors.map(correct) });
      }),
    reshapeVector(id) {
      const vector = latest().survey.vectors.find((one) => one.id === id);
      if (!vector) return;
      const [outer = []] = vector.rings;
      ground.replace(outer.slice(0, -1).map(([lon, lat]) => ({ lat, lon })));
      const { classe: activeClass, year: activeYear } = vector;
      const activeObservationId = vector.observationId ?? latest().activeObservationId;
      const shown = { activeClass, activeYear, activeObservationId, isFormOpen: false, told: undefined };
      update((open) => ({ ...open, ...shown, reshapedId: id }));
    },
    async importFile(file) {
      const { name } = file;
      recordToolUsage('satellite', 'temporal_survey_import', 'import', {
        label: 'Importar vetorizacao temporal',
        metadata: { name },
      });
      if (/\.kmz$/i.test(name)) {
        tell('KMZ ainda não é aceito neste levantamento. Exporte como KML ou GeoJSON e tente novamente.');
        return;
      }
      const { key } = latest();
      const bytes = await file.arrayBuffer().catch(() => undefined);
      if (bytes === undefined) {
        tell('Não foi possível ler o arquivo selecionado.');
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
        tell(describeImport(found, addedCount), addedCount > 0);
      } catch (error) {
        tell(tellFailure(error, 'Não foi possível ler este arquivo de vetorização.'));
      }
    },
    async issueReport() {
      const { feature: reviewed, key, survey: open, isReporting } = latest();
      if (!reviewed || isReporting) return;
      update((now) => ({ ...now, isReporting: true }));
      const problem = await import('./issueTemporalReport').then(
        ({ issueTemporalReport }) =>
          issueTemporalReport({ feature: reviewed, key, survey: open, issuer: issuer.issuer }),
        () => 'Não foi possível gerar o laudo temporal.',
      );
      update((now) => ({ ...now, isReporting: false }));
      if (problem) tell(problem);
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
