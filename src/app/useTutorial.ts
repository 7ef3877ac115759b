import { useState } from 'react';
import { isStoreReadable, readText, writeText } from '../platform/keyValueStore';

const tutorialKey = 'velunor:tutorial:v3';

/** The tutorial opens by itself until it was closed once. */
export function useTutorial() {
  const [isOpen, setOpen] = useState(() => isStoreReadable() && readText(tutorialKey) !== 'done');
  return {
    isOpen,
    open: () => setOpen(true),
    close() {
      writeText(tutorialKey, 'done');
      setOpen(false);
    },
  };
}
