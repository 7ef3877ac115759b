import { findPosition } from '../platform/geolocation';
import { classifyGpsFix, formatAccuracy, type PositionFix } from '../platform/positionFix';
import { showFieldNotice } from './fieldState';
import { isFresh } from './hearFix';
import { latestFix } from './positionWatch';

/** Where the surveyor stands at this moment; nothing while the receiver is silent or too vague. */
export function findCurrentFix(): PositionFix | undefined {
  const fix = latestFix();
  return fix && isFresh(fix) && classifyGpsFix(fix).usable ? fix : undefined;
}

const positionWaitMs = 15_000;

/** What the receiver answers when it is asked anew; the user reads meanwhile what is waited for. */
export function waitForFix(notice: string): Promise<PositionFix | undefined> {
  showFieldNotice(notice, positionWaitMs);
  return findPosition(positionWaitMs);
}

export function describeAccuracy({ accuracy }: PositionFix): string {
  return accuracy === null ? '' : ` (${formatAccuracy(accuracy)})`;
}
