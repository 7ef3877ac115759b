/*
 * Checks that an empty list is called empty only when the archive has really answered, and that
 * being offline, busy or failed gives the more careful text.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { closedTimeline } from '../timelineState';
import type { ImageryTimeline } from '../useImageryTimeline';
import { TimelineDetails } from './TimelineDetails';

interface Circumstance {
  isOnline?: boolean;
  isBusy?: boolean;
  error?: string;
}

// Each row names only what differs from an online, idle timeline without error; the empty object
// of the first row is thus the answered case.
test.each<[string, Circumstance, RegExp]>([
  ['the archive has answered', {}, /^Nenhuma imagem histórica encontrada/],
  ['there is no network', { isOnline: false }, /ainda não são conhecidas/],
  ['the archive is being asked', { isBusy: true }, /ainda não são conhecidas/],
  ['the archive has failed', { error: 'Falhou.' }, /ainda não são conhecidas/],
])('without pictures, while %s', async (_, { isOnline = true, isBusy = false, error }, text) => {
  // `closedTimeline` supplies the rest of the state, and the test relies on its having no
  // releases.
  const screen = await render(
    <TimelineDetails
      timeline={{ ...closedTimeline, isOnline } as ImageryTimeline}
      selected={undefined}
      isBusy={isBusy}
      error={error}
      onCompare={() => {}}
    >
      {null}
    </TimelineDetails>,
  );
  await expect.element(screen.getByText(text)).toBeVisible();
});
