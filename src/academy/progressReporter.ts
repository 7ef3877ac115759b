import { clampValue } from '../core/numbers';

export const progressReportIntervalMs = 5000;
export const progressMatchToleranceSec = 0.25;

interface ProgressReport {
  positionSec: number;
  durationSec: number;
  /** The furthest point of this showing. */
  maxPositionSec: number;
}

type Playback = Pick<HTMLVideoElement, 'currentTime' | 'duration'>;

/** Follows one showing of a video and tells which of its moments are worth storing. */
export function createProgressReporter() {
  // Nothing counts before the video stands where it was left: its first moments are at 0.
  let maxPositionSec: number | null = null;
  let last: ProgressReport | null = null;
  let lastAt = 0;
  return {
    /** Where playback begins, once the length is known. */
    start(video: Playback, wantedSec: number): number {
      maxPositionSec = clampTo(video.duration, wantedSec);
      return maxPositionSec;
    },
    /** The progress to report now, or null; a forced one does not wait for the interval. */
    next(video: Playback, isForced: boolean): ProgressReport | null {
      const durationSec = video.duration;
      if (maxPositionSec === null || !Number.isFinite(durationSec) || durationSec <= 0) return null;
      const positionSec = clampTo(durationSec, video.currentTime);
      maxPositionSec = clampTo(durationSec, Math.max(maxPositionSec, positionSec));
      const report = { positionSec, durationSec, maxPositionSec };
      const now = Date.now();
      if (last && !isForced && now - lastAt < progressReportIntervalMs) return null;
      if (isSameReport(report, last)) return null;
      last = report;
      lastAt = now;
      return report;
    },
  };
}

function isSameReport(report: ProgressReport, last: ProgressReport | null): boolean {
  const isClose = (key: keyof ProgressReport) =>
    last !== null && Math.abs(report[key] - last[key]) < progressMatchToleranceSec;
  return isClose('positionSec') && isClose('durationSec') && isClose('maxPositionSec');
}

function clampTo(durationSec: number, positionSec: number): number {
  return Number.isFinite(positionSec) ? clampValue(positionSec, 0, durationSec) : 0;
}
