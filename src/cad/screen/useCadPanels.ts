/*
 * Keeps the list of open panels and records their use. `open` and `toggle` look up the usage texts
 * in the table and then change the list, while `close` changes it without a record. The panel type
 * is derived from the table's keys, so a new panel needs its texts there.
 */
import { useState } from 'react';
import { recordCadUsage } from '../state/useEditor';

/** What can be opened beside the drawing, and how that is counted. */
const cadPanels = {
  layers: { toolId: 'cad_layers_panel', label: 'Camadas CAD', opening: 'open', closing: 'close' },
  map: { toolId: 'cad_satellite_map_visibility', label: 'Mapa no CAD', opening: 'show', closing: 'hide' },
  table: {
    toolId: 'cad_coordinate_table',
    label: 'Tabela de coordenadas CAD',
    opening: 'open',
    closing: 'close',
  },
  cogo: { toolId: 'cad_cogo', label: 'COGO CAD', opening: 'open', closing: 'close' },
};

type CadPanel = keyof typeof cadPanels;

export interface CadPanels {
  isOpen: (panel: CadPanel) => boolean;
  open: (panel: CadPanel) => void;
  /** Not counted: what was opened for one entry closes with it. */
  close: (panel: CadPanel) => void;
  toggle: (panel: CadPanel) => void;
}

export function useCadPanels(): CadPanels {
  const [opened, setOpened] = useState<readonly CadPanel[]>([]);
  const isOpen = (panel: CadPanel) => opened.includes(panel);

  function open(panel: CadPanel) {
    const { toolId, label, opening: action } = cadPanels[panel];
    recordCadUsage({ toolId, action, label });
    // Builds on the latest list, so two panels opened before the next render both stay.
    setOpened((others) => [...others, panel]);
  }

  // Takes out each entry of the panel, even if it was added twice; for one that is not open
  // nothing goes.
  const close = (panel: CadPanel) => setOpened((all) => all.filter((other) => other !== panel));

  function toggle(panel: CadPanel) {
    if (!isOpen(panel)) return open(panel);
    // The closing is recorded here because `close` does not do it.
    const { toolId, label, closing: action } = cadPanels[panel];
    recordCadUsage({ toolId, action, label });
    close(panel);
  }

  return { isOpen, open, close, toggle };
}
