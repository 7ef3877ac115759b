/*
 * Translates what happens in a division into entries of the usage log. Everything passes through
 * `note`, which files it under the same first key, with counts, indexes and flags as metadata.
 */
import { recordToolUsage } from '../../platform/logs/usageLog';
import type { DivisionMode, SubdivisionLot } from './divisionRecords';

type Metadata = Record<string, unknown>;

function note(toolId: string, action: string, label: string, metadata?: Metadata): void {
  recordToolUsage('satellite', toolId, action, { label, metadata });
}

/** What the usage log learns of a division. */
export const divisionUsage = {
  opened: (vertices: number) => note('land_division', 'open', 'Dividir area', { vertices }),
  lotOpened: (layerIdx: number) => note('land_resubdivision', 'open', 'Subdividir lote', { layerIdx }),
  reopened: (parcels: number) => note('land_division_reopen', 'open', 'Editar divisao aplicada', { parcels }),
  left: () => note('land_division', 'close', 'Sair da divisao'),
  // The mode becomes part of the tool id, so `custom` is logged as `land_division_mode_custom`,
  // apart from the other modes.
  modeChosen: (mode: DivisionMode, parts: number) =>
    note(`land_division_mode_${mode}`, 'select', `Modo divisao ${mode}`, { parts }),
  applied: (parcels: number, mode: DivisionMode) =>
    note('land_division_apply', 'apply', 'Aplicar subdivisao', { parcels, mode }),
  cancelled: (parcels: number) => note('land_division_cancel', 'clear', 'Cancelar subdivisao', { parcels }),
  // Of the colour it logs only whether the edit set one. A `remanescente` that the edit leaves out
  // becomes null, which keeps it distinct from one set to false.
  lotEdited: (idx: number, { color, remanescente }: Partial<SubdivisionLot>) =>
    note('land_division_parcel_edit', 'edit', 'Editar lote da camada', {
      idx,
      color: color !== undefined,
      remanescente: remanescente ?? null,
    }),
  kmlDownloaded: (divideMode: boolean, parcels: number) =>
    note('land_division_kml', 'download', 'Baixar KML da subdivisao', { divideMode, parcels }),
};
