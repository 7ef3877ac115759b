import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { useTimer } from '../../ui/hooks/useTimer';
import { deleteCadSelection } from './editCommands';
import {
  type Command,
  type EditorState,
  type Step,
  type TextRequest,
  type UsageNote,
  undoCad,
} from './editorState';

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

export function recordCadUsage({ toolId, action, label, metadata }: UsageNote): void {
  recordToolUsage('cad', toolId, action, { label, metadata });
}

const toastMs = 2800;
/** Reading what a DXF left out takes longer than a glance. */
const readingMsPerLetter = 60;

export interface Toast {
  toast?: string;
  say: (text: string) => void;
}

/** The editor's one message, which leaves by itself. */
export function useToast(): Toast {
  const [toast, setToast] = useState<string>();
  const shown = useRef<string>(undefined);
  const timer = useTimer(toastMs);
  const say = useCallback(
    (text: string) => {
      if (text === shown.current) return;
      const show = (next: string | undefined) => {
        shown.current = next;
        setToast(next);
      };
      show(text);
      timer.start(() => show(undefined), Math.max(toastMs, text.length * readingMsPerLetter));
    },
    [timer],
  );
  return { toast, say };
}

/** Ctrl+Z undoes and Delete deletes what is selected, except in a field, which has them for its own text. */
export function useEditorKeys({ run, latest }: Editor): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, shiftKey, target } = event;
    const isUndo = (ctrlKey || metaKey) && !shiftKey && key.toLowerCase() === 'z';
    const isDelete = key === 'Delete' && latest().selection.length > 0;
    const isTyping = target instanceof Element && target.closest('input, textarea, select, dialog');
    if (!(isUndo || isDelete) || isTyping) return;
    event.preventDefault();
    run(isUndo ? undoCad : deleteCadSelection);
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}
