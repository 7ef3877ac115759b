/*
 * Covers a review from its opening to the description of its scenes. The first tests follow a
 * survey through `prepareSurvey`, `chooseYear` and `withoutObservation`, handing each result to
 * the next call as the steps build on one another. The others check how imported and drawn
 * polygons are taken in, which message an import gives, which pairs of pictures are refused and
 * what is noted about a scene. Messages are compared in Portuguese, mostly by a telling part, so
 * rewording them can break these tests.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/publicFeature';
import { landsatRelease } from '../imagery/landsatMosaics';
import type { WaybackRelease } from '../imagery/releases';
import { waybackSceneMetadata } from './capturedScene';
import { buildDrawnVector } from './drawnVector';
import { emptyTemporalSurvey } from './emptySurvey';
import { checkHistoricalPair } from './historicalPair';
import { addImportedVectors, describeImport } from './importedVectors';
import { normalizeTemporalSurvey } from './normalizeTemporalSurvey';
import { chooseYear, firstObservation, prepareSurvey, withoutObservation } from './openSurvey';
import { squareRing, testObservation, testVector } from './survey.testkit';
import { latestSurveyYear } from './surveyYears';

/**
 * The blanks around the name must be gone from the campaign's name below.
 */
const feature = {
  sourceLabel: 'CAR',
  properties: { nome_imovel: ' Fazenda ' },
} as unknown as PublicFeature;

test('a property never reviewed begins with a draft of this year', () => {
  const survey = prepareSurvey(null, feature);
  expect(survey.observations).toMatchObject([{ year: latestSurveyYear(), status: 'rascunho' }]);
  expect(survey.campaign).toMatchObject({
    name: 'Série temporal — Fazenda',
    method: 'fotointerpretacao_visual',
  });
  expect(survey.campaign.id).toMatch(/^camp-/);
  // Whose only observation was deleted is no older version's.
  const emptied = prepareSurvey(withoutObservation(survey, survey.observations[0]!.id), feature);
  expect(emptied.observations).toMatchObject([{ year: latestSurveyYear() }]);
  // A year rebuilt from an older version would have a note that begins with “Registro legado”.
  expect(emptied.observations[0]!.notes).toBeUndefined();
});

test('what an older version took for reviewed is confirmed anew, its polygons find their years', () => {
  // 2012 comes both from the polygon and from the reviewed years, yet must give a single
  // observation; 2015 has no polygon and still gets one.
  const stored = normalizeTemporalSurvey({
    vectors: [testVector({ year: 2012 })],
    imagerySource: '',
    updatedAt: '2020',
    reviewedYears: [2012, 2015],
  });
  const survey = prepareSurvey(stored, feature);
  expect(survey.observations.map(({ year, notes }) => [year, notes?.slice(0, 15)])).toEqual([
    [2012, 'Registro legado'],
    [2015, 'Registro legado'],
  ]);
  expect(survey.vectors[0]!.observationId).toBe(survey.observations[0]!.id);
  // The rebuilt observations are still to be confirmed, so no year counts as reviewed.
  expect(survey.reviewedYears).toEqual([]);
  // Opening a review must not make it look newer: `laterFirst` compares this time when two copies
  // meet.
  expect(survey.updatedAt).toBe('2020');
  expect(firstObservation(survey)!.year).toBe(2015);
});

