import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { userLayerKey } from '../../cad/division/divisionStore';
import { userDrawingKey } from '../../cad/keptDrawing';
import { joinWords } from '../../core/format';
import { userDraftKey } from '../../map/drawing/drawingDraft';
import { readText, writeText } from '../../platform/keyValueStore';
import { exchangeOwnRecord, listLeftRecords } from '../../platform/windowRecords';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { Progress } from '../../ui/Notice';
import styles from './LeftWork.module.css';

/** The drawings that each window stores for itself, with the key that they are stored under. */
const works = {
  area: { phrase: 'uma área desenhada no mapa', key: userDraftKey },
  lots: { phrase: 'uma divisão em lotes', key: userLayerKey },
  cad: { phrase: 'um desenho do CAD', key: userDrawingKey },
};

type WorkKind = keyof typeof works;

/** A drawing that a closed window left. */
interface LeftRecord {
  kind: WorkKind;
  key: string;
  name: string;
}

async function findLeftWork(kinds: readonly WorkKind[]): Promise<LeftRecord[]> {
  const found = kinds.map(async (kind) => {
    const key = works[kind].key();
    const [name] = await listLeftRecords(key);
    return name === undefined ? [] : { kind, key, name };
  });
  return (await Promise.all(found)).flat();
}

/**
 * Under this key the session remembers that the question was asked, and the device when the user last declined: the
 * question comes once a start, and after "Agora não" not again for a week.
 */
const askedKey = (kind: WorkKind) => `velunor:left-work-asked:${works[kind].key()}`;
const quietAfterDeclineMs = 7 * 24 * 60 * 60 * 1000;

function wasAsked(kind: WorkKind): boolean {
  const declinedAt = Number(readText(askedKey(kind)));
  if (Math.abs(Date.now() - declinedAt) < quietAfterDeclineMs) return true;
  try {
    return sessionStorage.getItem(askedKey(kind)) !== null;
  } catch {
    return false;
  }
}

function noteAsked(kind: WorkKind): void {
  try {
    sessionStorage.setItem(askedKey(kind), 'yes');
  } catch {
    // A browser without session storage asks again.
  }
}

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
  const [left, setLeft] = useState<readonly LeftRecord[]>([]);
  const [isExchanging, setExchanging] = useState(false);
  const findUnasked = useEffectEvent(() => findLeftWork(kinds.filter((kind) => !wasAsked(kind))));
  useEffect(() => {
    let isOpen = true;
    void findUnasked().then((found) => isOpen && setLeft(found));
    return () => {
      isOpen = false;
    };
  }, []);
  const answer = () => {
    for (const { kind } of left) noteAsked(kind);
    setLeft([]);
  };
  const exchange = useEffectEvent(async () => {
    await Promise.all(left.map(({ key, name }) => exchangeOwnRecord(key, name)));
    onExchange();
    answer();
    setExchanging(false);
  });
  // An effect runs after the screen within is gone and has stored its drawing.
  useEffect(() => {
    if (isExchanging) void exchange();
  }, [isExchanging]);
  const decline = () => {
    for (const { kind } of left) writeText(askedKey(kind), String(Date.now()));
    answer();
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
              <Button variant="primary" onClick={() => setExchanging(true)}>
                Abrir o outro
              </Button>
            </>
          }
        >
          <p>
            Uma janela que foi fechada deixou {joinWords(left.map(({ kind }) => works[kind].phrase))}. O que
            está nesta janela continua guardado: na próxima vez que abrir o aplicativo, você pode voltar a
            ele.
          </p>
        </Dialog>
      )}
    </>
  );
}
