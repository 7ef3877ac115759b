import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { Progress } from '../../ui/Notice';
import { type App, notify } from '../appState';
import styles from './LeftWork.module.css';
import {
  describeLeft,
  findLeftRecords,
  type LeftRecord,
  noteDeclined,
  openLeft,
  type WorkKind,
} from './leftRecords';

interface LeftWorkProps {
  app: App;
  kinds: readonly WorkKind[];
  /** Clears what the screen was to begin with, so that it opens the stored drawing. */
  onExchange: () => void;
  children: ReactNode;
}

/**
 * Asks whether to open a drawing that a closed window left, as when the battery ran out with two windows open. The
 * screen within is unmounted while the drawings are exchanged, so that it first stores its own.
 */
export function LeftWork({ app, kinds, onExchange, children }: LeftWorkProps) {
  const [left, setLeft] = useLeftRecords(kinds);
  const [isExchanging, setExchanging] = useState(false);

  const decline = () => {
    for (const { kind } of left) noteDeclined(kind);
    setLeft([]);
  };

  const accept = async () => {
    // The screen within is gone after this line, and has stored its drawing.
    flushSync(() => setExchanging(true));
    const taken = await openLeft(left);
    if (taken.length < left.length) onExchange();
    if (taken.length > 0) notify(app, `Outra janela já abriu ${describeLeft(taken)}.`);
    setLeft([]);
    setExchanging(false);
  };

  if (isExchanging) {
    return (
      <div className={styles.exchanging}>
        <Progress label="Abrindo o outro desenho…" />
      </div>
    );
  }
  return (
    <>
      {children}
      {left.length > 0 && (
        <Dialog
          title="Há outro desenho neste aparelho"
          onClose={decline}
          actions={
            <>
              <Button onClick={decline}>Agora não</Button>
              <Button variant="primary" onClick={accept}>
                Abrir o outro
              </Button>
            </>
          }
        >
          <p>
            Uma janela que foi fechada deixou {describeLeft(left)}. O que está nesta janela continua guardado:
            na próxima vez que abrir o aplicativo, você pode voltar a ele.
          </p>
        </Dialog>
      )}
    </>
  );
}

/** The drawings that the user is still to be asked about. */
function useLeftRecords(kinds: readonly WorkKind[]) {
  const [left, setLeft] = useState<readonly LeftRecord[]>([]);
  const findUnasked = useEffectEvent(() => findLeftRecords(kinds));
  useEffect(() => {
    let isOpen = true;
    void findUnasked().then((found) => isOpen && setLeft(found));
    return () => {
      isOpen = false;
    };
  }, []);
  return [left, setLeft] as const;
}
