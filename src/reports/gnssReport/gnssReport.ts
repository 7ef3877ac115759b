/*
 * Turns a document context into the pdfmake definition of a report on how a polygon's vertices
 * were measured. The cover comes first, then four numbered sections, then the signature block, all
 * drawn with one palette made from the theme and the company's colours. The vertices are
 * summarized once, and those figures drive the callout, the counts in the strip and both grids,
 * and the remarks, which keeps them consistent with each other. The wording separates vertices
 * measured by a receiver, measured otherwise, untold and never measured. Where a plain 0 would
 * claim more than the source tells, it prints a dash or "not informed".
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatDateTime, formatShortDate } from '../../core/dates';
import { countOf, formatMinAvgMax } from '../../core/format/format';
import {
  formatFusoSystemOrDash,
  formatPlace,
  formatTextOrDash,
  formatTextOrNotInformed,
  missingMark,
  notInformedText,
} from '../../core/format/formatText';
import { spacedRegistrationLabels } from '../../core/format/registrationLabels';
import { splitEvery } from '../../core/lists';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { type LabelledValue, labelledValues } from '../../print/blocks';
import { leaveLetterheadRoom } from '../../print/pageFurniture';
import { type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import {
  type DocumentRenderOptions,
  describeCoordinateSources,
  describeProjection,
  listCompanyNumbers,
  nameCompany,
  pickReportImages,
  type ReportImages,
  technicalSupportNotice,
} from '../../print/reportFacts';
import {
  buildKvGrid,
  buildPanelKitPalette,
  buildWarningCallout,
  bulletList,
  type PanelKitPalette,
  panelPageMargins,
  sectionHeading,
  statStrip,
} from './gnssReportBlocks';
import {
  countNeverMeasured,
  type GnssFigures,
  listRemarks,
  summarizeMeasuredVertices,
} from './gnssReportFigures';
import {
  buildPageBackground,
  coverBand,
  createPageOrphanControl,
  pageFooter,
  pageHeader,
  statementSignatureBlock,
} from './gnssReportPages';
import { buildVertexTable } from './gnssVertexTable';

/**
 * Closes each of the three callout texts, so that none of them can be read as a statement of
 * precision.
 */
const noProof =
  'Este relatório NÃO atesta precisão GNSS/RTK — os quadros abaixo registram apenas essa condição.';
/**
 * Holds the two fixed texts. The third callout names where the coordinates came from, so
 * `pickCallout` builds it from the context.
 */
const callouts = {
  measuredOtherwise: {
    title: 'SEM DADOS GNSS/RTK',
    text: `Nenhum vértice deste polígono possui dados GNSS/RTK: as coordenadas foram medidas, ao menos em parte, por outro método, como estação total. ${noProof}`,
  },
  // The list may come from the most careful survey.
  untold: {
    title: 'SEM DADOS GNSS/RTK',
    text: `As coordenadas deste polígono não acompanham dados de qualidade GNSS (tipo de solução, PDOP, HRMS e VRMS), como é comum em listas de pontos e coordenadas digitadas. ${noProof}`,
  },
};

/** Which vertices were measured by satellite, how well, and what that cannot attest. */
export function buildGnssReportDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: DocumentRenderOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa, generatedAt } = context;
  const palette = buildPanelKitPalette(
    resolvePlanTheme(themeKey, empresa.primaryColor, empresa.secondaryColor),
  );
  const company = nameCompany(empresa);
  // Picked once because the letterhead decides several things together: the page margins, the
  // background, whether a running header is printed and how high the cover band rises. Choosing it
  // separately in each place could let them disagree.
  const images = pickReportImages(empresa, options);
  // pdfmake reads four margins as left, top, right, bottom, so `side` is passed twice: [42, 46,
  // 42, 54] before any room is made for a letterhead.
  const { side, top, bottom } = panelPageMargins;
  // The running header is left out when there is a letterhead, which brings its own head.
  // `pageBreakBefore` works together with the headings from `sectionHeading`, which carry the
  // headline level that marks them. In the signature block the images are spread first, so the
  // fields named after them would win over any of the same name.
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([side, top, side, bottom], images.letterhead),
    language: 'pt-BR',
    info: { title: `Relatório GNSS/RTK — ${formatTextOrDash(imovel.nomeImovel)}`, author: company },
    defaultStyle: { font: 'Arial', fontSize: 9, color: palette.ink, lineHeight: 1.15 },
    background: buildPageBackground(palette, 'portrait', images.letterhead),
    header: images.letterhead ? undefined : pageHeader(palette, { company, docLabel: 'RELATÓRIO GNSS/RTK' }),
    footer: pageFooter(palette, {
      company,
      docLabel: 'Relatório GNSS/RTK',
      dateLabel: formatShortDate(Date.parse(generatedAt)),
      note: technicalSupportNotice,
    }),
    pageBreakBefore: createPageOrphanControl(),
    content: [
      buildCover(context, images, palette),
      ...buildSections(context, palette),
      statementSignatureBlock(palette, {
        ...images,
        title: 'ENCERRAMENTO E RESPONSABILIDADE TÉCNICA',
        statement:
          'Relatório GNSS/RTK entregue ao responsável técnico para conferência, complementação dos dados de equipamento/rastreio e assinatura. Documento técnico de apoio, sujeito à conferência.',
        metaRight: `Emitido em ${formatDateTime(generatedAt)}`,
        rtName: imovel.tecnico,
        rtTitle: imovel.tituloTecnico,
        crea: imovel.crea,
        art: imovel.art,
        company,
      }),
    ],
  };
}

