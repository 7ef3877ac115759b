import { useLayoutEffect, useRef, useState } from 'react';
import { deleteProject } from '../../../project/projectStore';

/** Deletes a project at the second press of its button. */
export function useProjectDeletion(onDeleted: () => void) {
  /** The project whose button asks for the second press. */
  const [armedId, setArmedId] = useState<string>();
  /** The place of the project that was just deleted: the keyboard's focus moves to the one that follows. */
  const deleted = useRef<{ body: Element; place: number }>(undefined);
  useLayoutEffect(() => {
    if (!deleted.current) return;
    const { body, place } = deleted.current;
    deleted.current = undefined;
    const cards = listCards(body);
    const next = cards[Math.min(place, cards.length - 1)] ?? body;
    next.querySelector('button')?.focus({ preventScroll: true });
  });
  return {
    armedId,
    disarm: () => setArmedId(undefined),
    press(id: string, button: Element) {
      if (armedId !== id) return setArmedId(id);
      const body = button.closest('main')!;
      deleted.current = { body, place: listCards(body).findIndex((card) => card.contains(button)) };
      deleteProject(id);
      setArmedId(undefined);
      onDeleted();
    },
  };
}

/** The cards of the list, in the order in which they stand. */
const listCards = (body: Element) => [...body.querySelectorAll('[role="listitem"]')];
