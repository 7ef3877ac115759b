/*
 * Pins the exact text that numbers, areas, angles, dates and free texts turn into for pt-BR
 * documents. Most cases are tables of input and expected string. Decimal rounding is also checked
 * against an independent BigInt calculation: exactFraction takes a double apart, formatExactly
 * rounds it without floating point, and seededRandom supplies the same values on each run.
 */
import { describe, expect, it } from 'vitest';
import { formatLongDatePtBr } from '../dates';
import { escapeCdata, escapeCsvCell, escapeHtml, escapeMemorialHtml, escapeXml } from './escapeText';
import {
  countOf,
  formatArea,
  formatCadArea,
  formatCadLength,
  formatDecimal,
  formatLotArea,
  formatMinAvgMax,
  formatPositiveOrDash,
  formatSegmentLine,
} from './format';
import {
  formatCadDms,
  formatConvergence,
  formatDmsPrecise,
  formatLatitudeDmsPrecise,
  formatLongitudeDms,
  formatMemorialDms,
  formatSheetDms,
} from './formatAngle';
import { formatFeatureArea } from './formatHectares';
import {
  formatCoordinateSystemLabel,
  formatFusoSystemOrDash,
  formatFusoSystemOrNotInformed,
  replaceZoneWithFuso,
} from './formatText';

/** The exact value of a double as numerator / 2 ** shift. */
function exactFraction(value: number): { numerator: bigint; shift: bigint } {
  // The sign is dropped first, so the top bits hold the exponent alone. A normal double gets its
  // hidden leading bit back; a subnormal one has none and uses exponent 1. 1075 is the bias 1023
  // plus 52 mantissa bits: 0.125 has exponent 1020, so it becomes 2^52 / 2^55.
  const view = new DataView(new ArrayBuffer(8));
  view.setFloat64(0, Math.abs(value));
  const bits = view.getBigUint64(0);
  const exponent = bits >> 52n;
  const mantissa = bits & 0xfffffffffffffn;
  const significand = exponent === 0n ? mantissa : mantissa | 0x10000000000000n;
  const power = (exponent === 0n ? 1n : exponent) - 1075n;
  return power >= 0n
    ? { numerator: significand << power, shift: 0n }
    : { numerator: significand, shift: -power };
}

/**
 * Expects a finite value. Adding half a unit before the BigInt division, which cuts off, rounds
 * ties away from zero: 0.125 with 2 decimals is 12.5 hundredths, becomes 13, is padded to "013"
 * and printed as "0,13". The sign comes from the unrounded value, so -0.004 gives "-0,00".
 */
function formatExactly(value: number, decimals: number): string {
  const { numerator, shift } = exactFraction(value);
  const denominator = 1n << shift;
  const scaled = numerator * 10n ** BigInt(decimals);
  const rounded = (2n * scaled + denominator) / (2n * denominator);
  const digits = rounded.toString().padStart(decimals + 1, '0');
  const whole = digits.slice(0, digits.length - decimals).replace(/\B(?=(\d{3})+$)/g, '.');
  // Without decimals the fraction must be skipped, since slice(-0) would return all the digits
  // again.
  return (value < 0 ? '-' : '') + whole + (decimals > 0 ? `,${digits.slice(-decimals)}` : '');
}

function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    // Math.imul keeps the low 32 bits of the product and >>> 0 makes the sum unsigned, so the
    // result stays from 0 up to but not including 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

