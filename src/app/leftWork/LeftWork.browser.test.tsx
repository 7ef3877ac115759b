import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { exchangeOwnRecord } from '../../platform/store/windowRecords';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { emptyAppState } from '../appState';
import { LeftWork } from './LeftWork';

vi.mock('./leftRecords', async (original) => ({
  ...(await original<typeof import('./leftRecords')>()),
  findLeftRecords: async () => [{ kind: 'cad', key: 'drawing', name: 'drawing:2' }],
}));
vi.mock('../../platform/store/windowRecords', { spy: true });

test('a drawing that another window has taken up meanwhile can’t be opened: the user is told so', async () => {
  vi.mocked(exchangeOwnRecord).mockResolvedValueOnce(false);
  const onExchange = vi.fn();
  const { result: app } = await renderHook(() => useLatestState(() => emptyAppState));
  await render(
    <LeftWork app={app.current} kinds={['cad']} onExchange={onExchange}>
      <p>O desenho desta janela</p>
    </LeftWork>,
  );
  await page.getByRole('button', { name: 'Abrir o outro' }).click();
  await expect.poll(() => app.current.latest().notice?.text).toBe('Outra janela já abriu um desenho do CAD.');
  await expect.element(page.getByText('O desenho desta janela')).toBeInTheDocument();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onExchange).not.toHaveBeenCalled();
});

const order: string[] = [];

function Drawing() {
  useEffect(() => () => void order.push('stored'), []);
  return null;
}

test('the screen within has stored its drawing before the other one is opened', async () => {
  vi.mocked(exchangeOwnRecord).mockImplementationOnce(async () => {
    order.push('exchanged');
    return true;
  });
  const { result: app } = await renderHook(() => useLatestState(() => emptyAppState));
  await render(
    <LeftWork app={app.current} kinds={['cad']} onExchange={() => order.push('shown')}>
      <Drawing />
    </LeftWork>,
  );
  await page.getByRole('button', { name: 'Abrir o outro' }).click();
  await expect.poll(() => order).toEqual(['stored', 'exchanged', 'shown']);
});
