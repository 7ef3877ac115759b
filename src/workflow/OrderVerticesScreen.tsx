/*
 * Lets the user put the boundary vertices in walking order, rename them, turn the direction and
 * drop a repeated one. The vertex list belongs to the parent; moves, renames and turns all send a
 * complete new list through onChangeVertices, while dropping is left to onDropRepeated. The labels
 * P1, P2 and so on come from the position, so they change with each move, whereas names and ids
 * travel with the vertex. When a row moves, the hook at the end notes where the tapped button
 * stood and, after the new order is drawn, scrolls the page by the difference.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import { formatCentimetres } from '../core/format/format';
import { computeSideDistance, findShortSide } from '../core/geometry/ringGeometry';
import type { SurveyPoint } from '../core/records';
import { findRepeatedVertex } from '../project/surveyChanges';
import { coincidentVertexDistance } from '../quality/ringFaults';
import { Button } from '../ui/Button';
import { PolygonPreview } from '../ui/drawing/PolygonPreview';
import { Notice } from '../ui/Notice';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import { AutoRenamePanel } from './AutoRenamePanel';
import { DirectionChoice } from './DirectionChoice';
import { InlineRename } from './InlineRename';
import styles from './OrderVerticesScreen.module.css';
import { PlaneCoordinates } from './PlaneCoordinates';
import { renamePoint } from './pointNames';

/**
 * Sides and vertices are addressed by position in the current list, so a side number is valid only
 * for the vertices it was found in.
 */
interface OrderVerticesScreenProps {
  vertices: SurveyPoint[];
  onChangeVertices: (vertices: SurveyPoint[]) => void;
  /** Takes out the vertex that makes this side one without length. */
  onDropRepeated: (side: number) => void;
  onNext: () => void;
  onBack: () => void;
}

/** The chosen vertices in the order in which the boundary is walked. */
export function OrderVerticesScreen({
  vertices,
  onChangeVertices,
  onDropRepeated,
  onNext,
  onBack,
}: OrderVerticesScreenProps) {
  const followMovedRow = useFollowMovedRow();
  // Undefined for an empty list, in which case the rename panel and the closing line are left out.
  const first = vertices[0];
  // Of a triangle no vertex can go.
  const repeatedSide = vertices.length > 3 ? findShortSide(vertices, coincidentVertexDistance) : undefined;
  // The repeated side is compared with undefined below, because a plain truth test would miss a
  // side numbered 0.
  return (
    <WizardScreen
      title="Ordenar Vértices"
      subtitle="Organize na sequência de campo — o polígono fecha em P1"
      onBack={onBack}
      footer={
        <Button variant="primary" block onClick={onNext}>
          Preencher Dados do Imóvel →
        </Button>
      }
    >
      <p className={styles.hint}>
        Organize os pontos no sentido horário ou anti-horário percorrendo o perímetro.
      </p>
      <PolygonPreview vertices={vertices} />
      {repeatedSide !== undefined && (
        <RepeatedVertex vertices={vertices} side={repeatedSide} onDrop={() => onDropRepeated(repeatedSide)} />
      )}
      <DirectionChoice
        vertices={vertices}
        hasRepeated={repeatedSide !== undefined}
        onChangeVertices={onChangeVertices}
      />
      {first && <AutoRenamePanel points={vertices} onChange={onChangeVertices} />}
      <WindowedList
        items={vertices}
        idOf={({ id }) => id}
        estimateHeight={() => 122}
        renderItem={(vertex, index) => (
          <VertexRow
            vertex={vertex}
            index={index}
            count={vertices.length}
            onRename={(name) => onChangeVertices(renamePoint(vertices, vertex.id, name))}
            onMove={(target, button) => {
              // Must measure while the old order is still on the page; after the change the
              // button's former place would be lost.
              followMovedRow(button);
              onChangeVertices(swapVertices(vertices, index, target));
            }}
          />
        )}
      />
      {first && (
        <p className={styles.closing}>
          <span className={styles.closingBadge}>P1</span>
          <span>Fecha em P1 — {first.name}</span>
        </p>
      )}
    </WizardScreen>
  );
}

/**
 * The side must come from the same vertices, since its two ends are looked up in them.
 */
interface RepeatedVertexProps {
  vertices: SurveyPoint[];
  side: number;
  onDrop: () => void;
}

