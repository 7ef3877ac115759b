import { useState } from 'react';
import type { CadEditorDrawing } from '../../../core/drawing';
import type { PropertyInfo } from '../../../core/records';
import { recordToolUsage } from '../../../platform/usageLog';
import type { SubdivisionLayer } from '../divisionRecords';
import { emptyPlanInfo, generateSubdivisionPlanPdf } from './divisionPlanPdf';

/** What is asked for the title block before the plan of the applied lots is made. */
export interface PlanForm {
  /** What projects say. */
  known: PropertyInfo;
  /** What was typed in its place when the plan was made before. */
  typed?: Partial<PropertyInfo>;
  keepTyped: (typed: Partial<PropertyInfo>) => void;
  close: () => void;
  makePlan: (info: PropertyInfo, drawing: CadEditorDrawing | undefined) => Promise<void>;
}

export interface PlanFormState {
  /** While it is open. */
  form?: PlanForm;
  open: (known: PropertyInfo | undefined) => void;
}

export function usePlanForm(
  layer: SubdivisionLayer | undefined,
  keepLayer: (layer: SubdivisionLayer) => void,
  say: (text: string) => void,
): PlanFormState {
  const [known, setKnown] = useState<PropertyInfo>();
  const close = () => setKnown(undefined);
  return {
    form: layer &&
      known && {
        known,
        typed: layer.planInfo,
        keepTyped: (typed) => keepLayer({ ...layer, planInfo: typed }),
        close,
        async makePlan(info, drawing) {
          close();
          say('Gerando planta (PDF)…');
          const outcome = await generateSubdivisionPlanPdf(layer, info, drawing);
          if (outcome) say(outcome);
        },
      },
    open(info = emptyPlanInfo()) {
      recordToolUsage('satellite', 'land_division_planta_form', 'open', {
        label: 'Planta da subdivisao',
        metadata: { parcels: layer?.parcels.length ?? 0 },
      });
      setKnown(info);
    },
  };
}
