/*
 * Lays the SIGEF memorial out as an A4 PDF with react-pdf. `buildMemorialSigefDocument` demands
 * the required facts and returns the element tree; the component then turns the vertices into rows
 * of finished text and chooses where they go. A short table follows the perimeter on the running
 * page, a longer one is split into blocks on pages of their own, and the closing comes after the
 * last row either way. The sizes at the foot of the code serve both the styles and the fitting of
 * vertex labels.
 */
import { Document, Page, StyleSheet, Text, View } from '@react-pdf/renderer';
import { Fragment, type ReactNode } from 'react';
import { formatDeclaredArea } from '../core/declaredArea';
import type { DocumentContext } from '../core/documentContext';
import { formatArea, formatCoordinate, formatDistance, formatTextOrDash, trimOrEmpty } from '../core/format';
import type { CompanyInfo, PropertyInfo, SigefData } from '../core/records';
import { formatSigefHeights } from '../core/vertexSources';
import { splitListedWord } from '../print/blocks';
import { findCompanyLogo, technicalSupportNotice } from '../print/companyIdentity';
import { Picture } from '../print/componentPdf';
import { computeContentWidth } from '../print/pageUtils';
import { nameCompany } from '../print/reportFacts';
import { fitText } from '../print/sheetText';
import {
  buildPerimeterDescription,
  formatPlaceAndDate,
  formatSigefCoordinateSystem,
  getSigefVertexLabel,
  tellSigefOrigin,
} from './memorialSigef';
import {
  checkMemorialSigefReadiness,
  findPositioningMethod,
  requireMemorialSigefReadiness,
} from './memorialSigefReadiness';

/** Raises `MemorialSigefPendingError` while required facts are missing. */
export function buildMemorialSigefDocument(context: DocumentContext, provided?: Partial<SigefData>) {
  // Called ahead of the JSX, so the error reaches the caller directly and not in the middle of
  // rendering.
  requireMemorialSigefReadiness(context, provided);
  return <MemorialSigefDocument context={context} provided={provided} />;
}

/**
 * A block isn't allowed to break, so it must fit on one page. A row takes 8.6 × 1.5 + 2 × 4 + 0.6
 * = 21.5 points, 28 rows about 602; title, head and margins add about 70. That stays within the
 * 742 points an A4 page keeps between its paddings, and larger type or padding means counting
 * again.
 */
const coordinateBlockSize = 28;
/** A longer table begins on a page of its own. */
const largestTableInText = 12;

interface MemorialSigefDocumentProps {
  context: DocumentContext;
  /**
   * Facts given beside the context; they matter only to the readiness check, which yields the
   * positioning method.
   */
  provided?: Partial<SigefData>;
}

/**
 * Doesn't demand the required facts itself: whoever renders it directly, without
 * `buildMemorialSigefDocument`, gets dashes for several of the blank ones.
 */
export function MemorialSigefDocument({ context, provided }: MemorialSigefDocumentProps) {
  const { imovel, empresa } = context;
  const companyName = nameCompany(empresa);
  const propertyName = formatTextOrDash(imovel.nomeImovel);
  // The opening sentence is split off so that it can be tied to the section's title, while the
  // sentences for the sides flow on over pages.
  const [opening, ...sides] = buildPerimeterDescription(context);
  const rows = listCoordinateRows(context);
  // An empty list means that the table stays in the text: 12 rows do, 13 move to pages of their
  // own. Both places below test this list, so table and closing are printed once.
  const ownPages = rows.length > largestTableInText ? groupBlocksByPage(rows) : [];
  // One element serves all the pages; its parts are `fixed`, so they also repeat when a page's
  // content runs over.
  const frame = <PageFrame companyName={companyName} propertyName={propertyName} />;
  return (
    <Document title={`Memorial Descritivo — ${propertyName}`} author={companyName} language="pt-BR">
      <Page size="A4" style={styles.page}>
        {frame}
        <View style={styles.masthead}>
          <Text style={styles.eyebrow}>DOCUMENTO TÉCNICO DE APOIO</Text>
          <CompanyMark company={empresa} name={companyName} />
        </View>
        <Text style={styles.title}>Memorial Descritivo</Text>
        <Text style={styles.subtitle}>Padrão INCRA / SIGEF</Text>
        <Text style={styles.propertyLine}>{`${propertyName} — ${nameMunicipality(imovel)}`}</Text>
        <View style={styles.goldRule} />

        <Identification property={imovel} />
        <TopographicData context={context} provided={provided} />

        <Section title="DESCRIÇÃO DO PERÍMETRO" first={<Text style={styles.opening}>{opening}</Text>}>
          {sides.map((sentence, i) => (
            <Text key={i} style={styles.paragraph}>
              {sentence}
            </Text>
          ))}
        </Section>

        {ownPages.length === 0 && (
          <>
            <CoordinateBlock rows={rows} />
            <Closing context={context} />
          </>
        )}
      </Page>
      {/* Several Page elements: at the end of each printed page the renderer lays out the rest of a Page anew, which makes long tables slow. */}
      {ownPages.map((blocks, i) => (
        <Page key={i} size="A4" style={styles.page}>
          {frame}
          {blocks.map((block) => (
            <CoordinateBlock key={block[0]!.index} rows={block} />
          ))}
          {i === ownPages.length - 1 && <Closing context={context} />}
        </Page>
      ))}
    </Document>
  );
}

