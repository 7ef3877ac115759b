import type { CompanyInfo } from '../core/records';
import { readText, removeKey, tryWriteText } from '../platform/store/keyValueStore';
import { noteKept } from '../platform/store/refusedWrites';
import { getUserScope } from '../platform/store/userScope';
import { waitForRoom } from './projectChanges';

/** A signature belongs to the account that stored it: no other technician's documents may print it. */
function profileSignatureKey(): string {
  const userId = getUserScope();
  return userId ? `velunor-rt-signature-v1:${userId}` : 'velunor-rt-signature-v1';
}

/** The technician's signature that outlives single projects, as a data URL. */
export function loadProfileSignature(): string | undefined {
  return readText(profileSignatureKey()) || undefined;
}

const phrase = 'a assinatura do seu perfil';
let stopWaiting = () => {};

export function saveProfileSignature(dataUrl: string): void {
  const key = profileSignatureKey();
  const keep = () => noteKept(phrase, tryWriteText(key, dataUrl) !== 'full');
  stopWaiting();
  if (!keep()) stopWaiting = waitForRoom(keep);
}

export function clearProfileSignature(): void {
  stopWaiting();
  removeKey(profileSignatureKey());
  noteKept(phrase, true);
}

/** The signature that documents print: the project's own, else the one of the profile. */
export function resolveSignatureDataUrl(company: CompanyInfo | null | undefined): string | undefined {
  return company?.assinaturaDataUrl || loadProfileSignature();
}

/** The pictures that documents print of a company: signature, stamp and letterhead. */
export function resolveDocumentImages(company: CompanyInfo) {
  return {
    assinaturaDataUrl: resolveSignatureDataUrl(company),
    carimboDataUrl: company.carimboDataUrl,
    timbreDataUrl: company.timbreA4DataUrl,
  };
}
