/*
 * Shows the column of buttons with which work begins. The component holds no state and decides
 * nothing about where a button leads: each tap calls a function from the props. Two of the buttons
 * depend on what the caller passes, and the other three are there in any case.
 */
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/drawing/icons';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { Pictogram } from './Pictogram';
import styles from './StartButtons.module.css';

export interface StartButtonsProps {
  onNewProject: () => void;
  /** What the user worked on last. */
  lastProject?: { name: string; onContinue: () => void };
  /**
   * Leaving it out removes the button for the example, so a caller without one need not pass an
   * empty function.
   */
  onExample?: () => void;
  onImport: () => void;
  onMap: () => void;
}

/** The ways to begin a project, or to go on with the last one. */
export function StartButtons({ onNewProject, lastProject, onExample, onImport, onMap }: StartButtonsProps) {
  // The short captions of the last two buttons are completed by spoken words, since "Satélite"
  // alone does not say that one draws there.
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
