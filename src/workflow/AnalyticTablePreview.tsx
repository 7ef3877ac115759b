/*
 * Shows the analytic table of a surveyed property on screen: its facts, a table of vertices, a
 * table of sides and the signature block. The four props are joined into one document context, and
 * the figures come from there, while the names and registry entries are read straight from the
 * property's info. The projection facts are worked out separately from the same context. Values
 * pass through the shared formatters, which also settle how a missing one looks.
 */
import { useMemo } from 'react';
import { surveyZone, utmToLatLon } from '../core/coordinates';
import { buildDocumentContext, type DocumentContext } from '../core/documentContext';
import {
  formatConvergence,
  formatCoordinate,
  formatDecimal,
  formatDistance,
  formatLatitudeDmsPrecise,
  formatLongitudeDmsPrecise,
  formatPositiveOrDash,
  formatScaleFactor,
  formatTextOrDash,
  missingMark,
} from '../core/format';
import type { CompanyInfo, MemorialModel, ParsedData, PropertyInfo } from '../core/records';
import { computeCentralMeridian, computeUtmScaleAndConvergence } from '../documents/planGeometry';
import styles from './AnalyticTablePreview.module.css';
import {
  DocumentPage,
  FactList,
  formatPlace,
  PageSection,
  PageTable,
  SignatureBlock,
  type TableColumn,
} from './DocumentPage';

interface AnalyticTablePreviewProps {
  polygon: MemorialModel;
  info: PropertyInfo;
  parsedData: ParsedData;
  companyInfo: CompanyInfo;
}

/**
 * Rows are plain arrays matched to these titles by position: a column added or moved here needs
 * the same change in the cells built from each vertex.
 */
const vertexColumns: TableColumn[] = [
  { title: 'Vértice', kind: 'name' },
  { title: 'E (m)' },
  { title: 'N (m)' },
  { title: 'Alt (m)' },
  { title: 'Latitude' },
  { title: 'Longitude' },
  { title: 'Sol. GNSS' },
  { title: 'PDOP' },
  { title: 'HRMS (m)' },
  { title: 'VRMS (m)' },
];
/**
 * Goes by position too, with four cells for each side. A neighbour left blank, or made of spaces
 * only, gets a phrase instead of the dash used elsewhere.
 */
const sideColumns: TableColumn[] = [
  { title: 'Segmento', kind: 'name' },
  { title: 'Distância' },
  { title: 'Azimute' },
  { title: 'Confrontante', kind: 'text' },
];

export function AnalyticTablePreview({ polygon, info, parsedData, companyInfo }: AnalyticTablePreviewProps) {
  // Built again only when one of the four objects is replaced by another: changing one in place
  // would leave the old figures on the page.
  const context = useMemo(
    () => buildDocumentContext({ polygon, info, parsedData, companyInfo }),
    [polygon, info, parsedData, companyInfo],
  );
  // The area is in square metres. The facts divide it by 10,000 for hectares, so 25,000 m² is
  // shown as 2.5 ha, with four decimals, beside the square metres.
  const { coordSystem, area, perimeter, vertices, segments } = context;
  const projection = describeProjection(context);
  return (
    <DocumentPage
      title="TABELA ANALÍTICA"
      subject={`${formatTextOrDash(info.nomeImovel)} — ${formatPlace(info)}`}
      company={companyInfo}
      defaultCompanyName="Velunor"
      closingNote="Prévia da Tabela Analítica Premium — o PDF (botão acima) é o documento final, em A4 paisagem."
    >
      <PageSection title="Identificação">
        <FactList
          facts={[
            ['Imóvel', formatTextOrDash(info.nomeImovel)],
            ['Proprietário', formatTextOrDash(info.proprietario)],
            ['CPF/CNPJ', formatTextOrDash(info.cpfCnpj)],
            ['Matrícula', formatTextOrDash(info.matricula)],
            ['Município/UF', formatPlace(info)],
            ['Comarca', formatTextOrDash(info.comarca)],
            ['Área', `${formatDecimal(area / 10_000, 4)} ha (${formatDecimal(area, 2)} m²)`],
            ['Perímetro', formatDistance(perimeter)],
            ['Nº de vértices', String(vertices.length)],
            ['Sistema', formatTextOrDash(coordSystem.raw)],
            ['Datum', formatTextOrDash(coordSystem.datum)],
            ['Fuso / MC', projection.zone],
            ['Fator de escala (k)', projection.scaleFactor],
            ['Convergência meridiana', projection.convergence],
            ['Responsável técnico', formatTextOrDash(info.tecnico)],
            ['CREA / CFT', formatTextOrDash(info.crea)],
            ['ART / TRT', formatTextOrDash(info.art)],
          ]}
        />
      </PageSection>
      <PageSection title="Quadro de Coordenadas dos Vértices">
        <p className={styles.hint}>Role a tabela para o lado para ver todas as colunas.</p>
        <PageTable
          minWidth={760}
          columns={vertexColumns}
          rows={vertices.map((vertex) => [
            vertex.label,
            formatCoordinate(vertex.e),
            formatCoordinate(vertex.n),
            formatDecimal(vertex.h, 3),
            formatLatitudeDmsPrecise(vertex.lat),
            formatLongitudeDmsPrecise(vertex.lon),
            formatTextOrDash(vertex.solution),
            formatPositiveOrDash(vertex.pdop, 2),
            formatPositiveOrDash(vertex.hrms, 3),
            formatPositiveOrDash(vertex.vrms, 3),
          ])}
        />
      </PageSection>
      <PageSection title="Quadro de Alinhamentos e Confrontações">
        <PageTable
          minWidth={560}
          columns={sideColumns}
          rows={segments.map((side) => [
            `${side.fromLabel} – ${side.toLabel}`,
            formatDistance(side.distance),
            side.azimuthDMS,
            side.confrontante.trim() || 'Confrontante não informado',
          ])}
        />
      </PageSection>
      <SignatureBlock info={info} company={companyInfo} />
    </DocumentPage>
  );
}

/** Scale factor and convergence at the middle of the property; only UTM has them. */
function describeProjection({ coordSystem, centroid }: DocumentContext) {
  // Returning here keeps coordinates of another projection out of the UTM conversion below, where
  // they would give a plausible but meaningless position. The three facts stay in the list with
  // the missing mark.
  if (coordSystem.projection !== 'UTM') {
    return { zone: missingMark, scaleFactor: missingMark, convergence: missingMark };
  }
  // Zone, meridian and position build on one another: the zone read from the system's text decides
  // both the meridian and how the centroid's easting and northing are understood. UTM zone 22, for
  // example, is centred on 51° west.
  const zone = surveyZone(coordSystem.raw);
  const meridian = computeCentralMeridian(zone);
  const { lat, lon } = utmToLatLon(centroid.e, centroid.n, zone);
  // Both figures change from place to place within a zone, and convergence is zero on the central
  // meridian itself. They therefore hold for the centroid, not exactly for each vertex.
  const { k, convergenceDeg } = computeUtmScaleAndConvergence(lat, lon, meridian);
  return {
    zone: `${zone} · MC ${meridian}°`,
    scaleFactor: formatScaleFactor(k),
    convergence: formatConvergence(convergenceDeg),
  };
}
