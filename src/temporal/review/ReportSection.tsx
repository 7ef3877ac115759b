/*
 * Shows whether the survey is ready for its report, offers the button that makes it and tells how
 * saving on the device stands. The survey is validated anew at each render, so the button opens up
 * as soon as the last issue is gone. Issues block the report, while left-out content and a draft
 * status are merely announced.
 */
import { Button } from '../../ui/Button';
import { spokenName } from '../../ui/spokenName';
import { describeLeftOut, describeMissing } from './reportReadiness';
import { validateTemporalSurvey } from './surveyIssues';
import type { OpenTemporalSurvey, TemporalSaveState } from './surveySession';
import styles from './TemporalSurveyPanel.module.css';

/**
 * Typed as a record over the save states, so a new state without a text fails to compile.
 */
const saveTexts: Record<TemporalSaveState, string> = {
  idle: 'As alterações serão salvas neste aparelho',
  saving: 'Salvando levantamento neste aparelho…',
  saved: 'Levantamento salvo neste aparelho',
  error: 'Falha ao salvar neste aparelho — exporte ou libere espaço antes de fechar',
};

/** The button that makes the report, with who signs it, what is still missing and what won't be in it. */
export function ReportSection({ open }: { open: OpenTemporalSurvey }) {
  const { survey, saveState, staysHere, report } = open;
  const { ok, issues } = validateTemporalSurvey(survey);
  // The first issue alone is described, so the user settles them one at a time. It is undefined
  // when there are none.
  const [issue] = issues;
  const isAboutActive = issue?.observationId === open.activeObservationId;
  // The button that leads to another observation appears when the issue belongs to one that isn't
  // active. An issue about the whole campaign has no matching observation, so the search finds
  // nothing and no button is shown; the same holds without an issue.
  const elsewhere = isAboutActive
    ? undefined
    : survey.observations.find(({ id }) => id === issue?.observationId);
  const leftOut = describeLeftOut(survey);
  const label = report.issuer.isLaudo
    ? 'Gerar Laudo Técnico Temporal (PDF)'
    : 'Gerar Relatório Preliminar de Fotointerpretação (PDF)';
  return (
    <section className={styles.report}>
      <h3>Relatório</h3>
      {!ok && <p>{describeMissing(issue, survey)}</p>}
      {elsewhere && (
        <Button onClick={() => open.selectObservation(elsewhere.id)}>
          Abrir a ficha de {elsewhere.year}
        </Button>
      )}
      {leftOut && <p className={styles.caution}>{leftOut}</p>}
      {ok && survey.campaign.status === 'rascunho' && (
        <p>
          O relatório dirá que o conjunto está em “Rascunho”: se a revisão terminou, mude a situação abaixo.
        </p>
      )}
      <p>{report.issuer.text}</p>
      <Button
        block
        variant={ok ? 'primary' : 'secondary'}
        aria-label={spokenName(label, 'Gerar o relatório temporal em PDF')}
        disabled={report.isBusy || !ok}
        onClick={report.issue}
      >
        {report.isBusy ? 'Montando o documento…' : label}
      </Button>
      <p className={saveState === 'error' ? styles.error : styles.saved} aria-live="polite">
        {saveTexts[saveState]}
      </p>
      {staysHere && (
        <p>Este levantamento é grande demais para ser copiado para a sua conta: fica só neste aparelho.</p>
      )}
    </section>
  );
}