interface PageFrameProps {
  companyName: string;
  propertyName: string;
}

/**
 * Head and footer are placed absolutely and take no room in the flow, so the page's paddings have
 * to keep the text clear of them. Names are cut to a number of letters to stay within their share
 * of the line. The first page prints a blank in the running head because the masthead already
 * shows company and property there.
 */
function PageFrame({ companyName, propertyName }: PageFrameProps) {
  return (
    <>
      <View fixed style={styles.runningHead}>
        <Text
          style={styles.runningLeft}
          render={({ pageNumber }) => (pageNumber > 1 ? cutText(companyName, 44) : ' ')}
        />
        <Text
          style={styles.runningRight}
          render={({ pageNumber }) =>
            pageNumber > 1 ? `MEMORIAL DESCRITIVO · ${cutText(propertyName, 52)}` : ' '
          }
        />
      </View>
      <View fixed style={styles.footer}>
        <Text>{cutText(companyName, 48)}</Text>
        <Text style={styles.notice}>{technicalSupportNotice}</Text>
        <Text
          render={({ pageNumber, totalPages }) =>
            `Página ${pageNumber}${totalPages ? ` de ${totalPages}` : ''}`
          }
        />
      </View>
    </>
  );
}

function CompanyMark({ company, name }: { company: CompanyInfo; name: string }) {
  // The name is hidden only when there is a logo and `mostrarNomeComLogo` is exactly false; an
  // unset flag shows it, and without a logo the flag has no effect. The line of trades appears
  // when the company record has no name of its own.
  const logo = findCompanyLogo(company);
  return (
    <View style={styles.companyMark}>
      {logo && <Picture src={logo} style={styles.logo} />}
      {(!logo || company.mostrarNomeComLogo !== false) && <Text style={styles.company}>{name}</Text>}
      {!trimOrEmpty(company.nomeEmpresa) && (
        <Text style={styles.companyLine}>Georreferenciamento · Topografia</Text>
      )}
    </View>
  );
}

/** The title never stands alone at a page's end: `first` stays with it. */
function Section({ title, first, children }: { title: string; first?: ReactNode; children?: ReactNode }) {
  // `wrap={false}` keeps the contents of the inner view on one page. Without `first` that means
  // all the children, which suits short sections only. With `first`, the children stand outside
  // and may run over pages, so a long section has to pass its opening piece this way.
  return (
    <>
      <View style={styles.section} wrap={false}>
        <SectionTitle>{title}</SectionTitle>
        {first ?? children}
      </View>
      {first !== undefined && children}
    </>
  );
}

function SectionTitle({ children }: { children: string }) {
  return (
    <>
      <Text style={styles.sectionTitle}>{children}</Text>
      <View style={styles.sectionRule} />
    </>
  );
}

function Row({ children }: { children: ReactNode }) {
  return <View style={styles.row}>{children}</View>;
}

/**
 * The label has a fixed width and the value takes the rest, so values line up down the page. A
 * plain fact fills half a row, a full one the whole.
 */
function Fact({ label, value, full = false }: { label: string; value: string; full?: boolean }) {
  return (
    <View style={full ? styles.fullFact : styles.fact}>
      <Text style={styles.label}>{label.toUpperCase()}</Text>
      <Text style={styles.value}>{breakLists(value)}</Text>
    </View>
  );
}

/** Lets a line end within owners or registrations typed without blanks: the renderer would run them off the paper. */
function breakLists(text: string): ReactNode {
  // The lookbehind cuts after each blank and leaves it on the word before, so the pieces put
  // together give the text unchanged: "Sítio Novo" becomes "Sítio " and "Novo". Between the parts
  // of a listed word goes a blank of 0.1 point, a place where the line may end that is too small
  // to be seen.
  return text.split(/(?<=\s)/).map((word, at) => (
    <Fragment key={at}>
      {splitListedWord(word).map((piece, i) => (
        <Fragment key={i}>
          {i > 0 && <Text style={styles.hiddenBlank}> </Text>}
          {piece}
        </Fragment>
      ))}
    </Fragment>
  ));
}