test('another year is chosen for what comes next, and dates nothing anew', () => {
  // `drawn` has neither scenes nor a finished status, but a polygon is linked to it. It therefore
  // isn't blank and must stay at 2018 when 2019 is chosen.
  const observations = [
    testObservation({ id: 'done', year: 2015 }),
    testObservation({ id: 'drawn', year: 2018, status: 'rascunho', scenes: [] }),
  ];
  const vectors = [testVector({ id: 'a', year: 2018, observationId: 'drawn' })];
  const survey = { ...emptyTemporalSurvey(), observations, vectors };
  const yearsOf = (given: typeof survey) => given.observations.map(({ year }) => year);

  const next = chooseYear(survey, { id: 'drawn' }, 2019);
  expect(yearsOf(next.survey)).toEqual([2015, 2018, 2019]);
  // The new one holds nothing yet: it moves along instead of leaving a trail.
  const later = chooseYear(next.survey, { id: next.observationId }, 2021);
  expect(yearsOf(later.survey)).toEqual([2015, 2018, 2021]);
  expect(later.observationId).toBe(next.observationId);
  // 2015 already has an observation, so that one is selected and the blank one of 2021 disappears.
  const back = chooseYear(later.survey, { id: later.observationId }, 2015);
  expect([yearsOf(back.survey), back.observationId]).toEqual([[2015, 2018], 'done']);
  expect(back.survey.vectors).toEqual(vectors);

  // Whose pictures are on their way is blank no longer.
  const awaiting = { id: next.observationId, isAwaitingPictures: true };
  // The same step as above, from 2019 to 2021, but now 2019 stays and 2021 is added beside it.
  const waited = chooseYear(next.survey, awaiting, 2021);
  expect(yearsOf(waited.survey)).toEqual([2015, 2018, 2019, 2021]);
  expect(yearsOf(chooseYear(next.survey, awaiting, 2015).survey)).toEqual([2015, 2018, 2019]);

  // The ids of the observation and its polygon are both kept in `removed`, from which
  // `joinFindings` knows not to bring them back from another copy.
  const without = withoutObservation(survey, 'drawn');
  expect([without.vectors, without.removed]).toEqual([[], ['drawn', 'a']]);
});

test('imported polygons go to an observation of their year, which has to be confirmed anew', () => {
  // Two observations share 2012, so the active one has to win over the first.
  const observations = [
    testObservation({ id: 'closed', year: 2010, status: 'revisado_sem_ocorrencia' }),
    testObservation({ id: 'first', year: 2012 }),
    testObservation({ id: 'active', year: 2012 }),
  ];
  const known = testVector({ year: 2012 });
  const survey = { ...emptyTemporalSurvey(), observations, vectors: [known] };
  // The same ring is used for three years, which makes them three different polygons. Of the five
  // given, `known` is in the survey already and the second of 2010 repeats the first, so three are
  // added.
  const other = { rings: [squareRing(1, 1, 0.001)] };
  const added = addImportedVectors(
    survey,
    [
      known,
      testVector({ ...other, year: 2012 }),
      testVector({ ...other, year: 2010 }),
      testVector({ ...other, year: 2010 }),
      testVector({ ...other, year: 2009 }),
    ],
    'active',
  );
  // No observation had 2009, so a draft is appended for it. Being new, it isn't among the reopened
  // years.
  expect(added.observations.at(-1)).toMatchObject({ year: 2009, status: 'rascunho' });
  expect(added.added.map(({ observationId }) => observationId)).toEqual([
    'active',
    'closed',
    added.observations.at(-1)!.id,
  ]);
  // Nobody has confirmed the years with the polygons that came later, least of all one without an occurrence.
  expect(added.reopenedYears).toEqual([2010, 2012]);
  // `first` received no polygon and keeps its result, although it has the same year as the
  // reopened `active`.
  expect(added.observations.map(({ status }) => status)).toEqual([
    'rascunho',
    'revisado_com_ocorrencia',
    'rascunho',
    'rascunho',
  ]);
});

const corners = squareRing(0, 0, 0.001)
  .slice(0, 4)
  .map(([lon, lat]) => ({ lat, lon }));

test('a drawn polygon is taken once, and only where one is expected', () => {
  const observation = testObservation({ id: 'a', year: 2015 });
  // Gives the polygon, a message that tells why it is refused, or undefined while there are too
  // few corners. Each call below changes just the fields that matter to its case.
  const draw = (fields: Partial<Parameters<typeof buildDrawnVector>[0]> = {}) =>
    buildDrawnVector({ corners, observation, classe: 'outra', others: [], ...fields });
  const vector = draw();
  expect(vector).toMatchObject({ year: 2015, classe: 'outra', observationId: 'a', source: 'desenho' });
  const others = [vector as never];
  expect(draw({ others })).toMatch(/já está registrado/);
  // The same shape in another class is no duplicate.
  expect(draw({ others, classe: 'corte_raso' })).toMatchObject({ classe: 'corte_raso' });
  // Two corners are an unfinished drawing and give no message; three of which two coincide are
  // refused with one.
  expect(draw({ corners: corners.slice(0, 2) })).toBeUndefined();
  expect(draw({ corners: [corners[0]!, corners[1]!, corners[0]!] })).toMatch(/degenerado/);
  expect(draw({ observation: undefined })).toMatch(/^Crie ou selecione/);
  const closed = testObservation({ status: 'revisado_sem_ocorrencia' });
  expect(draw({ observation: closed })).toMatch(/^Esta observação foi concluída sem ocorrência/);
});

