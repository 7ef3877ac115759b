/*
 * Renders the neighbours screen in a browser with four sides and follows one edit from the field
 * to the blank count, the stored list and the suggestions. The host keeps the list as state, so
 * typed text comes back to the screen as it would from a real parent.
 */
import '../ui/tokens.css';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { ConfrontantesScreen } from './ConfrontantesScreen';
import { TestHost } from './screenHost.testkit';

test('each side takes its neighbour, and blank ones are counted', async () => {
  const vertices = [testPoint(0, 0), testPoint(0, 100), testPoint(100, 100), testPoint(100, 0)];
  // Filled during render, so the assertions see the list that was last drawn.
  let texts: string[] = [];
  await render(
    <TestHost initial={['Rio', '', '   ', 'Estrada']}>
      {(confrontantes, setConfrontantes) => {
        texts = confrontantes;
        return (
          <ConfrontantesScreen
            polygon={buildMemorialModel(vertices, confrontantes, false)}
            confrontantes={confrontantes}
            onChange={setConfrontantes}
            onNext={() => {}}
            onBack={() => {}}
          />
        );
      }}
    </TestHost>,
  );
  const end = 'como [CONFRONTANTE] no memorial.';
  // The empty text and the one of three spaces both count as blank, which makes 2 of 4.
  await expect.element(page.getByText(`2 confrontantes em branco — aparecerão ${end}`)).toBeVisible();
  await expect.element(page.getByLabelText('P4 → P1')).toHaveValue('Estrada');
  await userEvent.fill(page.getByLabelText('P2 → P3'), ' Herdeiros de José ');
  await expect.element(page.getByText(`1 confrontante em branco — aparecerá ${end}`)).toBeVisible();
  // The typed text is stored with its outer spaces, and the untouched blanks keep theirs.
  expect(texts).toEqual(['Rio', ' Herdeiros de José ', '   ', 'Estrada']);

  // What was typed once is offered for the other sides.
  const offers = () => [...document.querySelectorAll('option')].map(({ value }) => value);
  // The focus is still in the filled field, so the name must not be offered yet.
  expect(offers()).not.toContain('Herdeiros de José');
  // Clicking another field makes the first lose focus, which adds the trimmed name; polling allows
  // for the render in between.
  await page.getByLabelText('P3 → P4').click();
  await expect.poll(offers).toContain('Herdeiros de José');
});
