import { useRef, useState } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { recordToolUsage } from '../../platform/usageLog';

export interface DeforestationReport {
  isBusy: boolean;
  /** One at a time; nothing happens while another is being made. */
  start: (feature: PublicFeature) => Promise<void>;
}

/** The report on a property's deforestation; `tell` shows why there is none, and forgets it without a text. */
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
