import { askForCompass } from '../platform/device/deviceHeading';
import { findPosition, locationRefusals, type PositionError } from '../platform/device/geolocation';
import { classifyGpsFix, formatAccuracy, type PositionFix } from '../platform/device/positionFix';
import { recordToolUsage } from '../platform/logs/usageLog';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { type FollowRequest, type HeardFixes, hearFix, isFresh, leastZooms, nothingHeard } from './hearFix';
import { startPositionWatch } from './track/positionSource';

const watchTexts = {
  track: { title: 'Velunor · trilha ativa', message: 'Gravando a trilha — toque para voltar ao app.' },
  location: { title: 'Velunor · localização', message: 'Localização ativa — toque para voltar ao app.' },
};

/** What the user reads while the search goes on. */
const delayTexts = {
  timeout: 'Buscando sinal GPS… sem fix ainda. Fique em local aberto — continuamos tentando.',
  unavailable: 'Sem sinal GPS no momento. Vá para uma área aberta — continuamos tentando.',
};
const hiddenRecordingText =
  'Ative as notificações do Velunor para manter a trilha gravando com a tela apagada.';

const stalenessCheckMs = 5000;

/** A recording hears every usable fix, and of a search that cannot go on. */
interface PositionRecorder {
  onFix: (fix: PositionFix) => void;
  onFinalError: () => void;
}

interface Watch {
  /** While a recording needs the receiver. */
  recorder?: PositionRecorder;
  heard: HeardFixes;
  stop: () => void;
}

let watch: Watch | undefined;

/**
 * An open map follows the position until it closes. Without a map only a recording keeps the receiver on; what the user
 * had switched on comes back with the next one.
 */
export function followPosition(map: FollowingMap): () => void {
  setOpenMap(map);
  if (watch?.recorder) showPosition();
  else if (fieldState().isLocating) startLocationWatch();
  return () => {
    setOpenMap(undefined);
    if (!watch?.recorder) releaseWatch();
  };
}

function showPosition(): void {
  const { position } = fieldState();
  if (position) leadMap({ center: position, leastZoom: leastZooms.track });
}

export function startLocationWatch(recorder?: PositionRecorder): void {
  releaseWatch();
  askForCompass();
  updateField({
    isLocating: true,
    isSearching: true,
    locationError: undefined,
    gpsMessage: 'Buscando sinal GPS… pode levar até 1 min em campo aberto.',
    quality: undefined,
    position: undefined,
    accuracy: undefined,
  });
  const begun: Watch = { recorder, heard: nothingHeard, stop: () => {} };
  watch = begun;
  const isCurrent = () => watch === begun;
  const mode = recorder ? 'track' : 'location';
  const stop = startPositionWatch(
    (fix) => isCurrent() && takeFix(begun, fix),
    (error) => isCurrent() && takeError(begun, error),
    { ...watchTexts[mode], mode, profile: fieldState().profile, onHint: showFieldNotice },
  );
  const staleness = setInterval(() => checkStaleness(begun), stalenessCheckMs);
  begun.stop = () => {
    stop();
    clearInterval(staleness);
  };
  // A device without a receiver says so before its stop function is there.
  if (!isCurrent()) begun.stop();
}

function releaseWatch(): void {
  const ended = watch;
  watch = undefined;
  ended?.stop();
}

/** The last position stays in view. */
export function stopLocationWatch(): void {
  releaseWatch();
  updateField({ isLocating: false, isSearching: false, gpsMessage: undefined, quality: undefined });
}

/** While a recording runs it needs the receiver: the button then only brings the map back to the surveyor. */
export function toggleMyLocation(): void {
  if (watch?.recorder) {
    bringMapBack();
    askForCompass();
    showPosition();
    return;
  }
  const { isLocating } = fieldState();
  recordToolUsage('satellite', 'gps_location', isLocating ? 'stop' : 'start', { label: 'Minha localizacao' });
  if (isLocating) {
    stopLocationWatch();
  } else {
    bringMapBack();
    startLocationWatch();
  }
}

/** The last position that the receiver reported, however vague or old. */
export const latestFix = (): PositionFix | undefined => watch?.heard.latest;

function takeFix(own: Watch, fix: PositionFix): void {
  const { heard, isUsable, change, notice, follow } = hearFix(own.heard, fix, own.recorder !== undefined);
  own.heard = heard;
  updateField({ ...change, isSilent: false });
  if (notice) showFieldNotice(notice);
  if (isUsable) own.recorder?.onFix(fix);
  if (follow) leadMap(follow);
}

/** After this nobody is told any more that he stands on his target. */
const silentAfterMs = 10_000;

/** A receiver that fell silent keeps its last position on the map: the user must see that it is old. */
function checkStaleness({ heard }: Watch): void {
  if (!heard.hasUsable || !heard.latest) return;
  if (!isFresh(heard.latest, silentAfterMs)) updateField({ isSilent: true });
  const quality = classifyGpsFix(heard.latest);
  if (quality.stale && !fieldState().quality?.stale) updateField({ quality });
}

function takeError({ recorder }: Watch, error: PositionError): void {
  if (error === 'notification-denied') {
    showFieldNotice(hiddenRecordingText);
  } else if (error === 'denied' || error === 'unsupported') {
    stopLocationWatch();
    updateField({ locationError: locationRefusals.map[error] });
    recorder?.onFinalError();
  } else {
    updateField({ gpsMessage: delayTexts[error] });
  }
}

/** An open map that goes along with the position. */
export interface FollowingMap {
  follow: (request: FollowRequest) => void;
  /** Opened for another place, it stays there until the surveyor asks where he stands. */
  isElsewhere: boolean;
}

let openMap: FollowingMap | undefined;

export function setOpenMap(map: FollowingMap | undefined): void {
  openMap = map;
}

export function leadMap(request: FollowRequest): void {
  if (!openMap?.isElsewhere) openMap?.follow(request);
}

/** The surveyor asks where he stands: the map follows him from now on. */
export function bringMapBack(): void {
  if (openMap) openMap = { ...openMap, isElsewhere: false };
}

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

/** Why there is no position to be taken at this moment. */
export function describeSilence(): string {
  const fix = latestFix();
  return fix?.accuracy != null && isFresh(fix)
    ? `O GPS está vago demais (${formatAccuracy(fix.accuracy)})`
    : 'O GPS não respondeu';
}
