/** Notes that last as long as the window. A browser that stores nothing has none. */

export function readSessionNote(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeSessionNote(key: string, text: string): void {
  try {
    sessionStorage.setItem(key, text);
  } catch {
    // Whoever reads it next finds nothing noted.
  }
}
