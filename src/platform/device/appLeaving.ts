import { isNativeApp } from '../native';

/**
 * Calls back when the program is left, or put aside: a phone may end a hidden page without another word. Answers the
 * function that ends it.
 */
export function onAppLeaving(callback: () => void): () => void {
  const onHidden = () => {
    if (document.visibilityState === 'hidden') callback();
  };
  document.addEventListener('visibilitychange', onHidden);
  window.addEventListener('pagehide', callback);
  return () => {
    document.removeEventListener('visibilitychange', onHidden);
    window.removeEventListener('pagehide', callback);
  };
}

/** Calls back each time the phone brings the program to the front again; in a browser it never does. */
export function onAppResume(callback: () => void): () => void {
  if (!isNativeApp()) return () => {};
  const listening = import('@capacitor/app').then(({ App }) => App.addListener('resume', callback));
  listening.catch(() => {});
  return () => void listening.then((handle) => handle.remove()).catch(() => {});
}
