import { useState } from 'react';
import type { ParsedData } from '../core/records';
import { buildParsedDataFromLatLon } from '../core/surveyFromRing';
import type { Surface } from '../surface/surface';
import { countDrawn, exportCadPlanPdf, exportDxfFile } from './cadOutputs';
import { hasCrossingSides } from './division/crossingSides';
import { findOutline } from './findOutline';
import { type Editor, recordCadUsage } from './useEditor';

export interface CadOutputs {
  exportDxf: () => Promise<void>;
  exportPlan: () => Promise<void>;
  goToMemorial: () => void;
  /** What is being made, until it is there. */
  work?: string;
}

export function useCadOutputs(
  surface: Surface,
  editor: Editor,
  onMemorial: (survey: ParsedData) => void,
): CadOutputs {
  const [work, setWork] = useState<string>();
  const { latest, say } = editor;
  const record = (toolId: string, action: string, label: string) =>
    recordCadUsage({ toolId, action, label, metadata: countDrawn(latest()) });
  const tell = (outcome: string | undefined) => outcome && say(outcome);
  return {
    work,
    async exportDxf() {
      record('cad_export_dxf', 'download', 'Exportar DXF AutoCAD');
      tell(await exportDxfFile(latest()));
    },
    async exportPlan() {
      record('cad_export_planta_pdf', 'download', 'Planta PDF pelo CAD');
      const outline = findOutline(latest(), surface.latest());
      if (!outline) return say('Feche um polígono de perímetro (≥3 pontos) para gerar a planta.');
      if (hasCrossingSides(outline)) {
        return say('Os lados do perímetro se cruzam: corrija a ordem dos vértices antes de gerar a planta.');
      }
      setWork('Gerando planta (PDF)…');
      tell(await exportCadPlanPdf(outline));
      setWork(undefined);
    },
    goToMemorial() {
      record('cad_to_memorial', 'use', 'CAD para memorial');
      const outline = findOutline(latest(), surface.latest());
      if (!outline) return say('Feche um polígono de perímetro (≥3 pontos) antes de concluir.');
      onMemorial(buildParsedDataFromLatLon(outline));
    },
  };
}