describe('formatDecimal', () => {
  it.each([
    [1234567.891, 2, '1.234.567,89'],
    [1.005, 2, '1,00'],
    [0.125, 2, '0,13'],
    [-0.125, 2, '-0,13'],
    [2.5, 0, '3'],
    [1234.5, 0, '1.235'],
    [-0.004, 2, '-0,00'],
    [999.9996, 3, '1.000,000'],
    [-999999.5, 0, '-1.000.000'],
    [-123, 1, '-123,0'],
    [1e21, 2, '1.000.000.000.000.000.000.000,00'],
    [-1.5e22, 0, '-15.000.000.000.000.000.000.000'],
    [Number.NaN, 2, 'NaN'],
    [Infinity, 2, '∞'],
    [-Infinity, 2, '-∞'],
  ])('prints %d with %d decimals as %s', (value, decimals, text) => {
    expect(formatDecimal(value, decimals)).toBe(text);
  });

  it('has four decimals by default', () => {
    expect(formatDecimal(0.00005)).toBe(formatExactly(0.00005, 4));
    expect(formatDecimal(2)).toBe('2,0000');
  });

  // Decimals run from 0 to 6. A near tie such as 1.005 usually has no exact double and lies
  // slightly to one side. A true tie is an odd number over 2 ** (decimals + 1), which a double
  // holds exactly: 1/8 with 2 decimals is 12.5 hundredths. Failures are collected so that one run
  // shows them together.
  it('agrees with exact arithmetic on random values, near ties and true ties', () => {
    const random = seededRandom(20270101);
    const wrong: string[] = [];
    for (let i = 0; i < 20_000; i++) {
      const decimals = Math.floor(random() * 7);
      const size = 10 ** Math.floor(random() * 24 - 6);
      const sign = random() < 0.5 ? -1 : 1;
      const anything = sign * random() * size;
      const nearTie = sign * ((Math.floor(random() * 1e7) + 0.5) / 10 ** decimals);
      const trueTie = sign * ((Math.floor(random() * 1e9) * 2 + 1) / 2 ** (decimals + 1));
      for (const value of [anything, nearTie, trueTie]) {
        const text = formatDecimal(value, decimals);
        if (text !== formatExactly(value, decimals)) wrong.push(`${value} with ${decimals}: ${text}`);
      }
    }
    expect(wrong).toEqual([]);
  });
});

describe('texts built on numbers', () => {
  it('changes the area unit at one hectare', () => {
    expect(formatArea(10_000)).toBe('1,0000 ha (10.000,00 m²)');
    expect(formatArea(9999.99)).toBe('9.999,9900 m²');
    // The unit is chosen before rounding: 0.09996 ha is below the limit of 0.1, so its 999.6 m²
    // print as 1.000 m² and not as hectares.
    expect([0.05, 0.09996, 0.1].map(formatFeatureArea)).toEqual(['500 m²', '1.000 m²', '0,1000 ha']);
  });

  it('prints a dash where there is no positive value', () => {
    expect([0, -1, Number.NaN, undefined, null].map((value) => formatPositiveOrDash(value, 2))).toEqual(
      Array(5).fill('—'),
    );
    expect(formatPositiveOrDash(1.5, 2)).toBe('1,50');
    expect(formatMinAvgMax(undefined, 2)).toBe('—');
    expect(formatMinAvgMax({ min: 1, avg: 1.5, max: 2 }, 1)).toBe('1,0  /  1,5  /  2,0');
  });

  it('describes a side', () => {
    const side = { fromLabel: 'P1', toLabel: 'P2', distance: 1234.5, azimuthDMS: '045°30\'00.0000"' };
    expect(formatSegmentLine(side)).toBe('P1–P2 (1.234,50 m, Az 045°30\'00.0000")');
  });
});

