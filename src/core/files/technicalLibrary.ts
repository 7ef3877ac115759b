/**
 * The catalogue of templates for documents. Only SIGEF's spreadsheet is delivered with the program, which fills it; the
 * others are listed with what they are meant for.
 */

/** What is written down of a template for a document; the rest follows from its file. */
export interface TechnicalTemplate {
  /**
   * Key by which findTechnicalLibraryEntry looks a template up. It has to stay unique in
   * technicalTemplates, because the search stops at the first match and a second entry under the
   * same id could not be reached through it.
   */
  id: string;
  /** Path under the library's folder. */
  relPath: string;
  /**
   * Groups related templates and need not equal documentId: the category 'monografia-marco' goes
   * with the document 'monografia'. The templates in 'memorial-loteamento' and 'modelos-regionais'
   * name no document, so code that starts from a category must accept an absent documentId.
   */
  category: string;
  /** The requirement list that the template serves. */
  documentId?: string;
  description: string;
  plannedUse: string;
}

/**
 * Adds the fields that technicalLibraryCatalog fills in while the module loads. A new template
 * therefore needs only a TechnicalTemplate object in the list, and its entry follows from that.
 */
export interface TechnicalLibraryEntry extends TechnicalTemplate {
  /**
   * Lower-case extension of relPath. The union has to cover each extension used in
   * technicalTemplates: readFileType casts to it without a check, so the compiler would not notice
   * a template ending in '.PDF' whose type becomes 'pdf'.
   */
  type: 'ods' | 'doc' | 'rtf' | 'docx' | 'txt';
  /**
   * Holds the same string as relPath, with its spaces unencoded; an address comes from
   * buildTechnicalLibraryUrl instead.
   */
  legacySourcePath: string;
  /** Whether the library offers the file to the user; the program itself may use it all the same. */
  available: boolean;
}

/**
 * The catalogue keeps this order. Capitals and spaces in relPath have to match the file's real
 * name, since the address keeps the case and many web servers tell capitals apart. Several entries
 * may serve one document, as the doc, rtf, A4 and example variants of 'memorial-geral' do, so a
 * search by documentId can have more than one result.
 */
