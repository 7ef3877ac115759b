import { Button } from '../../ui/Button';
import { Icon } from '../../ui/icons';
import { SpokenOnly } from '../../ui/SpokenOnly';
import styles from './HomeStart.module.css';
import { homeSourceBadges } from './homeContent';
import { Pictogram } from './homePictograms';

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

export interface StartButtonsProps {
  onNewProject: () => void;
  /** What the user worked on last. */
  lastProject?: { name: string; onContinue: () => void };
  onExample?: () => void;
  onImport: () => void;
  onMap: () => void;
}

/** The ways to begin a project, or to go on with the last one. */
export function StartButtons({ onNewProject, lastProject, onExample, onImport, onMap }: StartButtonsProps) {
  return (
    <div className={styles.start}>
      <Button
        variant="primary"
        block
        icon={<Icon name="plus" size={20} strokeWidth={2.4} />}
        onClick={onNewProject}
      >
        Novo Projeto
      </Button>
      {lastProject && (
        <Button block icon={<Icon name="map-polygon" size={18} />} onClick={lastProject.onContinue}>
          <span className={styles.last}>Continuar: {lastProject.name}</span>
        </Button>
      )}
      {onExample && (
        <Button variant="quiet" block icon={<Pictogram name="eye" size={18} />} onClick={onExample}>
          Ver um exemplo pronto
        </Button>
      )}
      <Button icon={<Icon name="file-import" size={18} />} onClick={onImport}>
        Importar
        <SpokenOnly>arquivo</SpokenOnly>
      </Button>
      <Button icon={<Icon name="satellite" size={18} />} onClick={onMap}>
        Satélite
        <SpokenOnly>Desenhar no satélite</SpokenOnly>
      </Button>
    </div>
  );
}
