import { isNativeApp } from '../native';

/** Calls back each time the phone brings the program to the front again; in a browser it never does. */
export function onAppResume(callback: () => void): () => void {
  if (!isNativeApp()) return () => {};
  const listening = import('@capacitor/app').then(({ App }) => App.addListener('resume', callback));
  listening.catch(() => {});
  return () => void listening.then((handle) => handle.remove()).catch(() => {});
}
