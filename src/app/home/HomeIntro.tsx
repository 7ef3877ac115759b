import { Icon } from '../../ui/drawing/icons';
import styles from './HomeIntro.module.css';
import { homeSourceBadges } from './homeContent';

export function HomeIntro() {
  return (
    <div className={styles.intro}>
      <h1 ref={fitWords}>
        Seu assistente técnico
        <br />
        de georreferenciamento
      </h1>
      <p>Do levantamento de campo ao pacote técnico completo — planta, memorial e diagnóstico.</p>
      <ul className={styles.sources}>
        {homeSourceBadges.map(({ icon, label }) => (
          <li key={label}>
            <Icon name={icon} size={12} strokeWidth={2} />
            {label}
          </li>
        ))}
      </ul>
    </div>
  );
}

/** With a phone's enlarged type the longest word is wider than the screen: the title shrinks until it fits. */
function fitWords(title: HTMLElement | null) {
  if (!title) return;
  const fit = () => {
    title.style.removeProperty('--fit');
    const share = title.clientWidth / title.scrollWidth;
    // The style sheet multiplies its size by this share. A size in pixels would be enlarged by the phone again.
    if (share < 1) title.style.setProperty('--fit', share.toFixed(3));
  };
  // Within the observer's own turn the browser would report the changed height as an error.
  const sizes = new ResizeObserver(() => requestAnimationFrame(fit));
  sizes.observe(title.parentElement!);
  return () => sizes.disconnect();
}
