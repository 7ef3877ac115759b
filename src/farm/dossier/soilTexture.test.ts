/*
 * Checks texture classes and their groups against sample mixtures, and that unusable amounts give
 * no texture.
 */
import { expect, test } from 'vitest';
import { classifySoilTexture } from './soilTexture';

// The third row sums to 1000, so it also proves the scaling: 300, 500, 200 become 30, 50, 20
// percent.
test.each([
  [10, 85, 5, 'Areia Franca', 'arenosa'],
  [5, 90, 5, 'Areia', 'arenosa'],
  [300, 500, 200, 'Franco Argilo Arenosa', 'média'],
  [65, 20, 15, 'Muito Argilosa', 'muito argilosa'],
  [20, 40, 40, 'Franco', 'média'],
  [10, 25, 65, 'Franco Siltosa', 'siltosa'],
])('%d clay, %d sand and %d silt are %s', (clay, sand, silt, classe, grupamento) => {
  expect(classifySoilTexture({ clay, sand, silt })).toMatchObject({ classe, grupamento });
});

test('no amounts, no texture', () => {
  expect(classifySoilTexture({ clay: 0, sand: 0, silt: 0 })).toBeUndefined();
  // These sum to 100, so only the negative clay rules them out.
  expect(classifySoilTexture({ clay: -1, sand: 50, silt: 51 })).toBeUndefined();
});
