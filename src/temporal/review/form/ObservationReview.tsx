/*
 * Edits the outcome of one observation's review: status, reference year, notes, confidence and
 * reviewer, and offers to delete the observation. The values shown come straight from the
 * observation, and each change leaves as a one-field patch through update to the review session.
 * Only the year passes through a draft that is checked first, and deletion passes through a
 * confirmation dialog.
 */
import { useState } from 'react';
import { prodesYearColor } from '../../../core/prodesYears';
import { Button } from '../../../ui/Button';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { SelectField, TextAreaField, TextField } from '../../../ui/fields/Field';
import {
  confidenceLabels,
  type InterpretationConfidence,
  isStorableYear,
  latestYearBeside,
  minSurveyYear,
  observationStatusLabels,
  optionsOf,
  type TemporalObservation,
} from '../record/surveyModel';
import type { OpenTemporalSurvey } from '../surveySession';
import { NumberDraftField } from './surveyFields';
import formStyles from './surveyForm.module.css';

interface ObservationReviewProps {
  review: OpenTemporalSurvey;
  observation: TemporalObservation;
}

/** The result of a year's review, its notes and who answers for them. */
export function ObservationReview({ review, observation }: ObservationReviewProps) {
  // Deletion takes two steps: the quiet button sets this flag, and removeObservation runs only
  // from the dialog's confirmation.
  const [isAsking, setAsking] = useState(false);
  // The empty defaults keep the text inputs controlled when nothing was recorded. The campaign's
  // reviewer appears only as a placeholder: leaving the field empty doesn't copy that name into
  // the observation.
  const { id, year, status, confidence, reviewer = '', notes = '' } = observation;
  // The upper limit depends on the observation's present year. It is inclusive and serves both the
  // check and the error text, so the two can't disagree.
  const latestYear = latestYearBeside(year);
  // Binds the observation's id, so callers name only the field they change. The year reaches it
  // when its field is left with an accepted value; a refused one stays in the field. The empty
  // confidence option is turned into undefined, so "Não informada" is recorded as no confidence
  // rather than as an empty string.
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