describe('angles', () => {
  // 10.999999 leaves 59.9964 seconds, which two decimals would print as 60.00, so the carry runs
  // through the minutes into 11 degrees. 10.1 needs it too, because its fraction is stored
  // slightly below 6 minutes.
  it.each([
    [formatMemorialDms(10.999999), '11°00\'00.00"'],
    [formatMemorialDms(10.1), '10°06\'00.00"'],
    [formatMemorialDms(7 + 7.25 / 3600), '7°00\'07.25"'],
    [formatDmsPrecise(59.9999999), '60°00\'00.000"'],
    [formatLatitudeDmsPrecise(-23.5), '23°30\'00.000"S'],
    [formatLatitudeDmsPrecise(undefined), '—'],
    [formatLongitudeDms(-48.25), '48°15\'00.00"W'],
    [formatSheetDms(12.99999), '13°00\'00.0"'],
    [formatSheetDms(-0.5), '-0°30\'00.0"'],
    [formatConvergence(-0.5), '-0°30\'00.0"'],
    [formatConvergence(0), '+0°00\'00.0"'],
  ])('prints %s', (printed, expected) => {
    expect(printed).toBe(expected);
  });

  it('never prints 60 seconds or minutes', () => {
    const random = seededRandom(7);
    const texts = Array.from({ length: 10_000 }, () => {
      // Up to 0.06 seconds below a whole second straddles 0.05, the rounding edge of the coarsest
      // format here, which has one decimal.
      const justBelowASecond = (Math.floor(random() * 1_296_000) - random() * 0.06) / 3600;
      return [formatMemorialDms, formatDmsPrecise, formatSheetDms].map((print) => print(justBelowASecond));
    }).flat();
    // The pattern looks after a degree or minute mark, so 60 whole degrees are still allowed.
    expect(texts.filter((text) => /[°']60/.test(text))).toEqual([]);
  });
});

describe('dates', () => {
  it('prints the local day in words', () => {
    // Months count from 0, so 2 is March. One minute before midnight would show the next day if
    // UTC were used west of Greenwich.
    expect(formatLongDatePtBr(new Date(2025, 2, 5, 23, 59).getTime())).toBe('05 de março de 2025');
    expect(formatLongDatePtBr('2025-03-05')).toBe('05 de março de 2025');
    expect(formatLongDatePtBr('sem data')).toBe('Não informado');
  });
});

describe('free texts', () => {
  it('names the zone in Portuguese as each document does', () => {
    const english = 'SIRGAS 2000 / UTM Zone 22S';
    const portuguese = 'UTM zona 22S';
    expect(formatFusoSystemOrDash(english)).toBe('SIRGAS 2000 / UTM fuso 22S');
    expect(formatFusoSystemOrDash(portuguese)).toBe(portuguese);
    expect(formatFusoSystemOrNotInformed(portuguese)).toBe('UTM fuso 22S');
    expect(formatFusoSystemOrNotInformed('  ')).toBe('Não informado');
    // Whole words are matched, which leaves "ozone" alone.
    expect(replaceZoneWithFuso(`${english}, ozone`)).toBe('SIRGAS 2000 / UTM fuso 22S, ozone');
    expect(replaceZoneWithFuso(portuguese)).toBe(portuguese);
  });

  it('tidies a coordinate-system label', () => {
    expect(formatCoordinateSystemLabel('  SIRGAS 2000 _  UTM   zone 22S ')).toBe(
      'SIRGAS 2000 / UTM fuso 22S',
    );
  });
});

describe('escapes', () => {
  it('escapes markup', () => {
    // Text that already looks escaped is escaped again, so the reader sees what was typed.
    expect(escapeHtml(`<a b="c">&amp;'`)).toBe('&lt;a b=&quot;c&quot;&gt;&amp;amp;&#39;');
    expect(escapeHtml(0)).toBe('0');
    expect(escapeHtml(undefined)).toBe('');
    expect(escapeMemorialHtml(`12°30'00"`)).toBe("12°30'00&quot;");
    // XML 1.0 has no place for a vertical tab or half a surrogate pair; both are dropped, while
    // the complete pair of the emoji stays.
    expect(escapeXml('José\u000b & <Filhos>')).toBe('José &amp; &lt;Filhos&gt;');
    expect(escapeXml('Sítio 🌾\ud83c')).toBe('Sítio 🌾');
    // A CDATA section ends at the first "]]>", so the sequence is split over two sections.
    expect(escapeCdata('a]]>b')).toBe('a]]]]><![CDATA[>b');
  });

  // A leading minus or equals sign gets an apostrophe, so that a spreadsheet reads text and not a
  // formula. A semicolon or quote puts the cell in quotes, outside that apostrophe, and doubles
  // inner quotes; a comma does not.
  it.each([
    ['-5', "'-5"],
    ['=SOMA(A1)', "'=SOMA(A1)"],
    ['João; Maria', '"João; Maria"'],
    ['045°30\'00.0000"', '"045°30\'00.0000"""'],
    ['-a;b', '"\'-a;b"'],
    ['a,b', 'a,b'],
    [null, ''],
  ])('writes %j into a CSV cell', (value, cell) => {
    expect(escapeCsvCell(value)).toBe(cell);
  });
});

it('counts in the singular only for one', () => {
  expect([0, 1, 2].map((count) => countOf(count, 'foto'))).toEqual(['0 fotos', '1 foto', '2 fotos']);
  expect(countOf(2, 'imóvel', 'imóveis')).toBe('2 imóveis');
});

it('writes the area of a lot, or nothing', () => {
  expect(formatLotArea(12_345.4)).toBe('1,23 ha · 12.345 m²');
  expect([formatLotArea(0), formatLotArea(undefined), formatLotArea(Number.NaN)]).toEqual(['', '', '']);
});

// Units follow the unrounded value, so 999.96 stays in metres as 1.000,0. An angle that rounds up
// to 360 is not wrapped to 0.
it.each([
  [formatCadLength(999.96), '1.000,0 m'],
  [formatCadLength(1234.6), '1,235 km'],
  [formatCadArea(9999.99), '10.000,0 m²'],
  [formatCadArea(12345.6), '1,2346 ha'],
  [formatCadDms(123.456789), `123°27'24"`],
  [formatCadDms(359.99999), `360°00'00"`],
  [formatCadDms(45.5), `45°30'00"`],
])('the CAD editor writes %s', (text, expected) => {
  expect(text).toBe(expected);
});
