import { formatDecimal } from '../core/format';
import { computeHaversineDistance } from '../core/geometry/greatCircle';
import type { LatLon } from '../core/records';
import { askForCompass } from '../platform/deviceHeading';
import { findPosition, type PositionError } from '../platform/geolocation';
import { locationRefusals } from '../platform/locationRefusals';
import { classifyGpsFix, type GpsFixQuality, isBetterFix, type PositionFix } from '../platform/positionFix';
import { recordToolUsage } from '../platform/usageLog';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { toTrackPoint } from './track';
import { isJump } from './trackSegments';
import { startPositionWatch } from './trackService';

/** Where a map that follows the position should look. */
export interface FollowRequest {
  center: LatLon;
  leastZoom: number;
}

type Follower = (request: FollowRequest) => void;

/** How near a map comes to a position that it is led to, by how much can be said of the place. */
const leastZooms = { vague: 15, position: 16, track: 17 };

const watchTexts = {
  track: { title: 'Velunor · trilha ativa', message: 'Gravando a trilha — toque para voltar ao app.' },
  location: { title: 'Velunor · localização', message: 'Localização ativa — toque para voltar ao app.' },
};

const finalErrors: Partial<Record<PositionError, string>> = locationRefusals.map;

/** The search goes on. */
const errorMessages: Partial<Record<PositionError, string>> = {
  'notification-denied': 'Ative as notificações do Velunor para manter a trilha gravando com a tela apagada.',
  timeout: 'Buscando sinal GPS… sem fix ainda. Fique em local aberto — continuamos tentando.',
  unavailable: 'Sem sinal GPS no momento. Vá para uma área aberta — continuamos tentando.',
};

const stalenessCheckMs = 5000;
/** A receiver speaks every second or so: what it said longer ago was said of another place. */
const freshForMs = 5000;

/** A recording hears every usable fix, and of a search that cannot go on. */
export interface PositionRecorder {
  onFix: (fix: PositionFix) => void;
  onFinalError: () => void;
}

interface WatchMemory {
  /** While a recording needs the receiver. */
  recorder?: PositionRecorder;
  stop: () => void;
  hasUsableFix: boolean;
  bestAccuracy: number;
  /** The last one that was shown. */
  previous?: PositionFix;
  /** The last one that came, however vague. */
  heard?: PositionFix;
}

let watch: WatchMemory | undefined;
/** A map that was opened for a place stays there until the surveyor asks where he stands. */
let map: { follow: Follower; isElsewhere: boolean } | undefined;

/**
 * The map hands in how it follows, and nothing when it closes. Without a map only a recording keeps the receiver
 * on; what the user had switched on comes back with the map.
 */
export function followPosition(follow: Follower | undefined, isElsewhere = false): void {
  map = follow && { follow, isElsewhere };
  const { isLocating, position } = fieldState();
  if (watch?.recorder) {
    if (position) leadMap({ center: position, leastZoom: leastZooms.track });
  } else if (isLocating) {
    if (follow) startLocationWatch('location');
    else releaseWatch();
  }
}

function leadMap(request: FollowRequest): void {
  if (!map?.isElsewhere) map?.follow(request);
}

/** The surveyor asks where he stands: the map follows him from now on. */
export function bringMapBack(): void {
  if (map) map.isElsewhere = false;
}

export function startLocationWatch(mode: 'track' | 'location', recorder?: PositionRecorder): void {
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
  const memory: WatchMemory = {
    recorder,
    stop: () => {},
    hasUsableFix: false,
    bestAccuracy: Number.POSITIVE_INFINITY,
  };
  watch = memory;
  const isCurrent = () => watch === memory;
  const stop = startPositionWatch(
    (fix) => isCurrent() && takeFix(memory, fix),
    (error) => isCurrent() && takeError(memory, error),
    { ...watchTexts[mode], mode, profile: fieldState().profile, onHint: showFieldNotice },
  );
  const staleness = setInterval(() => checkStaleness(memory), stalenessCheckMs);
  memory.stop = () => {
    stop();
    clearInterval(staleness);
  };
  // A device without a receiver says so before its stop function is there.
  if (!isCurrent()) memory.stop();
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
  const { isLocating, position } = fieldState();
  if (watch?.recorder) {
    bringMapBack();
    askForCompass();
    if (position) leadMap({ center: position, leastZoom: leastZooms.track });
    return;
  }
  recordToolUsage('satellite', 'gps_location', isLocating ? 'stop' : 'start', { label: 'Minha localizacao' });
  if (isLocating) {
    stopLocationWatch();
  } else {
    bringMapBack();
    startLocationWatch('location');
  }
}

