/*
 * Turns a document context and the letter's options into an A4 pdfmake definition.
 * `listLetterFacts` formats the shared values first, and cover, letter, identification table and
 * closing all read them from there, so the wording agrees throughout. The choice between ofício
 * and requerimento is made in that step too and later read as `isOficio`. Missing property data
 * reads as not informed, while missing letter fields such as the addressee or the subject become a
 * line to fill in. The letter may run over several pages; the numbered sections then start on a
 * fresh one.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import type { DocumentContext } from '../core/documentContext';
import {
  formatArea,
  formatDistance,
  formatFusoSystemOrNotInformed,
  formatTextOrBlankLine,
  formatTextOrNotInformed,
  isNonBlank,
  joinPlace,
  signingPlace,
  trimOrEmpty,
} from '../core/format';
import { describeVertexSources } from '../core/vertexSources';
import { barred, box, labelledValues, ruledAcross, wrapLongWords, wrapRuns } from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import { buildBackground, buildRunningHeader, leaveLetterheadRoom } from '../print/pageFurniture';
import { type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import {
  type DocumentRenderOptions,
  dateDocument,
  nameCompany,
  pickReportImages,
} from '../print/reportFacts';
import { describeTechnician, listCredentials } from '../print/signatureColumns';
import { createDocumentKit, type DocumentKit } from './requerimentoKit';

/** What no form of the program asks for prints as a line to fill by hand. */
export interface RequerimentoOptions extends DocumentRenderOptions {
  /**
   * Left out, the letter is a requerimento; only 'oficio' changes the title, the opening, the
   * closing words and who signs.
   */
  docType?: 'requerimento' | 'oficio';
  /**
   * Takes precedence over the number stored with the property, unless it is blank.
   */
  numeroDocumento?: string;
  destinatario?: string;
  orgao?: string;
  assunto?: string;
  tipoAto?: string;
  protocolo?: string;
  processo?: string;
  /**
   * An extra paragraph at the end of the letter. Unlike the fields above it leaves no line to fill
   * in: blank, it is simply not printed.
   */
  corpoAdicional?: string;
}

/**
 * Stands in for an empty `place` on the cover and in the opening; the identification table uses
 * its general placeholder instead.
 */
const unknownPlace = 'município não informado';

/**
 * Values already formatted for print, so that no part of the letter formats the same figure in its
 * own way.
 */
interface LetterFacts {
  isOficio: boolean;
  kind: string;
  propertyName: string;
  /** Empty when neither municipality nor state is known. */
  place: string;
  area: string;
  perimeter: string;
  system: string;
  date: string;
}

/** A letter to the registry office or another public body about the surveyed property. */
export function buildRequerimentoDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: RequerimentoOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa } = context;
  // The company's two colours go into the theme here, and everything drawn through the kit takes
  // its colours and spacing from the result.
  const kit = createDocumentKit(resolvePlanTheme(themeKey, empresa.primaryColor, empresa.secondaryColor));
  const { tokens, grid, type } = kit;
  const company = nameCompany(empresa);
  // The letterhead picked here decides three things together: the room left in the margins, the
  // background, and whether there is a running header. With a letterhead picture the header is
  // left out.
  const images = pickReportImages(empresa, options);
  const facts = listLetterFacts(context, options);
  const { kind, propertyName, date } = facts;
  // Trimming comes before the choice, so an option of mere spaces falls back to the property's
  // number, and ' 12/2027 ' prints as 12/2027. If both are blank the result is empty: the cover
  // then shows a line to fill in, and the footer drops its "· Nº" part altogether.
  const number = trimOrEmpty(options.numeroDocumento) || trimOrEmpty(imovel.numeroDocumento);
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([grid.mx, grid.mtop, grid.mx, grid.mbottom], images.letterhead),
    language: 'pt-BR',
    info: { title: `${kind} — ${propertyName}`, author: company },
    defaultStyle: { font: 'Arial', fontSize: type.body, color: tokens.ink, lineHeight: 1.2 },
    styles: kit.styles,
    pageBreakBefore: kit.orphanControl(),
    // The accent strip starts at 34, the height of the primary strip, and ends at 36.4. The
    // running header prints the company's name in white, so it relies on the dark strip behind it.
    background: () =>
      buildBackground(images.letterhead, [
        { h: 34, color: tokens.primary },
        { y: 34, h: 2.4, color: tokens.accent },
      ]),
    header: isImageDataUrl(images.letterhead)
      ? undefined
      : () =>
          buildRunningHeader(
            grid.mx,
            11,
            grid.CW,
            { text: company, size: 9.5, color: tokens.white, letterSpacing: 0.5 },
            { text: kind, size: 8.5, color: '#e7dcc0', letterSpacing: 1.5 },
          ),
    footer: kit.footer({ left: company + (number && ` · Nº ${number}`), center: `${kind} · ${date}` }),
    content: [
      kit.coverHeader({
        logoDataUrl: images.logo,
        empresa: company,
        title: kind,
        subtitle: `${propertyName}  ·  ${facts.place || unknownPlace}`,
        meta: labelledValues([
          ['Nº', formatTextOrBlankLine(number)],
          ['Data', date],
        ]),
      }),
      ...buildLetter(context, facts, options, kit),
      // On the page of the signatures stands what they are given for.
      {
        unbreakable: true,
        pageBreak: 'before',
        stack: [
          kit.sectionHeader('1', 'Identificação do Imóvel', { id: 'sec-identificacao' }),
          buildIdentification(context, facts, kit),
        ],
      },
      kit.sectionHeader('2', 'Encerramento e Responsabilidade Técnica', { id: 'sec-encerramento' }),
      buildClosing(context, facts, options, kit),
    ],
  };
}

