import { isNativeApp } from '../native';
import { settings } from '../settings';

/**
 * Tells the web application's page-view counter, when the build names one, that the program was opened. A plain
 * request does: no foreign script gets to run beside the user's session.
 */
export function countPageView(): void {
  if (!settings.pageCounterUrl || isNativeApp()) return;
  fetch(settings.pageCounterUrl, { mode: 'no-cors', credentials: 'omit' }).catch(() => {});
}
