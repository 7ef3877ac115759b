import { isRecord } from '../../core/checks';
import { dayMs } from '../../core/dates';
import { isFiniteNumber } from '../../core/numbers';
import { loadNotifications } from '../../platform/device/notifications';
import type { PositionFix } from '../../platform/device/positionFix';
import {
  type DeviceProtectionInfo,
  getBatteryService,
  getTrackRecorder,
  type NativeTrackPoint,
  type TrackProfile,
} from '../../platform/device/trackRecorder';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText } from '../../platform/logs/failureText';
import { isNativeApp } from '../../platform/native';
import { readText, writeText } from '../../platform/store/keyValueStore';
import { type TrackPoint, toTrackPoint } from './track';

export interface NativeTrackSnapshot {
  running: boolean;
  points: TrackPoint[];
  state?: NativeTrackState;
}

const clearPollMs = 250;
const maxClearPolls = 12;

/**
 * The recorder's commands, one after the other. A recording thus begins only when the last one is cleared, and
 * a stop given while it was starting still reaches it.
 */
let lastCommand: Promise<unknown> = Promise.resolve();

export function inTurn<Answer>(command: () => Promise<Answer>): Promise<Answer> {
  const answer = lastCommand.then(command);
  lastCommand = answer.catch(() => {});
  return answer;
}

export function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/** Everything that the phone's recorder holds; null in a browser and when it can't be read. */
export async function restoreNativeTrack(): Promise<NativeTrackSnapshot | null> {
  if (!isNativeApp()) return null;
  try {
    const { running, points = [], state } = await getTrackRecorder().getTrack({ sinceSeq: 0 });
    return {
      running: running === true,
      points: sortBySeq(points)
        .map(normalizeNativeFix)
        .filter((fix) => fix !== null)
        .map(toTrackPoint),
      state: normalizeNativeTrackState(state),
    };
  } catch (failure) {
    logFailure('VelunorTrack: restauração da trilha nativa falhou', failure);
    return null;
  }
}

export async function stopNativeTrack(): Promise<void> {
  if (!isNativeApp()) return;
  try {
    await inTurn(() => getTrackRecorder().stop());
  } catch (failure) {
    logFailure('VelunorTrack: parada nativa falhou', failure);
  }
}

/** Ends the recording, waits until the recorder is still, and empties it. */
export async function clearNativeTrack(): Promise<void> {
  if (!isNativeApp()) return;
  try {
    await inTurn(async () => {
      const recorder = getTrackRecorder();
      await recorder.stop().catch(() => {});
      for (let polls = 0; polls < maxClearPolls; polls += 1) {
        const status = await recorder.getStatus().catch(() => undefined);
        if (status?.running !== true) break;
        await wait(clearPollMs);
      }
      await recorder.clear();
    });
  } catch (failure) {
    logFailure('VelunorTrack: limpeza da trilha nativa falhou', failure);
  }
}

export const pauseNativeTrack = () => askForState('pause', 'VelunorTrack: pausa nativa falhou');
export const resumeNativeTrack = () => askForState('resume', 'VelunorTrack: continuar trilha nativa falhou');
export const getNativeTrackStatus = () => askForState('getStatus', 'VelunorTrack: status nativo falhou');

async function askForState(
  question: 'pause' | 'resume' | 'getStatus',
  failureText: string,
): Promise<NativeTrackState | null> {
  if (!isNativeApp()) return null;
  try {
    const { state } = await getTrackRecorder()[question]();
    return normalizeNativeTrackState(state) ?? null;
  } catch (failure) {
    logFailure(failureText, failure);
    return null;
  }
}

// --- Its answers ---

/** What the phone's recorder says about its recording, as far as anybody asks. */
export interface NativeTrackState {
  paused: boolean;
  profile: TrackProfile;
  /** Without the pauses. */
  elapsedMs?: number;
  lastStoredAt?: number;
  /** Metres. */
  lastAccuracy?: number;
  lastSatellites?: number;
}

export function sortBySeq(points: readonly NativeTrackPoint[]): NativeTrackPoint[] {
  return [...points].sort((a, b) => (a.seq ?? 0) - (b.seq ?? 0));
}

export function finiteOrNull(value: unknown): number | null {
  return isFiniteNumber(value) ? value : null;
}

export function normalizeNativeFix(point: NativeTrackPoint): PositionFix | null {
  const { lat, lon, t, accuracy, altitude, speed, bearing, satellites, provider, seq } = point;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon) || !isFiniteNumber(t)) return null;
  return {
    coord: { lat, lon },
    timestamp: t,
    accuracy: finiteOrNull(accuracy),
    altitude: finiteOrNull(altitude),
    speed: finiteOrNull(speed),
    bearing: finiteOrNull(bearing),
    satellites: finiteOrNull(satellites),
    provider,
    ...(isFiniteNumber(seq) && { seq }),
  };
}

