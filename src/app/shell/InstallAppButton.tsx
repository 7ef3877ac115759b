/*
 * Catches the browser's install event, keeps it in state and shows a button for as long as one is
 * held. A press, or the news that the application was installed, drops the offer and with it the
 * button.
 */
import { useEffect, useState } from 'react';
import { isNativeApp } from '../../platform/native';
import { IconFrame } from '../../ui/drawing/icons';
import styles from './floatingButtons.module.css';

/** The browser's offer to install the program, held back until the user asks for it. */
interface InstallOffer extends Event {
  prompt: () => Promise<unknown>;
}

/** Offers to install the web application; wide windows only. */
export function InstallAppButton() {
  const [offer, setOffer] = useState<InstallOffer>();
  useEffect(() => {
    // In the native app nothing listens, so the offer stays undefined and nothing is drawn.
    if (isNativeApp()) return;
    const hold = (event: Event) => {
      // Keeps the browser from showing its own prompt, so that the button can bring it up later.
      event.preventDefault();
      setOffer(event as InstallOffer);
    };
    const drop = () => setOffer(undefined);
    window.addEventListener('beforeinstallprompt', hold);
    window.addEventListener('appinstalled', drop);
    return () => {
      window.removeEventListener('beforeinstallprompt', hold);
      window.removeEventListener('appinstalled', drop);
    };
  }, []);
  if (!offer) return null;
  const install = async () => {
    // An offer can be prompted only once, so the button goes before the answer is known. The
    // closure still holds the event for the call below.
    setOffer(undefined);
    await offer.prompt();
  };
  return (
    <button type="button" className={styles.install} onClick={install} aria-label="Instalar o app Velunor">
      <IconFrame size={20} strokeWidth={2}>
        <path d="M12 4v11m-4.5-4.5L12 15l4.5-4.5M5 20h14" />
      </IconFrame>
      Instalar o app
    </button>
  );
}
