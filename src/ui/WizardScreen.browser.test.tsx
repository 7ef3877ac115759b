/*
 * Checks in a real browser, with the design tokens loaded, that focusing any of forty inputs
 * leaves it wholly above the wizard's footer.
 */
import './tokens.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { TextField } from './fields/Field';
import { WizardScreen } from './WizardScreen';

test('a field that takes the focus is not left behind the footer', async () => {
  await render(
    <WizardScreen title="Dados" footer={<button type="button">Continuar</button>}>
      {Array.from({ length: 40 }, (_, i) => (
        <TextField key={i} label={`Campo ${i}`} value="" onChange={() => {}} />
      ))}
    </WizardScreen>,
  );
  // Measured again after each focus, because the scrolling it causes may move what was measured
  // before.
  const footerTop = () => document.querySelector('footer')!.getBoundingClientRect().top;
  for (const field of document.querySelectorAll('input')) {
    field.focus();
    expect(field.getBoundingClientRect().bottom, field.labels?.[0]?.textContent ?? '').toBeLessThan(
      footerTop(),
    );
  }
});
