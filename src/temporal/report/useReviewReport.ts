/*
 * Prepares the temporal report for the open review. The issuer is chosen during rendering and
 * chosen again only when the feature or the project changes; the report is made only when `make`
 * is called, inside `run`.
 */
import { useMemo } from 'react';
import { useReportRun } from '../reportParts/useReportRun';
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
  const { isBusy, run } = useReportRun(tell, 'Não foi possível gerar o laudo temporal.');
  return {
    issuer,
    isBusy,
    make: () =>
      run(async () => {
        // Read when the run starts, so feature, key and survey come from one call; the issuer is
        // still that of the render.
        const { feature: reviewed, key, survey } = latest();
        if (!reviewed) return undefined;
        const { issueTemporalReport } = await import('./issueTemporalReport');
        return issueTemporalReport({ feature: reviewed, key, survey, issuer: issuer.issuer });
      }),
  };
}
