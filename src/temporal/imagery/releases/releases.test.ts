/*
 * Checks that new metadata replaces the whole scene of a release, so that no detail of the former
 * place survives.
 */
import { expect, test } from 'vitest';
import { testRelease } from '../timeline.testkit';
import { applyReleaseMetadata } from './releases';

test('tells of a scene only what is known of it here', () => {
  const before = { ...testRelease(20, '2019-03-03'), resolutionM: 0.5, provider: 'Alt' };
  // At 23:00 UTC a zone ahead of UTC is already at 2 July, so the day must be read in UTC. An
  // accuracy of 0 is a finite number and stays.
  const metadata = { date: Date.UTC(2018, 6, 1, 23), source: ' WV02 ', provider: ' ', accuracy: 0 };
  const after = applyReleaseMetadata(before, metadata);
  expect(after).toMatchObject({ acquisitionDate: '2018-07-01', source: 'WV02', accuracyM: 0 });
  expect(after).not.toHaveProperty('resolutionM');
  expect(after).not.toHaveProperty('provider');
  expect(applyReleaseMetadata(before, { date: 0 })).not.toHaveProperty('acquisitionDate');
});
