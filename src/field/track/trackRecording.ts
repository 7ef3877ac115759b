import { isNativeApp } from '../../platform/native';
import { keepScreenOn } from '../../platform/wakeLock';
import { fieldState, showFieldNotice, updateField } from '../fieldState';
import { startLocationWatch, stopLocationWatch } from '../positionWatch';
import { isHeldElsewhere } from './decideRecording';
import { createFixRecorder } from './fixRecorder';
import { isTrackKept, mergeNativeTrackPoints, readStores, storeTrack } from './keptTrack';
import { getNativeTrackStatus, stopNativeTrack } from './nativeTrack';
import type { NativeTrackState } from './recorderAnswers';
import {
  beginTrackSession,
  endTrackSession,
  handOverTrackSession,
  inheritTrackSession,
  noteTrackSessionAlive,
} from './recordingTurn';
import type { TrackPoint } from './track';
import { listTrackLines } from './trackSegments';
import { setTrackPaused, trackSession } from './trackSession';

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
  const { onFix, finishLine } = createFixRecorder();
  recording = { stopTending: tendRecording(), finishLine };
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

function tendRecording(): () => void {
  const letScreenSleep = isNativeApp() ? () => {} : keepScreenOn();
  const poll = async () => {
    const gapMs = noteTrackSessionAlive();
    if (!isNativeApp()) tellOfGap(gapMs);
    const state = await getNativeTrackStatus();
    if (state && trackSession() === 'running') showNativeState(state);
  };
  const timer = setInterval(poll, statusPollMs);
  void poll();
  // What was recorded with the screen off is too old to come as a position.
  const onTurn = () =>
    void (document.visibilityState === 'visible' ? mergeNativeTrackPoints() : handOverRecording());
  document.addEventListener('visibilitychange', onTurn);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', onTurn);
    letScreenSleep();
  };
}

/** A browser stops with the screen; the surveyor must know that a stretch is missing. */
function tellOfGap(gapMs: number): void {
  if (gapMs < longestTickMs) return;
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
