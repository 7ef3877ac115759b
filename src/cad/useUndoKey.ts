/*
 * Runs `undoCad` on the undo keys through one window listener, added on mount and removed on
 * unmount, while the effect event lets it use the current `run`.
 */
import { useEffect, useEffectEvent } from 'react';
import { undoCad } from './editorState';
import type { Editor } from './useEditor';

/** Ctrl+Z undoes, except in a field, which undoes its own typing. */
export function useUndoKey({ run }: Editor): void {
  const undo = useEffectEvent((event: KeyboardEvent) => {
    // Cmd+Z counts too, Shift doesn't, and lower case covers Caps Lock.
    const isUndo = (event.ctrlKey || event.metaKey) && !event.shiftKey && event.key.toLowerCase() === 'z';
    const isTyping =
      event.target instanceof Element && event.target.closest('input, textarea, select, dialog');
    if (!isUndo || isTyping) return;
    event.preventDefault();
    run(undoCad);
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => undo(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}
