/*
 * Draws the controls that fit a plan image onto the map: a full panel while it is being placed,
 * and a small bar with opacity alone while it is traced. The plan itself lives in the state handed
 * in as `plan`. Each control works out a new value from the overlay of the current render and
 * passes just the changed fields to `change`, so the parts hold no state of their own. The panel
 * also shifts the map when a new plan opens, and takes that shift back when it closes.
 */
import {
  ArrowDown,
  ArrowLeft,
  ArrowRight,
  ArrowUp,
  Check,
  Crosshair,
  type LucideIcon,
  Move,
  RotateCcw,
  RotateCw,
  X,
  ZoomIn,
  ZoomOut,
} from 'lucide-react';
import { useEffectEvent, useLayoutEffect } from 'react';
import { localProjection } from '../../core/geometry/localPlane';
import { centerInGround, middleOfGround } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { centerOn, isSamePlace } from '../../surface/view';
import { Button } from '../../ui/Button';
import { RangeInput } from '../../ui/fields/RangeInput';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import type { MapGroups } from '../groups';
import styles from './ImageOverlayPanel.module.css';
import type { ImageOverlayState, MapImageOverlay } from './useImageOverlay';

/** What one press of a button changes: the place and the size by shares of the plan's width, and its turn. */
const moveShare = 0.04;
/**
 * Added to or taken from 1 as a factor, so a press up and a press down don't cancel out exactly:
 * 100 m grows to 108 m, then shrinks to 99.36 m.
 */
const scaleShare = 0.08;
const turnDeg = 2;

interface PlanProps {
  overlay: MapImageOverlay;
  change: ImageOverlayState['change'];
}

/** Places a scanned plan over the picture: how opaque, how large, turned how, and where. */
export function ImageOverlayPanel({ map: { plan, surface } }: { map: MapGroups }) {
  const { overlay, placing, change } = plan;
  const isDragged = placing?.isDragged ?? false;
  useBackGesture(plan.closePanel);
  useNewPlanInView(surface, plan);
  // The hooks stand above this return because React needs the same hooks in the same order at each
  // render, with or without a plan.
  if (!overlay) return null;
  const center = () => {
    const view = surface.latest();
    // Here the plan moves and the map stays, the reverse of what happens when a new plan opens.
    // The free ground is measured at the press, so it fits the view of that moment.
    change(middleOfGround(view, measureFreeGround(view)));
  };
  return (
    <section className={styles.panel} aria-label="Planta sobreposta" data-map-control>
      <header>
        <div>
          <h2>Planta sobreposta</h2>
          <p>Georreferencie e redesenhe por cima</p>
        </div>
        <PadButton icon={Check} label="Concluir ajuste" onClick={plan.closePanel} />
        <PadButton icon={X} label="Remover imagem" onClick={plan.remove} />
      </header>
      <div className={styles.pads}>
        <div className={styles.settings}>
          <Opacity opacity={overlay.opacity} onChange={change} />
          <SizeAndTurn overlay={overlay} change={change} />
        </div>
        <Place overlay={overlay} change={change} onCenter={center} />
      </div>
      <div className={styles.actions}>
        <Button
          variant={isDragged ? 'primary' : 'secondary'}
          aria-pressed={isDragged}
          onClick={() => plan.setDragged(!isDragged)}
        >
          {isDragged ? 'Arrastando — toque para travar' : 'Arrastar imagem com o dedo'}
        </Button>
        <Button onClick={center}>Centralizar a planta aqui</Button>
      </div>
      <p className={styles.note}>
        Posicione com o mapa, as setas ou arrastando a imagem; ajuste escala/giro. Trave o arraste antes de
        desenhar os vértices por cima.
      </p>
    </section>
  );
}

/** A plan that was just opened would lie half under the panel: the map moves until that closes. */
function useNewPlanInView(surface: Surface, { overlay, placing }: ImageOverlayState): void {
  // An effect event reads the current overlay and surface without making them dependencies of the
  // effect that calls it.
  const showNew = useEffectEvent(() => {
    // A plan that is not new leaves the map where the user has it, and then there is nothing to
    // undo on closing.
    if (!overlay || !placing?.isNew) return undefined;
    const before = surface.latest();
    surface.show(centerInGround(centerOn(before, overlay), measureFreeGround(before)));
    // Read back from the surface after the move, so that the comparison on closing is with what
    // the surface really took over.
    const shown = surface.latest();
    return () => {
      // The former view returns only if the map still lies where this effect put it. Once the user
      // has moved it, closing the panel must not pull it away.
      if (isSamePlace(surface.latest(), shown)) surface.show(before);
    };
  });
  // The empty list ties the move to the panel's mounting, and a layout effect makes it before the
  // browser paints. The function that `showNew` returns becomes the cleanup, which runs when the
  // panel unmounts.
  useLayoutEffect(() => showNew(), []);
}

