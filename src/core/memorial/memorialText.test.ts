/*
 * Checks the plain-text memorial from survey points to printed lines, mostly on one shared
 * triangle. Points go through buildMemorialModel, and renderMemorialText turns the model and the
 * property's facts into text. One snapshot fixes the whole layout; the other tests look at single
 * lines, sentences or columns, where blank facts, names of two lines and long codes change the
 * outcome.
 */
import { describe, expect, it } from 'vitest';
import { testPoint } from '../survey/surveyPoint.testkit';
import { buildMemorialModel } from './memorialModel';
import { listBoundarySentences, renderMemorialText } from './memorialText';
import { describeProperty, emptyPropertyInfo } from './propertyInfo';

const point = (id: string, name: string, e: number, n: number) => testPoint(e, n, { id, name, h: 101.5 });

/**
 * A right triangle of 300 m, 400 m and 500 m, so the figures can be checked by hand: 300 × 400 / 2
 * = 60,000 m², or 6 ha, and a perimeter of 1,200 m. The middle point has no name, which leaves its
 * cell in the table blank.
 */
const vertices = [
  point('1', 'M-01', 700_000, 8_000_000),
  point('2', '', 700_300, 8_000_000),
  point('3', 'M-03', 700_300, 8_000_400),
];

describe('renderMemorialText', () => {
  it('writes the whole document', () => {
    // The date is given here because the empty record's own is the present day, which would change
    // the snapshot daily. Facts left blank show their placeholders.
    const info = {
      ...emptyPropertyInfo,
      nomeImovel: 'Sítio São João',
      uf: 'GO',
      areaDeclared: '6,0000 ha',
      crea: '123/D',
      dataLaudo: '05 de março de 2025',
    };
    // The second neighbour is blank and the third side has none in the list; both must print
    // [CONFRONTANTE].
    const model = buildMemorialModel(vertices, ['Estrada', '  ']);
    expect(renderMemorialText(model, info, 'SIRGAS 2000 / UTM zone 22S')).toMatchInlineSnapshot(`
      "MEMORIAL DESCRITIVO

      IMÓVEL: Sítio São João
      PROPRIETÁRIO: [PROPRIETÁRIO]
      CPF/CNPJ: [CPF/CNPJ]
      MATRÍCULA: [MATRÍCULA]
      MUNICÍPIO/UF: [MUNICÍPIO]/GO
      COMARCA: [COMARCA]
      TIPO DE SERVIÇO: [TIPO DE SERVIÇO]
      SISTEMA DE COORDENADAS: SIRGAS 2000 / UTM fuso 22S

      ────────────────────────────────────────────────────────────

      DESCRIÇÃO DO PERÍMETRO

      Inicia-se a descrição deste perímetro no vértice P1, de coordenadas E 700.000,000 m e N 8.000.000,000 m, situado no imóvel denominado "Sítio São João".

      Deste, segue confrontando com Estrada, com azimute de 090°00'00.0000" e distância de 300,00 m, até o vértice P2, de coordenadas E 700.300,000 m e N 8.000.000,000 m;

      Deste, segue confrontando com [CONFRONTANTE], com azimute de 000°00'00.0000" e distância de 400,00 m, até o vértice P3, de coordenadas E 700.300,000 m e N 8.000.400,000 m;

      Deste, segue confrontando com [CONFRONTANTE], com azimute de 216°52'11.6315" e distância de 500,00 m, até o vértice P1, ponto inicial desta descrição, de coordenadas E 700.000,000 m e N 8.000.000,000 m, encerrando assim a descrição deste perímetro.

      ────────────────────────────────────────────────────────────

      DADOS DA ÁREA

      Área Total: 6,0000 ha (60.000,00 m²)
      Área Declarada: 6,0000 ha
      Perímetro Total: 1.200,00 m
      Sistema de Coordenadas: SIRGAS 2000 / UTM fuso 22S
      Origem das coordenadas: fornecidas pelo responsável técnico

      ────────────────────────────────────────────────────────────

      QUADRO DE COORDENADAS DOS VÉRTICES

      Vértice    Nome                    E (m)            N (m)   Altitude (m)
      ──────────────────────────────────────────────────────────────────────
      P1         M-01              700.000,000    8.000.000,000        101,500
      P2                           700.300,000    8.000.000,000        101,500
      P3         M-03              700.300,000    8.000.400,000        101,500

      ────────────────────────────────────────────────────────────

      RESPONSÁVEL TÉCNICO

      Técnico Responsável: [NOME DO TÉCNICO]
      CREA/CFT: 123/D
      ART/TRT: [NÚMERO]

      [LOCAL], 05 de março de 2025

      ________________________________________
      [NOME DO TÉCNICO]
      CREA 123/D"
    `);
  });

  it('is empty without vertices and leaves out an undeclared area and an unknown system', () => {
    // Without vertices even the title is left out, so callers get an empty text.
    expect(renderMemorialText(buildMemorialModel([], []), emptyPropertyInfo, '')).toBe('');
    const text = renderMemorialText(buildMemorialModel(vertices, []), emptyPropertyInfo, '');
    expect(text).not.toContain('Declarada');
    expect(text).toContain('IMÓVEL: [NOME DO IMÓVEL]\n');
    // Ignoring case covers both places that name the system: the capitals at the head and the line
    // among the area's data.
    expect(text).not.toMatch(/sistema de coordenadas/i);
  });
});

