import { useState } from 'react';
import { recordToolUsage } from '../../platform/usageLog';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { Command, EditorState, Step, TextRequest, UsageNote } from './editorState';
import type { Toast } from './useToast';

export function recordCadUsage({ toolId, action, label, metadata }: UsageNote): void {
  recordToolUsage('cad', toolId, action, { label, metadata });
}

export interface Editor extends Toast {
  state: EditorState;
  latest: () => EditorState;
  run: (command: Command) => void;
  /** Takes over what came of a command. */
  apply: (step: Step) => void;
  request?: TextRequest;
  closeRequest: () => void;
}

/** Holds the editor's state and the text that it asks for, and passes on what else comes of a command. */
export function useEditor(begin: () => EditorState, { toast, say }: Toast, startGps: () => void): Editor {
  const { value, latest, update } = useLatestState(begin);
  const [request, setRequest] = useState<TextRequest>();
  const apply = ({ state, toast: text, usage, ask, startsGps }: Step) => {
    if (usage) recordCadUsage(usage);
    if (state) update(() => state);
    if (startsGps) startGps();
    if (text) say(text);
    if (ask) setRequest(ask);
  };
  return {
    state: value,
    latest,
    run: (command) => apply(command(latest())),
    apply,
    say,
    toast,
    request,
    closeRequest: () => setRequest(undefined),
  };
}
