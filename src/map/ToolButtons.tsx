/*
 * Offers the map's tools as a row that can be unfolded and as a column of fixed places. Both sift
 * their tools through the same test, then let each tool's `face` say how it looks and its `run` do
 * the work. The row keeps only whether it is unfolded; which tool is looked for comes from
 * `map.mode`, is marked on the button as `data-sought`, and is found again by that mark to scroll
 * to it.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { spokenName } from '../ui/spokenName';
import type { MapGroups } from './groups';
import styles from './map.module.css';
import { useFoldElsewhere } from './openLists';
import { columnPlaces, type MapTool, rowTools } from './tools';
import { MapRoundButton } from './widgets';

/**
 * A tool without `isShown` counts as shown. During the review of a property it also needs
 * `isForReview`, which alone isn't enough: `isShown` must still agree.
 */
function isToolShown({ isShown, isForReview }: Pick<MapTool, 'isShown' | 'isForReview'>, map: MapGroups) {
  return (isShown?.(map) ?? true) && (isForReview || map.survey.feature === undefined);
}

/** One line that scrolls sideways, or, unfolded and on wide screens, all tools at once. */
export function ToolRow({ map }: { map: MapGroups }) {
  const [isUnfolded, setUnfolded] = useState(false);
  const { sought } = map.mode;
  const frame = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);
  // A handler is given only while the row is unfolded; when folded there is nothing to go back
  // from.
  useBackGesture(isUnfolded ? () => setUnfolded(false) : undefined);
  useFoldElsewhere(frame, isUnfolded, () => setUnfolded(false));
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each tool that is looked for
  useEffect(() => {
    // The effect runs after the render that set the mark, so the button can be found. With no tool
    // sought, or one that isn't shown, nothing scrolls.
    row.current?.querySelector('[data-sought]')?.scrollIntoView({ inline: 'center', block: 'nearest' });
  }, [sought]);
  const tools = rowTools.filter((tool) => isToolShown(tool, map));
  const [shown, name] = isUnfolded ? ['Menos', 'Recolher ferramentas'] : ['Mais', 'Ver todas as ferramentas'];
  return (
    <div
      ref={frame}
      className={`${styles.tools} ${isUnfolded ? styles.unfolded : ''}`}
      data-map-control
      data-unfolded={isUnfolded || undefined}
    >
      <div
        ref={row}
        className={styles.row}
        role="toolbar"
        aria-label="Ferramentas do mapa"
        // Browsers leave a button that the keyboard comes to half outside of the row.
        onFocus={({ target }) => {
          // Focus that comes from a tap usually doesn't match, so the row doesn't shift under the
          // finger.
          if (target.matches(':focus-visible'))
            target.scrollIntoView({ inline: 'nearest', block: 'nearest' });
        }}
      >
        {tools.map((tool) => {
          const { icon: Icon, text, name = text, title, isPressed, isDisabled } = tool.face(map);
          return (
            <button
              key={tool.id}
              type="button"
              className={isPressed ? styles.pressed : ''}
              data-sought={tool.id === sought || undefined}
              aria-label={spokenName(text, name)}
              title={title}
              aria-pressed={isPressed}
              disabled={isDisabled}
              onClick={() => {
                setUnfolded(false);
                // Must come before `run`, which may seek a tool itself, as `toggleDivision` does
                // with 'division'; in the other order this call would have the last word.
                map.mode.seek();
                tool.run(map);
              }}
            >
              <Icon size={16} aria-hidden="true" />
              {text}
            </button>
          );
        })}
      </div>
      {tools.length > 2 && (
        <button
          type="button"
          className={styles.more}
          aria-expanded={isUnfolded}
          aria-label={spokenName(shown, name)}
          onClick={() => setUnfolded(!isUnfolded)}
        >
          {shown}
          {isUnfolded ? (
            <ChevronUp size={16} aria-hidden="true" />
          ) : (
            <ChevronDown size={16} aria-hidden="true" />
          )}
        </button>
      )}
    </div>
  );
}

/** Each button has a place of its own, which stays empty while the button isn't needed. */
export function ToolColumn({ map }: { map: MapGroups }) {
  // The order within a place is its precedence: the first tool that is shown takes it. A place
  // without one yields undefined, which keeps the later places where they are.
  const tools = columnPlaces.map((place) => place.find((tool) => isToolShown(tool, map)));
  // Only gaps above the last button are held open. With places [a, none, b, none] this is 2, and
  // three are drawn; with no tool at all it is -1, and the column is empty.
  const lastShown = tools.findLastIndex((tool) => tool !== undefined);
  return (
    <div className={styles.column} data-edge>
      {tools.slice(0, lastShown + 1).map((tool, place) => {
        if (!tool) return <span key={place} className={styles.empty} aria-hidden="true" />;
        if (tool.Control) return <tool.Control key={tool.id} map={map} />;
        return <MapRoundButton key={tool.id} face={tool.face(map)} onClick={() => tool.run(map)} />;
      })}
    </div>
  );
}
