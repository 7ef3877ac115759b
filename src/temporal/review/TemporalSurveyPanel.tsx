/*
 * Lays out the whole survey form in a sheet over the map, from choosing an observation to the
 * report, the campaign and imports. The open survey is the one shared state: sections read from it
 * and call its methods, and the result comes back through props. Sections about an observation
 * depend on there being an active one, while the others stay in place without it. Little is held
 * locally: the question before a deletion, and the drafts inside number fields.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import { prodesYearColor } from '../../core/prodesYears';
import { Button } from '../../ui/Button';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { Dialog } from '../../ui/Dialog';
import { SelectField, TextAreaField, TextField } from '../../ui/Field';
import { describeUnseen, isSeenInPart } from '../imagery/shownYear';
import { FilePick } from './FilePick';
import { NumberDraftField } from './NumberDraftField';
import { ReportSection } from './ReportSection';
import { SceneEvidenceCard, SceneMetadataForm } from './SceneForms';
import { PolygonList } from './SurveyPolygons';
import {
  campaignStatusLabels,
  confidenceLabels,
  editedRoles,
  type InterpretationConfidence,
  listObservationsByYear,
  maxSurveyYear,
  minSurveyYear,
  observationStatusLabels,
  sceneOfRole,
  type TemporalObservation,
} from './surveyModel';
import type { OpenTemporalSurvey } from './surveySession';
import { nameMethod, observationOptionLabel, summarizeReview } from './surveyTexts';
import styles from './TemporalSurveyPanel.module.css';

interface TemporalSurveyPanelProps {
  /** The name and the code of the property under review. */
  title: string;
  /**
   * May be empty, in which case its line is left out.
   */
  code: string;
  /**
   * Carries the survey itself, what is active in it and the methods that change it. The sections
   * change nothing in the survey directly.
   */
  open: OpenTemporalSurvey;
  /** Opens the timeline of old pictures, to choose the pair of the active observation. */
  onChoosePictures: () => void;
}

interface SectionProps {
  open: OpenTemporalSurvey;
}

/**
 * The choices appear in the order in which the label table lists its keys, so reordering that
 * table reorders the select. `Object.keys` is typed as plain strings; the cast restores the value
 * type so that `onChange` gets it back.
 */
const optionsOf = <Value extends string>(labels: Record<Value, string>) =>
  (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));

/** The form with everything that is written in a review, as one long page over the map. */
export function TemporalSurveyPanel({ title, code, open, onChoosePictures }: TemporalSurveyPanelProps) {
  // `told` is the last message for the user, styled by `isDone` as a success or an error. Without
  // an active observation its three sections are skipped. The review section is keyed by the
  // observation's id, so switching discards an unfinished year draft and an open deletion question
  // instead of carrying them to another observation.
  const { told, activeObservation: observation } = open;
  return (
    <Dialog
      title={title}
      place="sheet"
      closeLabel="Recolher painel do levantamento"
      onClose={() => open.openForm(false)}
    >
      <div className={styles.page}>
        <div className={styles.code}>
          {code && <p>{code}</p>}
          <p>{summarizeReview(open.survey)}</p>
        </div>
        <ObservationChoice open={open} />
        {observation && (
          <>
            <ObservationReview key={observation.id} open={open} observation={observation} />
            <PolygonList open={open} observation={observation} />
            <Evidence open={open} observation={observation} onChoosePictures={onChoosePictures} />
          </>
        )}
        <ReportSection open={open} />
        <CampaignFields open={open} />
        <OtherSources open={open} />
        <Button block onClick={() => open.openForm(false)}>
          Voltar ao mapa
        </Button>
        {told && (
          <p className={`${styles.told} ${told.isDone ? styles.done : styles.error}`} role="alert">
            {told.text}
          </p>
        )}
      </div>
    </Dialog>
  );
}

/**
 * Chooses the active observation or adds one. The new observation takes `activeYear`, which the
 * open survey holds apart from the list, so adding works with an empty list too. The blank entry
 * exists just for that empty list, so no blank choice is offered once there are observations.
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
 * Adds the observation to the common props, for sections that make sense just while one is active.
 */
interface ObservationProps extends SectionProps {
  observation: TemporalObservation;
}

/**
 * Edits the outcome, year, notes, confidence and reviewer of an observation, and can delete it.
 * Text goes to the survey at each change, but the year waits in the number field until that is
 * left, so 2, 20 and 201 never pass as years on the way to 2019. An emptied year is refused
 * because the field asks for a whole number; the test for undefined satisfies the field's wider
 * type.
 */
