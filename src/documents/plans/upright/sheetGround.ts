import { buildGraticule, type Graticule } from './graticule';
import type { Backdrop, PlanSheetImage } from './sheetBackground';
import type { SheetFit } from './sheetFit';
import { describeSheetSystem, type SheetSystem } from './sheetSystem';

/** What the drawing of an upright sheet stands on. */
export interface SheetGround {
  fit: SheetFit;
  system: SheetSystem;
  graticule: Graticule;
  background?: PlanSheetImage;
  backdrop: Backdrop;
}

export function laySheetGround(
  fit: SheetFit,
  coordinateSystem: string,
  background: PlanSheetImage | undefined,
): SheetGround {
  const backdrop = background ? 'picture' : 'paper';
  return {
    fit,
    background,
    backdrop,
    system: describeSheetSystem(coordinateSystem, fit),
    graticule: buildGraticule(fit, backdrop),
  };
}