function SizeAndTurn({ overlay: { widthM, rot }, change }: PlanProps) {
  const resize = (share: number) => change({ widthM: widthM * (1 + share) });
  const turn = (degrees: number) => change({ rot: rot + degrees });
  return (
    <>
      <div role="group" aria-label="ESCALA">
        <span>ESCALA</span>
        <PadButton icon={ZoomOut} label="Diminuir escala" onClick={() => resize(-scaleShare)} />
        <PadButton icon={ZoomIn} label="Aumentar escala" onClick={() => resize(scaleShare)} />
      </div>
      <div role="group" aria-label="GIRO">
        <span>GIRO</span>
        <PadButton icon={RotateCcw} label="Girar para esquerda" onClick={() => turn(-turnDeg)} />
        <PadButton icon={RotateCw} label="Girar para direita" onClick={() => turn(turnDeg)} />
      </div>
    </>
  );
}

function Place({ overlay, change, onCenter }: PlanProps & { onCenter: () => void }) {
  // The step follows the plan's present width: 8 m for a plan 200 m wide, and less after it was
  // made smaller.
  const stepM = overlay.widthM * moveShare;
  // Takes -1, 0 or 1 for each direction. The steps follow north and east on the ground, so the
  // plan's own turn doesn't change where an arrow leads.
  const moveBy = (north: number, east: number) => {
    const ground = localProjection(overlay.lon, overlay.lat);
    // The offset is in metres, x to the east and y to the north, and comes back as longitude
    // first, then latitude.
    const [lon, lat] = ground.inverse({ x: east * stepM, y: north * stepM });
    change({ lat, lon });
  };
  return (
    <div className={styles.cross} role="group" aria-label="Mover">
      <PadButton icon={ArrowUp} label="Mover para cima" onClick={() => moveBy(1, 0)} />
      <PadButton icon={ArrowLeft} label="Mover para a esquerda" onClick={() => moveBy(0, -1)} />
      <PadButton icon={Crosshair} label="Centralizar no centro do mapa" onClick={onCenter} />
      <PadButton icon={ArrowRight} label="Mover para a direita" onClick={() => moveBy(0, 1)} />
      <PadButton icon={ArrowDown} label="Mover para baixo" onClick={() => moveBy(-1, 0)} />
    </div>
  );
}

/**
 * Opacity is a share from 0.1 to 1, so the slider can't make the plan vanish. The label rounds
 * because a product such as 0.55 × 100 isn't exact in floating point.
 */
function Opacity({ opacity, onChange }: { opacity: number; onChange: ImageOverlayState['change'] }) {
  return (
    <div className={styles.opacity}>
      <span>Opacidade</span>
      <RangeInput
        min={0.1}
        max={1}
        step={0.05}
        value={opacity}
        aria-label="Opacidade da imagem"
        onChange={(next) => onChange({ opacity: next })}
      />
      <output>{Math.round(opacity * 100)}%</output>
    </div>
  );
}

/** Shown while the plan is traced: its opacity, and the way back to its panel. */
export function ImageOverlayBar({ plan }: { plan: ImageOverlayState }) {
  if (!plan.overlay) return null;
  return (
    <div className={styles.bar}>
      <Opacity opacity={plan.overlay.opacity} onChange={plan.change} />
      <PadButton icon={Move} label="Ajustar planta" onClick={plan.openPanel} />
    </div>
  );
}

/**
 * With only an icon to see, the label serves as both the accessible name and the tooltip; the icon
 * itself is hidden from screen readers.
 */
function PadButton({ icon: Icon, label, onClick }: { icon: LucideIcon; label: string; onClick: () => void }) {
  return (
    <button type="button" className={styles.pad} aria-label={label} title={label} onClick={onClick}>
      <Icon size={20} aria-hidden="true" />
    </button>
  );
}
