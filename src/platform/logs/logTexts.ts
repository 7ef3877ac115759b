import { cutText as cutWholeText } from '../../core/texts';

/** The value's first characters. */
export const cutText = (value: unknown, maxLength: number): string =>
  cutWholeText(String(value ?? ''), maxLength);

/** "apk" or "pwa" and the browser's own description. */
export function describePlatform(separator: string): string {
  const userAgent = typeof navigator === 'undefined' ? '' : (navigator.userAgent ?? '');
  const isApk =
    /Velunor|wv\)/.test(userAgent) ||
    (typeof document !== 'undefined' && document.documentElement.classList.contains('cap-native'));
  return `${isApk ? 'apk' : 'pwa'}${separator}${userAgent.slice(0, 120)}`;
}