const stateNumbers = ['elapsedMs', 'lastStoredAt', 'lastAccuracy', 'lastSatellites'] as const;

export function normalizeNativeTrackState(value: unknown): NativeTrackState | undefined {
  if (!isRecord(value)) return undefined;
  const state: NativeTrackState = {
    paused: value.paused === true,
    profile: normalizeTrackProfile(value.profile),
  };
  for (const name of stateNumbers) {
    const number = value[name];
    if (isFiniteNumber(number)) state[name] = number;
  }
  return state;
}

function normalizeTrackProfile(value: unknown): TrackProfile {
  return value === 'precise' || value === 'economy' ? value : 'field';
}

// --- What the phone has to allow, so that it lets the recording go on ---

type OnHint = (hint: string) => void;

const batteryRequestKey = 'velunor:battery-opt-requested:v1';
export const disclosureKey = 'velunor:bgloc:disclosed';
export const protectShownKey = 'velunor:track:protect-shown';
const batteryPromptIntervalMs = 7 * dayMs;

/** Logs what a phone service failed at. */
export function logFailure(what: string, failure: unknown): void {
  logClientError(`${what} (${failureText(failure)})`);
}

/** The notice that keeps a recording alive with the screen off needs a permission of its own. */
export function ensureNotificationPermission(): Promise<boolean> {
  return answerOr('backgroundTrack: request de POST_NOTIFICATIONS falhou', false, async () => {
    const notifications = await loadNotifications();
    if ((await notifications?.isAllowed()) || (await notifications?.requestPermission())) return true;
    logClientError(
      'backgroundTrack: POST_NOTIFICATIONS negada; foreground service pode ficar oculto no Android',
    );
    return false;
  });
}

async function answerOr<Answer>(what: string, fallback: Answer, ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (failure) {
    logFailure(what, failure);
    return fallback;
  }
}

export async function ensureBackgroundLocation(onHint?: OnHint): Promise<boolean> {
  if (!isNativeApp()) return true;
  return answerOr('backgroundTrack: request de background location falhou', false, async () => {
    const recorder = getTrackRecorder();
    if ((await recorder.checkBackgroundLocation()).granted) return true;
    onHint?.(
      'Para a trilha continuar com a tela apagada, escolha "Permitir o tempo todo" na permissão de localização.',
    );
    if ((await recorder.requestBackgroundLocation()).granted) return true;
    logClientError(
      'backgroundTrack: ACCESS_BACKGROUND_LOCATION negada — trilha não sobrevive a restart em background',
    );
    return false;
  });
}

/** Asks the phone to spare the program its battery rules, at most once a week. */
export async function promptBatteryOptimisation(onHint?: OnHint): Promise<void> {
  if (!isNativeApp()) return;
  await answerOr('backgroundPower: preparo de bateria falhou', undefined, async () => {
    const { available, ignoring } = await getBatteryService().isIgnoringBatteryOptimizations();
    const askedAt = Number(readText(batteryRequestKey)) || 0;
    const sinceMs = Date.now() - askedAt;
    // A time still to come was noted while the phone's clock was wrong.
    const isRecent = sinceMs >= 0 && sinceMs < batteryPromptIntervalMs;
    if (!available || ignoring || isRecent) return;
    onHint?.('Se o Android pedir, permita bateria sem restrição para a trilha continuar com a tela apagada.');
    await sendBatteryRequest();
  });
}

/** Asks the phone to spare the program its battery rules because the user wants it now. */
export async function requestBatteryExemption(): Promise<void> {
  if (isNativeApp())
    await answerOr('backgroundPower: pedido de bateria falhou', undefined, sendBatteryRequest);
}

async function sendBatteryRequest(): Promise<void> {
  writeText(batteryRequestKey, String(Date.now()));
  await getBatteryService().requestIgnoreBatteryOptimizations();
}

export async function loadDeviceProtectionInfo(): Promise<DeviceProtectionInfo | null> {
  if (!isNativeApp()) return null;
  return answerOr('backgroundPower: info de proteção falhou', null, () =>
    getBatteryService().getDeviceProtectionInfo(),
  );
}

/** Opens the maker's own list of programs that may start by themselves, where there is one. */
export async function openAutostartScreen(): Promise<boolean> {
  if (!isNativeApp()) return false;
  return answerOr('backgroundPower: abrir autostart falhou', false, async () => {
    return (await getBatteryService().openAutostartSettings()).opened === true;
  });
}
