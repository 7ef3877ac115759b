import { isNativeApp, nativeBridge } from '../native';

/** How closely the phone's recorder follows the way, against how much battery it takes. */
export type TrackProfile = 'precise' | 'economy' | 'field';

/** A point as the phone's recorder answers it; anything may be missing. */
export interface NativeTrackPoint {
  lat?: number;
  lon?: number;
  t?: number;
  accuracy?: number;
  altitude?: number;
  speed?: number;
  bearing?: number;
  provider?: string;
  satellites?: number;
  /** Grows in recording order until the recorder is cleared. */
  seq?: number;
}

interface NativeTrackAnswer {
  points?: NativeTrackPoint[];
  running?: boolean;
  lastSeq?: number;
  state?: unknown;
}

/** The phone shell's own recorder: it goes on with the screen off and when the program was closed. */
export interface TrackRecorder {
  /** Goes on with a recording that still runs. */
  start: (options: {
    title: string;
    message: string;
    profile: TrackProfile;
  }) => Promise<{ lastSeq?: number } | undefined>;
  getTrack: (options: { sinceSeq: number }) => Promise<NativeTrackAnswer>;
  /** The stored points stay until `clear`. */
  stop: () => Promise<unknown>;
  clear: () => Promise<unknown>;
  pause: () => Promise<{ state?: unknown }>;
  resume: () => Promise<{ state?: unknown }>;
  getStatus: () => Promise<{ running?: boolean; state?: unknown }>;
  checkBackgroundLocation: () => Promise<{ granted?: boolean }>;
  requestBackgroundLocation: () => Promise<{ granted?: boolean }>;
}

/** The phone shell's access to what its maker does with programs in the background. */
export interface BatteryService {
  isIgnoringBatteryOptimizations: () => Promise<{ available?: boolean; ignoring?: boolean }>;
  requestIgnoreBatteryOptimizations: () => Promise<unknown>;
  getDeviceProtectionInfo: () => Promise<DeviceProtectionInfo>;
  openAutostartSettings: () => Promise<{ opened?: boolean }>;
}

export interface DeviceProtectionInfo {
  /** The maker is known to stop programs in the background. */
  aggressiveOem?: boolean;
}

interface WatchedLocation {
  latitude: number;
  longitude: number;
  accuracy?: number | null;
  time?: number | null;
}

/** A general background watcher, for phones without the recorder. */
interface BackgroundWatcher {
  addWatcher: (
    options: {
      backgroundTitle: string;
      backgroundMessage: string;
      requestPermissions: boolean;
      stale: boolean;
      distanceFilter: number;
    },
    callback: (location?: WatchedLocation, error?: { code?: string }) => void,
  ) => Promise<string>;
  removeWatcher: (watcher: { id: string }) => Promise<void>;
}

/** Throws when the phone shell brings none, which the callers take for a failed start. */
export function getTrackRecorder(): TrackRecorder {
  return getPlugin('VelunorTrack');
}

export function getBatteryService(): BatteryService {
  return getPlugin('VelunorBackgroundPower');
}

export function getBackgroundWatcher(): BackgroundWatcher {
  return getPlugin('BackgroundGeolocation');
}

function getPlugin<Plugin>(name: string): Plugin {
  const plugin = isNativeApp() ? nativeBridge()?.Plugins?.[name] : undefined;
  if (!plugin) throw new Error(`${name} indisponível`);
  return plugin as Plugin;
}
