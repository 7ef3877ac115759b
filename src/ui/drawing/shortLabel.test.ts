/*
 * Checks how long names are shortened, with emoji whose two UTF-16 units must not be separated.
 */
import { expect, test } from 'vitest';
import { shortLabel, shortVertexName } from './shortLabel';

test.each([
  ['Sítio', 5, 'Sítio'],
  ['Sítio Novo', 7, 'Sítio…'],
  ['Sítio 🌱 Novo', 8, 'Sítio…'],
])('%s is written in %i letters as %s', (text, longest, written) => {
  expect(shortLabel(text, longest)).toBe(written);
});

// In the second name the last six units begin halfway through the emoji.
test.each([
  ['Fazenda Boa Vista-12', 'Fazenda B…sta-12'],
  ['Fazenda Boa Vista 🌱-0012', 'Fazenda B…-0012'],
])('the vertex %s is %s', (name, written) => {
  expect(shortVertexName(name)).toBe(written);
});
