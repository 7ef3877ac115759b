/*
 * Renders the diagnosis and the GNSS quality screens in a real browser and checks which texts and
 * buttons they offer. The same screen is rendered again with other data, to see that its message
 * follows the data.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PropertyInfo, SurveyPoint } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import {
  buildTestModel,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../documents/surveys.testkit';
import { DiagnosisScreen } from './diagnosis/DiagnosisScreen';
import { GnssQualityScreen } from './gnss/GnssQualityScreen';

const polygon = buildTestModel(5);
/**
 * The baseline without anything pending; the first test spoils just the owner's name.
 */
const info = { ...testPropertyInfo, areaDeclared: '' };
const ignore = () => {};

/**
 * Only the property's data vary between renderings; the neighbours are taken from the polygon's
 * own segments.
 */
function diagnosis(propertyInfo: PropertyInfo) {
  return (
    <DiagnosisScreen
      vertices={polygon.vertices}
      polygon={polygon}
      propertyInfo={propertyInfo}
      companyInfo={plainCompanyInfo}
      confrontantes={polygon.segments.map(({ confrontante }) => confrontante)}
      coordSystem={testCoordinateSystem}
      isZoneGuessed={undefined}
      onBack={ignore}
      onContinue={ignore}
      onFixInfo={ignore}
      onFixVertices={ignore}
    />
  );
}

test('the diagnosis leads to the correction only while something is wrong', async () => {
  // A blank owner counts as missing and takes 10 points off, hence the 90.
  const screen = await render(diagnosis({ ...info, proprietario: ' ' }));
  await expect.element(page.getByRole('img', { name: 'Score: 90' })).toBeVisible();
  await expect.element(page.getByText('Proprietário não informado')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Corrigir informações' })).toBeVisible();
  // `query()` looks once without waiting, so it must come after the awaited checks, when the
  // screen has been drawn.
  expect(page.getByRole('button', { name: 'Ir para a ordenação' }).query()).toBeNull();
  await screen.rerender(diagnosis(info));
  await expect.element(page.getByText('Projeto sem pendências!')).toBeVisible();
  expect(page.getByRole('button', { name: 'Corrigir informações' }).query()).toBeNull();
});

test('the GNSS quality shows means, their judgement and the weak points', async () => {
  // A PDOP of 0 stands for no value, so its label must be absent; 0.1 m is shown as 10,0 cm.
  const points = polygon.vertices.map((vertex) => ({ ...vertex, pdop: 0, hrms: 0.1, vrms: 0.02 }));
  await render(<GnssQualityScreen points={points} onBack={ignore} onContinue={ignore} />);
  await expect.element(page.getByText('Qualidade Atenção — 5 pontos')).toBeVisible();
  const mean = page.getByText('10,0 cm', { exact: true });
  // The same red as `#dc2626`, the colour of a bad status.
  await expect.element(mean).toHaveStyle({ color: 'rgb(220, 38, 38)' });
  await expect.element(page.getByText('Pontos com baixa qualidade (5)')).toBeVisible();
  expect(page.getByText('PDOP', { exact: true }).query()).toBeNull();
});

test('points that no receiver measured are not said to be within the GNSS limits', async () => {
  const fixed = { solution: 'Fixo', hrms: 0.01 };
  const measured = [testPoint(0, 0, fixed), testPoint(1, 1, fixed)];
  const quality = (points: SurveyPoint[]) => (
    <GnssQualityScreen points={points} onBack={ignore} onContinue={ignore} />
  );
  const screen = await render(quality(measured));
  await expect.element(page.getByText('Todos os pontos estão dentro dos padrões GNSS.')).toBeVisible();
  // One typed point among measured ones changes the wording: the screen no longer speaks for all
  // points, only for the values that were given.
  await screen.rerender(quality([...measured, testPoint(2, 2, { source: 'typed' })]));
  await expect.element(page.getByText('Nenhum valor informado ultrapassa')).toBeVisible();
});
