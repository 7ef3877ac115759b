import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { exchangeOwnRecord } from '../../platform/windowRecords';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { Progress } from '../../ui/Notice';
import styles from './LeftWork.module.css';
import {
  describeLeft,
  findLeftRecords,
  type LeftRecord,
  noteAsked,
  noteDeclined,
  type WorkKind,
} from './leftRecords';

interface LeftWorkProps {
  kinds: readonly WorkKind[];
  /** Clears what the screen was to begin with, so that it opens the stored drawing. */
  onExchange: () => void;
  children: ReactNode;
}

/**
 * Asks whether to open a drawing that a closed window left, as when the battery ran out with two windows open. The
 * screen within is unmounted while the drawings are exchanged, so that it first stores its own.
 */
export function LeftWork({ kinds, onExchange, children }: LeftWorkProps) {
  const { left, isExchanging, accept, decline } = useLeftRecords(kinds, onExchange);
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

function useLeftRecords(kinds: readonly WorkKind[], onExchange: () => void) {
  const [left, setLeft] = useState<readonly LeftRecord[]>([]);
  const [isExchanging, setExchanging] = useState(false);

  const findUnasked = useEffectEvent(() => findLeftRecords(kinds));
  useEffect(() => {
    let isOpen = true;
    void findUnasked().then((found) => isOpen && setLeft(found));
    return () => {
      isOpen = false;
    };
  }, []);

  const endQuestion = (note: (kind: WorkKind) => void) => {
    for (const { kind } of left) note(kind);
    setLeft([]);
  };

  const exchange = useEffectEvent(async () => {
    try {
      await Promise.all(left.map(({ key, name }) => exchangeOwnRecord(key, name)));
      onExchange();
      endQuestion(noteAsked);
    } catch {
      // The question is asked again, over the drawing of this window.
    } finally {
      setExchanging(false);
    }
  });
  // An effect runs after the screen within is gone and has stored its drawing.
  useEffect(() => {
    if (isExchanging) void exchange();
  }, [isExchanging]);

  return {
    left,
    isExchanging,
    accept: () => setExchanging(true),
    decline: () => endQuestion(noteDeclined),
  };
}
