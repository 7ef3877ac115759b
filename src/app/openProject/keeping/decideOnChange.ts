interface ProjectChange {
  /** A project with a survey is open. */
  isOpen: boolean;
  /** It is exactly what the store has of it, and was not on the screen yet. */
  isAsStored: boolean;
  /** The project itself changed, not only the screen or the company. */
  isEdited: boolean;
  /** One of the project's own screens is shown. */
  isShown: boolean;
}

/** What becomes of the open project when it, the company or the screen changed. */
export function decideOnChange({
  isOpen,
  isAsStored,
  isEdited,
  isShown,
}: ProjectChange): 'save nothing' | 'leave as is' | 'save soon' | 'save now' | 'save what waits' {
  if (!isOpen) return 'save nothing';
  if (isAsStored) return 'leave as is';
  if (isShown) return 'save soon';
  // Another project may be opened next.
  return isEdited ? 'save now' : 'save what waits';
}
