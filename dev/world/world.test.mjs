/*
 * Checks the modelled municipality against itself: its areas leave no gaps, place search ignores
 * accents, and the ground climbs away from the river. Areas and heights come straight from their
 * modules, while searches pass through answerService, which askJson calls as a function with a
 * path and query and whose body it parses.
 */
import { expect, test } from 'vitest';
import {
  boundary,
  indigenousLands,
  municipality,
  properties,
  protectedAreas,
  river,
  townArea,
} from './municipality.mjs';
import { heightAt } from './relief.mjs';
import { answerService } from './server.mjs';

async function askJson(name, address, body) {
  const url = new URL(address, 'http://localhost');
  const answer = await answerService(name, {
    path: decodeURIComponent(url.pathname),
    query: url.searchParams,
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  return JSON.parse(answer.body);
}

test('the properties fill the municipality edge to edge', () => {
  expect(properties.length).toBeGreaterThan(5000);
  const others = [river, townArea, ...protectedAreas, ...indigenousLands];
  const sum = (areas) => areas.reduce((total, { areaHa }) => total + areaHa, 0);
  expect(sum(properties) + sum(others)).toBeCloseTo(boundary.areaHa, 0);

  // Sides keep their direction. Neighbours that wind the same way run along a shared side in
  // opposite directions, so "A B" from one is matched by "B A" from the other. A side left alone
  // must have both ends on the boundary.
  const sides = new Set();
  for (const { ring } of [...properties, ...others]) {
    for (let i = 1; i < ring.length; i++) sides.add(`${ring[i - 1]} ${ring[i]}`);
  }
  const alone = [...sides].filter((side) => !sides.has(side.split(' ').reverse().join(' ')));
  const border = new Set(boundary.ring.map(String));
  expect(alone.filter((side) => !side.split(' ').every((end) => border.has(end)))).toEqual([]);
});

test('place search finds what has every word, whatever the accents', async () => {
  const search = async (text) =>
    (await askJson('nominatim', `/search?q=${encodeURIComponent(text)}&limit=5`)).map(({ name }) => name);
  expect(await search('vila sao bento')).toEqual(['Vila São Bento']);
  expect((await search(municipality.name))[0]).toBe(municipality.name);
  expect(await search('Atlântida')).toEqual([]);
});

test('land rises from the river', () => {
  const [lon, lat] = [(river.box[0] + river.box[2]) / 2, river.box[1]];
  expect(heightAt(lon, lat)).toBeLessThan(heightAt(lon, lat - 0.1));
});