function buildCover(
  { imovel, empresa }: DocumentContext,
  { logo, letterhead }: ReportImages,
  palette: PanelKitPalette,
): Content {
  // By default the band reaches 32 points up into the top margin; with a letterhead the rise is 0
  // and the band stays below it.
  return coverBand(
    palette,
    {
      company: nameCompany(empresa),
      companyMeta: listCompanyNumbers(empresa).join('   ·   '),
      logoDataUrl: logo,
      title: 'RELATÓRIO DE QUALIDADE GNSS / RTK',
      subtitle: `${formatTextOrDash(imovel.nomeImovel)}   ·   ${formatPlace(imovel)}`,
      tagRight: 'DOCUMENTO TÉCNICO',
      tagRightAccent: 'GNSS · RTK',
    },
    // It would cover the letterhead's own head.
    letterhead ? { rise: 0 } : {},
  );
}

/** From the figures at a glance to what the report can't tell. */
function buildSections(context: DocumentContext, palette: PanelKitPalette): Content[] {
  const { vertices } = context;
  const figures = summarizeMeasuredVertices(vertices);
  const callout = pickCallout(figures, context);
  // `splitEvery` groups the facts in twos, so each grid row holds two label and value pairs, and
  // adding a fact shifts all those after it. The callout is spread from an array that may be
  // empty, which leaves no gap in section 02 when there is nothing to warn about.
  return [
    statStrip(
      palette,
      labelledValues([
        ['Emissão', formatDateTime(context.generatedAt)],
        ['Sistema de referência', formatFusoSystemOrDash(context.coordSystem.raw)],
        ['Vértices', `${figures.total}  ·  ${summarizeMeasured(figures)}`],
      ]),
    ),
    sectionHeading(palette, '01', 'Identificação do Imóvel e Responsável'),
    buildKvGrid(palette, splitEvery(listIdentification(context, figures), 2)),
    sectionHeading(palette, '02', 'Resumo da Qualidade GNSS/RTK'),
    ...(callout ? [buildWarningCallout(palette, callout.title, callout.text)] : []),
    buildKvGrid(palette, splitEvery(listQuality(figures), 2)),
    sectionHeading(palette, '03', 'Indicadores GNSS por Vértice', {
      subtitle:
        '“—” indica dado ausente no arquivo de origem ou coordenada não medida por GNSS (origem manual/importada).',
    }),
    buildVertexTable(palette, vertices),
    sectionHeading(palette, '04', 'Observações e Limitações'),
    bulletList(palette, listRemarks(figures, vertices), { panel: true }),
  ];
}

/** Why there is nothing to report; none where a receiver measured a vertex. */
function pickCallout({ measured, untold, measuredOtherwise }: GnssFigures, context: DocumentContext) {
  // The order of these checks matters. One measured vertex is enough to drop the callout. In a mix
  // of untold vertices and ones measured otherwise, the untold text wins, because it claims less
  // about how the points were taken. The last text is reached only when all three counts are 0, so
  // no vertex was measured or might have been.
  if (measured > 0) return undefined;
  if (untold > 0) return callouts.untold;
  if (measuredOtherwise > 0) return callouts.measuredOtherwise;
  return {
    title: 'SEM MEDIÇÃO GNSS/RTK',
    text: `Nenhum vértice deste polígono possui dados GNSS/RTK medidos: as coordenadas foram ${describeCoordinateSources(context)}. ${noProof}`,
  };
}

function summarizeMeasured({ measured, untold }: GnssFigures): string {
  // "0 medidos" would deny a measurement that the list merely fails to mention. Once at least one
  // vertex is measured, the count is given and the untold ones are left to the grids.
  if (measured === 0 && untold > 0) return 'sem dados GNSS';
  return `${countOf(measured, 'medido', 'medidos')} por GNSS`;
}

