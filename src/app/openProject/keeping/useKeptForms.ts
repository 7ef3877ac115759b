import { useEffect, useRef } from 'react';
import { loadManualDraft } from '../../../manual/manualDraft';
import { logClientError } from '../../../platform/logs/errorLog';
import { noteKept } from '../../../platform/store/refusedWrites';
import { getUserScope } from '../../../platform/store/userScope';
import { saveCompanyProfile } from '../../../project/companyProfile';
import { onDraftChangedElsewhere, saveDraft } from '../../../project/draftStore';
import { waitForRoom } from '../../../project/projectChanges';
import { longestUnsavedMs, useTimer } from '../../../ui/hooks/useTimer';
import type { App } from '../../appState';
import { saveDelayMs } from './decideSave';

/** Keeps the company's data and the typed project stored. Returns a function that stores at once what still waits. */
export function useKeptForms(app: App): () => void {
  useKeptDraft(app);
  return useKeptCompany(app);
}

function useKeptCompany({ value: { companyProfile } }: App): () => void {
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  /** What this window last read or stored, and whose it was. */
  const known = useRef({ scope: getUserScope(), companyProfile });
  useEffect(() => {
    const scope = getUserScope();
    let stopWaiting = () => {};
    const keep = () => {
      if (getUserScope() !== scope) return true;
      const before = known.current.scope === scope ? known.current.companyProfile : undefined;
      const isKept = noteKept('os dados da empresa', saveCompanyProfile(companyProfile, before));
      if (isKept) known.current = { scope, companyProfile };
      return isKept;
    };
    timer.start(() => {
      if (keep()) return;
      logClientError(
        'storage: salvar perfil da empresa (assinatura/carimbo/timbre) falhou — cota do localStorage?',
      );
      stopWaiting = waitForRoom(keep);
    });
    return () => stopWaiting();
  }, [companyProfile, timer]);
  return timer.flush;
}

function useKeptDraft({ value: { manualDraft }, update }: App): void {
  /** Last read or written. What was only read must not be written back over what another window has typed since. */
  const stored = useRef(manualDraft);
  useEffect(() => {
    if (manualDraft === stored.current) return;
    stored.current = manualDraft;
    const keep = () =>
      noteKept('os vértices digitados', saveDraft(manualDraft) || manualDraft.vertices.length === 0);
    return keep() ? undefined : waitForRoom(keep);
  }, [manualDraft]);

  // Vertices typed in another window are shown here too: the next save would otherwise write the older ones over them.
  useEffect(
    () =>
      onDraftChangedElsewhere(() => {
        const draft = loadManualDraft();
        stored.current = draft;
        update((state) => ({ ...state, manualDraft: draft }));
      }),
    [update],
  );
}
