/*
 * Asks haveCommonGround about pairs of outlines, given as bare corner lists that become points in
 * the test body. Each pair is asked in both orders, as either may be the smaller one.
 */
import { expect, it } from 'vitest';
import { haveCommonGround } from './commonGround';

type Corners = [x: number, y: number][];

const square = (x: number, y: number, side: number): Corners => [
  [x, y],
  [x + side, y],
  [x + side, y + side],
  [x, y + side],
];
/**
 * Rises one for one and is 8 high, so away from its ends a level line crosses 8 of it. Moved up by
 * 1, it shares 7 of those 8.
 */
const strip: Corners = [
  [0, 0],
  [1000, 1000],
  [1000, 1008],
  [0, 8],
];

it.each<[string, Corners, Corners, boolean]>([
  ['two surveys of one farm', square(0, 0, 100), square(1, -1, 100), true],
  ['a farm and a part of it', square(0, 0, 100), square(70, 70, 30), true],
  ['neighbours with a common side', square(0, 0, 100), square(100, 0, 100), false],
  ['neighbours whose surveys overlap', square(0, 0, 100), square(90, 0, 100), false],
  ['two surveys of a narrow strip', strip, strip.map(([x, y]) => [x, y + 1]), true],
  [
    'a strip and the farm beside it',
    strip,
    [
      [0, 8],
      [1000, 1008],
      [0, 1008],
    ],
    false,
  ],
])('tells common ground: %s', (_, a, b, expected) => {
  const [one, other] = [a, b].map((corners) => corners.map(([x, y]) => ({ x, y })));
  expect([haveCommonGround(one!, other!), haveCommonGround(other!, one!)]).toEqual([expected, expected]);
});
