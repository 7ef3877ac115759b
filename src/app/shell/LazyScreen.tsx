import { type ComponentType, useEffect, useState } from 'react';
import { onNetworkBack } from '../../platform/network/connectivity';
import { Button } from '../../ui/Button';
import { isOutdated } from '../installed/newVersion';
import styles from './LazyScreen.module.css';

/** A part of the program that is loaded when it is first shown. */
export interface LazyPart<Props> {
  load: () => Promise<ComponentType<Props>>;
  loaded?: ComponentType<Props>;
}

interface LazyScreenProps<Props> {
  part: LazyPart<Props>;
  props: Props;
}

export function LazyScreen<Props extends object>({ part, props }: LazyScreenProps<Props>) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  useEffect(() => {
    if (part.loaded) return;
    if (state === 'failed') return onNetworkBack(() => setState('loading'));
    part.load().then(
      (component) => {
        part.loaded = component;
        setState('loaded');
      },
      () => setState('failed'),
    );
  }, [part, state]);
  if (part.loaded) return <part.loaded {...props} />;
  if (state !== 'failed') return <LoadingSign />;
  return (
    <div className={styles.failed} role="alert">
      <p>{unreachableScreen()}</p>
      <Button variant="primary" onClick={() => setState('loading')}>
        Tentar de novo
      </Button>
    </div>
  );
}

/** The sentence that tells the user why a screen couldn't be loaded. */
export function unreachableScreen(): string {
  if (!navigator.onLine) {
    return 'Sem internet: esta tela ainda não está no aparelho. Toque de novo quando houver sinal.';
  }
  return isOutdated()
    ? 'Há uma nova versão do Velunor, e esta tela só abre nela. Seu trabalho está salvo: feche o aplicativo e abra-o de novo.'
    : 'A conexão está fraca e esta tela ainda não está no aparelho. Toque de novo em instantes.';
}

/** A loading sign that appears only after a moment: most screens are there before. */
export function LoadingSign() {
  return (
    <div className={styles.loading} role="progressbar" aria-label="Abrindo…">
      <i />
    </div>
  );
}
