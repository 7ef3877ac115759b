/*
 * Edits a survey of polygons and observations by year, from the campaign's data and the evidence
 * scenes to the request for a PDF. The survey lives in `open`: the sections read it from there and
 * call its methods at each change, while local state covers only whether the panel is expanded and
 * which polygon is about to be removed. Drawing, review and the polygon list follow the active
 * observation; without one, no polygon can be finished and the list is absent. The drawing
 * controls stay when the panel is collapsed, but the sections and the report button go.
 */
import { ChevronDown, ChevronUp, Minus, Plus, X } from 'lucide-react';
import { useState } from 'react';
import { prodesYearColor } from '../core/prodesYears';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { SelectField, TextAreaField, TextField } from '../ui/Field';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { FilePick } from './FilePick';
import { NumberDraftField, YearInput } from './NumberDraftField';
import { SceneEvidenceCard, SceneMetadataForm } from './SceneForms';
import {
  campaignStatusLabels,
  confidenceLabels,
  editedRoles,
  formatTemporalArea,
  type InterpretationConfidence,
  isReviewedObservation,
  listObservationsByYear,
  maxSurveyYear,
  minSurveyYear,
  observationOptionLabel,
  observationStatusLabels,
  type TemporalVector,
  temporalClassLabels,
  temporalClassOrder,
  validateTemporalSurvey,
} from './surveyModel';
import styles from './TemporalSurveyPanel.module.css';
import type { OpenTemporalSurvey, TemporalSaveState } from './useTemporalSurvey';

/**
 * The drawing controls and the report footer get these props whole; the sections between them take
 * only `open`.
 */
export interface TemporalSurveyPanelProps {
  title: string;
  open: OpenTemporalSurvey;
  /** Corners of the polygon that is being drawn. */
  pendingVertices: number;
  /** A technician answers for the property. */
  technicalReady: boolean;
  /**
   * Called from a button that is disabled while the survey is invalid or a report is being made.
   */
  onGenerateReport: () => void;
}

/**
 * The options come in the order of the record's keys, so reordering the labels reorders the menu.
 * The cast is needed because `Object.keys` is typed as plain strings.
 */
const optionsOf = <Value extends string>(labels: Record<Value, string>) =>
  (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));

/**
 * `plural(2, 'ano')` gives "2 anos", and zero takes the plural too. The third argument is for
 * words that do more than add an s, such as "observações".
 */
const plural = (count: number, one: string, many = `${one}s`) => `${count} ${count === 1 ? one : many}`;

/**
 * A polygon without an area counts as zero. Overlapping polygons are each counted in full, so the
 * sum is a gross one.
 */
const sumAreas = (vectors: readonly TemporalVector[]) =>
  vectors.reduce((sum, { areaHa = 0 }) => sum + areaHa, 0);

