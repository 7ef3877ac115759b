/*
 * Turns the actions of the export screen into entries of the usage log. Handlers name only a key,
 * and the table supplies the tool id, action and label that go with it.
 */
import { recordToolUsage } from '../../platform/logs/usageLog';

/** What the usage log says of the export screen's buttons. */
const exportUses = {
  open: { toolId: 'export_page', action: 'open', label: 'Tela de exportacao' },
  downloadAll: { toolId: 'complete_zip', action: 'download', label: 'Pacote completo ZIP' },
  goBack: { toolId: 'export_back', action: 'navigate', label: 'Voltar da exportacao' },
  openAccount: { toolId: 'export_account', action: 'open', label: 'Conta pela exportacao' },
  managePhotos: { toolId: 'photo_report_manager', action: 'open', label: 'Gerenciar fotos' },
  choosePackage: { toolId: 'delivery_package', action: 'open', label: 'Pacote de Entrega' },
  returnToMap: {
    toolId: 'return_to_satellite_next_lot',
    action: 'navigate',
    label: 'Voltar ao satelite',
  },
  beginAnew: { toolId: 'new_project_from_export', action: 'navigate', label: 'Novo Projeto' },
} as const;

/**
 * Derived from the table, so a key without an entry there doesn't compile.
 */
type ExportUse = keyof typeof exportUses;

export function recordExportUse(use: ExportUse, metadata?: Record<string, unknown>): void {
  const { toolId, action, label } = exportUses[use];
  recordToolUsage('export', toolId, action, { label, metadata });
}

/** A button's work, counted each time before it is done. */
export function recorded(use: ExportUse, run: () => void, metadata?: Record<string, unknown>): () => void {
  // The metadata is fixed when the handler is wrapped, so a count such as photos.size stays
  // current only if the component wraps it anew on each render.
  return () => {
    recordExportUse(use, metadata);
    run();
  };
}
