import type { ComponentType } from 'react';
import type { MapGroups } from './groups';
import { ImageOverlayPanel } from './ImageOverlayPanel';

interface MapSheet {
  id: string;
  isOpen: (map: MapGroups) => boolean;
  Sheet: ComponentType<{ map: MapGroups }>;
}

/** Panels, cards and dialogs over the map: a new one is a row here. What is large comes through `lazy`. */
export const sheets: readonly MapSheet[] = [
  { id: 'plan', isOpen: ({ plan }) => plan.overlay !== undefined, Sheet: ImageOverlayPanel },
];
