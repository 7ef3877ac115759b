import { isRecord } from '../core/checks';
import { type CompanyInfo, emptyCompanyInfo } from '../core/records';
import { readJson } from '../platform/store/keyValueStore';
import { keyPrefix } from './projectChanges';
import type { CompanyRecord } from './savedProject';
import { type CompanyImages, companyImageFields } from './savedProject';
import { createImageRestorer, storeRecord } from './storeRecord';

interface StoredProfile {
  company: CompanyRecord;
  images: CompanyImages;
}

function readProfile(): StoredProfile | undefined {
  const stored = readJson(keyPrefix('company'));
  return isRecord(stored) && isRecord(stored.company) && isRecord(stored.images)
    ? (stored as unknown as StoredProfile)
    : undefined;
}

export function loadCompanyProfile(): CompanyInfo | undefined {
  const stored = readProfile();
  if (!stored) return undefined;
  const restore = createImageRestorer(keyPrefix('image'));
  return { ...emptyCompanyInfo, ...restore(stored.company, stored.images) };
}

/** The fields whose value is another one. */
export function pickCompanyChanges(before: CompanyInfo, after: CompanyInfo): Partial<CompanyInfo> {
  return Object.fromEntries(
    Object.entries(after).filter(([field, value]) => value !== before[field as keyof CompanyInfo]),
  );
}

/** Given what it was `before` here, only the changes are stored: another window may have changed the rest since. */
export function saveCompanyProfile(info: CompanyInfo, before?: CompanyInfo): boolean {
  const latest = before && loadCompanyProfile();
  return storeRecord(
    keyPrefix('company'),
    latest ? { ...latest, ...pickCompanyChanges(before, info) } : info,
    () => readProfile() !== undefined,
    ({ company, images }) => JSON.stringify({ company, images } satisfies StoredProfile),
  );
}

/**
 * A project's company record with every field. Images that it lacks, as every project from the cloud does,
 * come from the scope's profile: the profile follows the open project and would lose them otherwise.
 */
export function normalizeCompanyInfo(record: CompanyRecord): CompanyInfo {
  const given = Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== undefined && value !== null),
  );
  const company: CompanyInfo = { ...emptyCompanyInfo, ...given };
  const profile = companyImageFields.every((field) => company[field]) ? undefined : loadCompanyProfile();
  for (const field of companyImageFields) company[field] ||= profile?.[field] || '';
  return company;
}
