import { type ReactNode, useEffect, useState } from 'react';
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

/** What windows keep apart, with the key of its first record. */
const works = {
  area: { phrase: 'uma área desenhada no mapa', key: userDraftKey },
  lots: { phrase: 'uma divisão em lotes', key: userLayerKey },
  cad: { phrase: 'um desenho do CAD', key: userDrawingKey },
};

type WorkKind = keyof typeof works;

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

/** Asked once a start, also when the phone throws the page away meanwhile. */
const askedKey = (kind: WorkKind) => `velunor:left-work-asked:${works[kind].key()}`;
/** Who wants to go on with his own work is left alone with the other for some days. */
const quietMs = 7 * 24 * 60 * 60 * 1000;

function wasAsked(kind: WorkKind): boolean {
  const declinedAt = Number(readText(askedKey(kind)));
  if (Math.abs(Date.now() - declinedAt) < quietMs) return true;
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
    // It is asked again.
  }
}

interface LeftWorkProps {
  kinds: readonly WorkKind[];
  /** Forgets what the screen would begin with in place of the kept work. */
  onExchange: () => void;
  children: ReactNode;
}

/**
 * After a flat battery one window opens again where there were two: it offers the work of the other. The screen is taken
 * away meanwhile, so that it keeps its own work where that belongs.
 */
export function LeftWork({ kinds, onExchange, children }: LeftWorkProps) {
  const [left, setLeft] = useState<readonly LeftRecord[]>([]);
  const [isExchanging, setExchanging] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    let isOpen = true;
    void findLeftWork(kinds.filter((kind) => !wasAsked(kind))).then((found) => isOpen && setLeft(found));
    return () => {
      isOpen = false;
    };
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the screen is gone
  useEffect(() => {
    if (!isExchanging) return;
    void Promise.all(left.map(({ key, name }) => exchangeOwnRecord(key, name))).then(() => {
      onExchange();
      answer();
      setExchanging(false);
    });
  }, [isExchanging]);
  const answer = () => {
    for (const { kind } of left) noteAsked(kind);
    setLeft([]);
  };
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
