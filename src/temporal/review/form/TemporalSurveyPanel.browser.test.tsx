/*
 * Checks in a browser that the method field of the survey panel takes typed text unchanged. The
 * panel is driven through the real `useTemporalSurvey` hook, so each key goes the whole way into
 * the survey and back into the field.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { useTemporalSurvey } from '../../useTemporalSurvey';
import { squareRing } from '../survey.testkit';
import { TemporalSurveyPanel } from './TemporalSurveyPanel';

const nothing = () => {};
const ground = {
  drawn: () => [],
  borrow: nothing,
  giveBack: nothing,
  replace: nothing,
  undo: nothing,
  tell: nothing,
};
const feature = {
  sourceLabel: 'CAR',
  sanitizedProperties: {},
  geometry: { type: 'Polygon', coordinates: [squareRing(-52, -2, 0.01)] },
} as unknown as PublicFeature;

/**
 * Shows the opening button until the review has a feature, then the panel, so the test must click
 * Abrir before it looks for any field.
 */
function Review() {
  const review = useTemporalSurvey(ground, { surveys: {}, keep: nothing });
  return review.feature ? (
    <TemporalSurveyPanel title="Fazenda" code="" review={review} onChoosePictures={nothing} />
  ) : (
    <button type="button" onClick={() => void review.start(feature)}>
      Abrir
    </button>
  );
}

test('the method is kept letter by letter, with the blanks between its words', async () => {
  const screen = await render(<Review />);
  await userEvent.click(screen.getByRole('button', { name: 'Abrir' }));
  const method = screen.getByLabelText('Método empregado');
  await expect.element(method).toHaveValue('Fotointerpretação visual');
  await userEvent.clear(method);
  // `type` sends one key at a time, so the text also passes through states that end in a blank,
  // such as "comparação "; trimming at that point would join the words.
  await userEvent.type(method, 'comparação visual de imagens');
  await expect.element(method).toHaveValue('comparação visual de imagens');
});
