/*
 * Keeps one keydown listener on the window while the calling component is mounted and hands the
 * matching command to the editor's `run`.
 */
import { useEffect, useEffectEvent } from 'react';
import { deleteCadSelection } from './editCommands';
import { undoCad } from './editorState';
import type { Editor } from './useEditor';

/** Ctrl+Z undoes and Delete deletes what is selected, except in a field, which has them for its own text. */
export function useEditorKeys({ run, latest }: Editor): void {
  // An effect event reads `run` and `latest` of the last render, so the listener can be added once
  // without going stale.
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, shiftKey, target } = event;
    const isUndo = (ctrlKey || metaKey) && !shiftKey && key.toLowerCase() === 'z';
    // With nothing selected Delete keeps its default.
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
