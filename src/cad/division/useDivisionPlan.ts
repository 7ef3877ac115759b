import { useState } from 'react';
import type { CadEditorDrawing } from '../../core/drawing';
import type { PropertyInfo } from '../../core/records';
import { recordToolUsage } from '../../platform/usageLog';
import { emptyPlanInfo, generateSubdivisionPlanPdf } from './divisionPlanPdf';
import type { SubdivisionLayer } from './divisionRecords';

/** The plan of the applied lots, and the title block that is asked for it. */
export interface DivisionPlan {
  /** What projects say for the title block, while that is asked for. */
  planInfo?: PropertyInfo;
  openPlanForm: (info: PropertyInfo | undefined) => void;
  /** Keeps what was typed. */
  keepPlanInfo: (typed: Partial<PropertyInfo>) => void;
  closePlanForm: () => void;
  makePlan: (info: PropertyInfo, drawing: CadEditorDrawing | undefined) => Promise<void>;
}

export function useDivisionPlan(
  { layer, isOpen }: { layer?: SubdivisionLayer; isOpen: boolean },
  keepLayer: (layer: SubdivisionLayer) => void,
  say: (text: string) => void,
): DivisionPlan {
  const [planInfo, setPlanInfo] = useState<PropertyInfo>();
  return {
    planInfo,
    openPlanForm(info) {
      const parcels = layer?.parcels.length ?? 0;
      recordToolUsage('satellite', 'land_division_planta_form', 'open', {
        label: 'Planta da subdivisao',
        metadata: { parcels },
      });
      // While the lots are divided anew, those on the map are not the ones that the user sees.
      if (parcels > 0 && !isOpen) setPlanInfo(info ?? emptyPlanInfo());
    },
    keepPlanInfo(typed) {
      if (layer) keepLayer({ ...layer, planInfo: typed });
    },
    closePlanForm: () => setPlanInfo(undefined),
    async makePlan(info, drawing) {
      setPlanInfo(undefined);
      if (!layer) return;
      say('Gerando planta (PDF)…');
      const outcome = await generateSubdivisionPlanPdf(layer, info, drawing);
      if (outcome === 'delivered') say('Planta (PDF) gerada.');
      if (outcome === 'failed') say('Não foi possível gerar a planta.');
    },
  };
}