/** The review of a property through the years, beneath the map on which its polygons are drawn. */
export function TemporalSurveyPanel(props: TemporalSurveyPanelProps) {
  const { open, title } = props;
  const { isReporting: busy } = open;
  // Collapsing unmounts the sections, so what they hold locally, such as a polygon awaiting
  // confirmation of its removal, is dropped. What is in `open` stays.
  const [isExpanded, setExpanded] = useState(true);
  useBackGesture(open.close);
  const { observations, vectors, reviewedYears, imagerySource } = open.survey;
  // The set counts a year once, however many sources name it: 2010 as a reviewed year and in an
  // observation, with a polygon in 2012, makes two years.
  const years = new Set([
    ...reviewedYears,
    ...observations.map(({ year }) => year),
    ...vectors.map(({ year }) => year),
  ]);
  const reviewedCount = observations.filter(isReviewedObservation).length;
  const grossHa = sumAreas(vectors);
  // The polygon count is shown even at zero; the other parts drop out when they have nothing to
  // say, and joining at the end leaves no stray separator. Two polygons of 2010 without areas or
  // observations, in a survey with no reviewed years, read "2 polígonos · 1 ano".
  const summary = [
    plural(vectors.length, 'polígono'),
    ...(observations.length > 0 ? [plural(observations.length, 'observação', 'observações')] : []),
    ...(years.size > 0 ? [plural(years.size, 'ano')] : []),
    ...(reviewedCount > 0 ? [plural(reviewedCount, 'revisada')] : []),
    ...(grossHa > 0 ? [`${formatTemporalArea(grossHa)} brutos`] : []),
  ].join(' · ');
  // `data-map-control` is what `useGestures` looks for by default among the ancestors of a touched
  // element. With it, a touch on the panel neither pans nor taps the ground, even if the panel
  // lies inside the ground's element.
  return (
    <section className={styles.panel} aria-label="Levantamento temporal" data-map-control>
      <header className={styles.header}>
        <div className={styles.titles}>
          <p className={styles.kicker}>Levantamento temporal</p>
          <h2>{title}</h2>
          <p className={styles.summary}>{summary}</p>
        </div>
        <button
          type="button"
          className={styles.icon}
          aria-label={isExpanded ? 'Recolher painel do levantamento' : 'Expandir painel do levantamento'}
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
        >
          {isExpanded ? <ChevronDown aria-hidden="true" /> : <ChevronUp aria-hidden="true" />}
        </button>
        <button
          type="button"
          className={styles.icon}
          aria-label="Fechar levantamento temporal"
          disabled={busy}
          onClick={open.close}
        >
          <X aria-hidden="true" />
        </button>
      </header>
      <DrawingControls {...props} />
      {isExpanded && (
        <>
          <div className={styles.body}>
            <CampaignFields open={open} />
            <ObservationChoice open={open} />
            <ObservationReview open={open} />
            <ClassChoice open={open} />
            <FilePick
              accept=".geojson,.json,.kml"
              className={styles.import}
              name="Importar vetorização pronta (GeoJSON ou KML)"
              onPick={open.importFile}
            >
              <strong>Importar vetorização (GeoJSON/KML)</strong>
              <span>
                Ano e classe são lidos dos atributos ou do nome; sem eles, entram no ano/classe ativos
              </span>
            </FilePick>
            <PolygonList open={open} />
            <details className={styles.more}>
              <summary>Descrição geral da série (compatibilidade)</summary>
              <input
                className={styles.text}
                aria-label="Fonte das imagens utilizadas na vetorização"
                placeholder="Ex.: Landsat 5/8 e Sentinel-2, série 2008–2024"
                value={imagerySource}
                onChange={({ target }) => open.setImagery(target.value)}
              />
              <p>
                Mantido para levantamentos antigos; cada cena deve ser identificada nos campos auditáveis
                acima.
              </p>
            </details>
          </div>
          <ReportFooter {...props} />
        </>
      )}
    </section>
  );
}

/**
 * The finish button's text and state both derive from the number of pending corners and the active
 * observation. The undo and discard buttons appear only while there are corners to take back.
 */
function DrawingControls({ open, pendingVertices: count }: TemporalSurveyPanelProps) {
  const { activeObservation: observation, activeYear } = open;
  // The arrows and the typed year both come through here, so the same limits hold for each. The
  // fraction is cut off first: 2010.9 counts as 2010 before it is compared with the limits.
  const setYear = (given: number) => {
    const year = Math.min(maxSurveyYear, Math.max(minSurveyYear, Math.trunc(given)));
    open.setYear(year);
    // A change of year also moves the active observation to that year. The stepper thus edits the
    // survey and is not mere navigation.
    if (observation) open.updateObservation(observation.id, { year });
  };
  const isNegative = observation?.status === 'revisado_sem_ocorrencia';
  // Three corners make the smallest polygon. A review that found no occurrence blocks the finish
  // whatever the count, since a polygon would contradict it. A missing observation is not covered
  // here, so the button tests for that separately.
  const canFinish = count >= 3 && !isNegative;
  // The order matters: what blocks drawing altogether is told before the progress. With an
  // observation open to drawing, two corners read "Toque no mapa — 2/3 pontos", and the third
  // turns that into "Concluir polígono de 2010 (3 pts)" when 2010 is the active year.
  const text = !observation
    ? 'Crie uma observação para vetorizar'
    : isNegative
      ? 'Altere o resultado para vetorizar uma ocorrência'
      : canFinish
        ? `Concluir polígono de ${activeYear} (${count} pts)`
        : count > 0
          ? `Toque no mapa — ${count}/3 pontos`
          : 'Toque no mapa para vetorizar';
  return (
    <>
      <div className={styles.drawing}>
        <div className={styles.stepper}>
          <button type="button" aria-label="Ano anterior" onClick={() => setYear(activeYear - 1)}>
            <Minus size={18} aria-hidden="true" />
          </button>
          <i style={{ background: prodesYearColor(activeYear) }} />
          <YearInput name="Ano ativo da vetorização" year={activeYear} onChange={setYear} />
          <button type="button" aria-label="Próximo ano" onClick={() => setYear(activeYear + 1)}>
            <Plus size={18} aria-hidden="true" />
          </button>
        </div>
        <button
          type="button"
          className={`${styles.finish} ${observation && canFinish ? styles.ready : ''}`}
          aria-label="Concluir o polígono desenhado e adicionar ao ano ativo"
          disabled={!observation || !canFinish}
          onClick={open.commitPolygon}
        >
          {text}
        </button>
      </div>
      {count > 0 && (
        <div className={styles.pending}>
          <button type="button" aria-label="Desfazer último ponto" onClick={open.undoVertex}>
            ← Desfazer ponto
          </button>
          <button type="button" aria-label="Descartar o polígono em desenho" onClick={open.clearPending}>
            Descartar desenho
          </button>
        </div>
      )}
    </>
  );
}

