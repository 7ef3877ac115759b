import { hashText } from '../core/hashText';
import type { CompanyInfo } from '../core/records';
import { listKeys, readText, removeKey, writeText } from '../platform/store/keyValueStore';

/** The pictures among the company data, as data URLs. They stay on the device. */
export const companyImageFields = [
  'logoDataUrl',
  'assinaturaDataUrl',
  'carimboDataUrl',
  'timbreA4DataUrl',
] as const;
type CompanyImageField = (typeof companyImageFields)[number];

/** Company data as they stand in a record: any field may be missing. */
export type CompanyRecord = Partial<CompanyInfo>;

/** The names under which a record's images are stored. */
export type CompanyImages = Partial<Record<CompanyImageField, string>>;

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