const nameMunicipality = ({ municipio, uf }: PropertyInfo) =>
  `${formatTextOrDash(municipio)}/${formatTextOrDash(uf)}`;

function Identification({ property }: { property: PropertyInfo }) {
  // No `first` is passed, so the whole block stays on one page. The first three rows are always
  // there, with dashes for blank facts; the INCRA code and the type of service get a row only when
  // given.
  return (
    <Section title="IDENTIFICAÇÃO DO IMÓVEL">
      <Row>
        <Fact label="Imóvel" value={formatTextOrDash(property.nomeImovel)} />
        <Fact label="Proprietário" value={formatTextOrDash(property.proprietario)} />
      </Row>
      <Row>
        <Fact label="CPF / CNPJ" value={formatTextOrDash(property.cpfCnpj)} />
        <Fact label="Matrícula" value={formatTextOrDash(property.matricula)} />
      </Row>
      <Row>
        <Fact label="Município / UF" value={nameMunicipality(property)} />
        <Fact label="Comarca" value={formatTextOrDash(property.comarca)} />
      </Row>
      {trimOrEmpty(property.codigoIncra) && (
        <Row>
          <Fact full label="Código INCRA" value={trimOrEmpty(property.codigoIncra)} />
        </Row>
      )}
      {trimOrEmpty(property.tipoServico) && (
        <Row>
          <Fact full label="Tipo de Serviço" value={trimOrEmpty(property.tipoServico)} />
        </Row>
      )}
    </Section>
  );
}

function TopographicData({ context, provided }: MemorialSigefDocumentProps) {
  const declared = trimOrEmpty(context.imovel.areaDeclared);
  // Asks for the readiness again because only the context and the given facts are passed down, not
  // the result of the earlier check.
  const method = findPositioningMethod(checkMemorialSigefReadiness(context, provided));
  return (
    <Section title="DADOS TOPOGRÁFICOS">
      <Row>
        <Fact label="Área calculada" value={formatArea(context.area)} />
        <Fact label="Perímetro" value={formatDistance(context.perimeter)} />
      </Row>
      <Row>
        <Fact full label="Sistema de Coord." value={formatSigefCoordinateSystem(context.coordSystem)} />
      </Row>
      {(declared || method) && (
        <Row>
          {declared && <Fact label="Área declarada" value={formatDeclaredArea(declared, context.area)} />}
          {method && <Fact label="Método Posic." value={method} />}
        </Row>
      )}
    </Section>
  );
}

/**
 * A table row with its numbers already written as text, so that the blocks only have to place
 * them.
 */
interface CoordinateRow {
  /**
   * The place in the whole table, not in the block: it tells the first block from the rest and
   * sets the striping.
   */
  index: number;
  label: string;
  e: string;
  n: string;
  height: string;
}

function listCoordinateRows(context: DocumentContext): CoordinateRow[] {
  // The heights are written for all vertices in one call and matched to them by index, so the list
  // must keep the vertices' order and length.
  const heights = formatSigefHeights(context.vertices);
  return context.vertices.map(({ e, n }, index) => ({
    index,
    label: getSigefVertexLabel(context, index),
    e: formatCoordinate(e),
    n: formatCoordinate(n),
    height: heights[index]!,
  }));
}

/** The rows of one page under a head of their own; the first block bears the section's title. */
function CoordinateBlock({ rows }: { rows: readonly CoordinateRow[] }) {
  // Blocks after the first hold rows with higher indexes and so get the head without the title.
  const isFirst = rows[0]?.index === 0;
  // A block that doesn't fit in what is left of the page moves to the next one whole, so rows
  // never stand without their head. The shading follows the table's index and carries on from
  // block to block. Each label gets its own font size, fitted to the width of its column.
  return (
    <View wrap={false} style={isFirst ? styles.section : styles.nextBlock}>
      {isFirst && <SectionTitle>QUADRO DE COORDENADAS DOS VÉRTICES</SectionTitle>}
      <View style={styles.tableHead}>
        <Text style={styles.vertexHead}>Vértice</Text>
        <Text style={styles.numberHead}>E (m)</Text>
        <Text style={styles.numberHead}>N (m)</Text>
        <Text style={styles.numberHead}>Alt. (m)</Text>
      </View>
      {rows.map(({ index, label, e, n, height }) => (
        <View key={index} style={index % 2 === 1 ? styles.shadedRow : styles.tableRow}>
          <Text
            style={[
              styles.vertexCell,
              { fontSize: fitText(label, vertexTextWidth, { size: tableTextSize, bold: true }).size },
            ]}
          >
            {label}
          </Text>
          <Text style={styles.numberCell}>{e}</Text>
          <Text style={styles.numberCell}>{n}</Text>
          <Text style={styles.numberCell}>{height}</Text>
        </View>
      ))}
    </View>
  );
}

