import { useMemo } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { outlineOfFeature } from '../../registries/featureOutline';
import { useRestingView } from '../../surface/useSurfaceView';
import { describeOutline } from '../drawing/areaTexts';
import { findMeantArea, showDrawnArea } from '../drawing/meantArea';
import { measureArea } from '../drawing/measureArea';
import type { MapGroups } from '../groups';
import { chooseMode, modes } from '../modes/modes';
import { describeSoughtTool } from '../soughtTool';
import type { MapMode } from '../useMapMode';
import { arrangeFooter } from './arrangeControls';
import styles from './MapFooter.module.css';
import { UseAreaButton } from './UseAreaButton';

/** The bar at the map's foot. It has the same height in every state, so that the buttons above it never move. */
export function MapFooter({ map }: { map: MapGroups }) {
  const { project, parcels } = map;
  // Which area is in sight changes when the map is moved.
  useRestingView(map.surface);
  const meant = findMeantArea(map);
  const feature = meant.kind === 'feature' ? meant.feature : undefined;
  const imported = useMemo(() => feature && describeFeature(feature), [feature]);
  const area = imported ?? map.area;
  const use = () => {
    if (feature) parcels.use(feature);
    else if (meant.kind === 'away') showDrawnArea(map);
    else void project.begin();
  };
  const { hasModes, hasCaution, isAreaOffered } = arrangeFooter(map);
  return (
    <footer className={`${styles.footer} ${isAreaOffered ? '' : styles.heldBack}`} data-map-control>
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

function describeFeature(feature: PublicFeature) {
  const vertices = outlineOfFeature(feature);
  return { vertices, size: measureArea(vertices) };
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
