import { useMemo, useRef, useState } from 'react';
import { chooseIssuer, type IssuerChoice, type LendingProject } from '../review/reportIssuer';
import type { ReviewReport, SurveySession, SurveyState } from '../review/surveySession';

const noIssuer: IssuerChoice = { issuer: null, isLaudo: false, text: '' };

/** The report on the open review, signed by the expert of `project` if that is of the same property. */
export function useReviewReport(
  feature: SurveyState['feature'],
  project: LendingProject | undefined,
  { latest, tell }: Pick<SurveySession, 'latest' | 'tell'>,
): ReviewReport {
  const issuer = useMemo(
    () => (feature ? chooseIssuer(feature.geometry, project) : noIssuer),
    [feature, project],
  );
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  return {
    issuer,
    isBusy,
    async make() {
      const { feature: reviewed, key, survey } = latest();
      if (!reviewed || isRunning.current) return;
      isRunning.current = true;
      setBusy(true);
      const problem = await import('./issueTemporalReport').then(
        ({ issueTemporalReport }) =>
          issueTemporalReport({ feature: reviewed, key, survey, issuer: issuer.issuer }),
        () => 'Não foi possível gerar o laudo temporal.',
      );
      isRunning.current = false;
      setBusy(false);
      if (problem) tell(problem);
    },
  };
}
