/*
 * Checks with a faked clock that telling the same sentence again restarts the notice's 8 seconds.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ShellNotice } from './ShellNotice';

afterEach(() => vi.useRealTimers());

test('a sentence that is told again stays as long as the first time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const onClose = vi.fn();
  // Each call makes a new told object with the same text; the timer restarts on the object, not on
  // the words.
  const tell = () => (
    <ShellNotice told={{ text: 'Sem internet' }} onClose={onClose}>
      Sem internet
    </ShellNotice>
  );
  const { rerender } = await render(tell());
  await vi.advanceTimersByTimeAsync(7000);
  await rerender(tell());
  await vi.advanceTimersByTimeAsync(7000);
  // 14 seconds after the first telling, but only 7 after the second.
  expect(onClose).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(onClose).toHaveBeenCalledOnce();
});
