import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { exchangeOwnRecord } from '../../platform/windowRecords';
import { LeftWork } from './LeftWork';

vi.mock('./leftRecords', async (original) => ({
  ...(await original<typeof import('./leftRecords')>()),
  findLeftRecords: async () => [{ kind: 'cad', key: 'drawing', name: 'drawing:2' }],
}));
vi.mock('../../platform/windowRecords', { spy: true });

test('the screen is back when the other drawing can’t be opened, and the question still open', async () => {
  const onExchange = vi.fn();
  const exchanging = vi.mocked(exchangeOwnRecord);
  exchanging.mockRejectedValueOnce(new TypeError('no locks')).mockResolvedValueOnce();
  await render(
    <LeftWork kinds={['cad']} onExchange={onExchange}>
      <p>O desenho desta janela</p>
    </LeftWork>,
  );
  const openOther = page.getByRole('button', { name: 'Abrir o outro' });
  await openOther.click();
  await expect.poll(() => exchanging.mock.settledResults.length).toBe(1);
  await expect.element(page.getByText('O desenho desta janela')).toBeInTheDocument();
  expect(onExchange).not.toHaveBeenCalled();
  await openOther.click();
  await expect.poll(() => onExchange.mock.calls.length).toBe(1);
  await expect.element(openOther).not.toBeInTheDocument();
});
