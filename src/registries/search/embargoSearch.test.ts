import { expect, it, vi } from 'vitest';
import { queryArcgis } from '../../../dev/world/arcgisQuery';
import type { AreaRecord } from '../../../dev/world/records';
import { searchEmbargoes } from './embargoSearch';

type Embargo = [number: string, name: string, municipality: string, state?: string, more?: object];

/** The service as it is: it compares letters as they are, and leaves out what goes beyond the asked number. */
function serve(embargoes: readonly Embargo[]) {
  const records = embargoes.map(
    ([num_tad, nome_embargado, municipio, uf = 'PA', more]): AreaRecord => ({
      ring: [],
      box: [-52, -7, -51, -6],
      properties: { num_tad, nome_embargado, municipio, uf, ...more },
    }),
  );
  vi.stubGlobal('fetch', async (url: string) => {
    const { searchParams } = new URL(url);
    const { features } = JSON.parse(String(queryArcgis(records, searchParams).body));
    return Response.json({ features: features.slice(0, Number(searchParams.get('resultRecordCount'))) });
  });
}

const removeAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '');

it.each<[name: string, municipality: string, ...texts: string[]]>([
  ['Antônio de Sá', 'São Félix do Xingu', 'Antônio de Sá', 'Sá, Antônio', 'São Félix do Xingu/PA'],
  ['José Cristóvão Silva', 'Curuçá', 'José Cristóvão', 'Cristóvão Silva', 'Curuçá'],
  ['AGROPECUÁRIA SÃO JOÃO LTDA', 'Icó', 'Agropecuária São João', 'Icó'],
  ['Estêvão Müller', 'Açailândia', 'Estêvão Müller', 'Açailândia'],
  ['Bênção Lima', "Pau D'Arco", 'Bênção Lima', "Pau D'Arco", 'Pau D’Arco', 'pau d´arco', 'Pau Darco'],
  ["Pedro D'Ávila", 'Pau Darco', "D'Ávila", 'Pedro Dávila', "Pau D'Arco"],
  ['J.B. Madeiras 3 Irmãos Ltda', 'Icó', 'JB Madeiras', 'J. B. Madeiras', 'Madeiras 3 Irmãos'],
  ['Agropecuária Sta. Rita', 'Santo Antônio', 'Santa Rita', 'Sta Rita', 'Sto. Antônio'],
  ['JB Madeiras 2000', 'Icó', 'J.B. Madeiras', 'Madeiras 2000'],
])('finds the embargo of %s in %s however it is written', async (name, municipality, ...texts) => {
  const written: Embargo = ['1', name, municipality];
  const [plainName, plainPlace] = [name, municipality].map((text) => removeAccents(text).toUpperCase());
  const plain: Embargo = ['1', plainName!, plainPlace!];
  for (const record of [written, plain]) {
    serve([record, ['2', 'JOSUÉ SILVA', 'PORTO SERENO']]);
    for (const text of texts.flatMap((typed) => [typed, typed.toUpperCase(), removeAccents(typed)])) {
      const found = await searchEmbargoes(text);
      expect([text, found?.map(({ key }) => key)]).toEqual([text, ['1']]);
    }
  }
});

it.each([
  ['Zélia Abreu', ['ZÉLIA ABREU']],
  ['zelia abreu porto sereno', ['ZÉLIA ABREU']],
  ['Abreu, Zélia (PA)', ['ZÉLIA ABREU']],
  ['Zélia Abreu Pará', ['ZÉLIA ABREU']],
  ['embargo IBAMA Zélia Abreu', ['ZÉLIA ABREU']],
  ['Abreu, Zélia - Porto Sereno/PA', ['ZÉLIA ABREU']],
  ['Zélia Abreu Porto Sereno-MT', []],
  ['TAD 155696', ['TAD 155696']],
  ['155.696', ['TAD 155696']],
  ['porto sereno', ['TAD 155696', 'TAD 7']],
  ['Conceicao', ['JOSÉ DA CONCEIÇÃO']],
  ['Zélia Rocha', []],
  ['Zélia Abreu Mato Grosso', []],
  ['TAD 155697', []],
  ['TAD 155696/2019', ['TAD 155696']],
  ['AI 9643110', ['TAD 155696']],
  ['proc. 02001.859425/2020-45', ['TAD 155696']],
  ['02001859425202045', ['TAD 155696']],
  ['SEI 02001.859425/2020-45', ['TAD 155696']],
  ['embargos em Porto Sereno', ['TAD 155696', 'TAD 7']],
  ['Zélia Abreu 529.982.247-25', ['ZÉLIA ABREU']],
  ['Zélia Abreu, CPF nº 52998224725', ['ZÉLIA ABREU']],
  ['CNPJ/MF: 12.345.678/0001-90 Abreu', ['ZÉLIA ABREU']],
])('finds what "%s" means, and names only who was searched for', async (text, names) => {
  serve([
    [
      '155696',
      'ZÉLIA ABREU',
      'PORTO SERENO',
      'PA',
      { num_auto_infracao: '9643110', num_processo: '02001.859425/2020-45' },
    ],
    ['7', 'JOSÉ DA CONCEIÇÃO', 'PORTO SERENO'],
  ]);
  expect((await searchEmbargoes(text))?.map(({ nome }) => nome)).toEqual(names);
});

it('takes no word for a place that is only a part of its name', async () => {
  serve([
    ['1', 'PEDRO SOUZA', 'SANTANA DO ARAGUAIA'],
    ['2', 'ANA SOUZA', 'PORTO SERENO'],
  ]);
  expect((await searchEmbargoes('Ana Souza'))?.map(({ nome }) => nome)).toEqual(['ANA SOUZA']);
  expect((await searchEmbargoes('Souza Santana'))?.map(({ nome }) => nome)).toEqual(['PEDRO SOUZA']);
});

it('denies nothing behind an answer full of others', async () => {
  const others = Array.from({ length: 70 }, (_, i): Embargo => [`${i}`, 'JOSUÉ DOS SANTOS', 'PORTO SERENO']);
  serve([...others, ['a', 'JOSÉ SANTOS', 'PORTO SERENO']]);
  expect(await searchEmbargoes('José Santos')).toBeUndefined();
  // "Santos" has "SA" in it as well.
  serve([...others, ['b', 'JOSUÉ DE SÁ', 'PORTO SERENO']]);
  expect((await searchEmbargoes('Josué de Sá'))?.map(({ key }) => key)).toEqual(['b']);
});
