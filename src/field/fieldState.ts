import { useSyncExternalStore } from 'react';
import type { LatLon } from '../core/records';
import type { GpsFixQuality } from '../platform/device/positionFix';
import type { TrackProfile } from '../platform/device/trackRecorder';
import type { NativeTrackState } from './track/phoneRecorder';
import type { TrackMark, TrackPhoto } from './track/track';
import { emptyTrackLine, type TrackLine } from './track/trackLine';
import { isHeldElsewhere, isTrackPaused, onTrackSession, trackSession } from './track/trackSession';

export type FieldSheet = 'disclosure' | 'protect' | 'export' | 'discard';

/** What a field tool last did or could not do; it leaves by itself. */
export interface FieldNotice {
  text: string;
  lastsMs: number;
}

/** Position and track belong to the program and not to a screen: they outlive the map. */
export interface FieldState {
  /** The user wants to see the position. */
  isLocating: boolean;
  /** No fix worth showing came yet. */
  isSearching: boolean;
  locationError?: string;
  /** How the search for a position goes. */
  gpsMessage?: string;
  notice?: FieldNotice;
  position?: LatLon;
  /** Metres. */
  accuracy?: number | null;
  quality?: GpsFixQuality;
  /** For some seconds nothing came: the surveyor may have walked on. */
  isSilent?: boolean;
  /** As the track's session has it. */
  isRecording: boolean;
  isPaused: boolean;
  /** Another window records into the same track: how long that is by now, only that one knows. */
  isRecordedElsewhere: boolean;
  profile: TrackProfile;
  nativeState?: NativeTrackState;
  track: TrackLine;
  marks: readonly TrackMark[];
  photos: readonly TrackPhoto[];
  sheet?: FieldSheet;
  /** Time of the photo that is looked at. */
  openPhoto?: number;
}

export const noticeMs = 7000;

export const initialFieldState: FieldState = {
  isLocating: false,
  isSearching: false,
  isRecording: false,
  isPaused: false,
  isRecordedElsewhere: false,
  profile: 'precise',
  track: emptyTrackLine,
  marks: [],
  photos: [],
};

let state = initialFieldState;
const listeners = new Set<() => void>();

export function fieldState(): FieldState {
  return state;
}

export function updateField(change: Partial<FieldState>): void {
  state = { ...state, ...change };
  for (const listener of listeners) listener();
}

onTrackSession(() =>
  updateField({
    isRecording: trackSession() === 'running',
    isPaused: isTrackPaused(),
    isRecordedElsewhere: isHeldElsewhere(trackSession()),
  }),
);

/** Each part is drawn anew only when what it selects changed. */
export function useFieldState<Selected>(select: (state: FieldState) => Selected): Selected {
  return useSyncExternalStore(subscribe, () => select(state));
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** The notice waits until a map is there to show it. */
export function showFieldNotice(text: string, lastsMs = noticeMs): void {
  updateField({ notice: { text, lastsMs } });
}

export function closeFieldSheet(): void {
  updateField({ sheet: undefined });
}

export function hideLocationError(): void {
  if (state.locationError) updateField({ locationError: undefined });
}

export function hideFieldNotice(): void {
  updateField({ notice: undefined });
}
