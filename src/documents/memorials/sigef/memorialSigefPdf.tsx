/*
 * Builds the SIGEF memorial as a React PDF document. The readiness check runs first and yields the
 * positioning method; the perimeter sentences, the coordinate rows and the running frame are then
 * derived from the same context. A table of up to twelve rows follows the text in the first Page,
 * with the closing after it. A longer one is cut into blocks that get Page elements of their own,
 * and the closing moves behind the last block. Rows keep their position in the survey through this
 * split, and the title and shading of the table depend on it.
 */
import { Document, Page, Text, View } from '@react-pdf/renderer';
import { formatArea, formatCoordinate, formatDistance } from '../../../core/format/format';
import { formatPlace, formatTextOrDash } from '../../../core/format/formatText';
import { splitEvery } from '../../../core/lists';
import { formatDeclaredArea } from '../../../core/memorial/declaredArea';
import type { DocumentContext } from '../../../core/memorial/documentContext';
import type { CompanyInfo, PropertyInfo, SigefData } from '../../../core/records';
import { formatSigefHeights } from '../../../core/survey/vertexHeights';
import { trimOrEmpty } from '../../../core/texts';
import { cutToWidth, fitText } from '../../../print/measureText';
import { Picture } from '../../../print/pdf/componentPdf';
import {
  findCompanyLogo,
  nameCompany,
  technicalSupportNotice,
  writeRegistrations,
} from '../../../print/reportFacts';
import {
  buildPerimeterDescription,
  formatPlaceAndDate,
  formatSigefCoordinateSystem,
  getSigefVertexLabel,
  tellSigefOrigin,
} from './memorialSigef';
import {
  Fact,
  Row,
  runningNames,
  Section,
  SectionTitle,
  styles,
  tableTextSize,
  vertexTextWidth,
} from './memorialSigefBlocksPdf';
import { findPositioningMethod, requireMemorialSigefReadiness } from './memorialSigefReadiness';

/** Raises `MemorialSigefPendingError` while required facts are missing: at once, not when the pages are laid out. */
export const buildMemorialSigefDocument = (context: DocumentContext, provided?: Partial<SigefData>) =>
  MemorialSigefDocument({ context, provided });

/** A longer table begins on a page of its own. */
const largestTableInText = 12;

interface MemorialSigefDocumentProps {
  context: DocumentContext;
  /**
   * Passed on to the readiness check and read nowhere else here.
   */
  provided?: Partial<SigefData>;
}

/**
 * `buildMemorialSigefDocument` calls this as a plain function, so an error from the readiness
 * check reaches its caller directly. Used as a JSX element it would raise only when React renders
 * it. The plain call also means that no hook may be used in this body.
 */