function ObservationReview({ open, observation }: ObservationProps) {
  const [isAsking, setAsking] = useState(false);
  // Reviewer and notes fall back to an empty string for their text fields. The campaign's reviewer
  // serves as a placeholder alone: it is seen when this field is empty, but isn't written to the
  // observation.
  const { id, year, status, confidence, reviewer = '', notes = '' } = observation;
  // Binds the id, so the controls name just the field they change. The upper limit for the year is
  // raised to the observation's own year where that lies beyond `maxSurveyYear`: with a limit of
  // 2025 and an observation of 2026, 2026 can still be entered and 2027 is refused.
  const update = (fields: Partial<TemporalObservation>) => open.updateObservation(id, fields);
  return (
    <section className={styles.section}>
      <h3>
        <i style={{ background: prodesYearColor(year) }} />
        Revisão de {year}
      </h3>
      <SelectField
        label="Resultado da revisão *"
        value={status}
        options={optionsOf(observationStatusLabels)}
        onChange={(value) => update({ status: value })}
      />
      {status === 'revisado_sem_ocorrencia' && (
        <p className={styles.done}>
          Revisão negativa registrada: as cenas foram conferidas e nenhuma ocorrência foi vetorizada.
        </p>
      )}
      <NumberDraftField
        label="Ano de referência"
        hint="Corrige o ano desta observação, com os polígonos e as imagens dela."
        value={year}
        least={minSurveyYear}
        greatest={Math.max(maxSurveyYear, year)}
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
      <details className={styles.more}>
        <summary>Confiança, responsável, excluir</summary>
        <SelectField<InterpretationConfidence | ''>
          label="Confiança da interpretação"
          value={confidence ?? ''}
          options={[{ value: '', label: 'Não informada' }, ...optionsOf(confidenceLabels)]}
          onChange={(value) => update({ confidence: value || undefined })}
        />
        <TextField
          label="Responsável nesta observação"
          placeholder={open.survey.campaign.reviewer || 'Nome do intérprete'}
          value={reviewer}
          onChange={(text) => update({ reviewer: text })}
        />
        <Button variant="quiet" onClick={() => setAsking(true)}>
          Excluir a observação de {year}
        </Button>
      </details>
      {isAsking && (
        <ConfirmDialog
          title={`Excluir a observação de ${year}?`}
          verb="Excluir"
          onClose={() => setAsking(false)}
          onConfirm={() => open.removeObservation(id)}
        >
          <p>Os polígonos, as notas e as imagens dela são apagados. As outras observações ficam.</p>
        </ConfirmDialog>
      )}
    </section>
  );
}

/**
 * Gathers the picture pair, remarks on its dates and the metadata of each scene. Attaching and
 * removing name a role without an observation, whereas metadata edits carry the id; this fits
 * because the panel passes the active observation here.
 */
function Evidence({
  open,
  observation,
  onChoosePictures,
}: ObservationProps & Pick<TemporalSurveyPanelProps, 'onChoosePictures'>) {
  // A role missing from `busyRoles` counts as idle. The error belongs to the pair as a whole and
  // is shown once, below both cards.
  const { previews, busyRoles, evidenceError } = open;
  const { id, year } = observation;
  // The optional chaining covers a role that has no scene yet; such a scene and one without a date
  // both end up undefined.
  const from = sceneOfRole(observation, 'anterior')?.acquisitionDate;
  const to = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  const unseen = describeUnseen(year, from, to);
  // Chooses the style alone, not whether the sentence appears. While either date is missing it
  // stays a hint; the stronger caution waits for a complete pair.
  const isWarning = from !== undefined && to !== undefined && isSeenInPart(year, from, to);
  return (
    <section className={styles.section}>
      <h3>Evidências históricas anterior e posterior</h3>
      <p className={styles.hint}>
        Uma imagem de antes e outra de depois mostram a mudança. O mapa de fundo é atual e não serve de prova.
      </p>
      <Button icon={<History size={20} aria-hidden="true" />} onClick={onChoosePictures}>
        Escolher nas imagens históricas
      </Button>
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
      {unseen && <p className={isWarning ? styles.caution : styles.hint}>{unseen}</p>}
      {evidenceError && (
        <p className={styles.error} role="alert">
          {evidenceError}
        </p>
      )}
      {editedRoles.map((role) => (
        <SceneMetadataForm
          key={`${id} ${role}`}
          role={role}
          observation={observation}
          onChange={(fields) => open.updateScene(id, role, fields)}
        />
      ))}
    </section>
  );
}

/**
 * Edits what holds for the whole set of observations. The status select has to stay below the
 * report section, whose note about a draft tells the user to change it "abaixo". The method is
 * shown through `nameMethod` but stored as typed, so the first edit saves the shown wording with
 * that change in it. `updateCampaign` is taken out of its object and called bare, so it must not
 * rely on `this`.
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
        value={nameMethod(method)}
        onChange={(text) => updateCampaign({ method: text })}
      />
    </section>
  );
}

/** The import of polygons from other programs, and a field that only older surveys use. */
function OtherSources({ open }: SectionProps) {
  // `importFile` is handed over as a bare function and gets the chosen file, so it can't count on
  // `this` either. The picker clears its input after each choice, which lets a corrected file of
  // the same name be imported again. The image source below has no draft: each keystroke goes to
  // the survey.
  return (
    <>
      <FilePick
        accept=".geojson,.json,.kml"
        className={styles.import}
        name="Importar vetorização pronta (GeoJSON ou KML)"
        onPick={open.importFile}
      >
        <strong>Importar vetorização (GeoJSON/KML)</strong>
        <span>Ano e classe são lidos dos atributos ou do nome; sem eles, entram no ano/classe ativos</span>
      </FilePick>
      <details className={styles.more}>
        <summary>Descrição geral da série (compatibilidade)</summary>
        <input
          className={styles.text}
          aria-label="Fonte das imagens utilizadas na vetorização"
          placeholder="Ex.: Landsat 5/8 e Sentinel-2, série 2008–2024"
          value={open.survey.imagerySource}
          onChange={({ target }) => open.setImagery(target.value)}
        />
        <p>
          Mantido para levantamentos antigos; cada cena deve ser identificada nos campos auditáveis acima.
        </p>
      </details>
    </>
  );
}
