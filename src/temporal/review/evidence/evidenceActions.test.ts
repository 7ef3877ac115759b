/*
 * Runs the evidence actions on a session held in memory, with an IndexedDB that lives in memory
 * too. The tests cover which details of a scene outlast a change of picture, and that a picture is
 * deleted only after its survey is saved. Each test opens its own session through openWith, which
 * can refuse to save or be closed while an action is running.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { testRelease } from '../../imagery/timeline.testkit';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import type { TemporalScene } from '../record/surveyModel';
import { testObservation } from '../survey.testkit';
import { closedSurvey, type SurveySession, type SurveyState } from '../surveySession';
import { noAttachment, waybackSceneMetadata } from './capturedScene';
import { buildEvidenceActions } from './evidenceActions';
import { putEvidence } from './evidenceStore';
import { readVerifiedEvidence } from './verifiedEvidence';

// The rest of the module stays real. Without pictures to make, the test of attachPair is left with
// how the survey is saved.
vi.mock(import('./historicalPair'), async (original) => ({
  ...(await original()),
  storeHistoricalPair: async () => ({ anterior: {}, posterior: {} }),
}));

const jpeg = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 2, 0xff, 0xda, 0, 2, 0xff, 0xd9]);
const ownPicture = new File([jpeg], 'drone-2016.jpg', { type: 'image/jpeg' });

/** An open survey with one observation. Saving it fails with `refusal`. */
function openWith(details: Partial<TemporalScene>, refusal?: string) {
  const observation = testObservation({ scenes: [{ id: 'scene-1', role: 'anterior', ...details }] });
  // Each change replaces this variable, so it has to be read through the functions below and not
  // kept from an earlier moment.
  let state: SurveyState = {
    ...closedSurvey(),
    key: `t2_${observation.id}`,
    feature: {} as SurveyState['feature'],
    activeObservationId: observation.id,
    survey: { ...emptyTemporalSurvey(), observations: [observation] },
  };
  const tell = vi.fn();
  const session: Partial<SurveySession> = {
    tell,
    latest: () => state,
    update: (change) => {
      state = change(state);
    },
    change: (next) => {
      state = { ...state, survey: next(state.survey) };
    },
    findActive: () => state.survey.observations[0],
    // Undefined means saved; keepPictures throws any other answer as an error.
    save: async () => refusal,
  };
  return {
    ...buildEvidenceActions(session as SurveySession),
    state: () => state,
    tell,
    // The survey's key is then no longer the open one, so keepPictures turns to the stored copy.
    close() {
      state = closedSurvey();
    },
    scene: () => state.survey.observations[0]!.scenes[0]!,
  };
}

const typed = { acquisitionDate: '2016-07-01', provider: 'Ana', notes: 'Voo da manhã.' };
/**
 * This alone doesn't count as the program's own picture. The cases below add the box or the file
 * name by which fieldsOfLeavingPicture recognises it.
 */
const captured = {
  ...waybackSceneMetadata(testRelease(18), { zoom: 17, sampleCount: 3 }),
  attachmentId: 'picture',
};

// Each case has its name, the scene before and the details that should remain. The typed cloud
// cover of 30 goes with the satellite picture, as it was said of that one. In the last case
// ownNotes also strips the full stop and space that joined the user's words to the program's.
test.each<[string, Partial<TemporalScene>, Partial<TemporalScene>]>([
  ['typed for the own picture before it', { ...typed, attachmentId: 'picture' }, typed],
  ['typed before there was one', typed, typed],
  ['of a satellite picture', { ...captured, cloudCoverPct: 30, attachmentBox: [0, 0, 1, 1] }, {}],
  [
    'of a satellite picture on which something was written',
    { ...captured, notes: 'Ramal novo.', attachmentFileName: 'wayback-2017-08-01-anterior.jpg' },
    { notes: 'Ramal novo.' },
  ],
  [
    'of a satellite picture with something written behind them',
    { ...captured, notes: `${captured.notes}. Conferido em campo.`, attachmentBox: [0, 0, 1, 1] },
    { notes: 'Conferido em campo.' },
  ],
])('an own picture keeps of the details %s what is true of it', async (_, details, kept) => {
  // Both ways have to end alike. After a removal the box and file name are gone, so the program's
  // details must have been cleared by then.
  for (const isRemovedFirst of [false, true]) {
    const open = openWith(details);
    if (isRemovedFirst) await open.removeEvidence('anterior');
    await open.attachEvidence('anterior', ownPicture);
    expect(open.scene().attachmentFileName).toBe('drone-2016.jpg');
    // Spreading noAttachment sets the picture's fields to undefined, which toEqual ignores, so
    // only the other details are compared.
    expect({ ...open.scene(), ...noAttachment }).toEqual({ id: 'scene-1', role: 'anterior', ...kept });
  }
});

test('a picture stays as long as the survey couldn’t be saved without it', async () => {
  const open = openWith({ attachmentId: 'picture' }, 'Aparelho cheio.');
  const { key: surveyKey, activeObservationId: observationId } = open.state();
  // This has to be the place that removeEvidence deletes from, or the picture would be found
  // whatever the action did.
  const place = { surveyKey, observationId, role: 'before' } as const;
  await putEvidence(place, ownPicture);
  await open.removeEvidence('anterior');
  // The refused save throws before the step that deletes the picture, and the message goes to the
  // survey, which is still open.
  expect(open.state().evidenceError).toBe('Aparelho cheio.');
  expect(await readVerifiedEvidence(place)).not.toBeNull();
});

test('a picture stays, and the map says why, when its closed survey can’t be read any more', async () => {
  const open = openWith({ attachmentId: 'picture' });
  const { key: surveyKey, activeObservationId: observationId } = open.state();
  const place = { surveyKey, observationId, role: 'before' } as const;
  await putEvidence(place, ownPicture);
  // Not awaited yet: the action has read the survey's key and waits at its first pause when the
  // survey is closed. It then looks for a stored copy, which this test never saved, and fails.
  const removing = open.removeEvidence('anterior');
  open.close();
  await removing;
  expect(await readVerifiedEvidence(place)).not.toBeNull();
  expect(open.tell).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('Não foi possível ler'));
});

test('a pair is saved only once the survey is saved with it', async () => {
  // Unlike the actions on a single picture, attachPair catches nothing, so its caller gets the
  // refusal.
  await expect(openWith({}, 'Aparelho cheio.').attachPair(undefined, undefined)).rejects.toThrow(
    'Aparelho cheio.',
  );
  await openWith({}).attachPair(undefined, undefined);
});
