/**
 * A field takes over what was typed when it is left. Neither the back gesture leaves it, nor on some phones the tap on a
 * button.
 */
export function leaveField(): void {
  const field = globalThis.document?.activeElement;
  if (field && 'blur' in field) (field as HTMLElement).blur();
}
