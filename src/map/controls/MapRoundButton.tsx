/*
 * Turns a tool's face into a button, filling in the names that the face leaves out.
 */
import { spokenName } from '../../ui/spokenName';
import type { ToolFace } from '../tool';
import styles from './MapRoundButton.module.css';

interface MapRoundButtonProps {
  face: ToolFace;
  isDisabled?: boolean;
  onClick: () => void;
}

/** A round button over the map, with its icon and a word. */
export function MapRoundButton({ face, isDisabled, onClick }: MapRoundButtonProps) {
  // The defaults build on each other: a face with only a text uses it as name and title too, and
  // one with a name uses that as its title.
  const { icon: Icon, text, name = text, title = name, isPressed, isDanger, isSpare, isForEachTap } = face;
  const names = [styles.round];
  // Danger wins over pressed in the look, yet `aria-pressed` still tells the state.
  if (isDanger) names.push(styles.danger);
  else if (isPressed) names.push(styles.pressed);
  if (isSpare) names.push(styles.spare);
  return (
    <button
      type="button"
      className={names.join(' ')}
      aria-label={spokenName(text, name)}
      title={title}
      aria-pressed={isPressed}
      disabled={isDisabled}
      data-taps={isForEachTap ? 'each' : 'once'}
      onClick={onClick}
    >
      <Icon size={20} aria-hidden="true" />
      <span className={styles.word}>{text}</span>
    </button>
  );
}
