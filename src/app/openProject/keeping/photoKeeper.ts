import type { PhotoMap } from '../../../core/records';

type PhotoStore = Pick<typeof import('../../../project/photoStore'), 'loadPhotos' | 'savePhotos'>;

/** Whether the device holds all photos, and if not, why: it refused them, or the code that stores them isn't there yet. */
export type PhotoKeeping = 'kept' | 'refused' | 'not loaded';

interface PhotoKeeperOptions {
  projectId: string;
  loadStore: () => Promise<PhotoStore>;
  /** The device already had photos of the project. */
  onFound: (stored: PhotoMap) => void;
  onTried: (keeping: PhotoKeeping) => void;
}

/** Has the device hold the photos of one project as they are on the screen. */
export class PhotoKeeper {
  readonly #options: PhotoKeeperOptions;
  #store: PhotoStore | null = null;
  /** What the device holds, once that is known. */
  #held: PhotoMap | null = null;
  #wanted: PhotoMap = new Map();
  #isTrying = false;

  constructor(options: PhotoKeeperOptions) {
    this.#options = options;
  }

  /** Stores what is new. What can't be stored now is stored with the next call. */
  async keep(photos: PhotoMap): Promise<void> {
    this.#wanted = photos;
    if (this.#isTrying) return;
    this.#isTrying = true;
    const keeping = await this.#storeWanted();
    this.#isTrying = false;
    this.#options.onTried(keeping);
  }

  /** Whether there are pictures to store. Captions alone can wait, pictures can't. */
  hasNewPictures(photos: PhotoMap): boolean {
    const held = this.#held;
    return (
      held === null ||
      held.size !== photos.size ||
      [...photos].some(([pointId, { dataUrl }]) => held.get(pointId)?.dataUrl !== dataUrl)
    );
  }

  async #storeWanted(): Promise<PhotoKeeping> {
    try {
      // Loaded only once: a page that is being closed has no time for it.
      this.#store ??= await this.#options.loadStore();
    } catch {
      return 'not loaded';
    }
    this.#held ??= await this.#findHeld(this.#store);
    // More may be taken while these are stored.
    while (this.#held !== this.#wanted) {
      const photos: PhotoMap = this.#wanted;
      if (!(await this.#store.savePhotos(this.#options.projectId, this.#held, photos))) return 'refused';
      this.#held = photos;
    }
    return 'kept';
  }

  async #findHeld(store: PhotoStore): Promise<PhotoMap> {
    const held = await store.loadPhotos(this.#options.projectId);
    if (held.size > 0) {
      this.#wanted = new Map([...held, ...this.#wanted]);
      this.#options.onFound(held);
    }
    return held;
  }
}
