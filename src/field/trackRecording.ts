import { type PositionFix, watchPositionOptions } from '../platform/geolocation';
import { readText, writeText } from '../platform/keyValueStore';
import { isNativeApp } from '../platform/native';
import { recordToolUsage } from '../platform/usageLog';
import { onSignIn } from '../platform/userScope';
import { keepScreenOn } from '../platform/wakeLock';
import { holdWindowLock, isWindowLockAwaited } from '../platform/windowLock';
import {
  disclosureKey,
  loadDeviceProtectionInfo,
  promptBatteryOptimisation,
  protectShownKey,
} from './backgroundPermissions';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { connectRecording, startLocationWatch, stopLocationWatch } from './positionWatch';
import { shouldRecordTrackPoint, type TrackPoint, toTrackPoint, trackRecordThresholds } from './track';
import { buildTrackLine, extendTrackLine } from './trackLine';
import {
  getNativeTrackStatus,
  type NativeTrackSnapshot,
  type NativeTrackState,
  pauseNativeTrack,
  restoreNativeTrack,
  resumeNativeTrack,
  stopNativeTrack,
} from './trackService';
import { isTrackSessionActive, setTrackSessionActive } from './trackSession';
import {
  areTracksOfOtherUser,
  loadRecordingAliveAt,
  loadTrackMarks,
  loadTrackPhotos,
  loadTrackPoints,
  markRecording,
  noteRecordingAlive,
  onTrackStoreChange,
  openTracksOfUser,
  saveTrackPoints,
} from './trackStore';

export const fullStoreMessage = 'Memória do aparelho cheia — exporte a trilha agora para não perder.';
const otherWindowMessage = 'A trilha está sendo gravada em outra janela do Velunor.';
const otherUserMessage =
  'A gravação da trilha parou: outra conta entrou. A trilha ficou na conta que a gravou.';
const interruptedMessage =
  'A trilha foi interrompida pelo sistema do celular. Toque em "Proteger gravação" para blindar este aparelho.';

const lockName = 'velunor-track';
const statusPollMs = 5000;
const trackInterruptedAfterMs = 180_000;
/** Browsers let a page in the background act only once a minute. */
const longestTickMs = 90_000;
/** A recording cut off longer ago belongs to another day's work. */
const resumeWithinMs = 12 * 3_600_000;

let lastBearing: number | null = null;
let isProtectionChecked = false;
let isStarting = false;
/** Numbers and times of the phone's points in the track: its numbering begins anew after each clearing. */
let nativeIds = new Set<string>();
/** What runs beside a recording, to be ended with it. */
let endSession = async (_isOver = true) => {};

connectRecording({
  onFix: appendFixToTrack,
  onFinalError: () => {
    if (fieldState().isRecording) void endRecording();
  },
});

function pointId({ seq, t, lat, lon }: TrackPoint): string {
  return seq === undefined ? `${t}:${lat.toFixed(7)}:${lon.toFixed(7)}` : `seq:${seq}:${t}`;
}

function isAccurate({ accuracy }: { accuracy?: number | null }): boolean {
  return accuracy == null || accuracy <= trackRecordThresholds.maximumAccuracyM;
}

/** A browser begins with a position that it knows from before: another window may have recorded farther since. */
function isCachedFix({ t }: TrackPoint, last: TrackPoint): boolean {
  // Farther back it was the clock that was set.
  return t < last.t && last.t - t <= watchPositionOptions.maximumAge;
}

function appendFixToTrack(fix: PositionFix): void {
  const { track } = fieldState();
  const point = toTrackPoint(fix);
  if (fix.seq === undefined) {
    const last = track.points.at(-1);
    if (last && isCachedFix(point, last)) return;
    const step = shouldRecordTrackPoint(last, fix.coord, lastBearing, fix.accuracy);
    if (!step.record) return;
    lastBearing = step.bearing;
  } else {
    const id = pointId(point);
    if (nativeIds.has(id) || !isAccurate(fix)) return;
    nativeIds.add(id);
  }
  updateField({ track: extendTrackLine(track, point) });
  void storeTrack(track.points.length);
}

async function storeTrack(firstChanged = 0): Promise<void> {
  if (!(await saveTrackPoints(fieldState().track.points, firstChanged))) showFieldNotice(fullStoreMessage);
}

export function showTrack(points: readonly TrackPoint[]): void {
  nativeIds = new Set(isNativeApp() ? points.map(pointId) : []);
  updateField({ track: buildTrackLine(points) });
}

