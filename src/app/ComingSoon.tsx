import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { MobileFrame } from '../ui/MobileFrame';
import styles from './ComingSoon.module.css';

const sentence = 'Disponível em breve nesta versão.';

interface ComingSoonProps {
  /** It lies over the calling screen. */
  isOverlay?: boolean;
  onBack: () => void;
}

/** Stands in for a tool that this version does not have yet. */
export function ComingSoon({ isOverlay = false, onBack }: ComingSoonProps) {
  const back = (
    <Button variant="primary" onClick={onBack}>
      Voltar
    </Button>
  );
  if (isOverlay) return <Dialog title={sentence} onClose={onBack} actions={back} />;
  return (
    <MobileFrame>
      <main className={styles.screen}>
        <h1 className={styles.sentence}>{sentence}</h1>
        {back}
      </main>
    </MobileFrame>
  );
}
