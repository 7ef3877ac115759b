/*
 * Checks when the open project may lend its technician to a report, and which sentence explains
 * the choice. `chooseIssuer` compares the perimeters first and looks at the technician's fields
 * only if they match, so the cases vary one or the other from a project that fits.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { chooseIssuer, type LendingProject } from './reportIssuer';
import { squareRing } from './survey.testkit';

const square = (west: number, size = 0.01) => ({
  type: 'Polygon' as const,
  coordinates: [squareRing(west, -2, size)],
});
/**
 * The spaces around the name must be gone in the report: the sentence and `issuer.nome` are both
 * compared with the trimmed name.
 */
const technician = { tecnico: ' Ana Souza ', crea: 'CREA-PA 1', art: 'PA2027' };
const projectOf = (fields: Partial<LendingProject>): LendingProject => ({
  name: 'Fazenda Modelo',
  propertyInfo: technician,
  perimeter: square(-48),
  ...fields,
});

// A shift of 0.0001 on a side of 0.01 is 1 % and still the same property. A shift of 0.01 only
// touches it, and half the side covers a quarter of it.
test.each([
  ['its own project', projectOf({}), true, /^Responsável técnico: Ana Souza · CREA-PA 1 · ART PA2027$/],
  ['a new measurement of it', projectOf({ perimeter: square(-48.0001) }), true, /^Responsável técnico/],
  ['a neighbour’s project', projectOf({ perimeter: square(-48.01) }), false, /“Fazenda Modelo”.* é de outro/],
  ['a lot of it', projectOf({ perimeter: square(-48, 0.005) }), false, /é de outro imóvel/],
  ['no project', undefined, false, /^Para emitir como laudo técnico, abra o projeto/],
  ['one without ART', projectOf({ propertyInfo: { ...technician, art: ' ' } }), false, /^Preencha técnico/],
])('who signs, with %s open', (_, project, isLaudo, text) => {
  const choice = chooseIssuer(square(-48), project);
  expect(choice.isLaudo).toBe(isLaudo);
  expect(choice.text).toMatch(text);
  // The expected issuer follows from the sentence: a blank ART prevents a laudo, but the
  // technician is still named. Another property or no project gives no issuer.
  expect(choice.issuer?.nome).toBe(
    text.source.startsWith('^Resp') || text.source.startsWith('^Pre') ? 'Ana Souza' : undefined,
  );
});

test('the project of a property with a second part and a hole lends its technician, one of a part of it does not', () => {
  const property: FeatureGeometry = {
    type: 'MultiPolygon',
    coordinates: [
      [squareRing(-47.9, -2, 0.008)],
      [squareRing(-48, -2, 0.01), squareRing(-47.998, -1.998, 0.005)],
    ],
  };
  // The project matches the outer ring of the larger part, though that part comes second and has a
  // hole the project lacks.
  expect(chooseIssuer(property, projectOf({})).isLaudo).toBe(true);
  expect(chooseIssuer(property, projectOf({ perimeter: square(-47.9, 0.008) })).isLaudo).toBe(false);
  // A side of 0.009 instead of 0.01 covers 81 % of that square, which is too little.
  expect(chooseIssuer(property, projectOf({ perimeter: square(-48, 0.009) })).isLaudo).toBe(false);
});
