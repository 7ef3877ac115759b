import type { Plugin } from 'vite';

/** Answers for the outside services on Vite's own server. */
export const standInWorld: Plugin;