/** Adds what the phone's recorder stored while the program didn't listen. */
export async function mergeNativeTrackPoints(snapshot = restoreNativeTrack()): Promise<void> {
  const { points = [] } = (await snapshot) ?? {};
  const missing = points.filter((point) => isAccurate(point) && !nativeIds.has(pointId(point)));
  if (!missing.length) return;
  showTrack([...fieldState().track.points, ...missing].sort((a, b) => a.t - b.t));
  await storeTrack();
}

let opening: Promise<void> | undefined;

/** Reads the stored track and goes on with a recording that a restart interrupted; once a run. */
export function openFieldTools(): Promise<void> {
  opening ??= readStores().then(resumeRecording);
  return opening;
}

async function readStores(): Promise<void> {
  const [points, marks] = await Promise.all([loadTrackPoints(), loadTrackMarks(), readPhotos()]);
  updateField({ marks });
  showTrack(points);
}

/** Reads the photos again; those that the device had no room for are only in this window. */
async function readPhotos(): Promise<void> {
  const stored = await loadTrackPhotos();
  const left = fieldState().photos.filter(
    ({ t, dataUrl }) => dataUrl !== undefined && stored.every((photo) => photo.t !== t),
  );
  updateField({ photos: [...stored, ...left] });
}

/**
 * The next user of the phone sees his own track. A walk goes on while its user signs in again; it ends when somebody
 * else does, whose way is no part of it.
 */
async function showTrackOfUser(): Promise<void> {
  if (!areTracksOfOtherUser()) return;
  if (fieldState().isRecording) {
    await endRecording();
    await storeTrack();
    showFieldNotice(otherUserMessage);
  }
  openTracksOfUser();
  updateField({ photos: [] });
  await readStores();
}
onSignIn(() => void showTrackOfUser());

async function resumeRecording(): Promise<void> {
  onTrackStoreChange(readOtherWindow);
  const snapshot = await restoreNativeTrack();
  if (snapshot) return resumeNativeRecording(snapshot);
  if (await isCutOff()) void takeOverRecording();
  else await markSession(false);
}

async function isCutOff(): Promise<boolean> {
  const aliveAt = await loadRecordingAliveAt();
  return aliveAt !== undefined && Date.now() - aliveAt < resumeWithinMs;
}

let isWaitingForLock = false;

/** Waits while another window records; when that one is closed in the middle, the one in view goes on. */
async function takeOverRecording(): Promise<void> {
  if (isWaitingForLock) return;
  isWaitingForLock = true;
  const release = await holdWindowLock(lockName, { wait: true });
  isWaitingForLock = false;
  if (!(await isCutOff()) || fieldState().isRecording) return release?.();
  if (document.visibilityState === 'hidden') {
    release?.();
    await new Promise((resolve) => document.addEventListener('visibilitychange', resolve, { once: true }));
    return takeOverRecording();
  }
  const aliveAt = await loadRecordingAliveAt();
  await readStores();
  beginSession(release, aliveAt);
  startLocationWatch('track');
}

async function resumeNativeRecording(snapshot: NativeTrackSnapshot): Promise<void> {
  const { running, state, points } = snapshot;
  if (state) showNativeState(state);
  await mergeNativeTrackPoints(Promise.resolve(snapshot));
  const last = points.at(-1);
  if (last) updateField({ position: { lat: last.lat, lon: last.lon }, accuracy: last.accuracy });
  if (!running) return markSession(false);
  beginSession();
  startLocationWatch('track');
  const storedAt = state?.lastStoredAt ?? 0;
  if (storedAt > 0 && Date.now() - storedAt > trackInterruptedAfterMs && !state?.paused) {
    updateField({ sheet: 'protect' });
    showFieldNotice(interruptedMessage);
  }
}

/** Another window began or ended a recording, or changed what was recorded. */
async function readOtherWindow(): Promise<void> {
  if (fieldState().isRecording) {
    // Photos can be taken in any window.
    return readPhotos();
  }
  void readStores();
  if (isTrackSessionActive()) void takeOverRecording();
}

async function markSession(isActive: boolean): Promise<void> {
  setTrackSessionActive(isActive);
  await markRecording(isActive);
}

function showNativeState(nativeState: NativeTrackState): void {
  updateField({ nativeState, isPaused: nativeState.paused, profile: nativeState.profile });
}

