import { listKeys, readText, removeKey, writeText } from '../platform/store/keyValueStore';
import {
  type CompanyRecord,
  dropUnusedImages,
  imagesNamedIn,
  type KeptCompany,
  keepCompanyImages,
} from './companyImages';
import { keyPrefix } from './projectChanges';
import { headText } from './projectText';

/**
 * Writes a record whose company images are stored apart. What stood there and can't be read, as a newer
 * version of the program may leave it, is put aside first. False leaves the store as it was.
 */
export function storeRecord(
  key: string,
  company: CompanyRecord,
  isReadable: (text: string) => boolean,
  write: (kept: KeptCompany) => string,
): boolean {
  const before = readText(key);
  const aside = `${keyPrefix('unread')}${Date.now().toString(36)}:${key}`;
  const isUnreadable = before !== null && !isReadable(before);
  if (isUnreadable && !writeText(aside, before)) return false;
  const kept = keepCompanyImages(keyPrefix('image'), company);
  if (!kept || !writeText(key, write(kept))) {
    kept?.undo();
    if (isUnreadable) removeKey(aside);
    return false;
  }
  const used = new Set(Object.values(kept.images));
  if (before !== null && imagesNamedIn(headText(before)).some((name) => !used.has(name))) dropImages();
  return true;
}

export function dropImages(): void {
  const keys = [...listKeys(keyPrefix('project')), keyPrefix('company'), ...listKeys(keyPrefix('unread'))];
  dropUnusedImages(
    keyPrefix('image'),
    keys.map((key) => headText(readText(key) ?? '')),
  );
}
