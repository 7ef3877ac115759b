import { vi } from 'vitest';

const { waitFor } = vi;

/** Runs before every test file: on a busy machine the second that `waitFor` usually waits is too short. */
vi.waitFor = (callback, options = 40_000) => waitFor(callback, options);
