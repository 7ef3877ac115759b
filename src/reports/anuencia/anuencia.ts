/*
 * Assembles the pdfmake definition of the form on which neighbours consent to the shared boundary.
 * Colours, company name, images and signer are worked out once from the context and handed down to
 * the builders of the sections. The content then runs from the cover through the property's data
 * and the purpose to the neighbours' cards, and closes with the technician's signature. Nothing is
 * rendered here and no state is kept: the caller passes the result to the engine, which lays out
 * the pages.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatAreaBothUnits, formatDistance } from '../../core/format/format';
import { formatFusoSystemOrNotInformed, formatPlace, formatTextOrDash } from '../../core/format/formatText';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { maySpeakOfSurvey } from '../../core/survey/vertexSources';
import {
  box,
  emptyHeight,
  gridLines,
  labelledValues,
  leftBar,
  pairRows,
  tableLook,
} from '../../print/blocks';
import { codeRuns } from '../../print/measureText';
import { createOrphanControl, leaveLetterheadRoom } from '../../print/pageFurniture';
import { type PlanThemeKey, tintWithWhite } from '../../print/planThemes';
import {
  type DocumentRenderOptions,
  describeCoordinateSources,
  nameCompany,
  pickReportImages,
  technicalSupportNotice,
} from '../../print/reportFacts';
import { buildSignatureColumns, describeSigner, type SignatureFacts } from '../../print/signatureColumns';
import { buildCards } from './anuenciaCards';
import {
  type AnuenciaColors,
  anuenciaPage,
  buildDateField,
  buildFieldRow,
  buildHeading,
  buildLineField,
  createStyles,
  pickColors,
} from './anuenciaLook';
import { buildCover, buildHeader, buildPageBands, createFooter } from './anuenciaPages';

/**
 * Taken from anuenciaPage because its contentWidth rests on the same margin. A different value
 * here would leave heading rules and the line count of the cards at odds with the printed width.
 */
const { margin: marginX } = anuenciaPage;

/** A form on which each neighbour signs for the boundary shared with the property. */
export function buildAnuenciaDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: DocumentRenderOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa } = context;
  const colors = pickColors(context, themeKey);
  const company = nameCompany(empresa);
  const images = pickReportImages(empresa, options);
  // The signer needs the company name and the chosen images, so both are settled first.
  const signer = describeSigner(imovel, company, images);
  // The margins run left, top, right, bottom, and are adjusted when there is a letterhead. The
  // section numbers are fixed text, so a section added or removed means renumbering the others.
  // The last section is unbreakable as a whole, which keeps its heading on the page of the
  // signature.
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([marginX, 72, marginX, 64], images.letterhead),
    language: 'pt-BR',
    info: { title: `Anuência de Confrontantes — ${formatTextOrDash(imovel.nomeImovel)}`, author: company },
    defaultStyle: { font: 'Arial', fontSize: 9.5, color: colors.ink, lineHeight: 1.15 },
    styles: createStyles(colors),
    pageBreakBefore: createOrphanControl(),
    // Background and header are functions, so the engine gets newly built content for each page.
    // With a letterhead the form's own header is left out, while the footer is still printed.
    background: () => buildPageBands(images.letterhead, colors),
    header: images.letterhead ? undefined : () => buildHeader(company, colors),
    footer: createFooter(company, context.generatedAt, colors),
    content: [
      ...buildCover(context, company, images.logo, colors),
      buildHeading('1', 'Identificação do Imóvel', colors),
      buildIdentification(context, colors),
      buildHeading('2', 'Finalidade e Anuência', colors),
      buildPurpose(context, colors),
      ...buildCards(
        buildHeading('3', 'Quadros de Anuência dos Confrontantes', colors),
        context.segments,
        colors,
      ),
      {
        unbreakable: true,
        stack: [buildHeading('4', 'Responsável Técnico', colors), buildClosing(signer, colors)],
      },
    ],
  };
}