/** From the addressee to the last paragraph. */
function buildLetter(
  context: DocumentContext,
  facts: LetterFacts,
  options: RequerimentoOptions,
  kit: DocumentKit,
): Content[] {
  // The phrase brings its own comma and is dropped whole when no system is known, so the sentence
  // runs on from the perimeter straight to ", conforme o memorial". The identification table still
  // shows a row for the system.
  const system = isNonBlank(context.coordSystem.raw) ? `, no sistema ${facts.system}` : '';
  const addition = trimOrEmpty(options.corpoAdicional);
  // The last two paragraphs carry their space above them, so leaving out the additional one leaves
  // no gap at the end.
  return [
    buildRecipient(context, options, kit),
    {
      margin: [0, kit.space.block, 0, 0],
      ...kit.infoTable(
        labelledValues([
          ['Assunto', formatTextOrBlankLine(options.assunto)],
          ['Tipo de ato', formatTextOrBlankLine(options.tipoAto)],
          ['Protocolo', formatTextOrBlankLine(options.protocolo)],
          ['Processo', formatTextOrBlankLine(options.processo)],
        ]),
      ),
    },
    {
      text: 'Prezados(as) Senhores(as),',
      style: 'para',
      margin: [0, kit.space.xl, 0, kit.space.lg],
    },
    buildOpening(context, facts),
    {
      text: `O imóvel possui área de ${facts.area} e perímetro de ${facts.perimeter}${system}, conforme o memorial descritivo e a planta que integram a documentação técnica do imóvel.`,
      style: 'para',
      margin: [0, kit.space.md, 0, 0],
    },
    ...(addition
      ? [
          {
            text: wrapLongWords(addition),
            style: 'para',
            margin: [0, kit.space.md, 0, 0],
          } satisfies Content,
        ]
      : []),
  ];
}

/**
 * `place` is passed on even when empty, because its readers word the gap differently: the opening
 * needs "em município não informado" where a known place reads "no município de …", and the table
 * has its own placeholder.
 */
function listLetterFacts(context: DocumentContext, { docType }: RequerimentoOptions): LetterFacts {
  const { imovel } = context;
  const isOficio = docType === 'oficio';
  const place = joinPlace(imovel);
  return {
    isOficio,
    kind: isOficio ? 'OFÍCIO' : 'REQUERIMENTO',
    propertyName: formatTextOrNotInformed(imovel.nomeImovel),
    place,
    area: formatArea(context.area),
    perimeter: formatDistance(context.perimeter),
    system: formatFusoSystemOrNotInformed(context.coordSystem.raw),
    date: dateDocument(context),
  };
}

/**
 * The addressee and the public body always have a line, blank if not given, while the district
 * line appears only when the property has one. Entered text goes through the wrapping helpers,
 * since one long unbroken word could otherwise run out of the box. The box is unbreakable and so
 * stays on one page.
 */
function buildRecipient(
  { imovel }: DocumentContext,
  options: RequerimentoOptions,
  kit: DocumentKit,
): Content {
  const { accent, borderWarm, ink, muted, softLite } = kit.tokens;
  const district = trimOrEmpty(imovel.comarca);
  return {
    unbreakable: true,
    margin: [0, kit.space.xl, 0, 0],
    ...box(
      {
        stack: [
          { text: 'DESTINATÁRIO', style: 'tab' },
          {
            text: [
              { text: 'Ao(À)  ', color: muted },
              ...wrapRuns(formatTextOrBlankLine(options.destinatario), { color: ink, bold: true }),
            ],
            fontSize: 11,
            margin: [0, 4, 0, 0],
          },
          {
            text: wrapLongWords(formatTextOrBlankLine(options.orgao)),
            color: ink,
            fontSize: 10,
            margin: [0, 3, 0, 0],
          },
          ...(district
            ? [
                {
                  text: wrapLongWords(`Comarca de ${district}`),
                  color: ink,
                  fontSize: 10,
                  margin: [0, 3, 0, 0],
                } satisfies Content,
              ]
            : []),
        ],
      },
      [13, 10, 13, 11],
      { ...ruledAcross(0.6, borderWarm), ...barred(3, accent), fillColor: softLite },
    ),
  };
}

