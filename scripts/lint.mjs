/*
 * Checks the house rules once the packages are in place.
 */
import { ensurePackages, importTyped } from './ensure.mjs';

ensurePackages();
await importTyped('scripts/houseRules.ts');
