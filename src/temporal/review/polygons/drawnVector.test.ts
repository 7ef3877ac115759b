/*
 * Checks how a drawn outline turns into a polygon of the survey, and how a redrawn outline
 * replaces that of an existing polygon. The builder answers with a polygon, a sentence for the
 * user or undefined, and the cases below tell these three apart.
 */
import { expect, test } from 'vitest';
import { squareRing, testObservation, testVector } from '../survey.testkit';
import { buildDrawnVector, takeOutline } from './drawnVector';

test('a corrected outline keeps the holes within it, and counts no other as ground', () => {
  // The new outline reaches from -48 to -47.995, so the hole at -47.999 lies within it and the one
  // at -47.992 falls outside.
  const [west, east] = [squareRing(-47.999, -2, 0.001), squareRing(-47.992, -2, 0.001)];
  const polygon = testVector({ rings: [squareRing(-48, -2.001, 0.01), west, east] });
  const narrower = squareRing(-48, -2.001, 0.005, 0.01);
  const { rings, areaHa } = takeOutline(polygon, testVector({ rings: [narrower] }));
  expect(rings).toEqual([narrower, west]);
  // A square of a thousandth of a degree has some 1.23 ha: 50 of them, less the hole.
  expect(areaHa).toBeCloseTo(49 * 1.23, 0);
});

/**
 * Only the first four positions are taken, as separate corners, because the builder closes the
 * ring itself by repeating the first one.
 */
const corners = squareRing(0, 0, 0.001)
  .slice(0, 4)
  .map(([lon, lat]) => ({ lat, lon }));

test('a drawn polygon is taken once, and only where one is expected', () => {
  const observation = testObservation({ id: 'a', year: 2015 });
  // Overrides are spread last, so even an explicit undefined observation replaces the default.
  const draw = (fields: Partial<Parameters<typeof buildDrawnVector>[0]> = {}) =>
    buildDrawnVector({ corners, observation, classe: 'outra', others: [], ...fields });
  const vector = draw();
  expect(vector).toMatchObject({ year: 2015, classe: 'outra', observationId: 'a', source: 'desenho' });
  const others = [vector as never];
  expect(draw({ others })).toMatch(/já está registrado/);
  // Class is part of the duplicate check: the same ring in the same year is accepted under another
  // class.
  expect(draw({ others, classe: 'corte_raso' })).toMatchObject({ classe: 'corte_raso' });
  expect(draw({ corners: corners.slice(0, 2) })).toBeUndefined();
  // Three corners pass the count, but going back to the first encloses no area, so the area check
  // refuses them.
  expect(draw({ corners: [corners[0]!, corners[1]!, corners[0]!] })).toMatch(/degenerado/);
  expect(draw({ observation: undefined })).toMatch(/^Crie ou selecione/);
  const closed = testObservation({ status: 'revisado_sem_ocorrencia' });
  expect(draw({ observation: closed })).toMatch(/^Esta observação foi concluída sem ocorrência/);
});