export function MemorialSigefDocument({ context, provided }: MemorialSigefDocumentProps) {
  const { imovel, empresa } = context;
  // Stays ahead of the other steps: it raises for fewer than three vertices or a missing required
  // field, so the code below only meets a survey that can be described. The result is undefined
  // when the analysis holds no value for the method.
  const method = findPositioningMethod(requireMemorialSigefReadiness(context, provided));
  const companyName = nameCompany(empresa);
  const propertyName = formatTextOrDash(imovel.nomeImovel);
  // The first sentence goes to the section as `first`, apart from the others, which become its
  // paragraphs.
  const [opening, ...sides] = buildPerimeterDescription(context);
  const rows = listCoordinateRows(context);
  // An empty list means that the table stays in the text, and the JSX below tests for just that.
  // Twelve rows give an empty list; thirteen give one page with a single block; thirty give one
  // page with blocks of 28 and 2 rows.
  const ownPages = rows.length > largestTableInText ? groupBlocksByPage(rows) : [];
  // One element serves all Page elements. Its views are `fixed`, so the renderer repeats them on
  // every printed page that a Page flows onto.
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
        <Text style={styles.propertyLine}>{`${propertyName} — ${formatPlace(imovel)}`}</Text>
        <View style={styles.goldRule} />

        <Identification property={imovel} />
        <TopographicData context={context} method={method} />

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
 * The names are cut once, outside the `render` callbacks, which run during layout because page
 * numbers are known only then. Page 1 gets a blank in the running head, since the masthead already
 * names the company there. The total is left out of the footer as long as the renderer does not
 * supply it.
 */
function PageFrame({ companyName, propertyName }: PageFrameProps) {
  const cut = (text: string, { width, size }: { width: number; size: number }) =>
    cutToWidth(text, width, { size });
  const company = cut(companyName, runningNames.company);
  // The prefix is cut together with the name, so it uses up part of the width that the name could
  // have.
  const property = cut(`MEMORIAL DESCRITIVO · ${propertyName}`, runningNames.property);
  return (
    <>
      <View fixed style={styles.runningHead}>
        <Text render={({ pageNumber }) => (pageNumber > 1 ? company : ' ')} />
        <Text render={({ pageNumber }) => (pageNumber > 1 ? property : ' ')} />
      </View>
      <View fixed style={styles.footer}>
        <Text>{cut(companyName, runningNames.footer)}</Text>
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

/**
 * The name is printed when there is no logo, and also beside a logo unless `mostrarNomeComLogo` is
 * exactly false: an undefined setting counts as yes. The line about the trade depends on
 * `nomeEmpresa` alone and appears when that is blank, whatever `name` holds.
 */
function CompanyMark({ company, name }: { company: CompanyInfo; name: string }) {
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

/**
 * The first six facts keep their place even when blank, so the pairs stay aligned. The INCRA code
 * and the type of service take a full row each and disappear with it when they are blank or only
 * spaces.
 */
function Identification({ property }: { property: PropertyInfo }) {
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
        <Fact label="Município / UF" value={formatPlace(property)} />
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

/**
 * The last row exists if either the declared area or the method is there, and holds just the facts
 * that are. The declared area is formatted along with the calculated one, so both must come from
 * the same context.
 */
function TopographicData({ context, method }: { context: DocumentContext; method: string | undefined }) {
  const declared = trimOrEmpty(context.imovel.areaDeclared);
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
 * Rendered once per document: after the table in the text, or on the last of the table's own
 * pages. The survey's origin and the place and date are skipped when empty, while the technician's
 * name falls back to a dash so that the signature line has something under it.
 */
function Closing({ context }: { context: DocumentContext }) {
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
        <Text style={styles.registrations}>{writeRegistrations(imovel)}</Text>
      </View>
    </Section>
  );
}

/** Rows of coordinates on one page. */
const blockSize = 28;

/**
 * `index` is the zero-based position in the whole survey, not in the block. It serves as React
 * key, sets the shading and marks the first block. The other fields are ready for print.
 */
interface CoordinateRow {
  index: number;
  label: string;
  e: string;
  n: string;
  height: string;
}

export function listCoordinateRows(context: DocumentContext): CoordinateRow[] {
  // Formatted for all vertices in one call and read by position below, so this list must stay
  // parallel to `context.vertices`.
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
export function CoordinateBlock({ rows }: { rows: readonly CoordinateRow[] }) {
  // Read from the data, so a block need not be told its place: the second block starts at index 28
  // and gets no title. An empty block gets none either. Because `wrap` is false, the renderer
  // moves a block that does not fit to the next page whole, and its head goes with it.
  const isFirst = rows[0]?.index === 0;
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

/** The blocks of rows that stand on each page; the last one, which may be short, joins the one before. */
export function groupBlocksByPage(rows: readonly CoordinateRow[]): CoordinateRow[][][] {
  // Each block starts as a page of its own. With 70 rows the blocks hold 28, 28 and 14, and the
  // result is two pages: one with 28 rows, one with the blocks of 28 and 14.
  const pages = splitEvery(rows, blockSize).map((block) => [block]);
  // A lone page is not taken off, as there would be no page left to receive its rows. A full last
  // block is joined too: 56 rows give one page entry with two blocks.
  const lastBlocks = pages.length > 1 ? pages.pop()! : [];
  // Without rows there is no last page, and the optional call does nothing.
  pages.at(-1)?.push(...lastBlocks);
  return pages;
}
