/*
 * Ties the CAD editor and the sheets of the division to the map's groups. Each sheet takes its
 * data from the groups and hands their methods to its component as handlers, keeping no state of
 * its own. Lots go on to the `lots` group together with the ring they were cut from and their
 * road.
 */
import { lazy, Suspense } from 'react';
import { frontEdgeOf } from '../../cad/division/cutting/cutAzimuth';
import { AppliedLotSheet } from '../../cad/division/map/AppliedLotSheet';
import { DivisionPanel } from '../../cad/division/panel/DivisionPanel';
import { PlanDataForm, type PlanForm } from '../../cad/division/plan/PlanDataForm';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { Progress } from '../../ui/Notice';
import type { MapGroups, SheetProps } from '../groups';
import { FramedGround } from '../view/FramedGround';
import styles from './CadSheets.module.css';

/**
 * Only the editor is loaded on demand; the components of the division are imported with this
 * module.
 */
const CadEditor = lazy(async () => ({ default: (await import('../../cad/CadEditor')).CadEditor }));

/** The CAD editor on the map's own ground. */
export function CadEditorSheet({ map: { cad, surface } }: { map: MapGroups }) {
  // `leave` is passed on bare, so the ring and its origin reach `useCadMode`, which decides there
  // whether the ring becomes the map's area. Without a kept state the editor gets no initial
  // drawing.
  return (
    <Suspense fallback={<Opening />}>
      <CadEditor
        surface={surface}
        initialDrawing={cad.state?.drawing}
        initialDraft={cad.state?.draft}
        onPersist={cad.keep}
        onImported={cad.begin}
        onBack={cad.leave}
      />
    </Suspense>
  );
}

/** Covers the map until the editor is loaded, so that early taps don't reach it. */
function Opening() {
  return (
    <div className={styles.opening}>
      <Progress label="Abrindo o Modo CAD…" />
    </div>
  );
}

/**
 * Every way out goes through `showDrawing`, which also ends the question. Closing the dialog
 * therefore counts as hiding the drawing.
 */
export function KeepDrawingDialog({ map: { cad } }: SheetProps) {
  return (
    <Dialog
      title="Manter o desenho no mapa?"
      onClose={() => cad.showDrawing(false)}
      actions={
        <>
          <Button onClick={() => cad.showDrawing(false)}>Esconder</Button>
          <Button variant="primary" onClick={() => cad.showDrawing(true)}>
            Manter no mapa
          </Button>
        </>
      }
    >
      <p>
        O desenho do Modo CAD pode continuar visível sobre o satélite. Ele fica salvo de qualquer forma —
        esconder não apaga nada.
      </p>
    </Dialog>
  );
}

/**
 * The ring comes from the panel and serves both the lots that are opened and the box that is
 * framed, so the two agree.
 */
export function DivisionSheet({ map: { division, lots, mode, surface } }: { map: MapGroups }) {
  const { panel } = division;
  if (!panel) return null;
  const { ring } = panel;
  return (
    <>
      <DivisionPanel
        panel={panel}
        onOpenLots={(named, road) => lots.openAll({ ring, lots: named, road })}
        // A tap beside a lot's label would otherwise move the boundary that was divided.
        onApplied={() => mode.set('pan')}
      />
      {/* Keeps the whole tract in view beside the panel. */}
      <FramedGround surface={surface} findBox={() => boxOfPlaces(ring)} />
    </>
  );
}

/**
 * The subject is a lot's index, which means something only with an applied division; without one
 * nothing is shown.
 */
export function LotSheet({ map: { division, lots }, subject: index }: SheetProps<number>) {
  const { applied } = division;
  if (!applied) return null;
  // This is the ring stored with the applied layer, not the area's present vertices, and the road
  // is found on that same ring from the stored parameters.
  const { parentVertices: ring, params } = applied.layer;
  return (
    <AppliedLotSheet
      applied={applied}
      index={index}
      onSendLot={(named, chosen) => lots.send({ ring, lots: named, road: frontEdgeOf(ring, params) }, chosen)}
    />
  );
}

/**
 * The drawing goes into the plan only while the user has it shown on the map; hidden, it is passed
 * as undefined.
 */
export function PlanFormSheet({ map: { cad }, subject: form }: SheetProps<PlanForm>) {
  return (
    <PlanDataForm
      form={form}
      onMake={(info) => void form.makePlan(info, cad.isDrawingShown ? cad.state?.drawing : undefined)}
    />
  );
}
