/*
 * Checks the sizes that `fitPicture` answers, the thinnest included: 9000 × 2 would shrink to a
 * height of 0.23, which is held at 1.
 */
import { expect, test } from 'vitest';
import { fitPicture } from './browserPictures';

test.each([
  [4000, 3000, false, 1024, 768],
  [3000, 4000, false, 768, 1024],
  [800, 600, false, 800, 600],
  [800, 600, true, 1024, 768],
  [9000, 2, false, 1024, 1],
])('a picture of %d × %d that may grow (%s) is kept at %d × %d', (width, height, mayGrow, w, h) => {
  expect(fitPicture({ width, height }, 1024, { mayGrow })).toEqual({ width: w, height: h });
});
