import { dayMs } from '../core/durations';
import { logClientError } from '../platform/errorLog';
import { failureText } from '../platform/failureText';
import { readText, writeText } from '../platform/keyValueStore';
import { isNativeApp } from '../platform/native';
import { loadNotifications } from '../platform/notifications';
import { type DeviceProtectionInfo, getBatteryService, getTrackRecorder } from '../platform/trackRecorder';

type OnHint = (hint: string) => void;

const batteryRequestKey = 'velunor:battery-opt-requested:v1';
export const disclosureKey = 'velunor:bgloc:disclosed';
export const protectShownKey = 'velunor:track:protect-shown';
const batteryPromptIntervalMs = 7 * dayMs;

/** Logs what a phone service failed at. */
export function logFailure(what: string, failure: unknown): void {
  logClientError(`${what} (${failureText(failure)})`);
}

async function answerOr<Answer>(what: string, fallback: Answer, ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (failure) {
    logFailure(what, failure);
    return fallback;
  }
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