interface SectionProps {
  open: OpenTemporalSurvey;
}

/**
 * Each handler passes only the field that changed, so this relies on `updateCampaign` to merge it
 * with the rest of the campaign.
 */
function CampaignFields({ open: { survey, updateCampaign } }: SectionProps) {
  const { name, reviewer = '', status, method } = survey.campaign;
  return (
    <section className={styles.section}>
      <h3>Conjunto de fotointerpretação</h3>
      <TextField
        label="Nome da campanha *"
        placeholder="Ex.: Série histórica 2008–2026"
        value={name}
        onChange={(text) => updateCampaign({ name: text })}
      />
      <TextField
        label="Responsável pela interpretação"
        placeholder="Nome do intérprete"
        value={reviewer}
        onChange={(text) => updateCampaign({ reviewer: text })}
      />
      <SelectField
        label="Situação do conjunto"
        value={status}
        options={optionsOf(campaignStatusLabels)}
        onChange={(value) => updateCampaign({ status: value })}
      />
      <TextAreaField
        label="Método empregado"
        rows={2}
        placeholder="Ex.: comparação visual multitemporal e vetorização manual"
        value={method}
        onChange={(text) => updateCampaign({ method: text })}
      />
    </section>
  );
}

/**
 * The blank option exists only while there are no observations, so that the list still has
 * something to show. A new observation is asked for in the active year, which the button's label
 * names.
 */
function ObservationChoice({ open }: SectionProps) {
  const { observations } = open.survey;
  return (
    <section className={styles.choice}>
      <label>
        <span>Observação ativa</span>
        <select
          aria-label="Selecionar observação temporal"
          value={open.activeObservationId}
          onChange={({ target }) => open.selectObservation(target.value)}
        >
          {observations.length === 0 && <option value="">Nenhuma observação</option>}
          {listObservationsByYear(observations).map((observation) => (
            <option key={observation.id} value={observation.id}>
              {observationOptionLabel(observation, observations)}
            </option>
          ))}
        </select>
      </label>
      <Button
        aria-label={`Adicionar observação em ${open.activeYear}`}
        onClick={() => open.addObservation(open.activeYear)}
      >
        + Observação
      </Button>
    </section>
  );
}

/**
 * Edits the active observation: result, confidence and notes first, then the evidence images, then
 * the data of each scene. Changes go out by observation id and, for scenes, by role as well.
 */