test('says what came of an import', () => {
  const vectors = [testVector(), testVector()];
  const all = { added: vectors, reopenedYears: [] };
  const one = { ...all, added: vectors.slice(1) };
  const none = { ...all, added: [] };
  expect(describeImport({ vectors, skipped: 0, issues: [] }, all)).toBe(
    '2 polígono(s) importado(s). Confirme separadamente os anos cujas imagens foram revisadas.',
  );
  const issues = [{ code: 'unsupported-geometry' as const, message: 'Há feições.', count: 1 }];
  // Two were read and one added, so one was known already; with the one skipped that makes two
  // ignored. The count of the issue isn't added again.
  expect(describeImport({ vectors, skipped: 1, issues }, one)).toMatch(
    /^1 polígono\(s\) importado\(s\); 2 item\(ns\) ignorado\(s\)\. Há feições\. Confirme/,
  );
  // Lists the ids of polygons whose year or class was assumed: two for the year and one for the
  // class, as the message counts them.
  const assumed = { year: vectors.map(({ id }) => id), classe: [vectors[0]!.id] };
  const reopened = { ...all, reopenedYears: [2015] };
  expect(describeImport({ vectors, skipped: 0, issues: [], assumed }, reopened)).toBe(
    '2 polígono(s) importado(s). Sem ano no arquivo: 2 polígonos entraram em 2015. Sem classe conhecida no arquivo: 1 polígono entrou como “Corte raso”. 2015 voltou a rascunho: confira os polígonos novos e confirme o resultado outra vez.',
  );
  // Polygons were read but none was new, whereas in the next case none was read and the issue's
  // message stands alone.
  expect(describeImport({ vectors, skipped: 0, issues: [] }, none)).toMatch(/^Todos os polígonos/);
  expect(describeImport({ vectors: [], skipped: 1, issues }, none)).toBe('Há feições.');
});

/**
 * Without a second argument the release has no acquisition date, which one of the refused pairs
 * relies on.
 */
const release = (releaseNumber: number, acquisitionDate?: string): WaybackRelease => ({
  itemId: 'a b',
  releaseNumber,
  layerIdentifier: 'WB_2015',
  releaseDate: '2015-06-01',
  tileUrlTemplate: '',
  attribution: '',
  acquisitionDate,
});
const geometry = { type: 'Polygon' as const, coordinates: [squareRing(0, 0, 0.01)] };
/**
 * Nine separate squares, one part more than the eight that are accepted.
 */
const nineParts = {
  type: 'MultiPolygon' as const,
  coordinates: Array.from({ length: 9 }, (_, index) => [squareRing(index, 0, 0.01)]),
};

// The last pair has different releases with dates in the right order, so only the number of parts
// can be the reason there.
test.each([
  [release(5, '2014-01-01'), release(5, '2014-01-01'), geometry, /^Escolha duas imagens diferentes/],
  [release(5), release(6, '2014-01-01'), geometry, /data real de aquisição/],
  [release(5, '2015-01-01'), release(6, '2014-01-01'), geometry, /data de aquisição menor/],
  [landsatRelease(1990), release(6, '2014-01-01'), geometry, /mosaico anual Landsat/],
  [release(5, '2013-01-01'), release(6, '2014-01-01'), nineParts, /mais de oito partes/],
])('refuses a pair before any picture is taken (%#)', (before, after, property, reason) => {
  expect(() => checkHistoricalPair({ geometry: property, before, after })).toThrow(reason);
});

test('describes a scene so that another expert finds it', () => {
  // The id `a b` has a blank to show that it is encoded in the link but stays readable in the
  // reference. The accuracy 5.5 is written with a decimal comma, and a single sample takes the
  // singular “1 ponto”.
  const scene = waybackSceneMetadata(
    { ...release(120, '2014-08-08'), accuracyM: 5.5 },
    { zoom: 16, sampleCount: 1 },
  );
  expect(scene.reference).toBe('WB_2015 · release 120 · item a b');
  expect(scene.sourceUrl).toMatch(/\/home\/item\.html\?id=a%20b$/);
  expect(scene.notes).toContain(
    'acurácia declarada 5,5 m · metadados coincidentes em 1 ponto interno amostrado no zoom 16 · recorte',
  );
});
