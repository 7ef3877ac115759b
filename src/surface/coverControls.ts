/** Cards and sheets that lie over the map's buttons just now. */
const covers = new Set<HTMLElement>();

/** As the `ref` of a card or sheet over the map: keys and screen readers pass over the buttons that it hides. */
export function coverControls(cover: HTMLElement | null) {
  if (!cover) return undefined;
  covers.add(cover);
  const sizes = new ResizeObserver(passOverCovered);
  sizes.observe(cover);
  const buttons = new MutationObserver(passOverCovered);
  for (const controls of document.querySelectorAll('[data-controls]')) {
    buttons.observe(controls, { childList: true, subtree: true });
  }
  return () => {
    sizes.disconnect();
    buttons.disconnect();
    covers.delete(cover);
    passOverCovered();
  };
}

function passOverCovered() {
  const buttons = [...document.querySelectorAll<HTMLElement>('[data-controls] button')];
  // The sheet that a button opens takes the focus from it: until then the button must be able to have it.
  const covered = new Set(buttons.filter((button) => button !== document.activeElement && isCovered(button)));
  for (const button of buttons) {
    // A card that is pulled up has another size in every frame, but rarely covers another button.
    if (button.inert !== covered.has(button)) button.inert = covered.has(button);
  }
}

/** Pixels. A button of which less than this is in sight can't be hit with a finger. */
const leastTargetPx = 24;

function isCovered(button: Element): boolean {
  const { left, top, right, bottom } = button.getBoundingClientRect();
  return [...covers].some((cover) => {
    if (cover.contains(button)) return false;
    const over = cover.getBoundingClientRect();
    const freePx = Math.max(over.top - top, bottom - over.bottom, over.left - left, right - over.right);
    return freePx < leastTargetPx;
  });
}
