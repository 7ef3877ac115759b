/*
 * Checks how polygons read from a file join a survey, and the message that sums this up. The first
 * test follows polygons to their observations and the reviewed years back to draft; the second
 * builds results by hand and compares the sentences, whose wording depends on what was added,
 * ignored, assumed or reopened.
 */
import { expect, test } from 'vitest';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { squareRing, testObservation, testVector } from '../survey.testkit';
import { addImportedVectors, describeImport } from './importedVectors';

test('imported polygons go to an observation of their year, which has to be confirmed anew', () => {
  const observations = [
    testObservation({ id: 'closed', year: 2010, status: 'revisado_sem_ocorrencia' }),
    testObservation({ id: 'first', year: 2012 }),
    testObservation({ id: 'active', year: 2012 }),
  ];
  // It is in the survey and in the import, so its key is known already and it is left out.
  const known = testVector({ year: 2012 });
  const survey = { ...emptyTemporalSurvey(), observations, vectors: [known] };
  // The same ring serves three years: the year is part of the key, so only the second polygon of
  // 2010 is a duplicate.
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
  // No observation of 2009 exists, so a draft is begun and appended.
  expect(added.observations.at(-1)).toMatchObject({ year: 2009, status: 'rascunho' });
  // In 2012 the active observation wins over the earlier one. In 2010 the closed one is the only
  // choice, so it is taken although it says there was no occurrence.
  expect(added.added.map(({ observationId }) => observationId)).toEqual([
    'active',
    'closed',
    added.observations.at(-1)!.id,
  ]);
  // Nobody has confirmed the years with the polygons that came later, least of all one without an occurrence.
  expect(added.reopenedYears).toEqual([2010, 2012]);
  // The other observation of 2012 received nothing and stays reviewed.
  expect(added.observations.map(({ status }) => status)).toEqual([
    'rascunho',
    'revisado_com_ocorrencia',
    'rascunho',
    'rascunho',
  ]);
});

test('says what came of an import', () => {
  // The later year comes first, to show that the message sorts them.
  const vectors = [testVector({ year: 2017 }), testVector({ year: 2015 })];
  const all = { added: vectors, reopenedYears: [] };
  const one = { ...all, added: vectors.slice(1) };
  const none = { ...all, added: [] };
  expect(describeImport({ vectors, skipped: 0, issues: [] }, all)).toBe(
    '2 polígono(s) importado(s). Pelo ano no arquivo: 2 polígonos entraram em 2015 e 2017. Confirme separadamente os anos cujas imagens foram revisadas.',
  );
  // Ignored items are those skipped while reading plus those read but not added: 1 + 2 - 1 = 2.
  const issues = [{ code: 'unsupported-geometry' as const, message: 'Há feições.', count: 1 }];
  expect(describeImport({ vectors, skipped: 1, issues }, one)).toMatch(
    /^1 polígono\(s\) importado\(s\); 2 item\(ns\) ignorado\(s\)\. Há feições\. Pelo ano no arquivo: 1 polígono entrou em 2015\. Confirme/,
  );
  // These lists hold ids. The polygon of 2015 got its year by default and that of 2017 its class,
  // so each is named in the sentence that applies to it.
  const assumed = { year: [vectors[1]!.id], classe: [vectors[0]!.id] };
  // A reopened year replaces the closing request to confirm the years separately.
  const reopened = { ...all, reopenedYears: [2015] };
  expect(describeImport({ vectors, skipped: 0, issues: [], assumed }, reopened)).toBe(
    '2 polígono(s) importado(s). Pelo ano no arquivo: 1 polígono entrou em 2017. Sem ano no arquivo: 1 polígono entrou em 2015. Sem classe conhecida no arquivo: 1 polígono entrou como “Corte raso”. 2015 voltou a rascunho: confira os polígonos novos e confirme o resultado outra vez.',
  );
  expect(describeImport({ vectors, skipped: 0, issues: [] }, none)).toMatch(/^Todos os polígonos/);
  // When no polygon was read, the message of the first issue stands alone.
  expect(describeImport({ vectors: [], skipped: 1, issues }, none)).toBe('Há feições.');
});
