import type { PublicFeature } from '../../core/earth/publicFeature';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { useReportRun } from '../reportParts/useReportRun';

export interface DeforestationReport {
  isBusy: boolean;
  /** Does nothing while another report is being made. */
  start: (feature: PublicFeature) => Promise<void>;
}

/** Makes the report on a property's deforestation. `tell` shows why it failed; without a text it clears that. */
export function useDeforestationReport(tell: (text?: string) => void): DeforestationReport {
  const { isBusy, run } = useReportRun(tell, 'Não foi possível gerar o relatório de desmatamento.');
  return {
    isBusy,
    start: (feature) =>
      run(async () => {
        tell();
        recordToolUsage('satellite', 'prodes_report_pdf', 'download', {
          label: 'Relatorio de desmatamento PDF',
          metadata: { source: feature.sourceId },
        });
        const { issueDeforestationReport } = await import('./issueDeforestationReport');
        return issueDeforestationReport(feature);
      }),
  };
}
