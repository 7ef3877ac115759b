/*
 * Draws the top bar from the arrangement it is given. A reviewed feature replaces the whole usual
 * bar; otherwise the way out and the switch for the tools are there, with the search and the tool
 * row as the arrangement allows. Presses and searches are recorded as usage before they act on the
 * mode or the surface.
 */
import { SlidersVertical } from 'lucide-react';
import type { Surface } from '../../surface/surface';
import { BackButton } from '../../ui/BackButton';
import type { MapGroups } from '../groups';
import styles from '../map.module.css';
import { MapSearchBox } from '../search/MapSearchBox';
import { SurveyHead } from '../temporal/SurveyPanels';
import { recordMapUsage } from '../usage';
import type { ControlsArrangement } from './arrangeControls';
import { ToolRow } from './ToolRow';

interface MapHeaderProps {
  map: MapGroups;
  arrangement: ControlsArrangement;
  onBack: () => void;
}

/** The way out, the search and the row of tools; a review has its name and its tools in one line. */
export function MapHeader({ map, arrangement, onBack }: MapHeaderProps) {
  const { reviewed, hasToolRow, isGroundFree } = arrangement;
  // This comes first and ignores `hasToolRow`: a review has its tool row in any case, but no back
  // button, search or switch from here.
  if (reviewed) {
    return (
      <div className={`${styles.bar} ${styles.review}`} data-map-control>
        <SurveyHead survey={map.survey} surface={map.surface} feature={reviewed} />
        <ToolRow map={map} />
      </div>
    );
  }
  return (
    <>
      <div className={styles.bar} data-map-control>
        <BackButton onClick={onBack} />
        {isGroundFree && <PlaceSearch surface={map.surface} />}
        <ToolsSwitch map={map} />
      </div>
      {hasToolRow && <ToolRow map={map} />}
    </>
  );
}

function ToolsSwitch({ map: { mode } }: { map: MapGroups }) {
  const areHidden = mode.areToolsHidden;
  const name = areHidden ? 'Mostrar ferramentas' : 'Ocultar ferramentas';
  return (
    <button
      type="button"
      aria-label={name}
      title={name}
      onClick={() => {
        // `areHidden` is the state before the press, so hidden tools are recorded as "show" and
        // then `hideTools(false)` is called.
        recordMapUsage('map_tools_visibility', areHidden ? 'show' : 'hide', 'Ferramentas do mapa');
        mode.hideTools(!areHidden);
      }}
    >
      <SlidersVertical size={16} aria-hidden="true" />
      {areHidden ? 'Ferramentas' : 'Ocultar'}
    </button>
  );
}

function PlaceSearch({ surface }: { surface: Surface }) {
  return (
    <MapSearchBox
      onNavigate={(lat, lon, zoom) => {
        recordMapUsage('place_search', 'navigate', 'Buscar local no mapa', { hasZoom: true });
        surface.show({ lat, lon }, zoom);
      }}
    />
  );
}
