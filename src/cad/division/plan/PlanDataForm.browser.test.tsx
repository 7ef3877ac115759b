/*
 * Types a state's full name into the rendered form and submits it with Enter, expecting the
 * two-letter code both in what is made and in what is kept.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { emptyPlanInfo } from './divisionPlanPdf';
import { PlanDataForm } from './PlanDataForm';

test('the plan gets the state that was typed by its name, sent from within the field', async () => {
  const [keepTyped, onMake] = [vi.fn(), vi.fn()];
  const form = { known: emptyPlanInfo(), keepTyped, close: vi.fn(), makePlan: vi.fn() };
  await render(<PlanDataForm form={form} onMake={onMake} />);
  await userEvent.type(page.getByLabelText('UF'), 'Paraná{Enter}');
  // Enter leaves the focus in the field.
  expect(onMake).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ uf: 'PR' }));
  expect(keepTyped).toHaveBeenLastCalledWith({ uf: 'PR' });
});