function listIdentification(context: DocumentContext, figures: GnssFigures): LabelledValue[] {
  const { imovel, coordSystem } = context;
  // `utm` is missing for a system without a UTM zone, such as a local one; the zone and meridian
  // are then given as not informed.
  const { utm } = describeProjection(context);
  return labelledValues([
    ['Imóvel', formatTextOrDash(imovel.nomeImovel)],
    ['Município / UF', formatPlace(imovel)],
    ['Proprietário', formatTextOrDash(imovel.proprietario)],
    ['Matrícula', formatTextOrDash(imovel.matricula)],
    ['Sistema de referência', formatFusoSystemOrDash(coordSystem.raw)],
    ['Datum', formatTextOrDash(coordSystem.datum)],
    ['Fuso / MC', utm ? `Fuso ${utm.zone}  ·  MC ${utm.meridian}°` : notInformedText],
    ['Nº de vértices', String(figures.total)],
    ['Vértices medidos (GNSS)', tellMeasured(figures)],
    ['Não medidos (manual/import.)', tellUnmeasured(figures)],
    ['Responsável técnico', formatTextOrNotInformed(imovel.tecnico)],
    [spacedRegistrationLabels.crea, formatTextOrDash(imovel.crea)],
    [spacedRegistrationLabels.art, formatTextOrDash(imovel.art)],
    ['Data de emissão', formatDateTime(context.generatedAt)],
  ]);
}

/**
 * With nothing untold the bare count is exact, as in "59", and a 0 is then a fact. With 2 measured
 * and 2 untold it gives "2 · 2 sem informação". With 0 measured and 4 untold no number can be
 * given.
 */
function tellMeasured({ measured, untold }: GnssFigures): string {
  if (untold === 0) return String(measured);
  return measured === 0 ? notInformedText : `${measured} · ${untold} sem informação`;
}

function tellUnmeasured(figures: GnssFigures): string {
  const { measuredOtherwise, untold } = figures;
  // Turned into text at once because it is printed as it stands; that is why the check below
  // compares it with '0' and not with a number.
  const neverMeasured = String(countNeverMeasured(figures));
  // Applies to partly measured lists too: with 2 measured and 2 untold, nobody can say whether the
  // untold ones were measured, so a 0 here would be a claim.
  if (untold > 0 && neverMeasured === '0' && measuredOtherwise === 0) return notInformedText;
  // Vertices measured by other means stand beside the count and are not added to it: one traced
  // vertex and one from a total station give "1 · 1 medido sem dados GNSS".
  return measuredOtherwise > 0
    ? `${neverMeasured} · ${countOf(measuredOtherwise, 'medido', 'medidos')} sem dados GNSS`
    : neverMeasured;
}

/**
 * Without a measured vertex, the solutions and the attention count show the missing mark, since
 * "0" vertices in attention would read as a good result. PDOP, HRMS and VRMS need no such check
 * here: their statistics are undefined when no vertex has a value above zero.
 */
function listQuality(figures: GnssFigures): LabelledValue[] {
  const { total, measured, attention, pdop, hrms, vrms } = figures;
  return labelledValues([
    ['Total de vértices', String(total)],
    ['Medidos por GNSS/RTK', tellMeasured(figures)],
    ['Não medidos (manual/import.)', tellUnmeasured(figures)],
    ['Solução (Fixo/Float/Autônomo)', measured > 0 ? tellSolutions(figures) : missingMark],
    ['PDOP  (mín/méd/máx)', formatMinAvgMax(pdop, 2)],
    ['HRMS m  (mín/méd/máx)', formatMinAvgMax(hrms, 3)],
    ['VRMS m  (mín/méd/máx)', formatMinAvgMax(vrms, 3)],
    ['Vértices em atenção', measured > 0 ? String(attention) : missingMark],
  ]);
}

/**
 * The three main counts always appear, even as zeros, to match the three names in the label.
 * Measured vertices that fit none of them follow only when there are some: 56 fixed, 1 float, 1
 * unknown and 1 base give "56 / 1 / 0 · 1 sem informação · 1 base".
 */
function tellSolutions(figures: GnssFigures): string {
  const { fixedCount, floatCount, autonomousCount, unknownCount, bases } = figures;
  return [
    `${fixedCount} / ${floatCount} / ${autonomousCount}`,
    ...(unknownCount > 0 ? [`${unknownCount} sem informação`] : []),
    ...(bases > 0 ? [countOf(bases, 'base')] : []),
  ].join(' · ');
}
