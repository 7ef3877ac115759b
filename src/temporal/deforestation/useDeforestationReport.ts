import { useRef, useState } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { recordToolUsage } from '../../platform/usageLog';

export interface DeforestationReport {
  isBusy: boolean;
  /** Does nothing while another report is being made. */
  start: (feature: PublicFeature) => Promise<void>;
}

/** Makes the report on a property's deforestation. `tell` shows why it failed; without a text it clears that. */
export function useDeforestationReport(tell: (text?: string) => void): DeforestationReport {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  return {
    isBusy,
    async start(feature) {
      if (isRunning.current) return;
      isRunning.current = true;
      setBusy(true);
      tell();
      recordToolUsage('satellite', 'prodes_report_pdf', 'download', {
        label: 'Relatorio de desmatamento PDF',
        metadata: { source: feature.sourceId },
      });
      const problem = await import('./issueDeforestationReport').then(
        ({ issueDeforestationReport }) => issueDeforestationReport(feature),
        () => 'Não foi possível gerar o relatório de desmatamento.',
      );
      isRunning.current = false;
      setBusy(false);
      if (problem) tell(problem);
    },
  };
}
