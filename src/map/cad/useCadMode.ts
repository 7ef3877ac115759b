import { useRef, useState } from 'react';
import type { OutlineOrigin } from '../../cad/CadEditor';
import type { CadState } from '../../cad/drawing/cadModel';
import { loadKeptDrawing } from '../../cad/drawing/keptDrawing';
import { isRingWithin } from '../../cad/state/findOutline';
import type { LatLon, ParsedData } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { outlineOfFeature } from '../../registries/card/featureOutline';
import type { Surface } from '../../surface/surface';
import type { BaseGroups } from '../baseGroups';
import { isInSight } from '../drawing/meantArea';
import { recordMapUsage } from '../usage';
import { findFirstView, mapZoomRange } from '../view/firstView';

export interface CadMode {
  /** The editor lies over the map. */
  isOpen: boolean;
  /** What was drawn in it last. */
  state?: CadState;
  /** The user wants to see the drawing on the map. */
  isDrawingShown: boolean;
  /** The editor was left, and the user is asked whether the drawing stays. */
  isAsking: boolean;
  open: () => void;
  /** Closes the editor; the outline drawn in it becomes the map's area. */
  leave: (ring?: RingVertex[], origin?: OutlineOrigin) => void;
  showDrawing: (isShown: boolean) => void;
  keep: (state: CadState) => void;
  /** Begins a project from the outline drawn in the editor. */
  begin: (survey: ParsedData) => void;
}

/** Whether the map still shows the whole country, as when it opens without anything to show. */
const isFarthest = (surface: Surface) => surface.latest().zoom === mapZoomRange.min;

const partText = 'O que você desenhou no Modo CAD fica dentro da área do mapa. Isso toma o lugar dela?';

export function useCadMode(
  { surface, area, features }: Pick<BaseGroups, 'surface' | 'area' | 'features'>,
  { state, keep, begin }: Pick<CadMode, 'state' | 'keep' | 'begin'>,
): CadMode {
  const [isOpen, setOpen] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const [isDrawingShown, setDrawingShown] = useState(false);
  /** What the editor handed over last: the same figure, corrected, replaces it without asking the user. */
  const handedOver = useRef<{ ring: readonly LatLon[]; id?: string }>(undefined);
  return {
    isOpen,
    state,
    isDrawingShown,
    isAsking,
    keep(kept) {
      keep(kept);
      // Drawings of other properties needn't be asked about, nor the land between them.
      const { entities } = kept.drawing;
      if (!entities.some(({ vertices }) => isInSight(vertices, surface.latest()))) setAsking(false);
    },
    begin,
    open() {
      recordMapUsage('cad_mode_overlay', 'open', 'Modo CAD no satelite');
      const last = state ?? loadKeptDrawing();
      if (last?.drawing.entities.length && !last.drawing.unplacedAt && isFarthest(surface))
        surface.show(last.center, last.zoom);
      setAsking(false);
      setOpen(true);
    },
    leave(ring, origin) {
      setOpen(false);
      setAsking(true);
      const { vertices, takenFrom } = area.latest();
      const isHandedOver = vertices === handedOver.current?.ring;
      const isSame = isHandedOver && handedOver.current?.id === origin?.id;
      if (!ring) return;
      const isWithin = (around: readonly LatLon[]) => around.length >= 3 && isRingWithin(ring, around);
      const isPart = !isSame && isWithin(vertices);
      const properties = features.imported.filter(({ isUsableAsProject }) => isUsableAsProject);
      const isHouse =
        !origin?.isPerimeter && (isPart || properties.some((feature) => isWithin(outlineOfFeature(feature))));
      const hasArea = vertices.length > 0 || properties.length > 0;
      // Neither an old drawing that was only looked at nor a house takes the place of the area on the map.
      if (isHouse || (origin?.isOld && (hasArea || !isInSight(ring, surface.latest())))) return;
      const take = () => {
        handedOver.current = { ring, id: origin?.id };
        area.replace(ring, takenFrom);
        showRing(surface, ring);
      };
      if (isPart) area.makeRoom(take, partText);
      else if (isHandedOver) take();
      else area.makeRoom(take);
    },
    showDrawing(isShown) {
      setDrawingShown(isShown);
      setAsking(false);
    },
  };
}

/** Moves the map to the ring, unless a part of it is in view already. */
function showRing(surface: Surface, ring: readonly LatLon[]): void {
  const view = surface.latest();
  if (isInSight(ring, view) && !isFarthest(surface)) return;
  const frame = findFirstView({ ...view, features: [], vertices: ring });
  surface.show(frame, frame.zoom);
}
