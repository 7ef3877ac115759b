import { useState } from 'react';
import { useLatestAnswer } from '../../ui/hooks/useLatestAnswer';
import { useSettled } from '../../ui/hooks/useSettled';
import type { AdminAnswer } from './adminProcedures';

/**
 * The rows that a search finds. While the next one is read they stay on the screen; if there were none, that isn't said of
 * the next one.
 */
export function useSearchedRows<Row>(
  refreshCount: number,
  list: (search: string) => Promise<AdminAnswer<Row[]>>,
) {
  const [search, setSearch] = useState('');
  const sought = useSettled(search);
  const latest = useLatestAnswer([sought, refreshCount], async () => ({
    sought,
    answer: await list(sought),
  }));
  const rows = latest?.answer.data ?? [];
  const isLoading = latest?.sought !== search && rows.length === 0;
  return { search, setSearch, rows, isLoading, answer: isLoading ? undefined : latest?.answer };
}
