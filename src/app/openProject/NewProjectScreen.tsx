/*
 * Shows the ways to start a project, and the way back to a stored one, as a column of large
 * buttons. The screen holds no state: each press goes straight to a callback from the parent,
 * which decides what opens next. The buttons share one layout, Choice, and differ in picture,
 * texts and an optional badge.
 */
import type { ReactNode } from 'react';
import { Icon } from '../../ui/drawing/icons';
import { Illustration } from '../../ui/drawing/illustrations';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { WizardScreen } from '../../ui/WizardScreen';
import styles from './NewProjectScreen.module.css';

interface NewProjectScreenProps {
  onImport: () => void;
  onSatelliteDraw: () => void;
  /**
   * Without this callback the CAD choice is left out altogether, not shown as disabled.
   */
  onCadEditor?: () => void;
  onCreateManual: () => void;
  onOpenProjects: () => void;
  /**
   * Above zero it is the badge of “Abrir projeto salvo” and changes that button's text. Zero is
   * turned into undefined first, because Choice shows any badge that is not undefined and would
   * print a 0.
   */
  savedCount: number;
  onBack: () => void;
}

/** Every way to begin or resume a project. */
export function NewProjectScreen({
  onImport,
  onSatelliteDraw,
  onCadEditor,
  onCreateManual,
  onOpenProjects,
  savedCount,
  onBack,
}: NewProjectScreenProps) {
  return (
    <WizardScreen title="Novo Projeto" subtitle="Escolha como começar" onBack={onBack}>
      <div className={styles.choices}>
        <Choice
          picture={<Illustration name="file-import" size={44} />}
          title="Importar arquivo da coletora"
          text="LandStar 7/8 HTML, CSV, TXT e KML"
          onClick={onImport}
        />
        <Choice
          picture={<Illustration name="satellite" size={44} />}
          title="Desenhar no Satélite"
          text="Trace o perímetro sobre imagem de satélite"
          onClick={onSatelliteDraw}
        />
        {onCadEditor && (
          <Choice
            picture={<span className={styles.sign}>📐</span>}
            title="Projeto CAD"
            text="Editor topográfico: camadas, COGO (rumo/distância), snap, DXF → memorial"
            badge="Novo"
            ariaLabel="Abrir editor CAD topográfico"
            onClick={onCadEditor}
          />
        )}
        <p className={styles.divider}>Sem coletora</p>
        <Choice
          picture={<Icon name="plus" size={26} strokeWidth={2} />}
          title="Criar projeto manual"
          text="Digite os vértices (UTM E/N) pelo teclado"
          ariaLabel="Criar projeto manual digitando vértices"
          onClick={onCreateManual}
        />
        <Choice
          picture={<Icon name="layers" size={26} />}
          title="Abrir projeto salvo"
          text={
            savedCount > 0
              ? 'Retome um projeto deste dispositivo'
              : 'Seus projetos ficam salvos automaticamente'
          }
          badge={savedCount > 0 ? savedCount : undefined}
          ariaLabel="Abrir projeto salvo no dispositivo"
          onClick={onOpenProjects}
        />
      </div>
    </WizardScreen>
  );
}

interface ChoiceProps {
  picture: ReactNode;
  title: string;
  text: string;
  badge?: ReactNode;
  /**
   * Not set as an attribute in spite of its name: it is put as SpokenOnly text after the title and
   * the text, so it adds to them and does not replace them.
   */
  ariaLabel?: string;
  onClick: () => void;
}

/**
 * The title, text and badge all lie inside one button, so a press anywhere on the row counts. A
 * badge of 0 would be shown, since the test is for undefined and not for a falsy value.
 */
function Choice({ picture, title, text, badge, ariaLabel, onClick }: ChoiceProps) {
  return (
    <button type="button" className={styles.choice} onClick={onClick}>
      <span className={styles.picture}>{picture}</span>
      <span className={styles.text}>
        <strong>
          {title} {badge !== undefined && <span className={styles.badge}>{badge}</span>}
        </strong>
        <span>{text}</span>
        {ariaLabel && <SpokenOnly>{ariaLabel}</SpokenOnly>}
      </span>
      <Icon name="chevron-left" size={20} strokeWidth={2} className={styles.forward} />
    </button>
  );
}
