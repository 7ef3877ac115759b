/*
 * Lists, for each document, the fields it needs and where their values come from. A field of the
 * project carries a resolver that reads its value from the document context; a field of the user
 * carries none, as its value can only be typed. Three small builders make the entries, and the
 * table at the end groups them by document id. Nothing is resolved here: the readiness check looks
 * up the list and calls the resolvers with a context.
 */
import { registrationLabels } from '../format/registrationLabels';
import { pointHasGnssData } from '../survey/gnssSolution';
import { describeMethods } from '../survey/positioningMethods';
import { isNonBlank, trimOrNone } from '../texts';
import type { DocumentContext } from './documentContext';

export interface DocumentField {
  /**
   * Also the name under which a typed text for this field is looked up, so both must be spelled
   * alike.
   */
  key: string;
  label: string;
  /**
   * An optional field may stay empty without holding the document back.
   */
  required: boolean;
  hint?: string;
}

/**
 * Undefined says that the project has no value, which the readiness check reports as missing.
 */
type FieldResolver = (context: DocumentContext) => string | undefined;

/** "velunor": filled from the project; "inferred": derived, to be confirmed; "user": only the user knows it. */
export type DocumentFieldRequirement = DocumentField &
  ({ fillSource: 'velunor' | 'inferred'; resolve: FieldResolver } | { fillSource: 'user' });

/**
 * One resolver per key, shared by all documents that ask for it, so a value reads the same
 * everywhere. "satisfies" checks the functions yet keeps the exact keys; a plain Record annotation
 * would widen them to string and let misspelled keys through below.
 */
const resolvers = {
  nomeImovel: ({ imovel }) => trimOrNone(imovel.nomeImovel),
  proprietario: ({ imovel }) => trimOrNone(imovel.proprietario),
  cpfCnpj: ({ imovel }) => trimOrNone(imovel.cpfCnpj),
  matricula: ({ imovel }) => trimOrNone(imovel.matricula),
  municipio: ({ imovel }) => trimOrNone(imovel.municipio),
  uf: ({ imovel }) => trimOrNone(imovel.uf),
  comarca: ({ imovel }) => trimOrNone(imovel.comarca),
  // The field key differs from the property it reads: the responsible technician is stored as
  // "tecnico".
  rt: ({ imovel }) => trimOrNone(imovel.tecnico),
  crea: ({ imovel }) => trimOrNone(imovel.crea),
  art: ({ imovel }) => trimOrNone(imovel.art),
  dataLaudo: ({ imovel }) => trimOrNone(imovel.dataLaudo),
  coordSystem: ({ coordSystem }) => trimOrNone(coordSystem.raw),
  // The computed area goes first, rounded to two decimals with a point: 5943.217 gives "5943.22
  // m²". At zero, the declared area stands in as the user typed it, such as "10 ha", with no
  // conversion.
  area: ({ area, imovel }) => (area > 0 ? `${area.toFixed(2)} m²` : trimOrNone(imovel.areaDeclared)),
  // Unlike the area, the perimeter has no declared text to fall back on, so zero means missing.
  perimetro: ({ perimeter }) => (perimeter > 0 ? `${perimeter.toFixed(2)} m` : undefined),
  vertices: ({ vertices }) => (vertices.length > 0 ? `${vertices.length} vértices` : undefined),
  // One named side is enough to fill the field; the fraction shows how many are still open, as in
  // "1/3 confrontações". With none named the field is missing, rather than "0/3".
  confrontantes: ({ segments }) => {
    const named = segments.filter((side) => isNonBlank(side.confrontante)).length;
    return named > 0 ? `${named}/${segments.length} confrontações` : undefined;
  },
  // A quality summary in the context settles the matter at once. Otherwise the vertices with GNSS
  // data are counted, and none of them means missing, as for coordinates typed by hand.
  gnss: ({ gnss, vertices }) => {
    if (gnss) return 'relatório GNSS disponível';
    const measured = vertices.filter(pointHasGnssData).length;
    return measured > 0 ? `${measured} vértices com solução GNSS` : undefined;
  },
  // Derived from the vertices, which is why the field built on it is marked as inferred and asks
  // for confirmation.
  metodoPosicionamento: ({ vertices }) => describeMethods(vertices),
} satisfies Record<string, FieldResolver>;