function buildIdentification(
  context: DocumentContext,
  { frame, hairline, zebra, white }: AnuenciaColors,
): Content {
  const { imovel, coordSystem } = context;
  // Ten pairs, set two to a row, give five rows of four columns: label, value, label, value. The
  // widths and the padding below are written for that shape, so another number of pairs per row
  // needs both changed.
  const items = labelledValues([
    ['Imóvel', formatTextOrDash(imovel.nomeImovel)],
    ['Matrícula', formatTextOrDash(imovel.matricula)],
    ['Proprietário', formatTextOrDash(imovel.proprietario)],
    ['CPF / CNPJ', formatTextOrDash(imovel.cpfCnpj)],
    ['Município / UF', formatPlace(imovel)],
    ['Comarca', formatTextOrDash(imovel.comarca)],
    ['Área', formatAreaBothUnits(context.area)],
    ['Perímetro', formatDistance(context.perimeter)],
    ['Sistema', formatFusoSystemOrNotInformed(coordSystem.raw)],
    ['Datum', formatTextOrDash(coordSystem.datum)],
  ]);
  const body = pairRows(items, 2);
  const isOuter = (line: number) => line === 0 || line === body.length;
  return {
    margin: [0, 2, 0, 0],
    table: { dontBreakRows: true, widths: ['auto', '*', 'auto', '*'], body },
    layout: tableLook([9, 4.6, 9, 4.6], {
      // Rows count from zero, so the second and the fourth of the five are tinted.
      fillColor: (row) => (row % 2 === 1 ? zebra : white),
      hLineWidth: (line) => (isOuter(line) ? 0.9 : 0.4),
      hLineColor: (line) => (isOuter(line) ? frame : hairline),
    }),
  };
}

/**
 * The added sentence depends on the vertices: if they allow the form to speak of a survey it stays
 * empty, otherwise it names how the coordinates came about, for example that they were traced over
 * satellite images. It begins with a blank because it is joined to the end of the paragraph.
 */
function buildPurpose(context: DocumentContext, { primary, accent, muted }: AnuenciaColors): Content {
  // A neighbour must know before signing that nobody measured the line.
  const origin = maySpeakOfSurvey(context.vertices)
    ? ''
    : ` As coordenadas dos vértices foram ${describeCoordinateSources(context)}.`;
  // The pieces form one flowing paragraph, so the blanks at their joins must be part of the
  // strings.
  const purpose: Content = {
    style: 'note',
    alignment: 'justify',
    text: [
      'Este documento é um ',
      { text: 'modelo para coleta da anuência', bold: true, color: primary },
      ' dos confrontantes do imóvel acima identificado. Cada confrontante, ao preencher e assinar o quadro correspondente, declara conhecer e concordar com a linha divisória que separa o seu imóvel do imóvel objeto deste documento, conforme representada na planta e no memorial descritivo que integram esta documentação.',
      { text: codeRuns(origin), bold: true },
    ],
  };
  const instructions: Content = {
    text: 'A anuência de cada confrontante refere-se exclusivamente ao(s) trecho(s) de divisa indicado(s) em seu quadro. Os campos em branco (nome, CPF/CNPJ, matrícula, assinatura e data) devem ser preenchidos no ato da assinatura.',
    color: muted,
    fontSize: 8.5,
    italics: true,
    lineHeight: 1.25,
    margin: [0, 6, 0, 0],
  };
  // The bar and the fill are merged into one layout for the box. Purpose and instructions share
  // that box, which is unbreakable, so no neighbour finds half of the terms on another page.
  const ground = { ...leftBar(5, accent), fillColor: tintWithWhite(accent, 0.9) };
  return {
    unbreakable: true,
    margin: [0, 2, 0, 0],
    ...box({ stack: [purpose, instructions] }, [12, 9, 12, 9], ground),
  };
}

/**
 * Puts the notice above the place, date and signature in one framed box. The signature facts
 * arrive ready made; only measures and colours are chosen here.
 */
function buildClosing(signer: SignatureFacts, colors: AnuenciaColors): Content {
  const { accent, ink, muted, white } = colors;
  const notice: Content = {
    text: `${technicalSupportNotice} Este termo destina-se à coleta da anuência dos confrontantes; as assinaturas dos confrontantes devem ser colhidas nos respectivos quadros acima.`,
    color: ink,
    fontSize: 9,
    lineHeight: 1.25,
    margin: [0, 0, 0, 10],
  };
  const signature = buildSignatureColumns(signer, {
    ink,
    muted,
    signatureFit: [210, 48],
    signingRoom: 26,
    line: { length: 260 },
    nameSize: 11,
    gap: 16,
    stamp: { fit: [130, 92], frameHeight: 88 },
  });
  // Place, date and signature hold together by themselves, whatever surrounds the box. The two
  // fields and their gap take 204 + 28 + 150 = 382 points, which leaves room inside the frame's
  // padding.
  const signing = { unbreakable: true, stack: [...buildPlaceAndDate(colors), emptyHeight(16), signature] };
  const frame = { ...gridLines(1, accent), fillColor: white };
  return { margin: [0, 4, 0, 0], ...box({ stack: [notice, signing] }, [14, 12, 14, 14], frame) };
}

/** To be filled in by hand. */
const buildPlaceAndDate = (colors: AnuenciaColors): Content[] => [
  { text: 'LOCAL E DATA', style: 'kvL', margin: [0, 0, 0, 4] },
  buildFieldRow({
    gap: 28,
    fields: [buildLineField(204, 'Local', colors), buildDateField(150, 'Data (dia / mês / ano)', colors)],
  }),
];
