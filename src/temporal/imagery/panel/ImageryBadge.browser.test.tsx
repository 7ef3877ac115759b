/*
 * Renders the badge twice with the same pair, before and after the comparison is ready, and checks
 * how its text changes.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { landsatRelease } from '../releases/releases';
import type { ImageryTimeline } from '../useImageryTimeline';
import { ImageryBadge } from './ImageryBadge';

/**
 * The year doubles as the release number, so `before: 2019` and `after: 2020` below point at these
 * two entries.
 */
const releases = [2019, 2020].map((year) => ({
  ...landsatRelease(year),
  releaseNumber: year,
  acquisitionDate: `${year}-08-10`,
}));
const comparing = {
  releases,
  displayed: releases[1],
  isComparing: true,
  before: 2019,
  after: 2020,
  playback: { targetReleaseNumber: 2020 },
} as unknown as ImageryTimeline;

test('a comparison names its two dates once both pictures are seen', async () => {
  const badgeOf = (isReady: boolean) => (
    <ImageryBadge imagery={{ ...comparing, comparison: { isReady } as ImageryTimeline['comparison'] }} />
  );
  // Not ready yet: the displayed picture of 2020 is named in full, and the one of 2019 as still
  // being prepared.
  const screen = await render(badgeOf(false));
  await expect
    .element(screen.getByRole('status'))
    .toHaveTextContent('Imagem histórica · aquisição 10/08/2020Preparando a imagem de 10/08/2019…');
  await screen.rerender(badgeOf(true));
  // The pattern is anchored at both ends, so leftover text from the first state would fail it.
  await expect.element(screen.getByRole('status')).toHaveTextContent(/^10\/08\/2019\s*10\/08\/2020$/);
});
