/*
 * Runs importFile on a stubbed session whose state is a local variable, so that an import can be
 * followed from the file to the survey and the message. The two rows differ in what save answers:
 * undefined when the survey is stored, or the text of a refusal.
 */
import { expect, test, vi } from 'vitest';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { squareRing, testObservation } from '../survey.testkit';
import { closedSurvey, type SurveySession, type SurveyState } from '../surveySession';
import { buildPolygonActions } from './polygonActions';

const drawn = JSON.stringify({
  type: 'Feature',
  properties: { ano: 2015, classe: 'corte_raso' },
  geometry: { type: 'Polygon', coordinates: [squareRing(-48, -2, 0.01)] },
});

test.each<[string, string | undefined, [RegExp, isDone?: boolean]]>([
  ['are there', undefined, [/^1 polígono\(s\) importado\(s\)\./, true]],
  ['couldn’t be stored', 'Aparelho cheio.', [/^1 polígono\(s\) importado\(s\)\..* Aparelho cheio\.$/]],
])('says of imported polygons that they %s', async (_, refusal, [told, ...isDone]) => {
  const observation = testObservation({ year: 2015 });
  // The key must be set: without one the import stops in silence before it reads any polygon.
  let state: SurveyState = {
    ...closedSurvey(),
    key: 't2_a',
    activeObservationId: observation.id,
    survey: { ...emptyTemporalSurvey(), observations: [observation] },
  };
  const tell = vi.fn();
  const session: Partial<SurveySession> = {
    tell,
    ground: { undo() {} } as SurveySession['ground'],
    latest: () => state,
    change: (next) => {
      state = { ...state, survey: next(state.survey) };
    },
    save: async () => refusal,
  };
  const { importFile } = buildPolygonActions(session as SurveySession);
  await importFile(new File([drawn], 'talhoes.geojson'));
  expect(state.survey.vectors).toHaveLength(1);
  // In the row with a refusal isDone is empty, so tell must get the text alone. The polygon stays
  // in the survey in both rows.
  expect(tell).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(told), ...isDone);
});
