/**
 * Answers at once, or when the user went on from the notice that this browser is too old (public/browserFloor.js):
 * that one stands alone, for a dialog of the program would lie over it.
 */
export function passOldBrowserNotice(): Promise<void> {
  const notice = document.getElementById('old-browser');
  if (!notice) return Promise.resolve();
  const button = document.createElement('button');
  button.textContent = 'Continuar mesmo assim';
  notice.append(button);
  return new Promise((resolve) => {
    button.addEventListener('click', () => {
      sessionStorage.setItem('velunor:old-browser', 'told');
      notice.remove();
      resolve();
    });
  });
}
