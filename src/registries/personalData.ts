import type { Attributes } from './attributes';

/**
 * An attribute whose name holds one of these tells something about a person. They are found within words, too: registries
 * write "cpfprop" and "nomeproprietario", and rather too much is kept back than a person's name shown.
 */
const personalDataFragments = [
  'cpf',
  'cnpj',
  'rg',
  'documento',
  'telefone',
  'celular',
  'fone',
  'email',
  'e-mail',
  'e_mail',
  'endereco',
  'logradouro',
  'bairro_res',
  'proprietario',
  'nome_prop',
  'nom_prop',
  'dono',
  'posseiro',
  'detentor',
  'interessado',
  'requerente',
  'beneficiario',
  'autuado',
  'infrator',
  'razao_social',
  'titular',
  'owner',
  'claimant',
  'declarante',
  'nascimento',
  'nasc',
  'sexo',
  'passaporte',
  'rne',
  'cnh',
  'pessoa',
];

/** These hold "rg" by chance: the embargo's day and area tell of the land, while `nome_embargado` names a person. */
const harmlessWords = /embargo|embargada/g;

/** The attributes of registries that screens show. */
const publicAttributeNames = new Set([
  'nome_imovel',
  'nome_imove',
  'cod_imovel',
  'num_certif',
  'num_proces',
  'num_processo',
  'data_certif',
  'data_certi',
  'area',
  'area_ha',
  'area_total',
  'area_calc',
  'qtd_area_p',
  'municipio',
  'municipio_nome',
  'nom_municipio',
  'uf_municip',
  'uf',
  'estado',
  'fonte',
  'camada',
  'tipo',
  'tipo_imovel',
  'situacao',
  'status',
  'cod_parcela',
  'parcela',
  'parcela_co',
  'codigo_imo',
  'nome_area',
  'situacao_i',
  'data_aprov',
  'data_submi',
  'registro_m',
  'art',
  'mod_fiscal',
  'num_cadastro',
  'sr',
  'cod_profis',
  'nome_proje',
  'cd_sipra',
  'area_hecta',
  'area_calc_',
  'fase',
]);

export function dropPersonalData(attributes: Attributes): Attributes {
  return Object.fromEntries(Object.entries(attributes).filter(([name]) => !isPersonalDataKey(name)));
}

function isPersonalDataKey(name: string): boolean {
  const telling = name.toLowerCase().replace(harmlessWords, '');
  return personalDataFragments.some((fragment) => telling.includes(fragment));
}

export function pickPublicAttributes(attributes: Attributes): Attributes {
  return Object.fromEntries(
    Object.entries(attributes).filter(([name]) => publicAttributeNames.has(name.toLowerCase())),
  );
}

/** What a feature keeps of its attributes, and what of them is shown. */
export function splitFeatureProperties(attributes: Attributes): {
  properties: Attributes;
  sanitizedProperties: Attributes;
} {
  return { properties: dropPersonalData(attributes), sanitizedProperties: pickPublicAttributes(attributes) };
}
