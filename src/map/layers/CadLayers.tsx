import { AppliedDivisionLayer, DivisionPreviewLayer } from '../../cad/division/DivisionLayers';
import { EntityCanvas } from '../../cad/EntityCanvas';
import type { LayerProps } from '../layers';

/** The drawing of the CAD editor, which can stay on the map after the editor is closed. */
export function CadDrawingLayer({ map: { surface, cad } }: LayerProps) {
  if (!cad.state) return null;
  const { entities, layers } = cad.state.drawing;
  return (
    <EntityCanvas
      surface={surface}
      entities={entities}
      layers={layers}
      snapOnly={false}
      isSelected={false}
      isPlain
    />
  );
}

export function DivisionLayer({ map, stage }: LayerProps) {
  const { panel } = map.division;
  return panel && <DivisionPreviewLayer panel={panel} stage={stage} />;
}

export function LotsLayer({ map, stage }: LayerProps) {
  const { applied } = map.division;
  return applied && <AppliedDivisionLayer applied={applied} stage={stage} />;
}
