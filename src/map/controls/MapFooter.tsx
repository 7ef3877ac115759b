/*
 * Draws the map's foot: the hint, the choice of mode, a caution about the outline and the main
 * button that turns an area into a project. `MapFooter` first finds which area is meant, a feature
 * or the user's own drawing, and brings both to the same shape of vertices and size. The caution
 * and the button then work from that one value, while a press is routed by the kind of area.
 * `arrangeFooter` decides which parts are there.
 */
import { useMemo } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { countOf } from '../../core/format/format';
import { outlineOfFeature } from '../../registries/card/featureOutline';
import { useRestingView } from '../../surface/useSurfaceView';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { findMeantArea, showDrawnArea } from '../drawing/meantArea';
import { describeOutline, describeSize, measureArea } from '../drawing/measureArea';
import type { DrawnArea } from '../drawing/useDrawnArea';
import type { MapGroups } from '../groups';
import { chooseMode, modes } from '../modes/modes';
import { describeSoughtTool, type MapMode } from '../useMapMode';
import { arrangeFooter } from './arrangeControls';
import styles from './MapFooter.module.css';

/** The bar at the map's foot. It has the same height in every state, so that the buttons above it never move. */
export function MapFooter({ map }: { map: MapGroups }) {
  const { project, parcels } = map;
  // Which area is in sight changes when the map is moved.
  useRestingView(map.surface);
  // Must be found anew at each render, as the answer depends on the view; the kinds told apart
  // here are "feature", "away" and the rest.
  const meant = findMeantArea(map);
  const feature = meant.kind === 'feature' ? meant.feature : undefined;
  // Outline and size are worked out again only when another feature object is meant, not at each
  // move of the map.
  const imported = useMemo(() => feature && describeFeature(feature), [feature]);
  // A meant feature wins over the drawing, even if its outline had no vertices, since the
  // described object itself is what counts.
  const area = imported ?? map.area;
  // A feature goes to the parcels. A drawing out of sight is only brought into view, so a project
  // begins with a later press, once the drawing is no longer "away".
  const use = () => {
    if (feature) parcels.use(feature);
    else if (meant.kind === 'away') showDrawnArea(map);
    else void project.begin();
  };
  const { hasModes, hasCaution, isAreaOffered } = arrangeFooter(map);
  // Corners are asked for only where a tap sets one.
  const isAreaMeant = area.vertices.length > 0 || map.mode.current === 'draw';
  // When no area is offered or meant, the button is still rendered and only the footer's class
  // changes.
  return (
    <footer
      className={`${styles.footer} ${isAreaOffered && isAreaMeant ? '' : styles.heldBack}`}
      data-map-control
    >
      {hasModes && (
        <>
          <div className={styles.hintPlace}>
            <Hint map={map} />
          </div>
          <ModeBar map={map} />
        </>
      )}
      {hasCaution && (
        <p className={`${styles.caution} ${area.size.isCrossed ? styles.crossed : ''}`} role="status">
          {area.vertices.length > 0 && describeOutline(area.vertices, area.size)}
        </p>
      )}
      <UseAreaButton area={area} isBusy={project.isBusy} isAway={meant.kind === 'away'} onUse={use} />
    </footer>
  );
}

/**
 * Gives a feature the two fields that the caution and the button read from a drawn area.
 */
function describeFeature(feature: PublicFeature) {
  const vertices = outlineOfFeature(feature);
  return { vertices, size: measureArea(vertices) };
}

/** What a tap does now; with a vertex selected also the button that deselects it. */
function Hint({ map }: { map: MapGroups }) {
  const { area, mode } = map;
  // A sought tool's text comes before the hint of the current mode.
  const text = describeSoughtTool(map) ?? modes[mode.current].hint(map);
  // The deselecting button belongs to the edit mode alone; in any other mode a selected vertex
  // leaves the plain hint.
  if (mode.current !== 'edit' || area.selected === undefined) return <p className={styles.hint}>{text}</p>;
  return (
    <div className={styles.vertex}>
      {text}
      <button type="button" aria-label="Fechar painel" onClick={() => area.select()}>
        ×
      </button>
    </div>
  );
}

/**
 * The buttons stand in the order of the keys in `modes`, so a new mode there appears here by
 * itself.
 */
function ModeBar({ map }: { map: MapGroups }) {
  return (
    <div className={styles.modes} role="toolbar" aria-label="Modo do mapa">
      {(Object.keys(modes) as MapMode[]).map((mode) => {
        // A mode without a title shows its label as one; without a tone, the current button gets
        // only the common class.
        const { label, title = label, icon: Icon, tone = '' } = modes[mode];
        const isCurrent = map.mode.current === mode;
        return (
          <button
            key={mode}
            type="button"
            className={isCurrent ? `${styles.current} ${styles[tone] ?? ''}` : ''}
            aria-label={label}
            title={title}
            data-sought={mode === map.mode.sought || undefined}
            aria-pressed={isCurrent}
            onClick={() => chooseMode(map, mode)}
          >
            <Icon size={20} aria-hidden="true" />
            {label}
          </button>
        );
      })}
    </div>
  );
}

interface UseAreaButtonProps {
  /**
   * Kept to two fields so that a described feature fits as well as a whole `DrawnArea`.
   */
  area: Pick<DrawnArea, 'vertices' | 'size'>;
  isBusy: boolean;
  /** It is out of sight: the button leads there first. */
  isAway: boolean;
  onUse: () => void;
}

/** The one main action of the map: the area in sight becomes a project. */
export function UseAreaButton({ area: { vertices, size }, isBusy, isAway, onUse }: UseAreaButtonProps) {
  const vertexCount = vertices.length;
  // Fewer than three corners keep the button disabled, and the missing ones are shown instead of
  // the size. Being busy comes before both.
  const isClosed = vertexCount >= 3;
  return (
    <button type="button" className={styles.useArea} disabled={isBusy || !isClosed} onClick={onUse}>
      {isBusy && <strong>Processando…</strong>}
      {!isBusy && !isClosed && <MissingCorners vertexCount={vertexCount} />}
      {!isBusy && isClosed && (
        <>
          <span>{describeSize(size)}</span>
          <strong>{isAway ? 'Ver a área desenhada →' : 'Usar esta área →'}</strong>
        </>
      )}
      <SpokenOnly>{isAway ? 'Ver a área desenhada' : 'Usar esta área como projeto'}</SpokenOnly>
    </button>
  );
}

/** A lit dot for each corner that is there. */
function MissingCorners({ vertexCount }: { vertexCount: number }) {
  // Rendered only below three corners, so the number asked for is 1 to 3: with two set, two dots
  // are lit and one "ponto" is missing.
  return (
    <>
      <span className={styles.dots} aria-hidden="true">
        {[0, 1, 2].map((dot) => (
          <i key={dot} className={dot < vertexCount ? styles.lit : ''} />
        ))}
      </span>
      <strong>Adicione {countOf(3 - vertexCount, 'ponto')}</strong>
    </>
  );
}
