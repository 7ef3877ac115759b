/*
 * Keeps the editor's state and carries out what commands answer. `run` hands a command the latest
 * state and passes its step to `apply`, which spreads the parts over usage log, state, GPS,
 * message and text request. Parts missing from a step leave things as they are.
 */
import { useCallback, useRef, useState } from 'react';
import { recordToolUsage } from '../platform/usageLog';
import { useLatestState } from '../ui/hooks/useLatestState';
import { useTimer } from '../ui/hooks/useTimer';
import type { Command, EditorState, Step, TextRequest, UsageNote } from './editorState';

const toastMs = 2800;
/** Reading what a DXF left out takes longer than a glance. */
const readingMsPerLetter = 60;

export function recordCadUsage({ toolId, action, label, metadata }: UsageNote): void {
  recordToolUsage('cad', toolId, action, { label, metadata });
}

export interface Editor {
  state: EditorState;
  latest: () => EditorState;
  run: (command: Command) => void;
  /** Takes over what came of a command. */
  apply: (step: Step) => void;
  say: (text: string) => void;
  toast?: string;
  request?: TextRequest;
  closeRequest: () => void;
}

/** Holds the editor's state, its one message and the text that it asks for. */
export function useEditor(start: () => EditorState, startGps: () => void): Editor {
  const { value, latest, update } = useLatestState(start);
  const [toast, setToast] = useState<string>();
  const [request, setRequest] = useState<TextRequest>();
  // Mirrors the toast for `say`, which is memoized and would otherwise compare with an old
  // render's text.
  const shown = useRef<string>(undefined);
  const timer = useTimer(toastMs);

  const say = useCallback(
    (text: string) => {
      if (text === shown.current) return;
      shown.current = text;
      setToast(text);
      // The reading time passes the minimum from 47 letters on (47 × 60 = 2820 ms); a text of 100
      // letters stays for 6 seconds. Repeating the text on show doesn't prolong it.
      timer.start(
        () => {
          shown.current = undefined;
          setToast(undefined);
        },
        Math.max(toastMs, text.length * readingMsPerLetter),
      );
    },
    [timer],
  );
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
    // With `latest()`, a second command in the same render builds on the first one's result.
    run: (command) => apply(command(latest())),
    apply,
    say,
    toast,
    request,
    closeRequest: () => setRequest(undefined),
  };
}