function Closing({ context }: { context: DocumentContext }) {
  // The section is kept whole, so the signature line can't be parted from the name below it. Blank
  // registrations print a dash here, whereas the text memorial leaves them out.
  const { imovel, vertices } = context;
  const placeAndDate = formatPlaceAndDate(imovel);
  const origin = tellSigefOrigin(vertices);
  return (
    <Section title="RESPONSÁVEL TÉCNICO">
      <View style={styles.signature}>
        {origin && <Text style={styles.place}>{origin}</Text>}
        {placeAndDate && <Text style={styles.place}>{placeAndDate}</Text>}
        <View style={styles.signatureLine} />
        <Text style={styles.technician}>{formatTextOrDash(imovel.tecnico)}</Text>
        <Text style={styles.role}>Responsável Técnico</Text>
        <Text style={styles.registrations}>
          {`CREA/CFT: ${formatTextOrDash(imovel.crea)}    ·    ART/TRT: ${formatTextOrDash(imovel.art)}`}
        </Text>
      </View>
    </Section>
  );
}

/** The blocks of rows that stand on each page: a short last one joins the one before. */
function groupBlocksByPage(rows: readonly CoordinateRow[]): CoordinateRow[][][] {
  const pages: CoordinateRow[][][] = [];
  for (let start = 0; start < rows.length; start += coordinateBlockSize) {
    const block = rows.slice(start, start + coordinateBlockSize);
    // True for the block that reaches the end of the rows, whether it is full or not.
    const isLast = start + coordinateBlockSize >= rows.length;
    const pageBefore = pages.at(-1);
    // For 60 rows the blocks are 28, 28 and 4, and the pages [28] and [28, 4]. A last block too
    // tall for the space left is still carried over whole, because blocks don't break. A table
    // with a single block has no page before it and opens its own.
    if (isLast && pageBefore) pageBefore.push(block);
    else pages.push([block]);
  }
  return pages;
}

export function cutText(text: string, longest: number): string {
  // The ellipsis counts towards the limit: "abcdefgh" cut to 5 gives "abcd…". Blanks before it are
  // trimmed, so the result can be shorter still.
  return text.length > longest ? `${text.slice(0, longest - 1).trimEnd()}…` : text;
}

const colors = {
  primary: '#14304a',
  accent: '#a67c2e',
  ink: '#1f2937',
  muted: '#6b7280',
  hair: '#d9e1e8',
  soft: '#f4f7f9',
  white: '#ffffff',
} as const;

/**
 * Used for the page's padding, for the side offsets of running head and footer and for the width
 * of the label column; those would drift apart if one had a number of its own.
 */
const pageMargin = 48;
/**
 * The fitting of labels starts from the same size that the body cells use.
 */
const tableTextSize = 8.6;
const cellPadding = 6;
/** Of the table's width, in percent: three columns of numbers follow the vertex's name. */
const vertexColumnShare = 22;
/**
 * (100 - 22) / 3 = 26 percent each, so that the four columns fill the table exactly.
 */
const numberColumnShare = (100 - vertexColumnShare) / 3;
/**
 * The room for a label's text: the table is about 595 - 2 × 48 = 499 points wide, of which 22
 * percent is 110, less 6 of padding on either side, so about 98.
 */
const vertexTextWidth = (vertexColumnShare / 100) * computeContentWidth(pageMargin) - 2 * cellPadding;

/** Every font size states its own line height: the renderer inherits it in points, not as a factor. */
const sized = (fontSize: number, lineHeight = 1.5) => ({ fontSize, lineHeight });
/**
 * react-pdf brings no Arial of its own. The font must be registered before rendering, with a bold
 * face for this and an italic one for the footer's notice.
 */
const bold = { fontFamily: 'Arial', fontWeight: 700 } as const;
const row = { flexDirection: 'row' } as const;
/**
 * The hairline belongs to the row's height, so it counts in the sum that limits a block's size.
 */
const tableRow = { ...row, borderBottomWidth: 0.6, borderBottomColor: colors.hair } as const;
const vertexColumn = { width: `${vertexColumnShare}%`, paddingHorizontal: cellPadding } as const;
/**
 * Right alignment brings the digits of a column under each other.
 */
