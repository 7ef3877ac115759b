/*
 * Shows the sheets in which something is typed or asked: the distance of an offset, a typed
 * vertex, a text prompt and the question before a paper is made. What is open is decided outside,
 * by the offset in the state, the open panels, the editor's request and the question of the
 * outputs. A sheet answers with a command or a callback, and goes away when its source is cleared.
 * The one state kept here is whether the paper question has its coordinate entry open. A typed
 * vertex and a figure in question can also move the map, so that they are seen.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { entityLengthM } from '../../core/drawing/drawingGeometry';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { countOf, formatCadArea, formatCadLength } from '../../core/format/format';
import { computeRingArea } from '../../core/geometry/ringMeasures';
import type { LatLon } from '../../core/records';
import { frameInGround } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import { Button } from '../../ui/Button';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { hasCrossingSides } from '../division/cutting/crossingSides';
import type { OffsetRequest } from '../state/editorState';
import { applyOffset, cancelOffset, changeOffset, flipOffset } from '../state/offsetCommands';
import { settleAt } from '../state/placement';
import type { Editor } from '../state/useEditor';
import { addTypedVertex } from '../tools/outlineTool';
import type { CadOutputs, PaperQuestion } from '../useCadOutputs';
import { CogoEntrySheet } from './CogoEntrySheet';
import styles from './EditorSheets.module.css';
import { TextPromptSheet } from './EntryForm';
import type { CadPanels } from './useCadPanels';

interface EditorSheetsProps {
  surface: Surface;
  editor: Editor;
  panels: CadPanels;
  outputs: CadOutputs;
}

/** What is typed or asked about the drawing. */
export function EditorSheets({ surface, editor, panels, outputs }: EditorSheetsProps) {
  // The text prompt below has the request's title as its key, so a request with another title
  // starts as a new sheet, without any state left from the one before.
  const { state, run, request } = editor;
  const { offset, draft } = state;
  return (
    <>
      {offset && (
        <OffsetSheet
          offset={offset}
          onDistanceChange={(distanceText) => run(changeOffset({ distanceText }))}
          onFlip={() => run(flipOffset)}
          onConfirm={() => run(applyOffset)}
          onCancel={() => run(cancelOffset)}
        />
      )}
      {outputs.question && <PaperSheet surface={surface} question={outputs.question} />}
      {panels.isOpen('cogo') && (
        <CogoEntrySheet
          last={draft.at(-1)}
          lookedAt={surface.latest()}
          onClose={() => panels.close('cogo')}
          onAdd={(position, isCoordinate) => {
            // The vertex goes into the draft before the place is settled, as two commands in this
            // order. A position that the sheet does not report as a coordinate adds its vertex but
            // settles nothing.
            run(addTypedVertex(position));
            if (isCoordinate) run(settleAt(position));
            panels.close('cogo');
            showVertex(surface, position);
          }}
        />
      )}
      {request && (
        <TextPromptSheet
          key={request.title}
          {...request}
          onClose={editor.closeRequest}
          onAnswer={(text) => run(request.answer(text))}
        />
      )}
    </>
  );
}

/** Moves the view to a typed vertex that lies outside of it. */
function showVertex(surface: Surface, position: LatLon): void {
  // The order is that of `extentOf`: west, south, east, north. Longitudes and latitudes alternate,
  // so swapping two names would compare one with the other.
  const [west, south, east, north] = extentOf(surface.latest());
  const { lat, lon } = position;
  // A vertex on the border counts as inside, and the map then stays still, so typing a row of near
  // corners does not make it jump. No zoom is passed on, unlike for a figure in `PaperSheet`.
  if (lat < south || lat > north || lon < west || lon > east) surface.show(position);
}

/**
 * The distance travels as the text that was typed, so a half-written number stays in the field as
 * it is between two keystrokes.
 */
interface OffsetSheetProps {
  offset: OffsetRequest;
  onDistanceChange: (text: string) => void;
  onFlip: () => void;
  onConfirm: () => void;
  onCancel: () => void;
}

