import { followShell } from '../native';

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
  return followShell((app) => app.addListener('resume', callback));
}
