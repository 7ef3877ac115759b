/*
 * Shows the area, perimeter and vertex count of the chosen figure, and lets the user go on, cancel
 * or first say where it lies. When the sheet appears, and again when the figure's id changes, the
 * view is moved to that figure. The answers leave through the callbacks in `question`; the only
 * state kept here is whether the entry for the place is open.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { entityLengthM } from '../../core/drawingGeometry';
import { countOf, formatCadArea, formatCadLength } from '../../core/format';
import { boxOfPlaces } from '../../core/lonLatBox';
import { computeRingArea } from '../../core/ringMeasures';
import { frameInGround } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { Button } from '../../ui/Button';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { hasCrossingSides } from '../division/crossingSides';
import type { PaperQuestion } from '../useCadOutputs';
import { CogoEntrySheet } from './CogoEntrySheet';
import styles from './OffsetSheet.module.css';

/** Asks before a paper is made whether this figure is meant, and where it lies. Without a backdrop: it is seen. */
export function PaperSheet({ surface, question }: { surface: Surface; question: PaperQuestion }) {
  const { name, figure, hasRivals, lacksPlace, goOn, placeAt, cancel } = question;
  const [isPlacing, setPlacing] = useState(false);
  const { id, vertices } = figure;
  useBackGesture(cancel);
  // An effect event sees the surface and vertices of the latest render without being a dependency.
  // So the view moves once for each id, and does not jump back on other renders while the user
  // moves the map.
  const show = useEffectEvent(() => {
    const view = surface.latest();
    // Effects run after the page is updated, so this sheet, which carries `data-cad-bar` itself,
    // is already there when the free ground is measured.
    const frame = frameInGround(view, boxOfPlaces(vertices), measureFreeGround(view, '[data-cad-bar]'));
    // Without a frame the view stays where it is.
    if (frame) surface.show(frame, frame.zoom);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each figure that is chosen
  useEffect(() => show(), [id]);

  // Where sides cross, the warning takes the place of the area; perimeter and vertex count are
  // still shown.
  const area = hasCrossingSides(vertices) ? '⚠ Os lados se cruzam' : formatCadArea(computeRingArea(vertices));
  // With `||` an empty name falls back to P1 as well, which `??` would let through.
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
      <div className={styles.buttons}>
        <Button onClick={cancel}>Cancelar</Button>
        {lacksPlace && <Button onClick={() => setPlacing(true)}>Dizer onde fica</Button>}
        <Button variant="primary" onClick={goOn}>
          {lacksPlace ? 'Continuar sem lugar' : 'Continuar'}
        </Button>
      </div>
      {isPlacing && (
        <CogoEntrySheet
          placed={corner}
          last={undefined}
          lookedAt={surface.latest()}
          onClose={() => setPlacing(false)}
          onAdd={placeAt}
        />
      )}
    </section>
  );
}
