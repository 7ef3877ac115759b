/*
 * Ends the form with the report button and the texts around it. Validation of the survey decides
 * whether the button works, and its first issue decides what the user is told and which
 * observation can be opened to mend it. Making the report and saving are left to the review
 * session, whose states are only displayed here.
 */
import { Button } from '../../../ui/Button';
import { spokenName } from '../../../ui/spokenName';
import { validateTemporalSurvey } from '../record/surveyIssues';
import type { OpenTemporalSurvey, TemporalSaveState } from '../surveySession';
import styles from './ReportSection.module.css';
import { describeLeftOut, describeMissing } from './reportReadiness';
import formStyles from './surveyForm.module.css';

/**
 * Typed as a Record over the save states, so a new state without a text fails to compile.
 */
const saveTexts: Record<TemporalSaveState, string> = {
  idle: 'As alterações serão salvas neste aparelho',
  saving: 'Salvando levantamento neste aparelho…',
  saved: 'Levantamento salvo neste aparelho',
  error: 'Falha ao salvar neste aparelho — exporte ou libere espaço antes de fechar',
};

/** The button that makes the report, with who signs it, what is still missing and what won't be in it. */
export function ReportSection({ review }: { review: OpenTemporalSurvey }) {
  const { survey, saveState, staysHere, report } = review;
  const { ok: isComplete, issues } = validateTemporalSurvey(survey);
  // Only the first issue is shown, so the user works through them one at a time; undefined when
  // there is none.
  const [missing] = issues;
  // Stays undefined when there is no issue or the issue names no observation, and then no button
  // to open one is drawn. The button is also left out when that observation is already the active
  // one.
  const incomplete = survey.observations.find(({ id }) => id === missing?.observationId);
  // What is left out is only a caution, as is the draft status: neither disables the report
  // button.
  const leftOut = describeLeftOut(survey);
  const label = report.issuer.isLaudo
    ? 'Gerar Laudo Técnico Temporal (PDF)'
    : 'Gerar Relatório Preliminar de Fotointerpretação (PDF)';
  return (
    <section className={styles.report}>
      <h3>Relatório</h3>
      {!isComplete && <p>{describeMissing(missing, survey)}</p>}
      {incomplete && incomplete.id !== review.activeObservationId && (
        <Button onClick={() => review.selectObservation(incomplete.id)}>
          Abrir a ficha de {incomplete.year}
        </Button>
      )}
      {leftOut && <p className={formStyles.caution}>{leftOut}</p>}
      {isComplete && survey.campaign.status === 'rascunho' && (
        <p>
          O relatório dirá que o conjunto está em “Rascunho”: se a revisão terminou, mude a situação abaixo.
        </p>
      )}
      <p>{report.issuer.text}</p>
      <Button
        block
        variant={isComplete ? 'primary' : 'secondary'}
        aria-label={spokenName(label, 'Gerar o relatório temporal em PDF')}
        disabled={report.isBusy || !isComplete}
        onClick={report.make}
      >
        {report.isBusy ? 'Montando o documento…' : label}
      </Button>
      <p className={saveState === 'error' ? formStyles.error : formStyles.done} aria-live="polite">
        {saveTexts[saveState]}
      </p>
      {staysHere && (
        <p>Este levantamento é grande demais para ser copiado para a sua conta: fica só neste aparelho.</p>
      )}
    </section>
  );
}
