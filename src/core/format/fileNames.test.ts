/*
 * Pins down how property and lot names become file names, folder names and slugs: which characters
 * survive, what stands in for a name with nothing usable in it, and how long the result may grow.
 * Each case gives a function its input and compares the result, so no case depends on another.
 */
import { describe, expect, it } from 'vitest';
import {
  buildFileSlug,
  formatFileDay,
  formatFileTime,
  nameFolders,
  packageFileBase,
  packageFileName,
  sanitizeFileBase,
} from './fileNames';

describe('file names', () => {
  it("bear the day and the time of the user's own clock", () => {
    // 01:05 UTC is 22:05 of the day before on a clock three hours behind, so the expected texts
    // hold only when the tests run in such a time zone.
    const lateEvening = new Date('2026-06-22T01:05:09Z');
    expect(formatFileDay(lateEvening)).toBe('2026-06-21');
    expect(formatFileTime(lateEvening)).toBe('2026-06-21-22-05-09');
  });

  it.each([
    ['Fazenda Boa-Vista  (Lote 2)', 'FAZENDA_BOAVISTA_LOTE_2', 'FAZENDA_BOAVISTA_LOTE_2'],
    ['Sítio Água Boa', 'SÍTIO_ÁGUA_BOA', 'SÍTIO_ÁGUA_BOA'],
    ['../etc/passwd', 'ETCPASSWD', 'ETCPASSWD'],
    ['*** ***', 'IMOVEL', 'IMOVEL'],
    ['   ', 'IMOVEL', 'PROJETO'],
    ['', 'IMOVEL', 'PROJETO'],
  ])('are made from the property name %j', (name, base, packageBase) => {
    expect(sanitizeFileBase(name)).toBe(base);
    expect(packageFileBase(name)).toBe(packageBase);
  });

  it('name a package after its preset', () => {
    expect(packageFileName('Sítio', 'rural-sigef')).toBe('SÍTIO_RURAL_SIGEF.zip');
    expect(packageFileName('', 'completo')).toBe('PROJETO_COMPLETO.zip');
  });

  it('stay within the 255 bytes of a file system, whatever the name', () => {
    const name = `1${'Água Fria '.repeat(60)}`;
    const bytesOf = (text: string) => new TextEncoder().encode(text).length;
    const base = sanitizeFileBase(name);
    // Both file names add 26 bytes to the base, which leaves it at most 229; the lower bound of
    // 190 keeps it from being cut far too short.
    expect(bytesOf(`memorial-sigef-incra-${base}.html`)).toBeLessThanOrEqual(255);
    expect(bytesOf(`${base}_RELATORIO_FOTOGRAFICO.pdf`)).toBeLessThanOrEqual(255);
    expect(bytesOf(base)).toBeGreaterThan(190);
    expect(`1${'ÁGUA_FRIA_'.repeat(60)}`.startsWith(base)).toBe(true);
    expect(buildFileSlug(name)).toHaveLength(200);
  });

  it('give each lot a folder, also two remainders of one tract', () => {
    const lots = ['Lote 1', 'Remanescente', 'Lote 2', 'Remanescente', 'Remanescente 2'];
    // The second 'Remanescente' gets -3 because a later lot bears the name with 2 itself.
    const folders = ['Lote-1', 'Remanescente', 'Lote-2', 'Remanescente-3', 'Remanescente-2'];
    expect(nameFolders(lots)).toEqual(folders);
    expect(nameFolders(['Q1/L5', 'Q1-L5', 'Lote 2: "Ana"'])).toEqual(['Q1-L5', 'Q1-L5-2', 'Lote-2-Ana-']);
    // Names that differ only in capitals count as equal, since Windows would normally take them
    // for one folder.
    expect(nameFolders(['Lote 1', 'LOTE 1'])).toEqual(['Lote-1', 'LOTE-1-2']);
    expect(nameFolders(['..', 'Lote 1.', 'Gleba 1.2'])).toEqual(['-', 'Lote-1-', 'Gleba-1.2']);
  });

  it.each([
    ['Fazenda Três Irmãs', 'fazenda-tres-irmas'],
    [' (São João) ', 'sao-joao'],
    ['···', 'imovel'],
    [undefined, 'imovel'],
  ])('turn %j into a slug', (text, slug) => {
    expect(buildFileSlug(text)).toBe(slug);
  });
});
