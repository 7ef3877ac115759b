import { Fragment, type RefObject, useDeferredValue, useRef } from 'react';
import { MovedGroup, PinchedStack } from '../surface/MovedGroup';
import type { Surface } from '../surface/surface';
import { useGestures } from '../surface/useGestures';
import { useStage } from '../surface/useSurfaceView';
import { CadEditorSheet } from './cad/CadSheets';
import { MapControls } from './controls/MapControls';
import { isListOpen } from './controls/openLists';
import type { MapGroups } from './groups';
import { layers, type MapLayer } from './layers';
import layerStyles from './layers/drawings.module.css';
import styles from './map.module.css';
import { pressMap, tapMap } from './modes/modes';
import { sheets } from './sheets';
import { type SatelliteMapScreenProps, useMapGroups } from './useMapGroups';

/**
 * The satellite map. All that it knows comes from `useMapGroups`; what it shows are rows of `layers.ts`, `rowTools.ts`,
 * `columnTools.ts`, `modes/modes.ts`, `sheets.tsx` and, for messages, `useMapNotices.ts`.
 */
export function SatelliteMapScreen(props: SatelliteMapScreenProps) {
  const ground = useRef<HTMLDivElement>(null);
  const map = useMapGroups(ground, props);
  useMapTouches(ground, map);
  return (
    <div className={styles.screen}>
      <div ref={ground} className={styles.ground}>
        <Layers map={map} surface={map.surface} />
      </div>
      {!map.cad.isOpen && <MapControls map={map} onBack={props.onBack} />}
      <MapSheets map={map} />
    </div>
  );
}

/** Hands each touch of the ground to what lies there, or to the present mode. */
function useMapTouches(ground: RefObject<HTMLElement | null>, map: MapGroups): void {
  // A tap beside an open list only closes it, and must not draw a corner.
  const isFolding = useRef(false);
  useGestures(ground, map.surface, {
    onPress(at, target) {
      isFolding.current = isListOpen();
      return isFolding.current ? undefined : pressMap(map, at, target);
    },
    onTap(at, isDouble) {
      if (!isFolding.current) tapMap(map, at, isDouble);
    },
  });
}

/** Everything that lies on the ground: pictures, then drawings, then markers. */
function Layers({ map, surface }: { map: MapGroups; surface: Surface }) {
  // Many drawings take a while after a zoom: until they are there the former ones stay, enlarged.
  const stage = useDeferredValue(useStage(surface));
  const list = (kind: MapLayer['kind']) =>
    layers.map(
      ({ id, kind: own, minZoom = 0, isOn, Layer }) =>
        own === kind &&
        stage.board.zoom >= minZoom &&
        (isOn?.(map) ?? true) && <Layer key={id} map={map} stage={stage} />,
    );
  return (
    <>
      <PinchedStack surface={surface}>{list('picture')}</PinchedStack>
      <MovedGroup surface={surface} board={stage.board} isOutsidePinch>
        <svg className={layerStyles.drawings} width="1" height="1" aria-hidden="true">
          {list('drawing')}
        </svg>
        {list('marker')}
      </MovedGroup>
    </>
  );
}

/** Whatever is open over the map. */
export function MapSheets({ map }: { map: MapGroups }) {
  // The CAD editor has the map to itself.
  if (map.cad.isOpen) return <CadEditorSheet map={map} />;
  return sheets.map(({ id, render }) => <Fragment key={id}>{render(map)}</Fragment>);
}
