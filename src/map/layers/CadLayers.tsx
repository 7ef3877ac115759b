/*
 * Connects the CAD state with the components that draw it: the editor's drawing goes to a canvas,
 * the division's panel and applied lots to SVG layers. Each function yields nothing while its part
 * of the state is undefined.
 */
import { useMemo } from 'react';
import { AppliedDivisionLayer, DivisionPreviewLayer } from '../../cad/division/map/DivisionLayers';
import { EntityCanvas } from '../../cad/drawing/EntityCanvas';
import type { LayerProps } from '../groups';

/** The drawing of the CAD editor, which can stay on the map after the editor is closed. */
export function CadDrawingLayer({ map: { surface, cad } }: LayerProps) {
  const drawing = cad.state?.drawing;
  // Kept until the drawing changes, so that `EntityCanvas` doesn't get a new `look` object at each
  // render.
  const look = useMemo(() => ({ layers: drawing?.layers ?? [], vertices: 'none' }) as const, [drawing]);
  return drawing && <EntityCanvas surface={surface} entities={drawing.entities} look={look} />;
}

export function DivisionLayer({ map, stage }: LayerProps) {
  const { panel } = map.division;
  return panel && <DivisionPreviewLayer panel={panel} stage={stage} />;
}

export function LotsLayer({ map, stage }: LayerProps) {
  const { applied } = map.division;
  return applied && <AppliedDivisionLayer applied={applied} stage={stage} />;
}
