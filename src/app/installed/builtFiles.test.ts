/*
 * Checks that splitting two builds of one file gives equal bodies, and that the old body joined
 * with the new names gives the new text exactly.
 */
import { expect, test } from 'vitest';
import { digestText, joinFileNames, splitFileNames } from './builtFiles';

/**
 * 'pre-selected.js' looks like a hashed name, as 'selected' has eight letters: it is cut out and
 * put back unchanged.
 */
const build = (names: string[], word = 'Voltar') =>
  `import{a}from"./${names[0]}";const d=["assets/${names[1]}"],w="${word}",no="pre-selected.js";export{a,d,w}`;

test('a file whose own text stayed is made from the old one and the new names', async () => {
  const old = splitFileNames(build(['shared-Dn_IJ-BD.js', 'pdf.worker.min--_XJw1t-.js']));
  const text = build(['shared-AAAAAAAA.js', 'pdf.worker.min-BBBBBBBB.js']);
  const next = splitFileNames(text);
  expect(await digestText(next.body)).toBe(await digestText(old.body));
  expect(joinFileNames({ body: old.body, names: next.names })).toBe(text);
  const changed = splitFileNames(build(['shared-AAAAAAAA.js', 'pdf.worker.min-BBBBBBBB.js'], 'Retornar'));
  expect(await digestText(changed.body)).not.toBe(await digestText(old.body));
});
