/*
 * Shows a round button that unfolds a list of file formats, and passes the chosen one with the map
 * to exportDrawnArea. Two things decide whether the list is on screen: the open flag, which the
 * button toggles, and the vertex count of the map's area. The back gesture, the folding hook and a
 * chosen format share one close function, so they all end in the same state.
 */
import { Download } from 'lucide-react';
import { useRef, useState } from 'react';
import { coverControls } from '../../surface/coverControls';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { MapRoundButton } from '../controls/MapRoundButton';
import { useFoldElsewhere } from '../controls/openLists';
import type { MapGroups } from '../groups';
import type { ExportFormat } from './deliverExport';
import styles from './ExportMenu.module.css';
import { exportDrawnArea } from './exportFromMap';

const formats: readonly ExportFormat[] = ['kml', 'dxf', 'shp'];

/** Takes the drawn area along as a file. */
export function ExportMenu({ map }: { map: MapGroups }) {
  const [isOpen, setOpen] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  const isReady = map.area.vertices.length >= 3;
  // The flag alone does not show the list: it disappears when the area falls below three vertices,
  // just as the button is disabled then.
  const isShown = isOpen && isReady;
  const close = () => setOpen(false);
  useBackGesture(isShown ? close : undefined);
  useFoldElsewhere(frame, isShown, close);
  return (
    <div ref={frame} className={styles.exports} data-unfolded={isShown || undefined}>
      {isShown && (
        <div ref={coverControls} role="menu" aria-label="Baixar desenho">
          {formats.map((format) => {
            const name = format.toUpperCase();
            return (
              <button
                key={format}
                type="button"
                role="menuitem"
                onClick={() => {
                  // The list folds before the export starts and nothing here waits for the result;
                  // a save that fails is told as a notice by exportDrawnArea.
                  close();
                  void exportDrawnArea(map, format);
                }}
              >
                <i aria-hidden="true">{name[0]}</i>
                <SpokenOnly>Baixar </SpokenOnly>
                {name}
              </button>
            );
          })}
        </div>
      )}
      <MapRoundButton
        face={{
          text: 'Baixar',
          name: 'Baixar desenho',
          icon: Download,
          isPressed: isShown,
        }}
        isDisabled={!isReady}
        onClick={() => setOpen(!isOpen)}
      />
    </div>
  );
}
