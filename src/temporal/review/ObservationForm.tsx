/*
 * Shows the form for one observation of a survey: its outcome and notes in one section, its before
 * and after pictures in another. Both components read the observation they are given and send
 * edits straight to the open survey, which hands back the changed observation as props; they keep
 * no copy of it. Picture previews, busy marks and the picture error come from the open survey by
 * role, not from the observation. The caller therefore has to pass the observation that those
 * previews belong to.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import { prodesYearColor } from '../../core/prodesYears';
import { Button } from '../../ui/Button';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { SelectField, TextAreaField, TextField } from '../../ui/Field';
import { describeUnseen, isSeenInPart } from '../imagery/shownYear';
import { NumberDraftField } from './NumberDraftField';
import styles from './ObservationForm.module.css';
import { SceneEvidenceCard, SceneMetadataForm } from './SceneForms';
import formStyles from './surveyForm.module.css';
import { confidenceLabels, observationStatusLabels } from './surveyLabels';
import {
  editedRoles,
  type InterpretationConfidence,
  sceneOfRole,
  type TemporalObservation,
} from './surveyModel';
import type { OpenTemporalSurvey } from './surveySession';
import { optionsOf } from './surveyTexts';
import { isStorableYear, latestYearBeside, minSurveyYear } from './surveyYears';

/**
 * The open survey takes the edits, while the observation supplies the values shown and the id that
 * edits are addressed to.
 */
interface ObservationProps {
  review: OpenTemporalSurvey;
  observation: TemporalObservation;
}

/** The result of a year's review, its notes and who answers for them. */
export function ObservationReview({ review, observation }: ObservationProps) {
  // Whether the question before deleting is open. The button just raises it; `removeObservation`
  // runs from the dialog's confirmation, since the polygons, notes and pictures go too.
  const [isAsking, setAsking] = useState(false);
  // An absent reviewer or note becomes an empty string, so the text fields have a string to show
  // from the start. Confidence stays undefined here because its select has an entry of its own for
  // that: the empty value is shown for undefined, and choosing it writes undefined back, not an
  // empty string.
  const { id, year, status, confidence, reviewer = '', notes = '' } = observation;
  // Worked out from the year the observation has now, and used both in the test for a typed year
  // and in the error text, so the two name the same upper limit.
  const latestYear = latestYearBeside(year);
  // Sends just the fields that changed, under this observation's id. A new year goes through here
  // like any other field; the form itself moves no polygons or pictures.
  const update = (fields: Partial<TemporalObservation>) => review.updateObservation(id, fields);
  return (
    <section className={formStyles.section}>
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
        <p className={formStyles.done}>
          Revisão negativa registrada: as cenas foram conferidas e nenhuma ocorrência foi vetorizada.
        </p>
      )}
      <NumberDraftField
        label="Ano de referência"
        hint="Corrige o ano desta observação, com os polígonos e as imagens dela."
        value={year}
        inputMode="numeric"
        accepts={(typed) => isStorableYear(typed) && typed <= latestYear}
        error={`Use um ano de ${minSurveyYear} a ${latestYear}.`}
        onChange={(value) => value !== undefined && update({ year: value })}
      />
      <TextAreaField
        label="Notas da interpretação"
        rows={3}
        placeholder="Descreva textura, abertura de dossel, ramais, pátios, incertezas e limitações."
        value={notes}
        onChange={(text) => update({ notes: text })}
      />
      <details className={formStyles.more}>
        <summary>Confiança, responsável, excluir</summary>
        <SelectField<InterpretationConfidence | ''>
          label="Confiança da interpretação"
          value={confidence ?? ''}
          options={[{ value: '', label: 'Não informada' }, ...optionsOf(confidenceLabels)]}
          onChange={(value) => update({ confidence: value || undefined })}
        />
        <TextField
          label="Responsável nesta observação"
          placeholder={review.survey.campaign.reviewer || 'Nome do intérprete'}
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
          onConfirm={() => review.removeObservation(id)}
        >
          <p>Os polígonos, as notas e as imagens dela são apagados. As outras observações ficam.</p>
        </ConfirmDialog>
      )}
    </section>
  );
}

/** The two pictures that prove a change, or that there was none. */
export function ObservationEvidence({
  review,
  observation,
  onChoosePictures,
}: ObservationProps & {
  /** Opens the timeline of old pictures, to choose the pair there. */
  onChoosePictures: () => void;
}) {
  // Keyed by role alone. The line saying that the comparison is ready asks for both previews and
  // doesn't look at the dates, so it can stand beside a remark about them.
  const { previews, busyRoles, evidenceError } = review;
  // The id goes into the keys of the metadata forms together with the role, so another observation
  // gets fresh forms and no half-typed text of the former one. The evidence cards are keyed by
  // role alone and stay mounted.
  const { id, year } = observation;
  // A scene may not exist yet, or may exist without a date; both cases give undefined, which the
  // code below treats alike.
  const from = sceneOfRole(observation, 'anterior')?.acquisitionDate;
  const to = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  const unseen = describeUnseen(year, from, to);
  // A caution needs both dates. With just the earlier one known, this is false and the sentence,
  // if there is one, appears as a plain hint, so an unfinished pair isn't presented as a problem.
  const isWarning = from !== undefined && to !== undefined && isSeenInPart(year, [from, to]);
  return (
    <section className={formStyles.section}>
      <h3>Evidências históricas anterior e posterior</h3>
      <p className={formStyles.hint}>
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
            onAttach={(file) => review.attachEvidence(role, file)}
            onRemove={() => review.removeEvidence(role)}
          />
        ))}
      </div>
      {previews.anterior && previews.posterior && (
        <p className={formStyles.done}>
          Comparação antes/depois pronta: as duas evidências serão apresentadas lado a lado.
        </p>
      )}
      {unseen && <p className={isWarning ? formStyles.caution : formStyles.hint}>{unseen}</p>}
      {evidenceError && (
        <p className={formStyles.error} role="alert">
          {evidenceError}
        </p>
      )}
      {editedRoles.map((role) => (
        <SceneMetadataForm
          key={`${id} ${role}`}
          role={role}
          observation={observation}
          onChange={(fields) => review.updateScene(id, role, fields)}
        />
      ))}
    </section>
  );
}