/** A bar without a backdrop: the parallel is seen, and the map moved, while it is open. */
export function OffsetSheet({ offset, onDistanceChange, onFlip, onConfirm, onCancel }: OffsetSheetProps) {
  // Going back means the same as Cancelar: the offset is given up, not applied.
  useBackGesture(onCancel);
  return (
    <form
      className={styles.sheet}
      aria-label="Offset (paralela)"
      onSubmit={(event) => {
        // A form that is submitted would otherwise load the page anew. Handling the submit, and
        // not a click, lets Enter in the distance field confirm as well as the button does.
        event.preventDefault();
        onConfirm();
      }}
    >
      <h2>
        Offset (paralela) · <small>prévia em ciano · lado {offset.side === 1 ? 'A' : 'B'}</small>
      </h2>
      <div className={styles.fields}>
        <input
          inputMode="decimal"
          placeholder="Distância (m)"
          aria-label="Distância (m)"
          autoComplete="off"
          value={offset.distanceText}
          onChange={(event) => onDistanceChange(event.target.value)}
        />
        <Button onClick={onFlip}>Inverter lado</Button>
      </div>
      <div className={styles.buttons}>
        <Button onClick={onCancel}>Cancelar</Button>
        <Button variant="primary" type="submit">
          Confirmar
        </Button>
      </div>
    </form>
  );
}

/** Asks before a paper is made whether this figure is meant, and where it lies. Without a backdrop: it is seen. */
export function PaperSheet({ surface, question }: { surface: Surface; question: PaperQuestion }) {
  // Two flags choose the buttons. With neither, Continuar calls `goOn`. With either, the main
  // button calls `goOnWithoutPlace` and Dizer onde fica opens the coordinate entry.
  // `hasPlaceOfOthers` adds Fica aqui, which also calls `goOn`, because there the position at hand
  // may be the right one.
  const { name, figure, hasRivals, lacksPlace, hasPlaceOfOthers, cancel } = question;
  // Kept apart from the question, so closing the coordinate entry leads back to this sheet and
  // does not cancel the paper.
  const [isPlacing, setPlacing] = useState(false);
  const { id, vertices } = figure;
  useBackGesture(cancel);
  // An effect event reads the newest vertices and view without being a dependency. The figure is
  // thus framed when the sheet opens and when another `id` is chosen, but not in each render,
  // which would pull the map away from a user who is moving it.
  const show = useEffectEvent(() => {
    const view = surface.latest();
    // This sheet carries `data-cad-bar` too, so it counts among the bars when the free ground is
    // measured. That needs the sheet to be in the document already, which holds inside an effect
    // but not during the render. If no frame is found, the view stays as it is.
    const frame = frameInGround(view, boxOfPlaces(vertices), measureFreeGround(view, '[data-cad-bar]'));
    if (frame) surface.show(frame, frame.zoom);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each figure that is chosen
  useEffect(() => show(), [id]);

  // A ring whose sides cross encloses no single area, so the warning takes the place of the
  // number. The length and the count of vertices are still shown.
  const area = hasCrossingSides(vertices) ? '⚠ Os lados se cruzam' : formatCadArea(computeRingArea(vertices));
  // With `||` an empty name falls through like a missing one, and the corner is called P1.
  const corner = vertices[0]?.name || 'P1';
  return (
    <section className={styles.sheet} aria-label={`${name} desta área?`} data-cad-bar>
      <h2>{name} desta área?</h2>
      <p>
        <strong>{area}</strong> · {formatCadLength(entityLengthM({ vertices, closed: true }))} ·{' '}
        {countOf(vertices.length, 'vértice')}
        {hasRivals && '. Para trocar, toque em outra área.'}
      </p>
      {lacksPlace && (
        <p>
          Ninguém disse ainda onde este desenho fica no terreno. Sem isso, os documentos saem só com
          distâncias, azimutes e área.
        </p>
      )}
      {hasPlaceOfOthers && (
        <p>
          Esta área foi desenhada numa grade vazia, ao lado de outro desenho. Ela fica mesmo aqui? Sem lugar,
          os documentos saem só com distâncias, azimutes e área.
        </p>
      )}
      <div className={styles.buttons}>
        <Button onClick={cancel}>Cancelar</Button>
        {(lacksPlace || hasPlaceOfOthers) && (
          <Button onClick={() => setPlacing(true)}>Dizer onde fica</Button>
        )}
        {hasPlaceOfOthers && <Button onClick={question.goOn}>Fica aqui</Button>}
        {lacksPlace || hasPlaceOfOthers ? (
          <Button variant="primary" onClick={question.goOnWithoutPlace}>
            Continuar sem lugar
          </Button>
        ) : (
          <Button variant="primary" onClick={question.goOn}>
            Continuar
          </Button>
        )}
      </div>
      {isPlacing && (
        <CogoEntrySheet
          placed={corner}
          last={undefined}
          lookedAt={surface.latest()}
          onClose={() => setPlacing(false)}
          onAdd={question.placeAt}
        />
      )}
    </section>
  );
}
