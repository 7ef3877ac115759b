import { readText, writeText } from '../platform/keyValueStore';
import { isNativeApp } from '../platform/native';
import { recordToolUsage } from '../platform/usageLog';
import { onSignIn } from '../platform/userScope';
import { keepScreenOn } from '../platform/wakeLock';
import {
  disclosureKey,
  loadDeviceProtectionInfo,
  promptBatteryOptimisation,
  protectShownKey,
} from './backgroundPermissions';
import { decideOnButton, decideOnSignIn, isHeldElsewhere } from './decideRecording';
import {
  areTracksOfOtherUser,
  isRecorderOfOtherUser,
  noteRecorderOfUser,
  onTrackStoreChange,
  openTracksOfUser,
} from './fieldDatabase';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { createFixRecorder } from './fixRecorder';
import {
  isTrackKept,
  mergeNativeTrackPoints,
  readNativeTrack,
  readPhotos,
  readStores,
  storeTrack,
  whenTrackRead,
} from './keptTrack';
import {
  clearNativeTrack,
  getNativeTrackStatus,
  type NativeTrackSnapshot,
  type NativeTrackState,
  pauseNativeTrack,
  resumeNativeTrack,
  stopNativeTrack,
} from './nativeTrack';
import { bringMapBack, startLocationWatch, stopLocationWatch } from './positionWatch';
import type { TrackPoint } from './track';
import { listTrackLines } from './trackSegments';
import {
  beginTrackSession,
  claimTrackSession,
  endTrackSession,
  findCutOffSession,
  handOverTrackSession,
  inheritTrackSession,
  noteTrackSessionAlive,
  setTrackPaused,
  trackSession,
} from './trackSession';

const otherWindowMessage = 'A trilha está sendo gravada em outra janela do Velunor.';
const otherUserMessage =
  'A gravação da trilha parou: outra conta entrou. A trilha ficou na conta que a gravou.';
const interruptedMessage =
  'A trilha foi interrompida pelo sistema do celular. Toque em "Proteger gravação" para blindar este aparelho.';

const statusPollMs = 5000;
const trackInterruptedAfterMs = 180_000;
/** Browsers let a page in the background act only once a minute. */
const longestTickMs = 90_000;

/** What the recording of this window needs when it ends. */
const recording = {
  /** Ends what runs beside it. */
  stopTending: () => {},
  finishLine: () => {},
};

let opening: Promise<void> | undefined;

/** Reads the stored track and goes on with a recording that a restart interrupted; once a run. */
export function openFieldTools(): Promise<void> {
  if (!opening) {
    // Somebody else may have signed in since the program looked for a recording that goes on.
    openTracksOfUser();
    opening = readStores().then(resumeRecording);
  }
  return opening;
}

/** The next user of the phone sees his own track. */
async function showTrackOfUser(): Promise<void> {
  const step = decideOnSignIn(trackSession(), areTracksOfOtherUser());
  if (step === 'nothing') return;
  if (step === 'end and show own track') {
    await endRecording();
    await storeTrack();
    showFieldNotice(otherUserMessage);
  }
  openTracksOfUser();
  updateField({ photos: [], nativeState: undefined });
  await readStores();
}
onSignIn(() => void showTrackOfUser());

async function resumeRecording(): Promise<void> {
  onTrackStoreChange(readOtherWindow);
  const snapshot = await readNativeTrack();
  if (snapshot) await showNativeTrack(snapshot);
  if (!(await findCutOffSession(snapshot))) return;
  if (!snapshot) return void takeOverRecording();
  beginRecording();
  tellOfInterruption(snapshot.state);
}

async function takeOverRecording(): Promise<void> {
  if (!(await inheritTrackSession())) return;
  await readStores();
  beginRecording();
}

async function showNativeTrack(snapshot: NativeTrackSnapshot): Promise<void> {
  if (snapshot.state) showNativeState(snapshot.state);
  await mergeNativeTrackPoints(Promise.resolve(snapshot));
  const last = snapshot.points.at(-1);
  if (last) updateField({ position: { lat: last.lat, lon: last.lon }, accuracy: last.accuracy });
}

function tellOfInterruption({ lastStoredAt = 0, paused = false }: Partial<NativeTrackState> = {}): void {
  if (paused || lastStoredAt <= 0 || Date.now() - lastStoredAt <= trackInterruptedAfterMs) return;
  updateField({ sheet: 'protect' });
  showFieldNotice(interruptedMessage);
}

/** Another window began or ended a recording, or changed what was recorded. */
async function readOtherWindow(): Promise<void> {
  if (trackSession() === 'running') {
    // A window opened over this one waits only since then.
    void handOverRecording();
    // Whoever records has the newest track, but photos can be taken in any window.
    return readPhotos();
  }
  void readStores();
  void takeOverRecording();
}