export const technicalTemplates: readonly TechnicalTemplate[] = [
  {
    id: 'sigef-ods-base',
    relPath: 'SIGEF_PLANILHA_MODELO.ODS',
    category: 'sigef-ods',
    documentId: 'planilha-sigef-ods',
    description:
      'Planilha SIGEF oficial (modelo base) com as abas e validações esperadas pela importação do SIGEF.',
    plannedUse:
      'Modelo-mestre para gerar a Planilha SIGEF .ODS pré-preenchida (GEO/UTM por parcela), preservando fórmulas e validações.',
  },
  {
    id: 'sigef-ods-sigef',
    relPath: 'SIGEF_PLANILHA_MODELO_SIGEF.ODS',
    category: 'sigef-ods',
    documentId: 'planilha-sigef-ods',
    description: 'Variante da planilha SIGEF como distribuída pelo próprio sistema.',
    plannedUse: 'Conferir a estrutura das abas quando o modelo oficial mudar.',
  },
  {
    id: 'sigef-ods-modif',
    relPath: 'SIGEF_PLANILHA_MODELO_MODIF.ODS',
    category: 'sigef-ods',
    documentId: 'planilha-sigef-ods',
    description: 'Variante modificada da planilha SIGEF.',
    plannedUse: 'Comparar ajustes de preenchimento com o modelo base.',
  },
  {
    id: 'memorial-sigef-incra-doc',
    relPath: '5MEMORIAL-INCRA.DOC',
    category: 'memorial-sigef-incra',
    documentId: 'memorial-sigef-incra-utm',
    description: 'Modelo de memorial descritivo no padrão SIGEF/INCRA.',
    plannedUse: 'Referência de redação do memorial SIGEF/INCRA.',
  },
  {
    id: 'memorial-sigef-incra-rtf',
    relPath: '5MEMORIAL-INCRA.RTF',
    category: 'memorial-sigef-incra',
    documentId: 'memorial-sigef-incra-utm',
    description: 'Modelo de memorial SIGEF/INCRA em texto formatado.',
    plannedUse: 'Referência para gerar o memorial SIGEF/INCRA em formato editável.',
  },
  {
    id: 'memorial-sigef-incra-a4h',
    relPath: '5MEMORIAL-INCRA-A4H.DOC',
    category: 'memorial-sigef-incra',
    documentId: 'memorial-sigef-incra-utm',
    description: 'Modelo de memorial SIGEF/INCRA em folha A4 horizontal.',
    plannedUse: 'Referência de diagramação do memorial SIGEF/INCRA em paisagem.',
  },
  {
    id: 'memorial-sigef-incra-utm-exemplo',
    relPath: 'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-MEMORIAL-INCRA-UTM.DOC',
    category: 'memorial-sigef-incra',
    documentId: 'memorial-sigef-incra-utm',
    description: 'Exemplo preenchido de memorial SIGEF/INCRA com coordenadas UTM.',
    plannedUse: 'Conferir a redação e a ordem dos campos do memorial gerado.',
  },
  {
    id: 'memorial-geral-doc',
    relPath: '5MEMORIAL-GERAL.DOC',
    category: 'memorial-geral',
    documentId: 'memorial-geral',
    description: 'Modelo de memorial descritivo de uso geral.',
    plannedUse: 'Referência de redação do memorial descritivo.',
  },
  {
    id: 'memorial-geral-rtf',
    relPath: '5MEMORIAL-GERAL.RTF',
    category: 'memorial-geral',
    documentId: 'memorial-geral',
    description: 'Modelo de memorial descritivo geral em texto formatado.',
    plannedUse: 'Referência para gerar o memorial descritivo em formato editável.',
  },
  {
    id: 'memorial-geral-a4h',
    relPath: '5MEMORIAL-GERAL-A4H.DOC',
    category: 'memorial-geral',
    documentId: 'memorial-geral',
    description: 'Modelo de memorial descritivo geral em folha A4 horizontal.',
    plannedUse: 'Referência de diagramação do memorial descritivo em paisagem.',
  },
  {
    id: 'memorial-geral-exemplo',
    relPath: 'EXEMPLOS/53-Memorial Geral/53MEMORIALGERAL-MODELO.DOC',
    category: 'memorial-geral',
    documentId: 'memorial-geral',
    description: 'Exemplo preenchido de memorial descritivo geral.',
    plannedUse: 'Conferir a redação do memorial gerado.',
  },
  {
    id: 'memorial-loteamento-lotes-doc',
    relPath: '5MEMORIAL-LOTES.DOC',
    category: 'memorial-loteamento',
    description: 'Modelo de memorial de lotes.',
    plannedUse: 'Base para um memorial com a descrição de cada lote.',
  },
  {
    id: 'memorial-loteamento-lotes-rtf',
    relPath: '5MEMORIAL-LOTES.RTF',
    category: 'memorial-loteamento',
    description: 'Modelo de memorial de lotes em texto formatado.',
    plannedUse: 'Base para um memorial de lotes em formato editável.',
  },
  {
    id: 'memorial-loteamento-loteurb-doc',
    relPath: '5MEMORIAL-LOTEURB.DOC',
    category: 'memorial-loteamento',
    description: 'Modelo de memorial de loteamento urbano.',
    plannedUse: 'Base para o memorial de loteamentos urbanos.',
  },
  {
    id: 'memorial-loteamento-loteurb-docx',
    relPath: 'MODUSU/LOTEURB/MEMORIAL-LOTEURB-MODELO-1X.DOCX',
    category: 'memorial-loteamento',
    description: 'Modelo de memorial de loteamento urbano em documento atual.',
    plannedUse: 'Base para o memorial de loteamentos urbanos em formato editável.',
  },
  {
    id: 'memorial-loteamento-exemplo',
    relPath: 'EXEMPLOS/52-Memorial Loteamento/52MEMORIAL-LOTES.DOC',
    category: 'memorial-loteamento',
    description: 'Exemplo preenchido de memorial de lotes.',
    plannedUse: 'Conferir a redação de um memorial de lotes.',
  },
  {
    id: 'quadro-coordenadas-doc',
    relPath: '5MEMORIAL-QUADRO.DOC',
    category: 'quadro-coordenadas',
    documentId: 'quadro-coordenadas',
    description: 'Modelo de quadro de coordenadas dos vértices.',
    plannedUse: 'Referência de colunas do quadro de coordenadas.',
  },
  {
    id: 'quadro-coordenadas-sigef-exemplo',
    relPath: 'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-QUADRO.DOC',
    category: 'quadro-coordenadas',
    documentId: 'quadro-coordenadas',
    description: 'Exemplo preenchido de quadro de coordenadas de uma parcela SIGEF.',
    plannedUse: 'Conferir as colunas e a precisão do quadro gerado.',
  },
  {
    id: 'declaracao-limites-doc',
    relPath: 'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-DECLARA_LIMITE.DOC',
    category: 'declaracao-limites',
    documentId: 'declaracao-limites',
    description: 'Exemplo de declaração de respeito aos limites.',
    plannedUse: 'Referência de redação da declaração de limites.',
  },
  {
    id: 'monografia-marco-doc',
    relPath: 'MONOGRAFIA.DOC',
    category: 'monografia-marco',
    documentId: 'monografia',
    description: 'Modelo de monografia de marco geodésico.',
    plannedUse: 'Referência de campos da monografia de marco.',
  },
  {
    id: 'relatorio-gnss-rtf',
    relPath: 'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-GNSS.RTF',
    category: 'relatorio-gnss',
    documentId: 'relatorio-gnss',
    description: 'Exemplo de relatório de processamento GNSS em texto formatado.',
    plannedUse: 'Referência de conteúdo do relatório GNSS.',
  },
  {
    id: 'relatorio-gnss-txt',
    relPath: 'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-GNSS.TXT',
    category: 'relatorio-gnss',
    documentId: 'relatorio-gnss',
    description: 'Exemplo de relatório de processamento GNSS em texto simples.',
    plannedUse: 'Conferir os valores que o relatório GNSS apresenta.',
  },
  {
    id: 'modelo-regional-interpi',
    relPath: '5MEMORIAL-INTERPI.DOC',
    category: 'modelos-regionais',
    description: 'Modelo de memorial descritivo usado pelo órgão de terras do Piauí.',
    plannedUse: 'Base para uma variante regional do memorial.',
  },
  {
    id: 'modelo-regional-cartorio-ba',
    relPath: 'EXEMPLOS/53-Memorial Geral/53MEMORIALGERAL-CARTORIO-BA-MEMORIAL.DOC',
    category: 'modelos-regionais',
    description: 'Exemplo de memorial descritivo aceito por cartório da Bahia.',
    plannedUse: 'Base para uma variante regional do memorial.',
  },
  {
    id: 'modelo-regional-tm-poa',
    relPath: 'EXEMPLOS/53-Memorial Geral/53MEMORIALGERAL-TM-POA-MEMORIAL.DOC',
    category: 'modelos-regionais',
    description: 'Exemplo de memorial descritivo usado em Porto Alegre.',
    plannedUse: 'Base para uma variante regional do memorial.',
  },
];

