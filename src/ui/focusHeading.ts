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