const numberColumn = {
  width: `${numberColumnShare}%`,
  paddingHorizontal: cellPadding,
  textAlign: 'right',
} as const;
const headCell = { ...bold, ...sized(8), color: colors.white, paddingVertical: 5 } as const;
/**
 * Line height and vertical padding set the height of a row; raising either may make a full block
 * too tall for its page.
 */
const bodyCell = { ...sized(tableTextSize), color: colors.ink, paddingVertical: 4 } as const;
const paragraph = { ...sized(9.5, 1.4), textAlign: 'justify' } as const;

/**
 * Where shared pieces are spread, the later key wins: `vertexCell` takes `bodyCell` and then sets
 * its own color over the ink. Styles that name no font size, such as `value` and `place`, inherit
 * the page's 9.5. The footer starts at 798, ten points below where the text area ends (842 - 54 =
 * 788), and the running head at 22 ends near 33, above the text at 46. Changing the page's
 * paddings means checking both.
 */
const styles = StyleSheet.create({
  page: {
    paddingTop: 46,
    paddingBottom: 54,
    paddingHorizontal: pageMargin,
    fontFamily: 'Arial',
    ...sized(9.5),
    color: colors.ink,
  },
  masthead: { ...row, justifyContent: 'space-between', alignItems: 'flex-end' },
  eyebrow: { ...bold, ...sized(7.5), letterSpacing: 1.6, color: colors.muted },
  companyMark: { alignItems: 'flex-end', maxWidth: 260 },
  logo: { height: 26, maxWidth: 160, objectFit: 'contain', objectPosition: 'right', marginBottom: 3 },
  company: { ...bold, ...sized(9.5), color: colors.primary, textAlign: 'right' },
  companyLine: { ...sized(7.5), color: colors.muted, textAlign: 'right' },
  title: {
    fontFamily: 'Times-Bold',
    ...sized(24, 1.15),
    color: colors.primary,
    marginTop: 10,
    letterSpacing: 0.5,
  },
  subtitle: { ...sized(9), color: colors.muted, marginTop: 4 },
  propertyLine: { ...bold, ...sized(10.5), marginTop: 6 },
  goldRule: { marginTop: 8, height: 2, width: 96, backgroundColor: colors.accent },
  section: { marginTop: 18 },
  sectionTitle: { ...bold, ...sized(10.5), color: colors.primary, letterSpacing: 0.8 },
  sectionRule: { marginTop: 3, height: 1.6, width: 46, backgroundColor: colors.accent },
  row: { ...row, marginTop: 6 },
  fact: { ...row, width: '50%', paddingRight: 10 },
  fullFact: { ...row, width: '100%', paddingRight: 10 },
  label: { ...bold, width: 98, ...sized(7.6), color: colors.muted, letterSpacing: 0.4, paddingTop: 1.7 },
  value: { flex: 1 },
  hiddenBlank: { fontSize: 0.1 },
  opening: { ...paragraph, marginTop: 8 },
  paragraph: { ...paragraph, marginTop: 6 },
  nextBlock: { marginTop: 12 },
  tableHead: { ...row, marginTop: 10, backgroundColor: colors.primary },
  vertexHead: { ...vertexColumn, ...headCell },
  numberHead: { ...numberColumn, ...headCell },
  tableRow,
  shadedRow: { ...tableRow, backgroundColor: colors.soft },
  vertexCell: { ...vertexColumn, ...bodyCell, ...bold, color: colors.primary },
  numberCell: { ...numberColumn, ...bodyCell },
  signature: { marginTop: 34, alignItems: 'center' },
  place: { marginBottom: 22 },
  signatureLine: { width: 300, borderTopWidth: 0.9, borderTopColor: colors.ink },
  technician: { ...bold, ...sized(11), marginTop: 5, maxWidth: 320, textAlign: 'center' },
  role: { ...sized(8.5), color: colors.muted, marginTop: 1 },
  registrations: { ...sized(8.5), marginTop: 3, textAlign: 'center' },
  runningHead: {
    ...row,
    position: 'absolute',
    top: 22,
    left: pageMargin,
    right: pageMargin,
    justifyContent: 'space-between',
    ...sized(7.5),
    color: colors.muted,
  },
  runningLeft: { width: '36%' },
  runningRight: { width: '62%', textAlign: 'right' },
  footer: {
    ...row,
    position: 'absolute',
    top: 798,
    left: pageMargin,
    right: pageMargin,
    justifyContent: 'space-between',
    paddingTop: 4,
    borderTopWidth: 0.6,
    borderTopColor: colors.accent,
    ...sized(7),
    color: colors.muted,
  },
  notice: { fontStyle: 'italic' },
});
