/*
 * Runs decideSync over a table of device and cloud states and checks which step each one yields.
 * The cases share one project synced at revision 3, an edit of it made here and a differing
 * version from elsewhere, so that each case varies only the row or the device notes.
 */
import { expect, test } from 'vitest';
import type { SavedProject } from '../savedProject';
import { buildTestProject } from '../savedProject.testkit';
import { decideSync, type SyncStep } from './decideSync';
import type { RemoteProject } from './remoteProjects';

/** Sent as revision 3 when it was last edited. */
const synced = buildTestProject('a', {
  syncStatus: 'synced',
  cloudRevision: 3,
  lastSyncedProjectUpdatedAt: 2000,
});
/**
 * Keeps cloudRevision 3 while 2500 is past the synced 2000: an unsent edit based on revision 3.
 */
const edited: SavedProject = { ...synced, name: 'Divisa norte', updatedAt: 2500 };
const elsewhere = buildTestProject('a', { name: 'Divisa sul', updatedAt: 2400 });

/**
 * Without overrides the row has neither project nor isKnown, which decideSync answers with 'ask
 * for an update'.
 */
const row = (fields: Partial<RemoteProject>): RemoteProject => ({
  remoteId: 'row-a',
  clientProjectId: 'a',
  name: 'Fazenda a',
  schemaVersion: 1,
  revision: 3,
  createdAt: '',
  updatedAt: '',
  ...fields,
});
/**
 * Here isKnown comes with deletedAt, so the early answer for known rows is passed over and the
 * deletion decides.
 */
const deleted = row({ revision: 4, isKnown: true, deletedAt: '2026-12-24T12:00:00Z' });

type DeviceNotes = Parameters<typeof decideSync>[2];

/**
 * In the lost-answer case revision 4 differs from 3, but sentVersion 2400 equals the row's
 * updatedAt, hence 'upload edit' instead of 'keep both'.
 */
const cases: [string, SavedProject, RemoteProject | undefined, SyncStep, notes?: Partial<DeviceNotes>][] = [
  ['the cloud has none', synced, undefined, 'upload as new'],
  ['both stand as they were', synced, row({ isKnown: true }), 'note as synced'],
  ['edited here alone', edited, row({ isKnown: true }), 'upload edit'],
  ['edited here, sent whole again', edited, row({ project: synced }), 'upload edit'],
  ['edited elsewhere alone', synced, row({ revision: 4, project: elsewhere }), 'take newer'],
  ['edited on both sides', edited, row({ revision: 4, project: elsewhere }), 'keep both'],
  ['the same edit on both sides', edited, row({ revision: 4, project: edited }), 'note as synced'],
  [
    'own upload whose answer was lost',
    edited,
    row({ revision: 4, project: elsewhere }),
    'upload edit',
    { sentVersion: 2400 },
  ],
  ['an older revision in the cloud', synced, row({ revision: 2, project: elsewhere }), 'keep both'],
  ['deleted elsewhere', synced, deleted, 'remove here'],
  ['deleted elsewhere, edited here', edited, deleted, 'keep both'],
  ['deleted elsewhere, photos here', synced, deleted, 'keep both', { hasPhotos: true }],
  ['written by a newer program', edited, row({ revision: 4 }), 'ask for an update'],
];

test.each(cases)('%s', (_name, project, remote, step, notes) => {
  // The case's notes are spread last to override the defaults; undefined notes spread to nothing.
  expect(decideSync(project, remote, { sentVersion: undefined, hasPhotos: false, ...notes })).toBe(step);
});
