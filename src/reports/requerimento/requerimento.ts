import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatTextOrBlankLine, formatTextOrNotInformed, signingPlace } from '../../core/format/formatText';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { trimOrEmpty } from '../../core/texts';
import { labelledValues } from '../../print/blocks';
import { buildBackground, buildRunningHeader, leaveLetterheadRoom } from '../../print/pageFurniture';
import { type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import {
  describeCoordinateSources,
  describeTechnician,
  listCredentials,
  nameCompany,
  pickReportImages,
  type SignatureImages,
  technicalSupportNotice,
} from '../../print/reportFacts';
import type { DocumentKitTokens } from './requerimentoBlocks';
import { createDocumentKit, type DocumentKit } from './requerimentoKit';
import {
  buildLetter,
  type LetterFacts,
  letterTexts,
  listLetterFacts,
  type RequerimentoOptions,
  unknownPlace,
} from './requerimentoLetter';
import { listRequesters, type Requester } from './requerimentoSignature';

/** Of the kind of letter, on the coloured band above each page. */
const headerKindColor = '#e7dcc0';

/** A letter to the registry office or another public body about the surveyed property. */
export function buildRequerimentoDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: RequerimentoOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa } = context;
  const kit = createDocumentKit(resolvePlanTheme(themeKey, empresa.primaryColor, empresa.secondaryColor));
  const { tokens, grid, type } = kit;
  const company = nameCompany(empresa);
  const images = pickReportImages(empresa, options);
  const facts = listLetterFacts(context, options);
  const { propertyName, date } = facts;
  const { name: kind } = letterTexts[facts.type];
  const requesters = facts.type === 'requerimento' ? listRequesters(imovel.proprietario, imovel.cpfCnpj) : [];
  const number = trimOrEmpty(options.numeroDocumento) || trimOrEmpty(imovel.numeroDocumento);
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([grid.mx, grid.mtop, grid.mx, grid.mbottom], images.letterhead),
    language: 'pt-BR',
    info: { title: `${kind} — ${propertyName}`, author: company },
    defaultStyle: { font: 'Arial', fontSize: type.body, color: tokens.ink, lineHeight: 1.2 },
    styles: kit.styles,
    pageBreakBefore: kit.orphanControl(),
    background: () => buildPageBands(images.letterhead, tokens),
    header: images.letterhead ? undefined : () => buildHeader(company, kind, kit),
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
      // Nobody signs on a page that doesn't say what for. More lines to sign than this may not fit on one.
      {
        unbreakable: requesters.length <= 8,
        stack: [
          kit.sectionHeader('2', 'Encerramento e Responsabilidade Técnica', { id: 'sec-encerramento' }),
          buildClosing(context, facts, images, requesters, kit),
        ],
      },
    ],
  };
}

function buildPageBands(letterhead: string | undefined, { primary, accent }: DocumentKitTokens): Content {
  const headHeight = 34;
  return buildBackground(letterhead, [
    { h: headHeight, color: primary },
    { y: headHeight, h: 2.4, color: accent },
  ]);
}

function buildHeader(company: string, kind: string, { grid, tokens }: DocumentKit): Content {
  return buildRunningHeader(
    { marginX: grid.mx, top: 11, width: grid.CW },
    { text: company, size: 9.5, color: tokens.white, letterSpacing: 0.5 },
    { text: kind, size: 8.5, color: headerKindColor, letterSpacing: 1.5 },
  );
}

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
  context: DocumentContext,
  facts: LetterFacts,
  images: SignatureImages,
  requesters: readonly Requester[],
  kit: DocumentKit,
): Content {
  const { imovel, empresa } = context;
  const { name, isInformed, title } = describeTechnician(imovel.tecnico, imovel.tituloTecnico);
  return kit.signatureBlock({
    ...images,
    fecho: letterTexts[facts.type].ending,
    declaration: `${technicalSupportNotice} As coordenadas do imóvel foram ${describeCoordinateSources(context)}.`,
    localData: `${signingPlace(imovel)}, ${facts.date}`,
    rtName: name,
    rtInformed: isInformed,
    rtTitle: title,
    creaArt: listCredentials(imovel.crea, imovel.art),
    empresa: nameCompany(empresa),
    requesters,
  });
}