it('tells each side in one sentence, also where a name has two lines', () => {
  const info = { ...emptyPropertyInfo, nomeImovel: 'Sítio\nSão João' };
  // The line break and the space after it must shrink to one space.
  const model = buildMemorialModel(vertices, ['João Batista\r\n Maria Lima']);
  const [opening, first, ...others] = listBoundarySentences(renderMemorialText(model, info, ''));
  expect(opening).toContain('denominado "Sítio São João".');
  expect(first).toContain('confrontando com João Batista Maria Lima, com azimute');
  // The opening and three sides make four sentences, so two remain after the first two. A break
  // left inside a name would add to them.
  expect(others).toHaveLength(2);
});

it('keeps numbers under their headings beside the longest name', () => {
  // The longest code has 12 letters: it just fills the name column, and as a label it is wider
  // than that column's usual 10.
  const codes = ['DMW7-M-0999', 'DMW7-P-12345', 'DMW7-P-7'];
  const named = vertices.map((vertex, i) => ({ ...vertex, name: codes[i]! }));
  const lines = renderMemorialText(buildMemorialModel(named, [], true), emptyPropertyInfo, '').split('\n');
  const head = lines.findIndex((line) => line.startsWith('Vértice'));
  // The heading and the three vertices; head + 2 steps over the rule between them.
  const table = [lines[head]!, ...lines.slice(head + 2, head + 5)];
  // Finds the space that follows the easting: after "E (m)" in the heading, after the first ",000"
  // in a row.
  const eastingEnds = table.map((line) => line.search(/(?<=E \(m\)|,000) /));
  // Label 12, space, name 12, space, easting 16: the space after it stands at index 42 in the
  // heading and in each row.
  expect(eastingEnds).toEqual(Array(4).fill(12 + 1 + 12 + 1 + 16));
});

describe('the code of INCRA', () => {
  it.each([
    ['typed for the SIGEF sheet', undefined, ' 950.123 ', 'CÓDIGO INCRA: 950.123'],
    ['typed over the file’s', '950.000', '950.123', 'CÓDIGO INCRA: 950.123'],
    ['of the file', '950.000', '', 'CÓDIGO INCRA: 950.000'],
    ['of nobody', undefined, ' ', undefined],
  ])('bears the INCRA code %s', (_, codigoIncra, sncr, line) => {
    // A typed code wins over the file's and loses its outer spaces; a blank one lets the file's
    // stand.
    const info = describeProperty({ ...emptyPropertyInfo, codigoIncra }, { sncr });
    const lines = renderMemorialText(buildMemorialModel(vertices, []), info, '').split('\n');
    // With no code from either side find gives undefined, so the last case proves that the whole
    // line is absent.
    expect(lines.find((text) => text.includes('INCRA'))).toBe(line);
  });
});
