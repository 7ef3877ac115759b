import { watchPositionOptions } from '../../platform/device/geolocation';
import { formatAccuracy, type PositionFix } from '../../platform/device/positionFix';
import { keepScreenOn } from '../../platform/device/wakeLock';
import { isNativeApp } from '../../platform/native';
import { fieldState, showFieldNotice, updateField } from '../fieldState';
import { startLocationWatch, stopLocationWatch } from '../positionWatch';
import { isTrackKept, mergeNativeTrackPoints, readStores, storeTrack } from './keptTrack';
import { getNativeTrackStatus, type NativeTrackState, stopNativeTrack } from './phoneRecorder';
import { createPointKeeper } from './pointKeeper';
import {
  beginTrackSession,
  endTrackSession,
  handOverTrackSession,
  inheritTrackSession,
  noteTrackSessionAlive,
} from './recordingTurn';
import { type TrackPoint, toTrackPoint } from './track';
import { changeTrackLine, listTrackLines } from './trackLine';
import { isHeldElsewhere, setTrackPaused, trackSession } from './trackSession';

export const otherWindowMessage = 'A trilha está sendo gravada em outra janela do Velunor.';

const statusPollMs = 5000;
/** Browsers let a page in the background act only once a minute. */
const longestTickMs = 90_000;

/** What belongs to the recording of this window, and is needed when it ends. */
interface Recording {
  /** Ends what runs beside it. */
  stopTending: () => void;
  /** Adds the place where the surveyor stopped. */
  finishLine: () => void;
}

let recording: Recording | undefined;

/** Records from now on. The session has to be this window's. */
export function beginRecording(): void {
  beginTrackSession();
  const { onFix, onHidden, finishLine } = createFixRecorder();
  recording = { stopTending: tendRecording(onHidden), finishLine };
  startLocationWatch({ onFix, onFinalError: () => void endRecording() });
}

/** The phone's points are added before its recorder may be cleared. */
export async function endRecording(): Promise<void> {
  if (trackSession() !== 'running') return;
  recording?.stopTending();
  stopLocationWatch();
  await endTrackSession();
  await stopNativeTrack();
  await mergeNativeTrackPoints();
}

/** Ends the recording where the surveyor stands, and answers the way. */
export async function finishRecording(): Promise<readonly TrackPoint[]> {
  await endRecording();
  recording?.finishLine();
  await storeTrack();
  return listTrackLines(fieldState().track.points).flat();
}

function tendRecording(onHidden: () => void): () => void {
  const letScreenSleep = isNativeApp() ? () => {} : keepScreenOn();
  const poll = async () => {
    const gapMs = noteTrackSessionAlive();
    if (!isNativeApp() && gapMs >= longestTickMs) tellOfGap(gapMs);
    const state = await getNativeTrackStatus();
    if (state && trackSession() === 'running') showNativeState(state);
  };
  const timer = setInterval(poll, statusPollMs);
  void poll();
  // What was recorded with the screen off is too old to come as a position.
  const onTurn = () => {
    if (document.visibilityState === 'visible') return void mergeNativeTrackPoints();
    onHidden();
    void handOverRecording();
  };
  document.addEventListener('visibilitychange', onTurn);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', onTurn);
    letScreenSleep();
  };
}

/** A browser stops with the screen; the surveyor must know that a stretch is missing. */
function tellOfGap(gapMs: number): void {
  const minutes = Math.round(gapMs / 60_000);
  showFieldNotice(
    `A gravação ficou parada por ${minutes} min. No navegador, deixe a tela acesa enquanto grava.`,
  );
}

/** What the phone's own recorder says of its recording. */
export function showNativeState(nativeState: NativeTrackState): void {
  updateField({ nativeState, profile: nativeState.profile });
  setTrackPaused(nativeState.paused);
}

// --- Several windows, one of which records ---

/** Leaves the recording to a window that is in view, and waits for it to come back. */
export async function handOverRecording(): Promise<void> {
  // The other window would go on without the points that only this one has.
  if (!isTrackKept() || !(await handOverTrackSession())) return;
  recording?.stopTending();
  stopLocationWatch();
  void takeOverRecording();
}

/** Waits while another window records, and goes on with the recording when that one is closed. */
export async function takeOverRecording(): Promise<void> {
  if (!(await inheritTrackSession())) return;
  await readStores();
  beginRecording();
}

/** Whether another window records into the same track, which must then be left alone. */
export function isRecordedElsewhere(): boolean {
  const isElsewhere = isHeldElsewhere(trackSession());
  if (isElsewhere) showFieldNotice(otherWindowMessage);
  return isElsewhere;
}

// --- From positions to the track ---

interface FixRecorder {
  onFix: (fix: PositionFix) => void;
  /** The page is out of view: browsers may tell it nothing more, though its clock goes on. */
  onHidden: () => void;
  /** Adds the place where the surveyor stopped, when the last kept point lies less than a step before it. */
  finishLine: () => void;
}

/** Takes the positions of one recording into the track, without those that it has already. */
export function createFixRecorder(): FixRecorder {
  const keep = createPointKeeper();
  let hasBegun = false;
  /** The last one that a browser gave; the phone's recorder decides anew what it holds whenever it is read. */
  let newest: TrackPoint | undefined;
  let heardAtMs = Date.now();
  let wasHidden = false;
  return {
    onHidden() {
      wasHidden = true;
    },
    onFix(fix) {
      const gapMs = Date.now() - heardAtMs;
      heardAtMs += gapMs;
      if (wasHidden && !isNativeApp() && gapMs >= leastGapMs) tellOfGap(gapMs);
      wasHidden = document.visibilityState === 'hidden';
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

/** So much of a way is worth a word. */
const leastGapMs = 60_000;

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