function ObservationReview({ open }: SectionProps) {
  const { activeObservation: observation, previews, busyRoles, evidenceError, survey } = open;
  // Kept in a constant because it has two places: alone when no observation is active, otherwise
  // between the review and the evidence.
  const warning = (
    <div className={styles.warning}>
      <strong>Basemap atual ≠ imagem histórica de evidência</strong>
      <p>
        O mosaico visível no mapa serve apenas para orientação e desenho. Anexe abaixo as cenas históricas
        realmente interpretadas; trocar o ano não altera automaticamente o basemap.
      </p>
    </div>
  );
  if (!observation) return warning;
  const { id, year, status, confidence, reviewer = '', notes = '' } = observation;
  // Binds the id, so the fields below pass only what changed. The type is read from
  // `updateObservation` itself and follows it when its fields change.
  const update = (fields: Parameters<OpenTemporalSurvey['updateObservation']>[1]) =>
    open.updateObservation(id, fields);
  // The keys that contain the id make React build the year field and the scene forms anew for
  // another observation, so no local draft is carried over. An emptied confidence is passed on as
  // undefined rather than as an empty string, and an undefined year is not passed on at all. The
  // campaign's reviewer serves only as a placeholder: it is shown, but not copied into the
  // observation.
  return (
    <>
      <section className={styles.section}>
        <h3>Revisão de {year}</h3>
        <SelectField
          label="Resultado da revisão *"
          value={status}
          options={optionsOf(observationStatusLabels)}
          onChange={(value) => update({ status: value })}
        />
        <SelectField<InterpretationConfidence | ''>
          label="Confiança da interpretação"
          value={confidence ?? ''}
          options={[{ value: '', label: 'Não informada' }, ...optionsOf(confidenceLabels)]}
          onChange={(value) => update({ confidence: value || undefined })}
        />
        <TextField
          label="Responsável nesta observação"
          placeholder={survey.campaign.reviewer || 'Nome do intérprete'}
          value={reviewer}
          onChange={(text) => update({ reviewer: text })}
        />
        <NumberDraftField
          key={id}
          label="Ano de referência"
          value={year}
          least={minSurveyYear}
          greatest={maxSurveyYear}
          isWhole
          error={`Use um ano de ${minSurveyYear} a ${maxSurveyYear}.`}
          onChange={(value) => value !== undefined && update({ year: value })}
        />
        <TextAreaField
          label="Notas da interpretação"
          rows={3}
          placeholder="Descreva textura, abertura de dossel, ramais, pátios, incertezas e limitações."
          value={notes}
          onChange={(text) => update({ notes: text })}
        />
        {status === 'revisado_sem_ocorrencia' && (
          <p className={styles.done}>
            Revisão negativa registrada: as cenas foram conferidas e nenhuma ocorrência foi vetorizada.
          </p>
        )}
      </section>
      {warning}
      <section className={styles.section}>
        <h3>Evidências históricas anterior e posterior</h3>
        <div className={styles.scenes}>
          {editedRoles.map((role) => (
            <SceneEvidenceCard
              key={role}
              role={role}
              observation={observation}
              preview={previews[role]}
              isBusy={busyRoles[role] ?? false}
              onAttach={(file) => open.attachEvidence(role, file)}
              onRemove={() => open.removeEvidence(role)}
            />
          ))}
        </div>
        {previews.anterior && previews.posterior && (
          <p className={styles.done}>
            Comparação antes/depois pronta: as duas evidências serão apresentadas lado a lado.
          </p>
        )}
        {evidenceError && (
          <p className={styles.error} role="alert">
            {evidenceError}
          </p>
        )}
      </section>
      {editedRoles.map((role) => (
        <SceneMetadataForm
          key={`${id} ${role}`}
          role={role}
          observation={observation}
          onChange={(fields) => open.updateScene(id, role, fields)}
        />
      ))}
    </>
  );
}

/**
 * The buttons act as one choice: the class that equals `activeClass` is the pressed one. A tap
 * passes the class alone and names no polygon.
 */
function ClassChoice({ open: { activeClass, setClass } }: SectionProps) {
  return (
    <section className={styles.section}>
      <h3>Classe da intervenção</h3>
      <div className={styles.classes}>
        {temporalClassOrder.map((classe) => (
          <button
            key={classe}
            type="button"
            aria-pressed={classe === activeClass}
            onClick={() => setClass(classe)}
          >
            {temporalClassLabels[classe]}
          </button>
        ))}
      </div>
    </section>
  );
}

/**
 * Lists the active observation's polygons and removes them in two steps: the × only remembers the
 * polygon, and the dialog's own button deletes it.
 */