function isFresh({ timestamp, clockErrorMs = 0 }: PositionFix): boolean {
  return Date.now() - clockErrorMs - timestamp <= freshForMs;
}

/** Where the surveyor stands at this moment; nothing while the receiver is silent or too vague. */
export function findCurrentFix(): PositionFix | undefined {
  const fix = watch?.heard;
  return fix && isFresh(fix) && classifyGpsFix(fix).usable ? fix : undefined;
}

const positionWaitMs = 15_000;

/** What the receiver answers when it is asked anew; the user reads meanwhile what is waited for. */
export function waitForFix(notice: string): Promise<PositionFix | undefined> {
  showFieldNotice(notice, positionWaitMs);
  return findPosition(positionWaitMs);
}

export function describeAccuracy({ accuracy }: PositionFix): string {
  return accuracy === null ? '' : ` (±${Math.round(accuracy)} m)`;
}

function takeFix(memory: WatchMemory, fix: PositionFix): void {
  memory.heard = fix;
  const quality = classifyGpsFix(fix);
  const { previous, hasUsableFix } = memory;
  if (quality.usable) takeUsableFix(memory, fix, quality);
  else if (!hasUsableFix) takeVagueFix(memory, fix, quality);
  // What is shown was true a while ago: nobody stands there for sure.
  else if (previous && !isFresh(previous)) updateField({ quality });
}

function takeUsableFix(memory: WatchMemory, fix: PositionFix, quality: GpsFixQuality): void {
  const { coord: position, accuracy } = fix;
  const { previous, recorder, bestAccuracy } = memory;
  const movedM = previous ? computeHaversineDistance(previous.coord, position) : null;
  updateField({
    isSearching: false,
    locationError: undefined,
    gpsMessage: undefined,
    quality,
    accuracy,
    position,
  });
  if (previous && movedM !== null) warnOfJump(previous, fix, movedM);
  const firstUsable = !memory.hasUsableFix;
  recorder?.onFix(fix);
  if (recorder || isBetterFix({ firstUsable, distanceFromPrevM: movedM, accuracy, bestAccuracy })) {
    const firstZoom = recorder ? leastZooms.track : leastZooms.position;
    leadMap({ center: position, leastZoom: firstUsable ? firstZoom : 0 });
  }
  memory.hasUsableFix = true;
  memory.bestAccuracy = Math.min(bestAccuracy, accuracy ?? bestAccuracy);
  memory.previous = fix;
}

/** Until there is a usable one it is shown, if it tells anything at all. */
function takeVagueFix(memory: WatchMemory, fix: PositionFix, quality: GpsFixQuality): void {
  const { coord: position, accuracy } = fix;
  updateField({ gpsMessage: quality.label });
  if (!quality.showable) return;
  updateField({ isSearching: false, quality, accuracy, position });
  if (!memory.previous) leadMap({ center: position, leastZoom: leastZooms.vague });
  memory.previous = fix;
}

function warnOfJump(previous: PositionFix, fix: PositionFix, movedM: number): void {
  if (fix.timestamp <= previous.timestamp || !isJump(toTrackPoint(previous), toTrackPoint(fix))) return;
  showFieldNotice(`GPS instável: a posição saltou ${formatDecimal(movedM, 0)} m. Aguarde em local aberto.`);
}

/** A receiver that fell silent keeps its last position on the map: the user must see that it is old. */
function checkStaleness(memory: WatchMemory): void {
  if (!memory.hasUsableFix || !memory.heard) return;
  const quality = classifyGpsFix(memory.heard);
  if (quality.stale && !fieldState().quality?.stale) updateField({ quality });
}

function takeError({ recorder }: WatchMemory, error: PositionError): void {
  const locationError = finalErrors[error];
  if (!locationError) {
    const message = errorMessages[error];
    if (error === 'notification-denied') showFieldNotice(message!);
    else updateField({ gpsMessage: message });
    return;
  }
  stopLocationWatch();
  updateField({ locationError });
  recorder?.onFinalError();
}
