/** A certificate that the government issues for free, shown in the dossier and listed in its PDF. */
export interface OfficialDocument {
  /**
   * Also the React key of the entry in the printed list, so no two documents may share a title.
   */
  titulo: string;
  /**
   * Not printed: the PDF card takes only the title, the office and the address from an entry.
   */
  descricao: string;
  /**
   * Printed on the same line as the title, after a dot, so both together have to stay short.
   */
  orgao: string;
  /**
   * The PDF shows this text as it is and also links to it, so it has to be a complete address that
   * still makes sense to someone typing it from paper.
   */
  url: string;
  /** What intermediaries ask for it. */
  precoConcorrente?: string;
  /**
   * Instructions in the user's language for getting the document at `url`; like the description,
   * they don't reach the PDF card.
   */
  passos: string;
}

/**
 * The printed list keeps this order, and its first entry is the one drawn without a line above it.
 * The last two entries have no `precoConcorrente`, so a reader of that field must cope with its
 * absence.
 */
export const officialDocuments: readonly OfficialDocument[] = [
  {
    titulo: 'Demonstrativo / Recibo do CAR',
    descricao: 'Situação do Cadastro Ambiental Rural, áreas de APP, reserva legal e sobreposições.',
    orgao: 'SICAR — Serviço Florestal Brasileiro',
    url: 'https://consultapublica.car.gov.br/publico/imoveis/index',
    precoConcorrente: 'R$ 79,90',
    passos: 'Busque pelo código do CAR (o app mostra no dossiê) e baixe o demonstrativo em PDF.',
  },
  {
    titulo: 'CCIR — Certificado de Cadastro de Imóvel Rural',
    descricao: 'Documento do INCRA obrigatório para vender, arrendar ou financiar o imóvel.',
    orgao: 'INCRA / SNCR',
    url: 'https://sncr.serpro.gov.br/ccir/emissao',
    precoConcorrente: 'R$ 79,90',
    passos: 'Informe o código do imóvel no INCRA (ou CPF/CNPJ do titular) e emita na hora.',
  },
  {
    titulo: 'CNDIR — Certidão Negativa de Débitos do Imóvel Rural',
    descricao: 'Regularidade fiscal do imóvel rural (ITR) na Receita Federal.',
    orgao: 'Receita Federal',
    url: 'https://solucoes.receita.fazenda.gov.br/Servicos/certidaointernet/ITR/Emitir',
    precoConcorrente: 'R$ 6,90',
    passos: 'Escolha "Imóvel Rural", informe o NIRF/CIB e emita a certidão em PDF.',
  },
  {
    titulo: 'Crédito Rural do imóvel (SICOR)',
    descricao: 'Operações de crédito rural registradas no Banco Central.',
    orgao: 'Banco Central — dados abertos',
    url: 'https://www.bcb.gov.br/estabilidadefinanceira/creditorural',
    precoConcorrente: 'R$ 6,90',
    passos: 'Consulte os microdados públicos do SICOR pelo CAR ou município do imóvel.',
  },
  {
    titulo: 'Situação do imóvel no IBAMA (embargos e autos)',
    descricao: 'Consulta pública de embargos ambientais e autuações.',
    orgao: 'IBAMA',
    url: 'https://servicos.ibama.gov.br/ctf/publico/areasembargadas/',
    passos: 'Busque pelo nome/CPF/CNPJ do proprietário ou pelo município do imóvel.',
  },
  {
    titulo: 'Regularidade da certificação SIGEF',
    descricao: 'Parcelas georreferenciadas certificadas pelo INCRA.',
    orgao: 'INCRA / SIGEF',
    url: 'https://sigef.incra.gov.br/consultar/parcelas/',
    passos: 'Busque pelo código da parcela (o app mostra no dossiê SIGEF) ou por CPF/CNPJ.',
  },
];