function PolygonList({ open: { activeObservation: observation, survey, deleteVector } }: SectionProps) {
  // Holds the polygon and not just a flag, because the dialog needs its year for the title and its
  // id for the removal. Undefined means that no dialog is open.
  const [asked, setAsked] = useState<TemporalVector>();
  // Has to come after the hook, as React needs the same hooks in the same order at each render.
  if (!observation) return null;
  const { id, year, status } = observation;
  // A polygon with an observation id belongs to that observation whatever its year; one without is
  // matched by year. With an observation of 2010 active, its own polygon dated 2012 is listed and
  // so is an unassigned one of 2010, but not one of 2010 that belongs to another observation. Two
  // observations of the same year would both list the unassigned ones.
  const vectors = survey.vectors.filter(
    ({ observationId, year: own }) => observationId === id || (!observationId && own === year),
  );
  // Tells an empty list that is itself a finding from one in which nothing has been drawn.
  const nothing =
    status === 'revisado_sem_ocorrencia'
      ? 'revisão confirmada · sem ocorrência'
      : 'nenhum polígono nesta observação';
  return (
    <section className={styles.polygons}>
      <h3>
        <i style={{ background: prodesYearColor(year) }} />
        {year}
        <span>
          {vectors.length > 0
            ? `${plural(vectors.length, 'polígono')} · ${formatTemporalArea(sumAreas(vectors))}`
            : nothing}
        </span>
      </h3>
      <ul>
        {vectors.map((vector) => (
          <li key={vector.id}>
            <span>
              {[
                temporalClassLabels[vector.classe],
                ...(vector.label ? [vector.label] : []),
                ...(vector.source === 'importado' ? ['importado'] : []),
              ].join(' · ')}
            </span>
            <strong>{formatTemporalArea(vector.areaHa)}</strong>
            <button
              type="button"
              aria-label={`Remover polígono de ${vector.year}`}
              onClick={() => setAsked(vector)}
            >
              ×
            </button>
          </li>
        ))}
      </ul>
      {asked && (
        <Dialog
          title={`Remover o polígono de ${asked.year}?`}
          onClose={() => setAsked(undefined)}
          actions={
            <>
              <Button onClick={() => setAsked(undefined)}>Cancelar</Button>
              <Button
                variant="danger"
                onClick={() => {
                  setAsked(undefined);
                  // `asked` is still the polygon here: the setter above affects the next render,
                  // not the value that this handler closed over.
                  deleteVector(asked.id);
                }}
              >
                Remover
              </Button>
            </>
          }
        />
      )}
    </section>
  );
}

/**
 * Typed as a record over the save states, so a state added without a text fails to compile.
 */
const saveTexts: Record<TemporalSaveState, string> = {
  idle: 'As alterações serão salvas neste aparelho',
  saving: 'Salvando levantamento neste aparelho…',
  saved: 'Levantamento salvo neste aparelho',
  error: 'Falha ao salvar neste aparelho — exporte ou libere espaço antes de fechar',
};

/**
 * Whether a report can be made depends on the validation and on none being in progress.
 * `technicalReady` changes only the document's name on the button and the hint beneath it.
 */
function ReportFooter({
  open: { survey, saveState, staysHere, isReporting: busy },
  technicalReady,
  onGenerateReport,
}: TemporalSurveyPanelProps) {
  // Validated at each render, so the button follows every edit. Only the first issue is shown, and
  // once it is solved the next one takes its place; the general text stands in when the survey
  // fails without a listed issue.
  const { ok, issues } = validateTemporalSurvey(survey);
  const label = technicalReady
    ? 'Gerar Laudo Técnico Temporal (PDF)'
    : 'Gerar Relatório Preliminar de Fotointerpretação (PDF)';
  // While a report is being made the button is disabled, which keeps a second click from starting
  // another.
  return (
    <footer className={styles.footer}>
      <Button
        block
        variant={ok ? 'primary' : 'secondary'}
        aria-label="Gerar o relatório temporal em PDF"
        disabled={busy || !ok}
        onClick={onGenerateReport}
      >
        {busy ? 'Montando o documento…' : label}
      </Button>
      {!technicalReady && (
        <p>Preencha técnico, conselho/registro e ART no imóvel para emitir como laudo técnico.</p>
      )}
      {!ok && <p>{issues[0]?.message ?? 'Complete a campanha e as evidências antes de emitir.'}</p>}
      <p className={saveState === 'error' ? styles.error : styles.saved} aria-live="polite">
        {saveTexts[saveState]}
      </p>
      {staysHere && <p>Grande demais para acompanhar o projeto: fica só neste aparelho.</p>}
    </footer>
  );
}
