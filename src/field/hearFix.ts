import { formatDecimal } from '../core/format/format';
import { computeHaversineDistance } from '../core/geometry/greatCircle';
import type { LatLon } from '../core/records';
import {
  classifyGpsFix,
  type GpsFixQuality,
  isBetterFix,
  type PositionFix,
} from '../platform/device/positionFix';
import type { FieldState } from './fieldState';
import { toTrackPoint } from './track/track';
import { isJump } from './track/trackLine';

/** Where a map that follows the position should look. */
export interface FollowRequest {
  center: LatLon;
  /** 0 where the map only goes along; above that the user wants to see the place now. */
  leastZoom: number;
}

/** How near a map comes to a position that it is led to, by how much can be said of the place. */
export const leastZooms = { vague: 15, position: 16, track: 17 };

/** What one watch has heard so far. */
export interface HeardFixes {
  /** The last one that came, however vague. */
  latest?: PositionFix;
  /** The last one that was shown. */
  shown?: PositionFix;
  hasUsable: boolean;
  bestAccuracy: number;
}

export const nothingHeard: HeardFixes = { hasUsable: false, bestAccuracy: Number.POSITIVE_INFINITY };

/** What comes of one more position. */
export interface FixOutcome {
  heard: HeardFixes;
  isUsable: boolean;
  /** Of what the user sees. */
  change?: Partial<FieldState>;
  notice?: string;
  follow?: FollowRequest;
}

export function hearFix(before: HeardFixes, fix: PositionFix, isRecording: boolean): FixOutcome {
  const quality = classifyGpsFix(fix);
  const heard = { ...before, latest: fix };
  if (quality.usable) return hearUsableFix(heard, fix, quality, isRecording);
  if (!heard.hasUsable) return hearVagueFix(heard, fix, quality);
  // What is shown was true a while ago: nobody stands there for sure.
  const isOutdated = heard.shown !== undefined && !isFresh(heard.shown);
  return { heard, isUsable: false, change: isOutdated ? { quality, gpsMessage: undefined } : undefined };
}

/** A receiver speaks every second or so: what it said longer ago was said of another place. */
const freshForMs = 5000;

export function isFresh({ timestamp, clockErrorMs = 0 }: PositionFix, forMs = freshForMs): boolean {
  return Date.now() - clockErrorMs - timestamp <= forMs;
}

function hearUsableFix(
  heard: HeardFixes,
  fix: PositionFix,
  quality: GpsFixQuality,
  isRecording: boolean,
): FixOutcome {
  const { coord: position, accuracy } = fix;
  const { shown, hasUsable, bestAccuracy } = heard;
  const movedM = shown ? computeHaversineDistance(shown.coord, position) : null;
  const progress = { firstUsable: !hasUsable, distanceFromPrevM: movedM, accuracy, bestAccuracy };
  const firstZoom = isRecording ? leastZooms.track : leastZooms.position;
  return {
    heard: {
      ...heard,
      shown: fix,
      hasUsable: true,
      bestAccuracy: Math.min(bestAccuracy, accuracy ?? bestAccuracy),
    },
    isUsable: true,
    change: {
      isSearching: false,
      locationError: undefined,
      gpsMessage: undefined,
      quality,
      accuracy,
      position,
    },
    notice: shown && warnOfJump(shown, fix),
    follow:
      isRecording || isBetterFix(progress)
        ? { center: position, leastZoom: hasUsable ? 0 : firstZoom }
        : undefined,
  };
}

/** Until there is a usable one it is shown, if it tells anything at all. */
function hearVagueFix(heard: HeardFixes, fix: PositionFix, quality: GpsFixQuality): FixOutcome {
  const { coord: position, accuracy } = fix;
  const gpsMessage = quality.label;
  if (!quality.showable) return { heard, isUsable: false, change: { gpsMessage } };
  return {
    heard: { ...heard, shown: fix },
    isUsable: false,
    change: { gpsMessage, isSearching: false, quality, accuracy, position },
    follow: heard.shown ? undefined : { center: position, leastZoom: leastZooms.vague },
  };
}

function warnOfJump(previous: PositionFix, fix: PositionFix): string | undefined {
  if (fix.timestamp <= previous.timestamp || !isJump(toTrackPoint(previous), toTrackPoint(fix))) {
    return undefined;
  }
  const movedM = computeHaversineDistance(previous.coord, fix.coord);
  return `GPS instável: a posição saltou ${formatDecimal(movedM, 0)} m. Aguarde em local aberto.`;
}
