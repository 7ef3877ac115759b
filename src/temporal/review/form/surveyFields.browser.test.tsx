/*
 * Tests when `NumberDraftField` hands its number on: Enter leaves the field, and leaving it either
 * calls `onChange` or shows the error.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NumberDraftField } from './surveyFields';

test('a number is taken over when the field is left, and one beyond the limits stays there with its error', async () => {
  const onChange = vi.fn();
  const screen = await render(
    <NumberDraftField
      label="Resolução"
      value={30}
      accepts={(metres) => metres === undefined || metres > 0}
      error="Acima de 0."
      onChange={onChange}
    />,
  );
  const field = screen.getByLabelText('Resolução');
  await userEvent.fill(field, '0');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Acima de 0.')).toBeVisible();
  await expect.element(field).toHaveValue('0');
  expect(onChange).not.toHaveBeenCalled();
  // The refused 0 is still in the field when the loop starts, and `fill` replaces it. A decimal
  // comma is read as a point, and an empty field counts as undefined, which `accepts` allows here.
  for (const [text, value] of [
    ['2,5', 2.5],
    ['', undefined],
  ] as const) {
    await userEvent.fill(field, text);
    await userEvent.keyboard('{Enter}');
    await vi.waitFor(() => expect(onChange).toHaveBeenLastCalledWith(value));
  }
});
