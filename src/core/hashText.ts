/** 32-bit FNV-1a over a text's UTF-16 units, of which every `step`-th counts. */
export function hashText(text: string, step = 1): number {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index += step) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  }
  return hash >>> 0;
}