/**
 * The union of the keys above. The builders accept nothing else, so a field without a resolver
 * fails to compile.
 */
type ResolvedKey = keyof typeof resolvers;

/**
 * The key picks the resolver too, so the two can't drift apart; only the label varies from
 * document to document.
 */
export function defineAutoField(key: ResolvedKey, label: string): DocumentFieldRequirement {
  return { key, label, required: true, fillSource: 'velunor', resolve: resolvers[key] };
}

/**
 * The hint is mandatory here, because the user is asked to confirm a value that was derived and
 * should learn from what.
 */
export function defineInferredField(key: ResolvedKey, label: string, hint: string): DocumentFieldRequirement {
  return { key, label, required: true, fillSource: 'inferred', resolve: resolvers[key], hint };
}

/**
 * Takes any key, since no resolver has to exist for it. To make a field optional without a hint,
 * pass undefined in the hint's place; the key is then left out of the result.
 */
export function defineUserField(
  key: string,
  label: string,
  hint?: string,
  required = true,
): DocumentFieldRequirement {
  return { key, label, required, fillSource: 'user', ...(hint && { hint }) };
}

/**
 * Shared by the three documents that state the method, so that they show the same label and hint.
 */
const positioningMethodField = defineInferredField(
  'metodoPosicionamento',
  'Método de posicionamento',
  'Derivado da solução GNSS dos vértices; confirmar.',
);

/**
 * The order within a list is the order in which the fields are reported. The same key may carry
 * another label per document, as "vertices" does, but still resolves to the same value. A new
 * document needs its entry here: an id without one has no requirements and so counts as ready.
 */
