import { writeSessionNote } from '../../platform/store/keyValueStore';

/**
 * Settles at once, or, in a browser that is too old, when the user closes the notice of `public/browserFloor.js`. The
 * program starts only then: one of its dialogs could cover the notice.
 */
export function passOldBrowserNotice(): Promise<void> {
  const notice = document.getElementById('old-browser');
  if (!notice) return Promise.resolve();
  const button = document.createElement('button');
  button.textContent = 'Continuar mesmo assim';
  notice.append(button);
  return new Promise((resolve) => {
    button.addEventListener('click', () => {
      writeSessionNote('velunor:old-browser', 'told');
      notice.remove();
      resolve();
    });
  });
}
