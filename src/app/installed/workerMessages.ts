/** What a page tells the service worker. */
export type PageMessage =
  /** The newer version that waits may take its turn. */
  | 'take-over'
  /** Store what is seldom needed, too. The page names its first script, which tells its version. */
  | { keepLaterPartsFor: string };

/** What the service worker tells a page. */
export type WorkerMessage = 'parts-are-missing' | 'page-is-outdated';
