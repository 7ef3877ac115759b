import { useEffect, useEffectEvent, useState } from 'react';
import type { DossierFetchResult } from '../../dossierCache';

/** An answer without entries has an age like any other. */
export type DossierLoadState<Data> =
  { state: 'loading' } | { state: 'ok' | 'vazio'; value: DossierFetchResult<Data> } | { state: 'erro' };

/** None while it loads, and where the source couldn't be asked. */
export const answerOf = <Data>(source: DossierLoadState<Data>): DossierFetchResult<Data> | undefined =>
  'value' in source ? source.value : undefined;

/** Loads anew whenever the key changes; an answer that comes later than that, or after the view closed, is dropped. */
export function useDossierLoader<Data>(
  key: string,
  load: () => Promise<DossierFetchResult<Data> | null> | null,
): DossierLoadState<Data> {
  const [loaded, setLoaded] = useState<{ key: string; state: DossierLoadState<Data> }>();
  const loadNow = useEffectEvent(async (): Promise<DossierLoadState<Data>> => {
    try {
      const value = await load();
      if (!value) return { state: 'erro' };
      return { state: Array.isArray(value.data) && value.data.length === 0 ? 'vazio' : 'ok', value };
    } catch {
      return { state: 'erro' };
    }
  });
  useEffect(() => {
    let isDropped = false;
    void loadNow().then((state) => {
      if (!isDropped) setLoaded({ key, state });
    });
    return () => {
      isDropped = true;
    };
  }, [key]);
  return loaded?.key === key ? loaded.state : { state: 'loading' };
}