function showNativeState(nativeState: NativeTrackState): void {
  updateField({ nativeState, profile: nativeState.profile });
  setTrackPaused(nativeState.paused);
}

function beginRecording(): void {
  beginTrackSession();
  recording.stopTending = tendRecording();
  const { onFix, finishLine } = createFixRecorder();
  recording.finishLine = finishLine;
  startLocationWatch('track', { onFix, onFinalError: () => void endRecording() });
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

async function handOverRecording(): Promise<void> {
  // The other window would go on without the points that only this one has.
  if (!isTrackKept() || !(await handOverTrackSession())) return;
  recording.stopTending();
  stopLocationWatch();
  void takeOverRecording();
}

/** A browser stops with the screen; the surveyor must know that a stretch is missing. */
function tellOfGap(gapMs: number): void {
  if (gapMs < longestTickMs) return;
  const minutes = Math.round(gapMs / 60_000);
  showFieldNotice(
    `A gravação ficou parada por ${minutes} min. No navegador, deixe a tela acesa enquanto grava.`,
  );
}

/** The phone's points are added before its recorder may be cleared. */
export async function endRecording(): Promise<void> {
  if (trackSession() !== 'running') return;
  recording.stopTending();
  stopLocationWatch();
  await endTrackSession();
  await stopNativeTrack();
  await mergeNativeTrackPoints();
}

/** Whether another window records into the same track, which must then be left alone. */
export function isRecordedElsewhere(): boolean {
  const isElsewhere = isHeldElsewhere(trackSession());
  if (isElsewhere) showFieldNotice(otherWindowMessage);
  return isElsewhere;
}

/** Answers the finished way when the recording was stopped, so that a map can show it whole. */
export async function toggleTrackRecording(): Promise<readonly TrackPoint[] | undefined> {
  const step = decideOnButton(trackSession(), readText(disclosureKey) === '1');
  recordToolUsage('satellite', 'track_recording', step === 'end' ? 'stop' : 'start', {
    label: 'Gravar trilha GPS',
    metadata: { points: fieldState().track.points.length },
  });
  if (step === 'disclose') updateField({ sheet: 'disclosure' });
  if (step === 'start') await startBackgroundTrack();
  if (step !== 'end') return undefined;
  await endRecording();
  recording.finishLine();
  await storeTrack();
  return listTrackLines(fieldState().track.points).flat();
}

export function acceptBackgroundDisclosure(): Promise<void> {
  writeText(disclosureKey, '1');
  updateField({ sheet: undefined });
  return startBackgroundTrack();
}

async function startBackgroundTrack(): Promise<void> {
  await openFieldTools();
  // A second tap came while the tools opened.
  if (decideOnButton(trackSession(), true) !== 'start') return;
  if (!(await claimTrackSession())) {
    void takeOverRecording();
    return showFieldNotice(otherWindowMessage);
  }
  recordToolUsage('satellite', 'track_recording_background', 'start', {
    label: 'Trilha em segundo plano',
    metadata: { profile: fieldState().profile },
  });
  await takeRecorder();
  // What another window has just recorded comes first: written over, it would be lost.
  await whenTrackRead();
  updateField({ nativeState: undefined });
  setTrackPaused(false);
  bringMapBack();
  beginRecording();
  await promptBatteryOptimisation(showFieldNotice);
  if (readText(protectShownKey) === '1') return;
  if ((await loadDeviceProtectionInfo())?.aggressiveOem === true) updateField({ sheet: 'protect' });
}

/** What the phone's recorder still holds of somebody else's way stands in that user's own track. */
async function takeRecorder(): Promise<void> {
  if (!isNativeApp()) return;
  if (isRecorderOfOtherUser()) await clearNativeTrack();
  noteRecorderOfUser();
  // Stopped in a pause, the recorder would begin the next recording with it.
  if ((await getNativeTrackStatus())?.paused) await resumeNativeTrack();
}

export function closeProtectSheet(): void {
  writeText(protectShownKey, '1');
  updateField({ sheet: undefined });
}

export async function toggleTrackPause(): Promise<void> {
  if (trackSession() !== 'running') return;
  const { isPaused, profile } = fieldState();
  recordToolUsage('satellite', 'track_recording_pause', isPaused ? 'resume' : 'pause', {
    label: isPaused ? 'Continuar trilha' : 'Pausar trilha',
    metadata: { profile },
  });
  const state = await (isPaused ? resumeNativeTrack() : pauseNativeTrack());
  if (state) showNativeState(state);
  else showFieldNotice('Pausa de trilha disponível no APK Android atualizado.');
}
