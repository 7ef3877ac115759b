import type { MemorialSegment } from '../../core/records';
import type { PagePoint } from '../planGeometry';
import type { LabelBox } from './labelBoxes';

/** What the names and measures of a landscape plan are placed by. */
export interface PlanLabelInput {
  /** Page position of every perimeter vertex. */
  pts: readonly PagePoint[];
  segments: readonly MemorialSegment[];
  labels: readonly string[];
  /** Second line under each label; empty texts have none. */
  codes?: readonly string[];
  /** Left edge of the side panel; labels stay left of it. */
  sideX: number;
  /** Areas that labels keep free. */
  obstacles: readonly LabelBox[];
  /** Where the neighbours' names may stand, outside the perimeter. */
  frame: LabelBox;
}