/** Collectors end a ring with its first point again; every document would name a side of 0 m. */
function RepeatedVertex({ vertices, side, onDrop }: RepeatedVertexProps) {
  // Both are indexes from 0, hence the + 1 in the texts. The length is needed because the closing
  // side runs from the last vertex back to the first.
  const { kept, repeated } = findRepeatedVertex(side, vertices.length);
  // The distance only picks the wording: above 0 it is given in centimetres, at exactly 0 the two
  // are called the same point.
  const distance = computeSideDistance(vertices[kept]!, vertices[repeated]!);
  return (
    <Notice tone="warn">
      <p className={styles.repeated}>
        P{repeated + 1} repete P{kept + 1}:{' '}
        {distance > 0 ? `estão a ${formatCentimetres(distance)} um do outro.` : 'é o mesmo ponto.'}
      </p>
      <Button block onClick={onDrop}>
        Tirar P{repeated + 1} do perímetro
      </Button>
    </Notice>
  );
}

/**
 * Exchanges two vertices in a new array and leaves the given one as it is, so that the parent sees
 * a change of identity.
 */
function swapVertices(vertices: readonly SurveyPoint[], index: number, target: number): SurveyPoint[] {
  const [one, other] = [vertices[index], vertices[target]];
  // For [A, B, C] with index 1 and target 2, the first step gives [A, C, C] and the second [A, C,
  // B]; both vertices are read beforehand, so B is not lost. A target outside the list yields a
  // plain copy. The check also matters for -1, which with() would count from the end.
  return one && other ? vertices.with(index, other).with(target, one) : [...vertices];
}

interface VertexRowProps {
  vertex: SurveyPoint;
  index: number;
  count: number;
  onRename: (name: string) => void;
  /**
   * The target is an index from 0, one above or below the row's own. The button goes along so that
   * the page can follow it.
   */
  onMove: (target: number, button: HTMLButtonElement) => void;
}

/**
 * The first row cannot go up and the last cannot go down, so the targets stay within the list.
 * Each button's data-moves joins direction and vertex id, not the position, so the same button can
 * be found again after the row has moved.
 */
function VertexRow({ vertex, index, count, onRename, onMove }: VertexRowProps) {
  return (
    <div className={styles.vertex}>
      <span className={styles.badge}>P{index + 1}</span>
      <div className={styles.text}>
        <InlineRename value={vertex.name} onChange={onRename} />
        <PlaneCoordinates point={vertex} />
      </div>
      <div className={styles.moves}>
        <button
          type="button"
          data-taps="each"
          data-moves={`up ${vertex.id}`}
          aria-label={`Mover P${index + 1} para cima`}
          disabled={index === 0}
          onClick={(event) => onMove(index - 1, event.currentTarget)}
        >
          <ChevronUp size={24} aria-hidden="true" />
        </button>
        <button
          type="button"
          data-taps="each"
          data-moves={`down ${vertex.id}`}
          aria-label={`Mover P${index + 1} para baixo`}
          disabled={index === count - 1}
          onClick={(event) => onMove(index + 1, event.currentTarget)}
        >
          <ChevronDown size={24} aria-hidden="true" />
        </button>
      </div>
    </div>
  );
}

/**
 * Scrolls with a row that a tap has moved, so that its button stays under the finger and keeps the focus: a
 * vertex goes a long way by tapping on. Call it with the tapped button, which names itself in `data-moves`.
 */
export function useFollowMovedRow(): (button: HTMLButtonElement) => void {
  // A ref and not state: noting the tap must not cause a render by itself, and the value has to
  // last until the render that the move brings.
  const tapped = useRef<{ name: string; top: number }>(undefined);
  // Has no dependency list, so it runs after every render of the screen and mostly returns at
  // once. As a layout effect it corrects the scroll before the browser paints, so the row is not
  // seen jumping.
  useLayoutEffect(() => {
    if (!tapped.current) return;
    const { name, top } = tapped.current;
    // Cleared before anything else, so that one tap scrolls once and later renders leave the page
    // alone.
    tapped.current = undefined;
    // Looked up anew, as the element that was tapped may have been replaced. The escape keeps
    // quotes or backslashes in an id from breaking the selector.
    const button = document.querySelector<HTMLElement>(`[data-moves="${CSS.escape(name)}"]`);
    // A windowed list need not have the row in the document; then neither scroll nor focus is
    // touched.
    if (!button) return;
    // A button that stood at 300 and now stands at 422 gives 122; after scrolling by that it is at
    // 300 again. Instant overrides smooth scrolling set by a style, which would let the button
    // slide away from the finger.
    scrollBy({ top: button.getBoundingClientRect().top - top, behavior: 'instant' });
    // Focusing may scroll by itself, which would undo the exact correction just made.
    button.focus({ preventScroll: true });
  });
  return (button) => {
    // The top is measured against the viewport, as in the effect, so the two values can be
    // subtracted.
    tapped.current = { name: button.dataset.moves ?? '', top: button.getBoundingClientRect().top };
  };
}
