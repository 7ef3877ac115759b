/** The document templates shipped with the program under `document-models/technical-library`. */
export interface TechnicalLibraryEntry {
  /**
   * Key for `findTechnicalLibraryEntry`. It must be unique in the catalog, since the search stops
   * at the first match and a second entry of the same id could not be reached.
   */
  id: string;
  /** Path under the library's folder. */
  relPath: string;
  /**
   * Groups related templates and is not the same as `documentId`: the category 'sigef-ods' goes
   * with the document 'planilha-sigef-ods', and 'memorial-loteamento' has no document at all.
   */
  category: string;
  /**
   * Derived from the ending of `relPath` by a cast, so the compiler doesn't notice a template with
   * another ending. Extend this union when adding one.
   */
  type: 'ods' | 'doc' | 'rtf' | 'docx' | 'txt';
  description: string;
  /**
   * `describeTemplate` fills this with the same text as `relPath`, folders and capitals included.
   */
  legacySourcePath: string;
  plannedUse: string;
  /** The requirement list that the template serves. */
  documentId?: string;
  /** Whether the library offers the file to the user; the program itself may use it all the same. */
  available: boolean;
}

/**
 * Without a slash at either end, because `buildTechnicalLibraryUrl` puts one before and one after
 * it.
 */
const libraryBasePath = 'document-models/technical-library';

/**
 * Builds one catalog entry and derives the fields that follow from the path. The arguments are
 * told apart by position alone and all are texts, so the compiler won't notice two that are
 * swapped. `documentId` stands in the middle and can't be left out: a template that serves no
 * requirement list passes undefined.
 */
function describeTemplate(
  id: string,
  relPath: string,
  category: string,
  documentId: string | undefined,
  description: string,
  plannedUse: string,
): TechnicalLibraryEntry {
  // Takes what follows the last dot, so dots in folder names do no harm:
  // 'MODUSU/LOTEURB/MEMORIAL-LOTEURB-MODELO-1X.DOCX' gives 'docx'. For a path without any dot
  // `lastIndexOf` returns -1 and the whole path in small letters would become the type, so each
  // path needs its ending.
  const type = relPath.slice(relPath.lastIndexOf('.') + 1).toLowerCase() as TechnicalLibraryEntry['type'];
  // Spreading undefined adds nothing, so an entry without a requirement list lacks the key
  // `documentId` altogether instead of holding it as undefined. `available` is false for every
  // entry built here; offering one to the user takes a change in this function or a further
  // parameter.
  return {
    id,
    relPath,
    category,
    type,
    description,
    legacySourcePath: relPath,
    plannedUse,
    ...(documentId && { documentId }),
    available: false,
  };
}

/**
 * Several entries may serve the same requirement list, as the three spreadsheets do for
 * 'planilha-sigef-ods', so a `documentId` doesn't pick out a single template; only the `id` does.
 * Paths are written with the capitals and blanks of the files themselves, which counts wherever
 * files are served with regard to case. `readonly` holds at compile time only: the array is not
 * frozen, and all importers share it.
 */
