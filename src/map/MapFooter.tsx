import { isTraced, nameRing } from '../core/ringVertex';
import { isSurveyors } from '../core/vertexSources';
import type { DrawnArea } from './drawing/useDrawnArea';
import type { MapGroups } from './groups';
import styles from './MapFooter.module.css';
import { chooseMode, modes } from './modes/modes';
import { describeSoughtTool } from './soughtTool';
import { UseAreaButton } from './UseAreaButton';
import type { MapMode } from './useMapMode';

/** The bar at the map's foot. It has the same height in every state, so that the buttons above it never move. */
export function MapFooter({ map }: { map: MapGroups }) {
  const { mode, area, project, features, stakeout } = map;
  // While the user is led to a target the tools are hidden, but not the modes: these are the way out.
  const isNavigating = mode.current === 'navigate';
  const isDrawn = area.vertices.length > 0;
  const isLed = isNavigating && (stakeout.target !== undefined || area.vertices.length < 3);
  // "Usar esta área" steps back beside a parcel's card, which has a main button of its own.
  const isHeldBack = features.selected !== undefined || isLed;
  return (
    <footer className={`${styles.footer} ${isHeldBack ? styles.heldBack : ''}`} data-map-control>
      {(!mode.areToolsHidden || isNavigating) && (
        <>
          <div className={styles.hintPlace}>
            <Hint map={map} />
          </div>
          <ModeBar map={map} />
        </>
      )}
      {(isDrawn || !mode.areToolsHidden) && (
        <p className={`${styles.caution} ${area.isCrossed ? styles.crossed : ''}`} role="status">
          {isDrawn && cautionOf(area)}
        </p>
      )}
      <UseAreaButton
        vertexCount={area.vertices.length}
        areaM2={area.areaM2}
        perimeterM={area.perimeterM}
        isBusy={project.isBusy}
        onUse={() => void project.begin()}
      />
    </footer>
  );
}

/** Where the outline comes from, and what it can't be used for. */
function cautionOf({ vertices, isCrossed }: DrawnArea): string {
  if (isCrossed) {
    return '⚠ Os lados se cruzam: a área calculada não é válida. Confira a ordem dos vértices.';
  }
  if (vertices.every(({ source = 'traced' }) => isSurveyors(source))) return nameRing(vertices);
  const origin = isTraced(vertices) ? 'Estimativa por satélite' : nameRing(vertices);
  return `${origin} — use como croqui · GNSS/RTK p/ documento oficial`;
}

/** What a tap does now; with a vertex selected also the button that deselects it. */
function Hint({ map }: { map: MapGroups }) {
  const { area, mode } = map;
  const text = describeSoughtTool(map) ?? modes[mode.current].hint(map);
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

function ModeBar({ map }: { map: MapGroups }) {
  return (
    <div className={styles.modes} role="toolbar" aria-label="Modo do mapa">
      {(Object.keys(modes) as MapMode[]).map((mode) => {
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
