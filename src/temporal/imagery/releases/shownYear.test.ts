/*
 * Checks the sentence on what a pair of pictures leaves unseen of 2013, with pairs that enclose
 * the year, cut into it or miss it.
 */
import { expect, test } from 'vitest';
import { describeUnseen } from './shownYear';

// The year counts as seen in part unless the pair covers it from 1 January to at least 1 July: an
// end on 2013-08-08 passes, one on 2013-03-08 doesn't.
test.each([
  ['2012-08-21', '2014-08-08', undefined],
  ['2013-08-21', '2014-08-08', /^As imagens mostram só parte de 2013, de 21\/08\/2013 em diante/],
  ['2012-08-21', '2013-08-08', /^As imagens mostram 2013 até 08\/08\/2013\.$/],
  ['2013-02-01', '2013-08-08', /^As imagens mostram só parte de 2013, de 01\/02\/2013 a 08\/08\/2013/],
  ['2012-08-21', '2013-03-08', /^As imagens mostram só parte de 2013, até 08\/03\/2013/],
  // What shows nothing of the year is refused elsewhere.
  ['2014-08-21', '2015-08-08', undefined],
  ['2013-08-21', undefined, undefined],
])('says what the pictures of %s and %s leave unseen of 2013', (from, to, text) => {
  const unseen = describeUnseen(2013, from, to);
  if (text) expect(unseen).toMatch(text);
  else expect(unseen).toBeUndefined();
});
