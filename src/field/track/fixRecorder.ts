import { watchPositionOptions } from '../../platform/geolocation';
import { formatAccuracy, type PositionFix } from '../../platform/positionFix';
import { fieldState, showFieldNotice, updateField } from '../fieldState';
import { storeTrack } from './keptTrack';
import { createPointKeeper } from './pointKeeper';
import { type TrackPoint, toTrackPoint } from './track';
import { changeTrackLine } from './trackLine';

interface FixRecorder {
  onFix: (fix: PositionFix) => void;
  /** Adds the place where the surveyor stopped, when the last kept point lies less than a step before it. */
  finishLine: () => void;
}

/** Takes the positions of one recording into the track, without those that it has already. */
export function createFixRecorder(): FixRecorder {
  const keep = createPointKeeper();
  let hasBegun = false;
  /** The last one that a browser gave; the phone's recorder decides anew what it holds whenever it is read. */
  let newest: TrackPoint | undefined;
  return {
    onFix(fix) {
      const { track } = fieldState();
      const last = track.points.at(-1);
      const point = toTrackPoint(fix);
      if (isRecorded(point, last)) return;
      const isOfPhone = point.seq !== undefined;
      // A browser begins with a position that it knows from before: another window may have recorded farther since.
      if (!isOfPhone && !hasBegun && last && isCachedFix(point, last)) return;
      if (!hasBegun) askToWait(fix);
      hasBegun = true;
      if (!isOfPhone) newest = point;
      const change = keep(track.points, point);
      if (!change) return;
      updateField({ track: changeTrackLine(track, change) });
      void storeTrack(change.keptCount);
    },
    finishLine() {
      const { track } = fieldState();
      const change = newest && track.points.length > 0 ? keep(track.points, newest, true) : undefined;
      if (change) updateField({ track: changeTrackLine(track, change) });
    },
  };
}

/** A beginning that is less exact than this is worth some seconds of waiting. */
const settlingAccuracyM = 20;

/** Whoever walks off while the receiver warms up loses the first steps. */
function askToWait({ accuracy }: PositionFix): void {
  if (accuracy === null || accuracy <= settlingAccuracyM) return;
  showFieldNotice(
    `O GPS ainda está firmando (${formatAccuracy(accuracy)}). Espere parado alguns segundos: a trilha começa onde você está.`,
  );
}

/**
 * Whether a browser hands over an old position that it had kept. A much older one means that the clock was set back.
 */
function isCachedFix({ t }: TrackPoint, last: TrackPoint): boolean {
  return t < last.t && last.t - t <= watchPositionOptions.maximumAge;
}

/** The phone's recorder hands over some points twice, and its newest ones may have been merged before. */
function isRecorded({ seq, t }: TrackPoint, last: TrackPoint | undefined): boolean {
  return seq !== undefined && last?.seq !== undefined && seq <= last.seq && t <= last.t;
}