/**
 * Has no slash at either end, because buildTechnicalLibraryUrl sets one before it and one after
 * it; a slash added here would be doubled in each address.
 */
const libraryBasePath = 'document-models/technical-library';

/**
 * Built once when the module loads. The map calls readFileType ahead of its place in the module,
 * which works because function declarations are hoisted; a const arrow function in that place
 * would throw a ReferenceError on load. The spread copies the fields into new objects, so the
 * templates stay untouched and an absent documentId stays absent.
 */
export const technicalLibraryCatalog: readonly TechnicalLibraryEntry[] = technicalTemplates.map(
  (template) => ({
    ...template,
    type: readFileType(template.relPath),
    legacySourcePath: template.relPath,
    available: false,
  }),
);

/**
 * Takes what follows the last dot, so '5MEMORIAL-INCRA-A4H.DOC' gives 'doc'. Without a dot
 * lastIndexOf returns -1, the slice begins at 0 and the whole path comes back in lower case, so
 * each relPath needs an extension.
 */
function readFileType(path: string): TechnicalLibraryEntry['type'] {
  return path.slice(path.lastIndexOf('.') + 1).toLowerCase() as TechnicalLibraryEntry['type'];
}

/**
 * Compares ids exactly, capitals included. An unknown id gives undefined, which the caller must
 * handle before passing the result to buildTechnicalLibraryUrl. The entry is the catalogue's own
 * object rather than a copy, so a change to its fields would be seen by later callers too.
 */
export function findTechnicalLibraryEntry(id: string): TechnicalLibraryEntry | undefined {
  return technicalLibraryCatalog.find((entry) => entry.id === id);
}

/** Address of the template's file from the application's root. */
export function buildTechnicalLibraryUrl(entry: TechnicalLibraryEntry): string {
  // Each segment is encoded by itself so that the slashes between folders survive; encoding the
  // whole path would turn them into %2F. The folder '52-Memorial Loteamento' becomes
  // '52-Memorial%20Loteamento'. The leading slash makes the address start at the host's root,
  // whatever page uses it. map also passes an index and the array, which encodeURIComponent
  // ignores.
  return `/${libraryBasePath}/${entry.relPath.split('/').map(encodeURIComponent).join('/')}`;
}