/**
 * Words the first paragraph in one of two ways around the same description of the property. The
 * name is a run of its own because it alone is bold within that description.
 */
function buildOpening({ imovel }: DocumentContext, facts: LetterFacts): Content {
  const owner = trimOrEmpty(imovel.proprietario);
  const registration = trimOrEmpty(imovel.matricula);
  const district = trimOrEmpty(imovel.comarca);
  const property = { text: `"${facts.propertyName}"`, bold: true };
  // Each optional part brings its leading comma, so a missing one leaves no stray punctuation.
  // Registration 12.345, place Goiânia/GO and district Goiânia give ", matrícula 12.345, situado
  // no município de Goiânia/GO, comarca de Goiânia"; with all three empty it is ", situado em
  // município não informado". The values must be trimmed first, as a string of spaces would count
  // as present.
  const situation = `${registration && `, matrícula ${registration}`}, situado ${facts.place ? `no município de ${facts.place}` : `em ${unknownPlace}`}${district && `, comarca de ${district}`}`;
  // Here the owner only qualifies the property, so ", de …" can be dropped when no owner is known.
  if (facts.isOficio) {
    return {
      style: 'para',
      text: [
        'Pelo presente, encaminhamos a documentação técnica referente ao imóvel denominado ',
        property,
        `${situation}${owner && `, de ${owner}`}, abaixo identificado, para os fins que se fizerem necessários.`,
      ],
    };
  }
  // Here the owner is the subject of the sentence and cannot be dropped: "O(a) requerente" takes
  // the place of a missing name, and only a real name is bold.
  return {
    style: 'para',
    text: [
      { text: owner || 'O(a) requerente', bold: owner !== '' },
      ', na qualidade de proprietário(a)/requerente do imóvel abaixo identificado, por intermédio de seu responsável técnico, vem, respeitosamente, requerer o ato acima especificado, referente ao imóvel denominado ',
      property,
      `${situation}.`,
    ],
  };
}

/**
 * Rows are never left out: a missing value prints its placeholder, so the table has the same ten
 * rows for any property.
 */
function buildIdentification(
  { imovel, coordSystem }: DocumentContext,
  facts: LetterFacts,
  kit: DocumentKit,
): Content {
  return kit.infoTable(
    labelledValues([
      ['Imóvel', facts.propertyName],
      ['Matrícula', formatTextOrNotInformed(imovel.matricula)],
      ['Proprietário/Requerente', formatTextOrNotInformed(imovel.proprietario)],
      ['CPF/CNPJ', formatTextOrNotInformed(imovel.cpfCnpj)],
      ['Município/UF', formatTextOrNotInformed(facts.place)],
      ['Comarca', formatTextOrNotInformed(imovel.comarca)],
      ['Área', facts.area],
      ['Perímetro', facts.perimeter],
      ['Sistema', facts.system],
      ['Datum', formatTextOrNotInformed(coordSystem.datum)],
    ]),
  );
}

function buildClosing(
  { imovel, empresa, vertices }: DocumentContext,
  facts: LetterFacts,
  options: RequerimentoOptions,
  kit: DocumentKit,
): Content {
  // Picked from the same company and options as for the cover, so both places draw on one set of
  // images.
  const images = pickReportImages(empresa, options);
  const { name, isInformed, title } = describeTechnician(imovel.tecnico, imovel.tituloTecnico);
  // The declaration gets the vertices and their labels as two lists in the same order, so position
  // ties a label to its vertex. An ofício passes no requester. A requerimento passes the owners
  // and their numbers as entered, and several of them, parted by semicolons, each get a line to
  // sign.
  return kit.signatureBlock({
    fecho: facts.isOficio
      ? 'Sendo o que se apresenta para o momento, colocamo-nos à disposição para os esclarecimentos que se fizerem necessários.'
      : 'Nestes termos, pede deferimento.',
    declaration: `${technicalSupportNotice} As coordenadas do imóvel foram ${describeVertexSources(
      vertices,
      vertices.map(({ label }) => label),
    )}.`,
    localData: `${signingPlace(imovel)}, ${facts.date}`,
    rtName: name,
    rtInformed: isInformed,
    rtTitle: title,
    creaArt: listCredentials(imovel.crea, imovel.art),
    empresa: nameCompany(empresa),
    assinaturaDataUrl: images.signature,
    carimboDataUrl: images.stamp,
    signedAt: options.signedAt,
    requester: facts.isOficio
      ? undefined
      : { name: trimOrEmpty(imovel.proprietario), cpfCnpj: trimOrEmpty(imovel.cpfCnpj) },
  });
}