const documentFieldRequirements: Record<string, DocumentFieldRequirement[]> = {
  'memorial-geral': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('proprietario', 'Proprietário'),
    defineAutoField('rt', 'Responsável Técnico (RT)'),
    defineAutoField('art', 'ART'),
    defineAutoField('municipio', 'Município'),
    defineAutoField('uf', 'UF'),
    defineAutoField('area', 'Área'),
    defineAutoField('perimetro', 'Perímetro'),
    defineAutoField('vertices', 'Vértices'),
    defineAutoField('confrontantes', 'Confrontantes'),
    defineAutoField('coordSystem', 'Sistema de coordenadas'),
  ],
  'memorial-sigef-incra-utm': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('proprietario', 'Proprietário/Detentor'),
    defineAutoField('cpfCnpj', 'CPF/CNPJ'),
    defineAutoField('matricula', 'Matrícula'),
    defineAutoField('rt', 'Responsável Técnico (RT)'),
    defineAutoField('crea', registrationLabels.crea),
    defineAutoField('art', registrationLabels.art),
    defineAutoField('municipio', 'Município'),
    defineAutoField('uf', 'UF'),
    defineAutoField('area', 'Área'),
    defineAutoField('perimetro', 'Perímetro'),
    defineAutoField('vertices', 'Vértices (nomes oficiais)'),
    defineAutoField('confrontantes', 'Confrontantes'),
    defineAutoField('coordSystem', 'Sistema de coordenadas (UTM/MC)'),
    positioningMethodField,
  ],
  'memorial-geo': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('proprietario', 'Proprietário'),
    defineAutoField('rt', 'Responsável Técnico (RT)'),
    defineAutoField('art', 'ART'),
    defineAutoField('area', 'Área'),
    defineAutoField('perimetro', 'Perímetro'),
    defineAutoField('vertices', 'Vértices (lat/long)'),
    defineAutoField('confrontantes', 'Confrontantes'),
    defineAutoField('coordSystem', 'Sistema de coordenadas (geográfico)'),
  ],
  'memorial-tabular': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('proprietario', 'Proprietário'),
    defineAutoField('vertices', 'Vértices'),
    defineAutoField('confrontantes', 'Confrontantes (por lado)'),
    defineAutoField('area', 'Área'),
    defineAutoField('perimetro', 'Perímetro'),
    defineAutoField('coordSystem', 'Sistema de coordenadas'),
  ],
  'quadro-coordenadas': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('vertices', 'Vértices'),
    defineAutoField('coordSystem', 'Sistema de coordenadas'),
    defineAutoField('area', 'Área'),
    defineAutoField('perimetro', 'Perímetro'),
  ],
  'declaracao-limites': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('proprietario', 'Proprietário'),
    defineAutoField('rt', 'Responsável Técnico (RT)'),
    defineAutoField('confrontantes', 'Confrontantes'),
    defineUserField(
      'tipoLimite',
      'Tipo de limite por divisa',
      'Ex.: cerca, muro, curso d’água, linha seca — por confrontação.',
    ),
  ],
  'carta-anuencia': [
    defineAutoField('nomeImovel', 'Imóvel (denominação)'),
    defineAutoField('proprietario', 'Proprietário'),
    defineAutoField('matricula', 'Matrícula'),
    defineUserField(
      'confrontante',
      'Confrontante anuente (vizinho)',
      'Nome do confrontante de quem se obtém a anuência.',
    ),
    defineUserField('confrontanteMatricula', 'Matrícula do imóvel confrontante', undefined, false),
  ],
  'requerimento-cartorio': [
    defineAutoField('comarca', 'Comarca'),
    defineAutoField('matricula', 'Matrícula'),
    defineAutoField('proprietario', 'Proprietário/Requerente'),
    defineUserField('tipoAto', 'Tipo de ato', 'Ex.: registro, averbação, retificação de área.'),
  ],
  'relatorio-gnss': [
    defineAutoField('vertices', 'Vértices rastreados'),
    defineAutoField('gnss', 'Qualidade GNSS por vértice'),
    defineAutoField('coordSystem', 'Sistema de coordenadas'),
    defineAutoField('rt', 'Responsável Técnico (RT)'),
    defineAutoField('dataLaudo', 'Data do levantamento'),
    positioningMethodField,
  ],
  monografia: [
    defineAutoField('vertices', 'Marco/vértice'),
    defineAutoField('coordSystem', 'Sistema de coordenadas'),
    defineAutoField('municipio', 'Município'),
    defineAutoField('uf', 'UF'),
    defineUserField(
      'descricaoMarco',
      'Descrição física do marco',
      'Materialização, acesso e referências do marco.',
    ),
    defineUserField('tipoMarco', 'Tipo de marco', 'Ex.: marco de concreto, pino, chapa cravada.'),
  ],
  'planilha-sigef-ods': [
    defineUserField('cns', 'CNS do cartório', 'Código Nacional de Serventia da matrícula.'),
    defineAutoField('matricula', 'Matrícula'),
    positioningMethodField,
    defineUserField(
      'tipoLimite',
      'Tipo de limite',
      'Tipo de limite por divisa (cerca, muro, curso d’água…), por vértice/segmento.',
    ),
    defineAutoField('confrontantes', 'Confrontante'),
    defineAutoField('proprietario', 'Proprietário/Detentor'),
    defineAutoField('cpfCnpj', 'CPF/CNPJ'),
    defineAutoField('coordSystem', 'Sistema de coordenadas'),
    defineAutoField('vertices', 'Vértices'),
  ],
};

/**
 * Gives an empty list for an unknown id. The list of a known one is the table's own array and not
 * a copy, so callers mustn't change it.
 */
export function getDocumentFieldRequirements(documentId: string): DocumentFieldRequirement[] {
  return documentFieldRequirements[documentId] ?? [];
}
