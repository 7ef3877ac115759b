import type { LucideIcon } from 'lucide-react';
import type { MapGroups } from './groups';

/** How a button looks at the moment. */
export interface ToolFace {
  /** On the button, in a word or two. */
  text: string;
  /** What it does, for those who can't see it. */
  name?: string;
  title?: string;
  icon: LucideIcon;
  isPressed?: boolean;
  /** The button deletes, or ends what runs. */
  isDanger?: boolean;
  /** Each of several quick taps counts. Of other buttons the second half of a double tap would end what they began. */
  isForEachTap?: boolean;
  /** The button may be left out on a low screen, where the panel of a recorded track needs the room. */
  isSpare?: boolean;
}

export interface MapTool {
  id: string;
  isShown?: (map: MapGroups) => boolean;
  /** The tool is also there while a property is reviewed through the years. */
  isForReview?: boolean;
  face: (map: MapGroups) => ToolFace;
  run: (map: MapGroups) => void;
}

export function isToolShown(
  { isShown, isForReview }: Pick<MapTool, 'isShown' | 'isForReview'>,
  map: MapGroups,
): boolean {
  return (isShown?.(map) ?? true) && (isForReview || map.survey.feature === undefined);
}