export const technicalLibraryCatalog: readonly TechnicalLibraryEntry[] = [
  describeTemplate(
    'sigef-ods-base',
    'SIGEF_PLANILHA_MODELO.ODS',
    'sigef-ods',
    'planilha-sigef-ods',
    'Planilha SIGEF oficial (modelo base) com as abas e validações esperadas pela importação do SIGEF.',
    'Modelo-mestre para gerar a Planilha SIGEF .ODS pré-preenchida (GEO/UTM por parcela), preservando fórmulas e validações.',
  ),
  describeTemplate(
    'sigef-ods-sigef',
    'SIGEF_PLANILHA_MODELO_SIGEF.ODS',
    'sigef-ods',
    'planilha-sigef-ods',
    'Variante da planilha SIGEF como distribuída pelo próprio sistema.',
    'Conferir a estrutura das abas quando o modelo oficial mudar.',
  ),
  describeTemplate(
    'sigef-ods-modif',
    'SIGEF_PLANILHA_MODELO_MODIF.ODS',
    'sigef-ods',
    'planilha-sigef-ods',
    'Variante modificada da planilha SIGEF.',
    'Comparar ajustes de preenchimento com o modelo base.',
  ),
  describeTemplate(
    'memorial-sigef-incra-doc',
    '5MEMORIAL-INCRA.DOC',
    'memorial-sigef-incra',
    'memorial-sigef-incra-utm',
    'Modelo de memorial descritivo no padrão SIGEF/INCRA.',
    'Referência de redação do memorial SIGEF/INCRA.',
  ),
  describeTemplate(
    'memorial-sigef-incra-rtf',
    '5MEMORIAL-INCRA.RTF',
    'memorial-sigef-incra',
    'memorial-sigef-incra-utm',
    'Modelo de memorial SIGEF/INCRA em texto formatado.',
    'Referência para gerar o memorial SIGEF/INCRA em formato editável.',
  ),
  describeTemplate(
    'memorial-sigef-incra-a4h',
    '5MEMORIAL-INCRA-A4H.DOC',
    'memorial-sigef-incra',
    'memorial-sigef-incra-utm',
    'Modelo de memorial SIGEF/INCRA em folha A4 horizontal.',
    'Referência de diagramação do memorial SIGEF/INCRA em paisagem.',
  ),
  describeTemplate(
    'memorial-sigef-incra-utm-exemplo',
    'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-MEMORIAL-INCRA-UTM.DOC',
    'memorial-sigef-incra',
    'memorial-sigef-incra-utm',
    'Exemplo preenchido de memorial SIGEF/INCRA com coordenadas UTM.',
    'Conferir a redação e a ordem dos campos do memorial gerado.',
  ),
  describeTemplate(
    'memorial-geral-doc',
    '5MEMORIAL-GERAL.DOC',
    'memorial-geral',
    'memorial-geral',
    'Modelo de memorial descritivo de uso geral.',
    'Referência de redação do memorial descritivo.',
  ),
  describeTemplate(
    'memorial-geral-rtf',
    '5MEMORIAL-GERAL.RTF',
    'memorial-geral',
    'memorial-geral',
    'Modelo de memorial descritivo geral em texto formatado.',
    'Referência para gerar o memorial descritivo em formato editável.',
  ),
  describeTemplate(
    'memorial-geral-a4h',
    '5MEMORIAL-GERAL-A4H.DOC',
    'memorial-geral',
    'memorial-geral',
    'Modelo de memorial descritivo geral em folha A4 horizontal.',
    'Referência de diagramação do memorial descritivo em paisagem.',
  ),
  describeTemplate(
    'memorial-geral-exemplo',
    'EXEMPLOS/53-Memorial Geral/53MEMORIALGERAL-MODELO.DOC',
    'memorial-geral',
    'memorial-geral',
    'Exemplo preenchido de memorial descritivo geral.',
    'Conferir a redação do memorial gerado.',
  ),
  describeTemplate(
    'memorial-loteamento-lotes-doc',
    '5MEMORIAL-LOTES.DOC',
    'memorial-loteamento',
    undefined,
    'Modelo de memorial de lotes.',
    'Base para um memorial com a descrição de cada lote.',
  ),
  describeTemplate(
    'memorial-loteamento-lotes-rtf',
    '5MEMORIAL-LOTES.RTF',
    'memorial-loteamento',
    undefined,
    'Modelo de memorial de lotes em texto formatado.',
    'Base para um memorial de lotes em formato editável.',
  ),
  describeTemplate(
    'memorial-loteamento-loteurb-doc',
    '5MEMORIAL-LOTEURB.DOC',
    'memorial-loteamento',
    undefined,
    'Modelo de memorial de loteamento urbano.',
    'Base para o memorial de loteamentos urbanos.',
  ),
  describeTemplate(
    'memorial-loteamento-loteurb-docx',
    'MODUSU/LOTEURB/MEMORIAL-LOTEURB-MODELO-1X.DOCX',
    'memorial-loteamento',
    undefined,
    'Modelo de memorial de loteamento urbano em documento atual.',
    'Base para o memorial de loteamentos urbanos em formato editável.',
  ),
  describeTemplate(
    'memorial-loteamento-exemplo',
    'EXEMPLOS/52-Memorial Loteamento/52MEMORIAL-LOTES.DOC',
    'memorial-loteamento',
    undefined,
    'Exemplo preenchido de memorial de lotes.',
    'Conferir a redação de um memorial de lotes.',
  ),
  describeTemplate(
    'quadro-coordenadas-doc',
    '5MEMORIAL-QUADRO.DOC',
    'quadro-coordenadas',
    'quadro-coordenadas',
    'Modelo de quadro de coordenadas dos vértices.',
    'Referência de colunas do quadro de coordenadas.',
  ),
  describeTemplate(
    'quadro-coordenadas-sigef-exemplo',
    'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-QUADRO.DOC',
    'quadro-coordenadas',
    'quadro-coordenadas',
    'Exemplo preenchido de quadro de coordenadas de uma parcela SIGEF.',
    'Conferir as colunas e a precisão do quadro gerado.',
  ),
  describeTemplate(
    'declaracao-limites-doc',
    'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-DECLARA_LIMITE.DOC',
    'declaracao-limites',
    'declaracao-limites',
    'Exemplo de declaração de respeito aos limites.',
    'Referência de redação da declaração de limites.',
  ),
  describeTemplate(
    'monografia-marco-doc',
    'MONOGRAFIA.DOC',
    'monografia-marco',
    'monografia',
    'Modelo de monografia de marco geodésico.',
    'Referência de campos da monografia de marco.',
  ),
  describeTemplate(
    'relatorio-gnss-rtf',
    'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-GNSS.RTF',
    'relatorio-gnss',
    'relatorio-gnss',
    'Exemplo de relatório de processamento GNSS em texto formatado.',
    'Referência de conteúdo do relatório GNSS.',
  ),
  describeTemplate(
    'relatorio-gnss-txt',
    'EXEMPLOS/51-Memorial Sigef/51NORVIQUE-GNSS.TXT',
    'relatorio-gnss',
    'relatorio-gnss',
    'Exemplo de relatório de processamento GNSS em texto simples.',
    'Conferir os valores que o relatório GNSS apresenta.',
  ),
  describeTemplate(
    'modelo-regional-interpi',
    '5MEMORIAL-INTERPI.DOC',
    'modelos-regionais',
    undefined,
    'Modelo de memorial descritivo usado pelo órgão de terras do Piauí.',
    'Base para uma variante regional do memorial.',
  ),
  describeTemplate(
    'modelo-regional-cartorio-ba',
    'EXEMPLOS/53-Memorial Geral/53MEMORIALGERAL-CARTORIO-BA-MEMORIAL.DOC',
    'modelos-regionais',
    undefined,
    'Exemplo de memorial descritivo aceito por cartório da Bahia.',
    'Base para uma variante regional do memorial.',
  ),
  describeTemplate(
    'modelo-regional-tm-poa',
    'EXEMPLOS/53-Memorial Geral/53MEMORIALGERAL-TM-POA-MEMORIAL.DOC',
    'modelos-regionais',
    undefined,
    'Exemplo de memorial descritivo usado em Porto Alegre.',
    'Base para uma variante regional do memorial.',
  ),
];

/**
 * Compares the id exactly, capitals included, and gives undefined when no entry has it, which
 * callers must handle. The result is the catalog's own object and not a copy, so changing it would
 * change it for everyone.
 */
export function findTechnicalLibraryEntry(id: string): TechnicalLibraryEntry | undefined {
  return technicalLibraryCatalog.find((entry) => entry.id === id);
}

/** Address of the template's file from the application's root. */
export function buildTechnicalLibraryUrl(entry: TechnicalLibraryEntry): string {
  // Each part of the path is encoded by itself, because `encodeURIComponent` on the whole would
  // turn the slashes into %2F. Blanks in folder names become %20: 'EXEMPLOS/52-Memorial
  // Loteamento/52MEMORIAL-LOTES.DOC' gives
  // '/document-models/technical-library/EXEMPLOS/52-Memorial%20Loteamento/52MEMORIAL-LOTES.DOC'.
  // The leading slash makes the address independent of the page that is open.
  return `/${libraryBasePath}/${entry.relPath.split('/').map(encodeURIComponent).join('/')}`;
}
