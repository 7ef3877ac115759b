/*
 * Draws one tool or an empty span for each place, up to the last place in use.
 */
import { columnPlaces } from '../columnTools';
import type { MapGroups } from '../groups';
import { isToolShown } from '../tool';
import { MapRoundButton } from './MapRoundButton';
import styles from './ToolColumn.module.css';

/** Each button has a place of its own, which stays empty while the button isn't needed. */
export function ToolColumn({ map }: { map: MapGroups }) {
  const tools = columnPlaces.map((place) => place.find((tool) => isToolShown(tool, map)));
  // With tools in places 0 to 3 and 7, places 4 to 6 become empty spans; with 0 to 3 alone,
  // nothing follows. If none is shown, -1 makes the slice empty.
  const lastShown = tools.findLastIndex((tool) => tool !== undefined);
  return (
    <div className={styles.column} data-edge>
      {tools.slice(0, lastShown + 1).map((tool, place) => {
        if (!tool) return <span key={place} className={styles.empty} aria-hidden="true" />;
        if ('Control' in tool) return <tool.Control key={tool.id} map={map} />;
        return <MapRoundButton key={tool.id} face={tool.face(map)} onClick={() => tool.run(map)} />;
      })}
    </div>
  );
}
