/**
 * Whoever doesn't see that another screen stands there hears its heading, and a keyboard goes on from it. Answers the
 * heading's words.
 */
export function focusHeading(): string {
  const heading = document.querySelector<HTMLElement>('h1');
  if (!heading) return '';
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
  return heading.textContent.trim();
}

/**
 * A field takes over what was typed when it is left. Neither the back gesture leaves it, nor on some phones the tap on a
 * button.
 */
export function leaveField(): void {
  const field = globalThis.document?.activeElement;
  if (field && 'blur' in field) (field as HTMLElement).blur();
}
