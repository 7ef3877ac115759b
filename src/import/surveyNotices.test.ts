/*
 * Feeds small CSV lists through the importer and checks which notices listWarnings gives for
 * hemisphere, latitude and outlying points.
 */
import { expect, test } from 'vitest';
import { csvImporter } from './list/csvImporter';
import { listWarnings } from './surveyNotices';

test('warns of a hemisphere that the northings contradict', () => {
  const codesIn = (zone: string) =>
    listWarnings(
      csvImporter.parse(
        `Fuso ${zone}\nPonto;E;N\nA;512345,6;312000,4\nB;512445,6;312000,4\n`,
        'pontos.csv',
        {},
      ),
    ).map(({ code }) => code);
  // As a southern northing, 312000 lies some 9,700 km south of the equator; as a northern one,
  // only 312 km north of it.
  expect(codesIn('20S')).toContain('COORD_OUTSIDE_BRAZIL');
  expect(codesIn('20N')).not.toContain('COORD_OUTSIDE_BRAZIL');
});

test('warns of latitudes south of Brazil', () => {
  // At 53° S the northing is about 4.1 million metres, under the limit of 6.2 million.
  const lines = 'Ponto;Latitude;Longitude\nA;53°14\'04"S;33°07\'24"W\nB;53°14\'05"S;33°07\'24"W\n';
  const result = csvImporter.parse(lines, 'pontos.csv', {});
  expect(listWarnings(result).map(({ code }) => code)).toContain('COORD_OUTSIDE_BRAZIL');
});

test('names a point whose northing lacks a digit', () => {
  const messagesOf = (northing: string) =>
    listWarnings(
      csvImporter.parse(
        `Ponto;E;N\nA;512345,6;7456123,4\nB;512445,6;7456123,4\nC;512445,6;${northing}\n`,
        'pontos.csv',
        {},
      ),
    ).map(({ message }) => message);
  // C comes out some 6,700 km from the others; with all its digits, below, it is 100 m away.
  expect(messagesOf('745602,4')).toContainEqual(
    expect.stringMatching(/^A mais de 100 km dos outros pontos: "C"\./),
  );
  expect(messagesOf('7456023,4')).not.toContainEqual(expect.stringMatching(/100 km/));
});
