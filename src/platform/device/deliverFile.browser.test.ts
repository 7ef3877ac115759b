/*
 * Drives deliverFile down two ways: the browser's download through a clicked link, and the phone
 * shell's write to the cache followed by the share sheet. The plugins and the error log are mocks,
 * while blobs, object addresses and fetch are real, so the content read back is what a user would
 * get. A test of the shell has to call enterPhoneShell first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addBreadcrumb, logClientError } from '../logs/errorLog';
import { blobToBase64, deliverFile } from './deliverFile';

/**
 * vi.mock factories run before the imports, so the object they hand out has to be hoisted as well.
 * One object can play both plugins because their method names don't clash.
 */
const phone = vi.hoisted(() => ({ writeFile: vi.fn(), getUri: vi.fn(), share: vi.fn() }));
vi.mock('@capacitor/filesystem', () => ({ Directory: { Cache: 'CACHE' }, Filesystem: phone }));
vi.mock('@capacitor/share', () => ({ Share: phone }));
vi.mock('../logs/errorLog', () => ({ addBreadcrumb: vi.fn(), logClientError: vi.fn() }));

const pdf = { filename: 'PLANTA.PDF', mimeType: 'application/pdf', data: new Uint8Array([0, 255, 128]) };

function enterPhoneShell() {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
  // Unlike mere clearing, a reset also drops a rejection queued for one call that was never used
  // up.
  phone.writeFile.mockReset().mockResolvedValue({});
  phone.getUri.mockReset().mockResolvedValue({ uri: 'file:///cache/PLANTA.PDF' });
  phone.share.mockReset().mockResolvedValue({});
}

beforeEach(() => vi.clearAllMocks());

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a browser download keeps its address readable for a minute', async () => {
  const clicked: HTMLAnchorElement[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    clicked.push(this);
  });
  // Fakes nothing but setTimeout, which holds back the revoking of the address; the rest of the
  // clock stays real.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const result = await deliverFile({ filename: 'pontos.tar.GZ', mimeType: 'text/csv', data: 'Área;1,5' });
  expect(result).toEqual({ ok: true, method: 'web-download' });
  expect(addBreadcrumb).toHaveBeenCalledWith('deliver:*.gz');
  const link = clicked[0]!;
  expect([link.download, link.isConnected]).toEqual(['pontos.tar.GZ', false]);

  vi.advanceTimersByTime(50_000);
  const content = await (await fetch(link.href)).blob();
  expect([content.type, await content.text()]).toEqual(['text/csv;charset=utf-8', 'Área;1,5']);
  // Now 50,000 + 30,000 = 80,000 ms have passed, beyond the 60,000 after which the address is
  // revoked.
  vi.advanceTimersByTime(30_000);
  await expect(fetch(link.href)).rejects.toThrow();
});

test('the phone shell writes the file and shares its address', async () => {
  enterPhoneShell();
  expect(await deliverFile(pdf)).toEqual({
    ok: true,
    method: 'native-share',
    uri: 'file:///cache/PLANTA.PDF',
  });
  // The bytes 0, 255, 128 split into the six-bit values 0, 15, 62, 0, which base64 writes as A, P,
  // +, A.
  expect(phone.writeFile).toHaveBeenCalledWith({ path: 'PLANTA.PDF', directory: 'CACHE', data: 'AP+A' });
  expect(phone.share).toHaveBeenCalledWith({ title: 'PLANTA.PDF', files: ['file:///cache/PLANTA.PDF'] });
});

test('a closed share sheet is no error; anything else is logged once with the kind of file', async () => {
  enterPhoneShell();
  phone.share.mockRejectedValueOnce(new Error('Share canceled'));
  expect(await deliverFile(pdf)).toEqual({
    ok: false,
    canceled: true,
    error: 'Compartilhamento cancelado',
  });
  expect(logClientError).not.toHaveBeenCalled();

  phone.writeFile.mockRejectedValueOnce(new Error('sem espaço'));
  expect(await deliverFile({ ...pdf, filename: 'planta' })).toEqual({ ok: false, error: 'sem espaço' });
  expect(vi.mocked(logClientError).mock.calls).toEqual([['deliverFile falhou (*): sem espaço']]);
});

test('a file longer than one slice becomes one base64 text', async () => {
  // Makes three full slices of 32,766 bytes and a last one of 1,702, so padding may stand only at
  // the very end. As 7 is odd, the pattern runs through all 256 byte values.
  const bytes = Uint8Array.from({ length: 100_000 }, (_, index) => (index * 7) % 256);
  const text = await blobToBase64(new Blob([bytes]));
  const back = new Uint8Array(
    await (await fetch(`data:application/octet-stream;base64,${text}`)).arrayBuffer(),
  );
  expect(back).toEqual(bytes);
});
