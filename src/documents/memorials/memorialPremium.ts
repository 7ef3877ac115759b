/*
 * Puts the themed memorial together as one pdfmake definition made of two sections. The cover is a
 * section without margins, background, header or footer; the body is a second one that takes these
 * from the document. Names, images, coordinate system and theme are settled once at the start and
 * handed to the builders, so cover, footer and signature agree with each other. Nothing is
 * rendered here: the caller gets a definition to pass on to the PDF engine.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../../core/format/formatText';
import { declareVertexSources } from '../../core/memorial/memorialSentences';
import { nameProperty } from '../../core/memorial/propertyInfo';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { readCoordinateSystem } from '../../core/systems/coordinateSystem';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  leaveLetterheadRoom,
} from '../../print/pageFurniture';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import {
  type DocumentRenderOptions,
  nameCompany,
  pickReportImages,
  technicalSupportNotice,
  unnamedCompany,
} from '../../print/reportFacts';
import { describeSigner } from '../../print/signatureColumns';
import { buildCenteredCover } from './covers/coverCentered';
import { buildFormalCover } from './covers/coverFormal';
import type { MemorialCoverFacts } from './covers/coverParts';
import { buildSidebarCover } from './covers/coverSidebar';
import { buildStyles, memorialPdfPage } from './memorialBlocks';
import {
  buildClosing,
  buildCoordinateBlocks,
  buildIdentification,
  buildPerimeterText,
  buildSidesTable,
  buildSummary,
} from './memorialSections';

export interface MemorialPdfOptions extends DocumentRenderOptions {
  /** A ready picture for the location sketch. */
  croquiDataUrl?: string;
}

/** The themed memorial descritivo: a cover and six sections. */
export function buildMemorialDocDefinition(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo | null | undefined,
  themeKey: PlanThemeKey,
  options: MemorialPdfOptions = {},
): TDocumentDefinitions {
  // The key picks the theme, and the company's own colours, where it has some, go into resolving
  // it.
  const theme = resolvePlanTheme(themeKey, company?.primaryColor, company?.secondaryColor);
  // Also becomes the PDF's author and the name given to the signature, so a company without a name
  // appears under the same substitute everywhere.
  const companyName = nameCompany(company, unnamedCompany);
  // Resolved once for the cover and the footer, so that a missing number shows the same dash in
  // both.
  const documentNumber = formatTextOrDash(info.numeroDocumento);
  const images = pickReportImages(company, options);
  // Decides three things together: the page margins, what lies behind the page, and whether a
  // running header is printed. They have to follow the same value, or text would run into the
  // letterhead.
  const { letterhead } = images;
  const system = readCoordinateSystem(coordinateSystem);
  const { margin, marginTop, marginBottom } = memorialPdfPage;
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([margin, marginTop, margin, marginBottom], letterhead),
    language: 'pt-BR',
    info: { title: `Memorial Descritivo — ${nameProperty(info)}`, author: companyName },
    defaultStyle: { font: 'Arial', fontSize: 9.5, color: theme.ink, lineHeight: 1.15 },
    styles: buildStyles(theme),
    ...buildPageFrame({ companyName, documentNumber }, letterhead, theme),
    content: [
      {
        section: buildMemorialCover({ company, companyName, documentNumber, info }, theme),
        pageMargins: [0, 0, 0, 0],
        // None of what the other pages have: the engine takes null for that, which its types don't know.
        background: null as never,
        header: null as never,
        footer: null as never,
      },
      {
        section: [
          buildSummary(model, info, system, theme, options.croquiDataUrl),
          buildIdentification(info, system, theme),
          buildPerimeterText(model, info, theme),
          ...buildCoordinateBlocks(model, system, theme),
          buildSidesTable(model, theme),
          buildClosing(info, declareVertexSources(model), describeSigner(info, companyName, images), theme),
        ],
      },
    ],
  };
}

/** The first page's items; the page has no margins of its own. */
export function buildMemorialCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  // The table of designs stands further down; that works because it is read when a cover is built,
  // after the module has loaded.
  return coverDesigns[theme.cover](facts, theme);
}

/**
 * Keyed by all cover kinds a theme can name, so a new kind does not compile until it has a builder
 * here.
 */
const coverDesigns: Record<PlanTheme['cover'], (facts: MemorialCoverFacts, theme: PlanTheme) => Content[]> = {
  sidebar: buildSidebarCover,
  centered: buildCenteredCover,
  formal: buildFormalCover,
};

const { margin: marginX, contentWidth: width } = memorialPdfPage;
const bandHeight = 30;

/**
 * What stands on every page of the themed memorial but its cover: the letterhead, or else a coloured band with the
 * company's name; and the footer.
 */
export function buildPageFrame(
  { companyName, documentNumber }: { companyName: string; documentNumber: string },
  letterhead: string | undefined,
  { primary, accent, muted }: PlanTheme,
): Pick<TDocumentDefinitions, 'background' | 'header' | 'footer'> {
  // The main colour fills the first 30 points and the accent follows from 30 to 32. The header's
  // text, at 9 from the top, lies on the first band, hence its light colours.
  const bands = [
    { h: bandHeight, color: primary },
    { y: bandHeight, h: 2, color: accent },
  ];
  // A function, since pdfmake asks for the header page by page; every call builds fresh content.
  const buildHeader = () =>
    buildRunningHeader(
      { marginX, top: 9, width },
      { text: companyName, size: 9, color: '#ffffff' },
      { text: 'MEMORIAL DESCRITIVO', size: 8, color: '#dfeef2', letterSpacing: 1 },
    );
  // All that stays the same from page to page. The page number and the count are known only while
  // rendering and are added then.
  const footer = {
    marginX,
    top: 6,
    width,
    rule: { thickness: 0.5, color: '#d8dee9' },
    gap: 3,
    color: muted,
    left: `${companyName}  ·  Doc. ${documentNumber}`,
    middle: technicalSupportNotice,
    pageWord: 'Pág.',
  } as const;
  return {
    background: () => buildBackground(letterhead, bands),
    header: letterhead ? undefined : buildHeader,
    // The count includes the cover, so the first page with a footer is number 2.
    footer: (page, pageCount) => buildPageFooter(footer, page, pageCount),
  };
}
