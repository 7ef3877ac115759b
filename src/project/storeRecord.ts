import { hashText } from '../core/hashText';
import { listKeys, readText, removeKey, writeText } from '../platform/store/keyValueStore';
import { keyPrefix } from './projectChanges';
import { headText } from './projectText';
import type { CompanyRecord } from './savedProject';
import { type CompanyImages, companyImageFields } from './savedProject';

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

/** As `findPlace` makes them, in the quotes that they have in a stored record. */
const imageName = /"img-[0-9a-z]+-[0-9a-z]+-\d+"/g;

export interface KeptCompany {
  /** The company data without the images that were stored apart. */
  company: CompanyRecord;
  images: CompanyImages;
  /** Takes back what was stored for this record alone. */
  undo: () => void;
}

/**
 * Stores each image once, however many records carry it. Undefined when the device's store refuses one;
 * then nothing was stored.
 */
export function keepCompanyImages(prefix: string, info: CompanyRecord): KeptCompany | undefined {
  const company = { ...info };
  const images: CompanyImages = {};
  const added: string[] = [];
  const undo = () => added.forEach(removeKey);
  for (const field of companyImageFields) {
    const image = company[field];
    if (typeof image !== 'string' || image === '') continue;
    const { name, stored } = findPlace(prefix, image);
    if (!stored) {
      if (!writeText(prefix + name, image)) {
        undo();
        return undefined;
      }
      added.push(prefix + name);
    }
    delete company[field];
    images[field] = name;
  }
  return { company, images, undo };
}

/** The name of the image's stored copy, or the first free name for it: different images may share a hash. */
function findPlace(prefix: string, image: string): { name: string; stored: boolean } {
  const base = `img-${hashImage(image)}-${image.length.toString(36)}`;
  for (let attempt = 0; ; attempt += 1) {
    const name = `${base}-${attempt}`;
    const text = readText(prefix + name);
    if (text === null || text === image) return { name, stored: text !== null };
  }
}

/**
 * Only of some thousand characters spread over the text: whoever finds a stored copy by it compares the whole texts
 * anyway.
 */
function hashImage(image: string): string {
  return hashText(image, Math.ceil(image.length / 1000)).toString(36);
}

/** Puts stored images back into company data. Reads each image once, however many records it serves. */
export function createImageRestorer(prefix: string) {
  const texts = new Map<string, string>();
  return (record: CompanyRecord, images: CompanyImages): CompanyRecord => {
    const company = { ...record };
    for (const field of companyImageFields) {
      const name = images[field];
      if (!name) continue;
      if (!texts.has(name)) texts.set(name, readText(prefix + name) ?? '');
      company[field] = texts.get(name);
    }
    return company;
  };
}

export function imagesNamedIn(text: string): string[] {
  return text.match(imageName)?.map((quoted) => quoted.slice(1, -1)) ?? [];
}

/** Removes every stored image that none of the texts names. */
export function dropUnusedImages(prefix: string, texts: Iterable<string>): void {
  const used = new Set<string>();
  for (const text of texts) for (const name of imagesNamedIn(text)) used.add(name);
  for (const key of listKeys(prefix)) if (!used.has(key.slice(prefix.length))) removeKey(key);
}
