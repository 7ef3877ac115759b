/**
 * Begins every script, workers included, where the journeys are to find a Chromium without what Safari 16.4, the
 * oldest browser that serves, lacks.
 */
function forget() {
  // Each key is a path from globalThis, and its values are the properties to delete from the
  // object found there. "Map" thus loses a static function, and "Map.prototype" loses methods of
  // its instances.
  const missing = {
    AbortSignal: ['any'],
    Array: ['fromAsync'],
    Error: ['isError'],
    Map: ['groupBy'],
    Math: ['sumPrecise'],
    Object: ['groupBy'],
    Promise: ['try', 'withResolvers'],
    RegExp: ['escape'],
    Response: ['json'],
    URL: ['canParse', 'parse'],
    Uint8Array: ['fromBase64', 'fromHex'],
    'ArrayBuffer.prototype': ['transfer', 'transferToFixedLength', 'resize'],
    'Blob.prototype': ['bytes'],
    'Document.prototype': ['startViewTransition'],
    'Element.prototype': ['checkVisibility', 'moveBefore'],
    'HTMLElement.prototype': ['showPopover', 'hidePopover', 'togglePopover'],
    'Map.prototype': ['getOrInsert', 'getOrInsertComputed'],
    'Navigator.prototype': ['connection', 'getBattery', 'deviceMemory', 'vibrate'],
    'ReadableStream.prototype': [Symbol.asyncIterator, 'values'],
    'Response.prototype': ['bytes'],
    'Set.prototype': [
      'union',
      'intersection',
      'difference',
      'symmetricDifference',
      'isSubsetOf',
      'isSupersetOf',
      'isDisjointFrom',
    ],
    'StorageManager.prototype': ['estimate'],
    'Uint8Array.prototype': ['toBase64', 'toHex', 'setFromBase64', 'setFromHex'],
    'Iterator.prototype': [
      'map',
      'filter',
      'take',
      'drop',
      'flatMap',
      'reduce',
      'toArray',
      'forEach',
      'some',
      'every',
      'find',
    ],
    globalThis: [
      'Iterator',
      'requestIdleCallback',
      'cancelIdleCallback',
      'scheduler',
      'navigation',
      'showSaveFilePicker',
      'showOpenFilePicker',
      'showDirectoryPicker',
    ],
  };
  // The order counts: "Iterator.prototype" must come before "globalThis", which deletes Iterator
  // itself. The other way round the path would lead nowhere, and the methods would stay on every
  // iterator.
  for (const [path, names] of Object.entries(missing)) {
    type Owner = Record<string | symbol, unknown> | undefined;
    // Follows "Map.prototype" from globalThis to Map to its prototype. A missing step gives
    // undefined for the rest of the path.
    const owner = path
      .split('.')
      .reduce((parent: Owner, name) => parent?.[name] as Owner, globalThis as unknown as Owner);
    // Workers have no Document or Element, for instance, so those entries are passed over there.
    if (owner) for (const name of names) delete owner[name];
  }
}

/**
 * The function is turned into its source text and called where the script runs, so it may use
 * nothing from outside its own body.
 */
export const oldestBrowserScript = `(${forget})();`;