function beginSession(releaseLock: () => void = () => {}, aliveAt = Date.now()): void {
  lastBearing = null;
  void markSession(true);
  updateField({ isRecording: true });
  const letScreenSleep = isNativeApp() ? () => {} : keepScreenOn();
  let seenAt = aliveAt;
  const poll = async () => {
    if (!isNativeApp()) tellOfGap(Date.now() - seenAt);
    seenAt = Date.now();
    void noteRecordingAlive();
    const state = await getNativeTrackStatus();
    if (state && fieldState().isRecording) showNativeState(state);
  };
  const timer = setInterval(poll, statusPollMs);
  void poll();
  // What was recorded with the screen off is too old to come as a position.
  const onShown = () => {
    if (document.visibilityState === 'visible') void mergeNativeTrackPoints();
    else if (!isNativeApp()) void handOverRecording();
  };
  document.addEventListener('visibilitychange', onShown);
  endSession = async (isOver = true) => {
    endSession = async () => {};
    clearInterval(timer);
    document.removeEventListener('visibilitychange', onShown);
    letScreenSleep();
    if (isOver) await markSession(false);
    // Only now: a window that waits for the lock goes on with a recording that looks cut off.
    releaseLock();
  };
}

/** Browsers tell only the window in view where the phone is: one that waits there goes on with the track. */
async function handOverRecording(): Promise<void> {
  if (!(await isWindowLockAwaited(lockName)) || document.visibilityState === 'visible') return;
  updateField({ isRecording: false });
  stopLocationWatch();
  await endSession(false);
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
  updateField({ isRecording: false, isPaused: false });
  stopLocationWatch();
  await endSession();
  await stopNativeTrack();
  await mergeNativeTrackPoints();
}

/** Whether another window records into the same track, which must then be left alone. */
export function isRecordedElsewhere(): boolean {
  const isElsewhere = !isNativeApp() && isTrackSessionActive() && !fieldState().isRecording && !isStarting;
  if (isElsewhere) showFieldNotice(otherWindowMessage);
  return isElsewhere;
}

/** Answers the finished track when the recording was stopped, so that a map can show it whole. */
export async function toggleTrackRecording(): Promise<readonly TrackPoint[] | undefined> {
  const { isRecording, track } = fieldState();
  recordToolUsage('satellite', 'track_recording', isRecording ? 'stop' : 'start', {
    label: 'Gravar trilha GPS',
    metadata: { points: track.points.length },
  });
  if (isRecording) {
    await endRecording();
    await storeTrack();
    return fieldState().track.points;
  }
  if (readText(disclosureKey) !== '1') updateField({ sheet: 'disclosure' });
  else await startBackgroundTrack();
  return undefined;
}

export function acceptBackgroundDisclosure(): Promise<void> {
  writeText(disclosureKey, '1');
  updateField({ sheet: undefined });
  return startBackgroundTrack();
}

async function startBackgroundTrack(): Promise<void> {
  if (isStarting || fieldState().isRecording) return;
  isStarting = true;
  await openFieldTools();
  const release = await holdWindowLock(lockName, { wait: false });
  isStarting = false;
  if (!release) return showFieldNotice(otherWindowMessage);
  recordToolUsage('satellite', 'track_recording_background', 'start', {
    label: 'Trilha em segundo plano',
    metadata: { profile: fieldState().profile },
  });
  updateField({ isPaused: false, nativeState: undefined });
  beginSession(release);
  startLocationWatch('track');
  await promptBatteryOptimisation(showFieldNotice);
  if (isProtectionChecked) return;
  isProtectionChecked = true;
  if (readText(protectShownKey) === '1') return;
  if ((await loadDeviceProtectionInfo())?.aggressiveOem === true) updateField({ sheet: 'protect' });
}

export function closeProtectSheet(): void {
  writeText(protectShownKey, '1');
  updateField({ sheet: undefined });
}

export async function toggleTrackPause(): Promise<void> {
  const { isRecording, isPaused, profile } = fieldState();
  if (!isRecording) return;
  recordToolUsage('satellite', 'track_recording_pause', isPaused ? 'resume' : 'pause', {
    label: isPaused ? 'Continuar trilha' : 'Pausar trilha',
    metadata: { profile },
  });
  const state = await (isPaused ? resumeNativeTrack() : pauseNativeTrack());
  if (state) showNativeState(state);
  else showFieldNotice('Pausa de trilha disponível no APK Android atualizado.');
}
