/*
 * Checks that a profile signature stays with its account, gives way to the project's own, and
 * survives a store that is full or absent. Each test gets a new in-memory store and a new window,
 * since saving and retrying reach both as globals.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { emptyCompanyInfo } from '../core/records';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';
import { noteKept } from '../platform/store/refusedWrites';
import { setUserScope } from '../platform/store/userScope';
import { projectsChangedEvent } from './projectChanges';
import {
  clearProfileSignature,
  loadProfileSignature,
  resolveSignatureDataUrl,
  saveProfileSignature,
} from './signature';

// With spy, the real function still runs and its calls are recorded.
vi.mock('../platform/store/refusedWrites', { spy: true });

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('localStorage', new MemoryStorage());
  // The scope outlives a test, so one left by an earlier test would otherwise choose the key.
  setUserScope(null);
});
afterEach(() => vi.unstubAllGlobals());

test('a signature is only printed for the account that stored it', () => {
  saveProfileSignature('nobody');
  setUserScope('ana');
  expect(resolveSignatureDataUrl(emptyCompanyInfo)).toBeUndefined();
  saveProfileSignature('ana');
  setUserScope('bruno');
  expect(resolveSignatureDataUrl(undefined)).toBeUndefined();
  // Removes only what stands under bruno's key; ana's must still be found below.
  clearProfileSignature();

  setUserScope('ana');
  expect(resolveSignatureDataUrl(emptyCompanyInfo)).toBe('ana');
  expect(localStorage.getItem('velunor-rt-signature-v1:ana')).toBe('ana');
  setUserScope(null);
  expect(localStorage.getItem('velunor-rt-signature-v1')).toBe('nobody');
  expect(resolveSignatureDataUrl(emptyCompanyInfo)).toBe('nobody');
});

test("the project's own signature comes before the profile's", () => {
  saveProfileSignature('profile');
  expect(resolveSignatureDataUrl({ ...emptyCompanyInfo, assinaturaDataUrl: 'drawn' })).toBe('drawn');
  // An empty text counts as no signature, so the profile's is used.
  expect(resolveSignatureDataUrl({ ...emptyCompanyInfo, assinaturaDataUrl: '' })).toBe('profile');
});

test('without a working store there is no profile signature, nothing fails, and a full one is told', () => {
  // The data URL alone has 26 characters, too many for a store of 10.
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 10 }));
  saveProfileSignature('data:image/png;base64,AAAA');
  expect(loadProfileSignature()).toBeUndefined();
  expect(noteKept).toHaveBeenLastCalledWith('a assinatura do seu perfil', false);
  vi.stubGlobal('localStorage', undefined);
  // Also ends the retry that the refused save left waiting.
  clearProfileSignature();
  expect(resolveSignatureDataUrl(undefined)).toBeUndefined();
});

test('a signature that a full device refused is kept once there is room', () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 100 }));
  // Counting keys, this takes 63 of 100 characters; the signature needs 23 + 26 = 49.
  localStorage.setItem('old', 'x'.repeat(60));
  saveProfileSignature('data:image/png;base64,AAAA');
  localStorage.removeItem('old');
  // This event makes the waiting save try again, now with room.
  window.dispatchEvent(new Event(projectsChangedEvent));
  expect(loadProfileSignature()).toBe('data:image/png;base64,AAAA');
  expect(noteKept).toHaveBeenLastCalledWith('a assinatura do seu perfil', true);
});
