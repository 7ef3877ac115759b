/*
 * Runs the measurements once the packages and a Chromium are there.
 */
import { ensureChromium, ensurePackages, importTyped } from './ensure.mjs';

ensurePackages();
ensureChromium();
await importTyped('bench/run.ts');
