/*
 * Checks that text set on a sheet keeps its content, stays within its width and is valid in
 * markup. Most cases call the fitting and wrapping functions directly; the one on letter spacing
 * reads the numbers back from the drawn SVG.
 */
import { describe, expect, it, test } from 'vitest';
import { fitText, measureText, wrapText } from './measureText';
import { escapeSheetText, renderTextWithin } from './sheetText';

describe('sheet text', () => {
  it.each([
    ['Sítio São João', 200, 1],
    ['Fazenda Nossa Senhora da Conceição Aparecida do Ribeirão das Três Barras', 150, 2],
    ['Fazenda Nossa Senhora da Conceição Aparecida do Ribeirão das Três Barras', 150, 1],
    ['TO-1707405-F1A2B3C4D5E6F7A8B9C0D1E2F3A4B5C6', 60, 2],
    ['DMW7-M-0102', 20, 1],
  ])('sets "%s" within %d units without cutting it', (text, width, maxLines) => {
    const font = { size: 9, bold: true };
    const { lines, size } = fitText(text, width, font, maxLines);
    expect(lines.length).toBeLessThanOrEqual(maxLines);
    // Blanks are left out of the comparison because a line break takes the place of one.
    expect(lines.join('').replaceAll(' ', '')).toBe(text.replaceAll(' ', ''));
    for (const line of lines) {
      // The tiny allowance absorbs floating-point error in the summed widths.
      expect(measureText(line, { ...font, size })).toBeLessThanOrEqual(width + 1e-9);
    }
  });

  // No text fits such a place, so only a return with a usable size is asked for.
  it.each([0, -40, Number.NEGATIVE_INFINITY])('ends for a place of %d units', (width) => {
    expect(fitText('Fazenda Boa Esperança', width, { size: 9 }, 3).size).toBeGreaterThan(0);
  });

  it('draws spaced letters closer where the text gets smaller', () => {
    const title = 'SELO TÉCNICO — TOPOGRAFIA, GEORREFERENCIAMENTO E REGULARIZAÇÃO FUNDIÁRIA LTDA';
    const drawn = renderTextWithin(0, 0, title, 300, { size: 8, bold: true, letterSpacing: 2, fill: '#000' });
    const [size, letterSpacing] = ['font-size', 'letter-spacing'].map((name) =>
      Number(new RegExp(`${name}="([^"]+)"`).exec(drawn)![1]),
    );
    // Both attributes are rounded to two decimals: over 77 characters the spacing alone can add
    // almost 0.4, hence 301 and not 300.
    expect(measureText(title, { size: size!, bold: true, letterSpacing })).toBeLessThan(301);
  });

  it('breaks a code only where asked to', () => {
    const code = 'F1A2B3C4D5E6F7A8B9C0';
    expect(wrapText(code, 30, { size: 6 })).toEqual([code]);
    const pieces = wrapText(code, 30, { size: 6 }, true);
    expect(pieces.length).toBeGreaterThan(1);
    expect(pieces.join('')).toBe(code);
  });

  it('leaves nothing in a text that markup could not hold', () => {
    // Two control characters in a row become a single blank.
    expect(escapeSheetText('a<b>&"c"\u0000\nd')).toBe('a&lt;b&gt;&amp;&quot;c&quot; d');
    // Half of a surrogate pair is dropped, since XML cannot hold it.
    expect(escapeSheetText('half an emoji: \ud83c')).toBe('half an emoji: ');
  });
});

test('a page pasted into a field is set without holding up the sheet', () => {
  // About 10,800 characters; twenty fits must together take under two seconds, so some 100 ms
  // each.
  const page = 'Fazenda São João da Boa Vista do Ribeirão Castanheira '.repeat(200);
  const started = performance.now();
  for (let field = 0; field < 20; field += 1) fitText(page, 200, { size: 10 }, 2);
  expect(performance.now() - started).toBeLessThan(2000);
});
