/*
 * Draws the map's tools as a toolbar, with a button beside it that unfolds the row once more than
 * two tools are shown. What stands there is worked out from `map` at each render; the row's own
 * state is only whether it is unfolded. Running a tool folds it, as does a press or focus outside
 * the frame. The tool equal to `map.mode.sought` is marked in the DOM, and an effect scrolls to
 * that mark.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { spokenName } from '../../ui/spokenName';
import type { MapGroups } from '../groups';
import styles from '../map.module.css';
import { rowTools } from '../rowTools';
import { isToolShown, type ToolFace } from '../tool';
import type { SoughtTool } from '../useMapMode';
import { useFoldElsewhere } from './openLists';

/** So many stand side by side on any phone. */
const mostWithoutFolding = 2;

/** One line that scrolls sideways, or, unfolded and on wide screens, all tools at once. */
export function ToolRow({ map }: { map: MapGroups }) {
  const [isUnfolded, setUnfolded] = useState(false);
  const fold = () => setUnfolded(false);
  // Encloses the fold button as well as the row. Were that button outside, its pointerdown would
  // fold the list and the click after it would unfold it again.
  const frame = useRef<HTMLDivElement>(null);
  const row = useSoughtInView(map.mode.sought);
  useBackGesture(isUnfolded ? fold : undefined);
  useFoldElsewhere(frame, isUnfolded, fold);
  const tools = rowTools.filter((tool) => isToolShown(tool, map));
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
          // Focus that comes from a press usually doesn't match, so the row doesn't shift under
          // the finger.
          if (target.matches(':focus-visible')) {
            target.scrollIntoView({ inline: 'nearest', block: 'nearest' });
          }
        }}
      >
        {tools.map((tool) => (
          <RowButton
            key={tool.id}
            face={tool.face(map)}
            isSought={tool.id === map.mode.sought}
            onClick={() => {
              // The tool runs last, so that what it sets in the map's mode isn't undone by
              // `seek()`.
              fold();
              map.mode.seek();
              tool.run(map);
            }}
          />
        ))}
      </div>
      {tools.length > mostWithoutFolding && (
        <FoldButton isUnfolded={isUnfolded} onClick={() => setUnfolded(!isUnfolded)} />
      )}
    </div>
  );
}

/** The `ref` of the row in which the tool that the map was opened for comes into view. */
function useSoughtInView(sought: SoughtTool | undefined) {
  const row = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each tool that is looked for
  useEffect(() => {
    // The effect runs after the render is in the DOM, so the mark is already on the new button.
    // With nothing sought, or a sought tool that isn't shown, no element matches and the row stays
    // where it is.
    row.current?.querySelector('[data-sought]')?.scrollIntoView({ inline: 'center', block: 'nearest' });
  }, [sought]);
  return row;
}

interface RowButtonProps {
  face: ToolFace;
  isSought: boolean;
  onClick: () => void;
}

function RowButton({ face, isSought, onClick }: RowButtonProps) {
  // A face without a `name` is spoken by its `text`. `isPressed` stays undefined for a tool that
  // is no switch, which leaves `aria-pressed` out; false would announce a switch that is off.
  const { icon: Icon, text, name = text, title, isPressed, isForEachTap } = face;
  return (
    <button
      type="button"
      className={isPressed ? styles.pressed : ''}
      data-sought={isSought || undefined}
      aria-label={spokenName(text, name)}
      title={title}
      aria-pressed={isPressed}
      data-taps={isForEachTap ? 'each' : 'once'}
      onClick={onClick}
    >
      <Icon size={16} aria-hidden="true" />
      {text}
    </button>
  );
}

function FoldButton({ isUnfolded, onClick }: { isUnfolded: boolean; onClick: () => void }) {
  // `as const` keeps each choice a tuple, so that `Icon` is typed as a component and not as a
  // union with the strings.
  const [text, name, Icon] = isUnfolded
    ? (['Menos', 'Recolher ferramentas', ChevronUp] as const)
    : (['Mais', 'Ver todas as ferramentas', ChevronDown] as const);
  return (
    <button
      type="button"
      className={styles.more}
      aria-expanded={isUnfolded}
      aria-label={spokenName(text, name)}
      onClick={onClick}
    >
      {text}
      <Icon size={16} aria-hidden="true" />
    </button>
  );
}
