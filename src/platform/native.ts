import type { AppPlugin } from '@capacitor/app';
import type { PluginListenerHandle } from '@capacitor/core';

interface NativeBridge {
  isNativePlatform?: () => boolean;
  Plugins?: Record<string, unknown>;
}

/** The phone shell's bridge, present only inside the shell. */
export function nativeBridge(): NativeBridge | undefined {
  return (globalThis as { Capacitor?: NativeBridge }).Capacitor;
}

/** True only inside the phone shell; false in every browser, the installed web application included. */
export function isNativeApp(): boolean {
  try {
    return nativeBridge()?.isNativePlatform?.() === true;
  } catch {
    return false;
  }
}

/** Listens to what the phone shell tells, until the answered function is called; a browser never tells it. */
export function followShell(listen: (app: AppPlugin) => Promise<PluginListenerHandle>): () => void {
  if (!isNativeApp()) return () => {};
  const listening = import('@capacitor/app').then(({ App }) => listen(App));
  listening.catch(() => {});
  return () => void listening.then((handle) => handle.remove()).catch(() => {});
}

/**
 * Whether the program was opened from an iPhone's or iPad's home screen; undefined on all other devices, where
 * browsers don't tell it this way.
 */
export function isFromHomeScreen(): boolean | undefined {
  return typeof navigator === 'undefined' ? undefined : (navigator as { standalone?: boolean }).standalone;
}
