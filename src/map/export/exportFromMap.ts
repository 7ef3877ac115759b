import type { PublicFeature } from '../../core/earth/publicFeature';
import type { DeliveryResult } from '../../platform/device/deliverFile';
import type { MapGroups } from '../groups';
import { recordMapUsage } from '../usage';
import type { ExportFormat } from './deliverExport';

/** Hands the drawn area or a feature to the user as a file. The code that writes files is loaded with the first one. */

export async function exportDrawnArea(
  { area, notices }: Pick<MapGroups, 'area' | 'notices'>,
  format: ExportFormat,
): Promise<void> {
  const { vertices } = area.latest();
  recordMapUsage(`drawn_area_export_${format}`, 'download', `Baixar desenho ${format.toUpperCase()}`, {
    vertices: vertices.length,
  });
  const outcome = await runExport(async () => {
    const { saveDrawnAreaFile } = await import('./areaExport');
    return saveDrawnAreaFile(vertices, format);
  });
  if (outcome === 'done') notices.clear('export');
  if (outcome === 'failed') {
    notices.tell('export', 'Não foi possível gerar este arquivo. Tente novamente.');
  }
}

export async function exportFeature(
  { notices }: Pick<MapGroups, 'notices'>,
  feature: PublicFeature,
  format: ExportFormat,
): Promise<void> {
  recordMapUsage(
    `selected_feature_export_${format}`,
    'download',
    `Exportar geometria ${format.toUpperCase()}`,
    { source: feature.sourceId },
  );
  const outcome = await runExport(async () => {
    const { downloadFeatureExport } = await import('./featureExport');
    return downloadFeatureExport(feature, format);
  });
  if (outcome === 'failed') notices.tell('selection', 'Não foi possível exportar esta geometria.');
}

/** A user who closes the share sheet has cancelled, which is no failure. */
async function runExport(save: () => Promise<DeliveryResult>): Promise<'done' | 'cancelled' | 'failed'> {
  try {
    const { ok, canceled } = await save();
    if (ok) return 'done';
    return canceled ? 'cancelled' : 'failed';
  } catch {
    return 'failed';
  }
}
