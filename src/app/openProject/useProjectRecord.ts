import { useCallback, useMemo, useRef, useState } from 'react';
import { emptyManualDraft } from '../../manual/manualDraft';
import { logClientError } from '../../platform/errorLog';
import { saveProject, saveProjectScreen } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { App, AppState } from '../appState';

/** What a record is made of, beside the screen that the project was left on. */
type Content = Pick<AppState, 'project' | 'companyInfo'>;

/** The stored record of the open project, as far as this window knows of it. */
export function useProjectRecord({ update }: App) {
  /** The version that this window last wrote or took from the store. */
  const known = useRef<Pick<SavedProject, 'id' | 'updatedAt'> | null>(null);
  const written = useRef<SavedProject | null>(null);
  const knownContent = useRef<Content | null>(null);
  /** The device refused the last write. */
  const [isRefused, showRefused] = useState(false);
  const wasRefused = useRef(false);
  const noteRefusal = useCallback((isNowRefused: boolean) => {
    wasRefused.current = isNowRefused;
    showRefused(isNowRefused);
  }, []);

  /** Notes a version that came from the store. */
  const noteTaken = useCallback(
    (saved: SavedProject) => {
      known.current = saved;
      noteRefusal(false);
    },
    [noteRefusal],
  );
  const noteContent = useCallback(({ project, companyInfo }: Content) => {
    knownContent.current = { project, companyInfo };
  }, []);
  /** Whether there is more to store than the screen that the project was left on. */
  const hasEdits = useCallback(
    ({ project, companyInfo }: Content) =>
      project !== knownContent.current?.project || companyInfo !== knownContent.current.companyInfo,
    [],
  );

  const write = useCallback(
    (record: SavedProject, content?: Content): boolean => {
      const before = known.current;
      // Known before it is written: the store tells of its change at once.
      known.current = record;
      noteRefusal(false);
      const isLook = content && !hasEdits(content);
      const isWritten = isLook ? saveProjectScreen(record) : saveProject(record);
      if (isWritten) {
        written.current = record;
        if (content) noteContent(content);
        update((state) =>
          state.manualDraft.usedBy === record.id ? { ...state, manualDraft: emptyManualDraft } : state,
        );
      } else {
        known.current = before;
        if (isLook) return false;
        noteRefusal(true);
        logClientError('storage: auto-save do rascunho falhou (cota do localStorage?)');
      }
      return isWritten;
    },
    [noteRefusal, noteContent, hasEdits, update],
  );

  return useMemo(
    () => ({ known, written, wasRefused, isRefused, noteTaken, noteContent, hasEdits, write }),
    [isRefused, noteTaken, noteContent, hasEdits, write],
  );
}
