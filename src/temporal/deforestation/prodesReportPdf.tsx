/*
 * Builds the whole deforestation report as a react-pdf document: a cover, then A4 pages of
 * numbered chapters. The input is first condensed into one report object, which the cover and each
 * chapter read, so their figures agree. A table of pages sets both the order and the numbers of
 * the chapters, and the page with the yearly panels drops out when there are fewer than two
 * highlighted years. The map, panel and chronology chapters are laid out here, the others are
 * imported.
 */
import { Document, Page, Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { coverHectares, formatReportHa, shortHectares } from '../../core/format';
import { prodesYearStrokeColor } from '../../core/prodesYears';
import {
  boldFace,
  cutToWidth,
  formatFixed,
  pulsePalette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../print/pulseKit';
import {
  KeyFigure,
  Overline,
  ReportCard,
  ReportFooter,
  reportCardWidth,
  reportContentWidth,
  reportCoverColors,
  reportStyles,
  SectionHeader,
  Swatch,
} from '../reportParts/reportBlocksPdf';
import { CumulativeCurve, mainMapHeight, YearChips } from '../reportParts/reportChartsPdf';
import { CoverBox, CoverChips, CoverFigures, ReportCover } from '../reportParts/reportCoverPdf';
import { PropertyMapFigure } from '../reportParts/reportMapPdf';
import { YearBarsChart } from '../reportParts/yearBarsPdf';
import {
  describeProdesReport,
  describeReach,
  describeTrend,
  formatIsoDay,
  listAnswered,
  type ProdesReportDocument,
  type ProdesReportInput,
} from './describeProdesReport';
import { DeterSection, EmbargoSection } from './prodesAlertsPdf';
import { type ReportProps, type SectionProps, UndatedNote } from './prodesPartsPdf';
import { PradSection } from './prodesPlanPdf';
import { LegalSection, TypeSection, YearTableSection } from './prodesSectionsPdf';
import { hasUndated } from './prodesVerdict';

const c = pulsePalette;

/**
 * All chapters take the same props, so that a page can render whatever its list holds. A chapter
 * needing more data has to get it through the report object.
 */
type Chapter = (props: SectionProps) => ReactNode;

/** The chapters in the order of their numbers. Each list begins a new page. */
const pages: readonly (readonly Chapter[])[] = [
  [MapSection],
  [YearPanels],
  [ChronologySection],
  [LegalSection, TypeSection],
  [YearTableSection],
  [EmbargoSection, DeterSection],
  [PradSection],
];

/** A chapter has the same number in every report, even when one before it is left out. */
const numberOf = (chapter: Chapter) => String(pages.flat().indexOf(chapter) + 1).padStart(2, '0');

/** The chapter that compares years is left out when there is only one. */
const hasYearPanels = ({ highlights }: ProdesReportDocument) => highlights.length >= 2;
/**
 * Looks only at the first chapter of each list. That suffices while the yearly panels have a page
 * to themselves; a chapter listed after them would vanish along with them.
 */
const listPages = (report: ProdesReportDocument) =>
  pages.filter(([chapter]) => chapter !== YearPanels || hasYearPanels(report));

/** What public sources say of deforestation, embargoes and alerts on a property, year by year. */
export function buildProdesReportDocument(input: ProdesReportInput) {
  // Described once for the whole document. Cover, page list and chapters all share this result.
  const report = describeProdesReport(input);
  return (
    <Document
      title={`Relatório de Desmatamento — ${report.title}`}
      author="Velunor"
      creator="Velunor Lumbrava"
      subject="PRODES/INPE, embargos IBAMA e alertas DETER incidentes sobre o imóvel"
      language="pt-BR"
    >
      <Cover report={report} />
      {listPages(report).map((chapters, page) => (
        <Page key={page} size="A4" style={reportStyles.page}>
          <ReportFooter
            address={report.appAddress}
            name={`Relatório ${report.reportNumber}`}
            closing="dados públicos oficiais · não substitui laudo ou certidão"
          />
          {chapters.map((Chapter) => {
            // The number is looked up by the identity of the function in the full table, not in
            // the pages actually shown. So the chronology is "03" even when chapter 02 is left
            // out. A function that isn't in the table would get "00".
            const num = numberOf(Chapter);
            return <Chapter key={num} num={num} report={report} />;
          })}
        </Page>
      ))}
    </Document>
  );
}

/**
 * The cover stands outside the table of pages and therefore has no chapter number. It prints
 * figures that the analysis has already limited: the share of the property never exceeds 100, even
 * if overlapping polygons add up to more than its area.
 */
function Cover({ report }: ReportProps) {
  const { coverSatellite, property, classification, title, place, analysis, wereEmbargoesRead } = report;
  const { firstYear, lastYear, totalDeforestedHa, pctDeforested, embargos } = analysis;
  // A single year stands alone, since "2005–05" would read as a month.
  const end = lastYear === null || lastYear === firstYear ? '' : `–${String(lastYear).slice(-2)}`;
  // Clearings from 2008 to 2021 give "2008–21", those of 2019 alone give "2019". The dash stands
  // for a property without a dated clearing, which may still have undated ones.
  const period = firstYear === null ? '—' : `${firstYear}${end}`;
  // Says which years the consulted base covers, which differs from the period above it: that one
  // spans only the years with clearings on this property. The sentence explaining the period is
  // left out when no period is printed, and the whole note when there is no reach to state.
  const reach = describeReach(report.context.collection);
  // An empty label falls back as well as a missing one, because of the "||". The notes use the
  // shorter "CAR" instead, as their line is cut to a width.
  const source = property.sourceLabel || 'Cadastro rural';
  // Zero embargoes are printed as "0" only if the embargo source was read; otherwise a dash shows
  // that the answer is unknown. Embargoes that were found are counted in either case. The share of
  // the property is highlighted above 20, so exactly 20% is not.
  return (
    <ReportCover
      picture={coverSatellite?.dataUrl}
      reportNumber={report.reportNumber}
      issuedOn={report.issuedOn}
      top={356}
      kind="RELATÓRIO DE DESMATAMENTO E EMBARGOS"
      title={title}
      notes={[
        [...listAnswered(report), cutToWidth(property.sourceLabel || 'CAR', 130, { size: 6.6 })].join(' · '),
        'Documento informativo — não substitui certidão oficial',
      ]}
    >
      <CoverChips place={place} code={property.code} source={source} />
      <CoverBox
        tone={classification.tone}
        overline="CLASSIFICAÇÃO DO IMÓVEL"
        title={classification.title}
        text={classification.summary}
      />
      <CoverFigures
        hotColor="#FCA5A5"
        figures={[
          { label: 'ÁREA DO IMÓVEL', value: coverHectares(analysis.propertyAreaHa), unit: 'ha' },
          {
            label: 'DESMATADO (PRODES)',
            value: coverHectares(totalDeforestedHa),
            unit: 'ha',
            isHot: totalDeforestedHa > 0,
          },
          {
            label: '% DO IMÓVEL',
            value: formatFixed(pctDeforested, 1),
            unit: '%',
            isHot: pctDeforested > 20,
          },
          { label: 'PERÍODO', value: period },
          {
            label: 'EMBARGOS',
            value: embargos.length === 0 && !wereEmbargoesRead ? '—' : String(embargos.length),
            isHot: embargos.length > 0,
          },
        ]}
      />
      {reach && (
        <Text style={{ ...sized(7, 1.4), color: reportCoverColors.muted, marginTop: 8 }}>
          {`${firstYear === null ? '' : 'Período: anos com desmatamento registrado no imóvel. '}A base PRODES consultada tem ${reach}.`}
        </Text>
      )}
    </ReportCover>
  );
}

/**
 * The first numbered chapter: the map of all years, its legend and the key totals.
 */
function MapSection({ num, report }: SectionProps) {
  const { analysis, layers, propertyGeometry, satellite } = report;
  // The polygon count and the cleared area include clearings without a year, so they can exceed
  // what the map by year shows. The remainder is floored at zero: on a property of 100 ha,
  // overlapping clearings that sum to 104 ha leave 0, not −4.
  const { years, supressaoPolygons, distinctYears, totalDeforestedHa, remainingHa } = analysis;
  // Uses the same test as the page list, so the closing note about the absent chapter appears
  // exactly when that chapter is left out.
  const hasPanels = hasYearPanels(report);
  // The second argument for the map height depends on the lines that follow the map: 12 at the
  // least, 28 with the note on undated clearings, and 14 more with the note on the absent chapter,
  // so at most 42. Below the map there are three cases: chips for dated years, a sentence when
  // nothing was cleared, and neither of them when all clearings are undated, since "no polygon"
  // would then be false.
  return (
    <>
      <SectionHeader
        num={num}
        title="Mapa do desmatamento por ano"
        chip={<ToneChip tone="info" label="PRODES/INPE" />}
      />
      <PropertyMapFigure
        propertyGeometry={propertyGeometry}
        satellite={satellite}
        features={layers.main}
        mapId="hero"
        width={reportContentWidth}
        height={mainMapHeight(years.length, (hasUndated(analysis) ? 28 : 12) + (hasPanels ? 0 : 14))}
        imageryAttribution={report.basemapSource}
      />
      <View style={{ marginTop: 8 }}>
        {years.length > 0 ? (
          <YearChips years={years} columns={6} />
        ) : (
          supressaoPolygons === 0 && (
            <Text style={{ ...sized(8.5), color: c.muted }}>
              Nenhum polígono de desmatamento PRODES incide sobre o imóvel.
            </Text>
          )
        )}
        <UndatedNote analysis={analysis}>não aparecem no mapa por ano</UndatedNote>
      </View>
      <ReportCard isWhole style={{ marginTop: 4, paddingVertical: 9 }}>
        <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
          <KeyFigure label="POLÍGONOS" value={String(supressaoPolygons)} />
          <KeyFigure label="ANOS DISTINTOS" value={String(distinctYears)} />
          <KeyFigure
            label="ÁREA DESMATADA"
            value={coverHectares(totalDeforestedHa)}
            unit="ha"
            color={totalDeforestedHa > 0 ? c.danger : c.ok}
          />
          {/* Not "vegetation": the property less its clearings may be pasture as well as forest. */}
          <KeyFigure
            label="REMANESCENTE"
            value={coverHectares(remainingHa)}
            unit="ha"
            foot="imóvel menos PRODES; não é medida de vegetação"
          />
        </View>
      </ReportCard>
      {!hasPanels && (
        <Text style={{ ...sized(7, 1.4), color: c.faint, marginTop: 4 }}>
          {`O capítulo ${numberOf(YearPanels)} compara anos entre si: ele só existe com desmatamento em dois anos ou mais.`}
        </Text>
      )}
    </>
  );
}

/**
 * Used for the panel, the map in it and the empty filler alike; with differing widths the columns
 * would no longer line up.
 */
const panelWidth = 165;
/**
 * Four highlights leave a remainder of 1, hence (3 − 1) % 3 = 2 fillers. Six leave 0, and the
 * outer remainder turns 3 into 0, which avoids a whole row of empty panels.
 */
const panelsInRow = 3;

/**
 * One small map for each highlighted year, all of the same property, so that the years can be
 * compared by eye. This chapter is rendered only with two highlights or more.
 */
function YearPanels({ num, report }: SectionProps) {
  const { analysis, highlights, propertyGeometry, satellite } = report;
  // Begins with a space because it is appended directly to the closing sentence. It is empty when
  // every year has a panel.
  const more =
    analysis.years.length > highlights.length
      ? ` Mostrando os ${highlights.length} anos de maior área; os demais constam na tabela e na legenda do mapa geral.`
      : '';
  // Empty panels fill up the last row, so that its panels stand under those above.
  const fillers = (panelsInRow - (highlights.length % panelsInRow)) % panelsInRow;
  // The row spreads its children to both edges, so without fillers a last row of two would leave
  // its gap in the middle. Each heading is kept on one page with its map. The features are
  // filtered from the shared list by year, and the map id contains the year, which keeps it
  // distinct from the other panels and from the main map.
  return (
    <>
      <SectionHeader
        num={num}
        title="O imóvel ano a ano"
        chip={<ToneChip tone="info" label={`${highlights.length} ANO(S) EM DESTAQUE`} />}
      />
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap', justifyContent: 'space-between' }}>
        {highlights.map(({ year, areaHa, color, consolidated }) => (
          <View key={year} wrap={false} style={{ width: panelWidth, marginBottom: 12 }}>
            <View style={{ ...pulseStyles.row, alignItems: 'center', marginBottom: 4 }}>
              <Swatch color={color} size={9} />
              <Text style={{ ...boldFace, ...sized(10.5, 1.1), color: c.ink, marginLeft: 5 }}>{year}</Text>
              <Text
                style={{ ...sized(8, 1.1), color: c.muted, marginLeft: 5 }}
              >{`${formatReportHa(areaHa)} ha`}</Text>
              <Text
                style={{
                  ...boldFace,
                  ...sized(7, 1.1),
                  color: consolidated ? c.ok : c.danger,
                  flex: 1,
                  textAlign: 'right',
                }}
              >
                {consolidated ? 'consolidado' : 'pós-2008'}
              </Text>
            </View>
            <PropertyMapFigure
              propertyGeometry={propertyGeometry}
              satellite={satellite}
              features={analysis.mapFeatures
                .filter((feature) => feature.year === year)
                .map(({ rings }) => ({
                  rings,
                  fill: color,
                  fillOpacity: 0.85,
                  stroke: prodesYearStrokeColor(year),
                  strokeWidth: 0.6,
                }))}
              mapId={`mm-${year}`}
              width={panelWidth}
              height={173}
              imageryAttribution={report.basemapSource}
              showChips={false}
            />
          </View>
        ))}
        {Array.from({ length: fillers }, (_, i) => (
          <View key={`filler-${i}`} style={{ width: panelWidth }} />
        ))}
      </View>
      <ReportCard isWhole style={{ paddingVertical: 10 }}>
        <Text style={{ ...sized(8, 1.5) }}>
          {`Cada quadro isola o desmatamento de UM ano sobre o mesmo enquadramento — dá para ver onde a supressão começou e para onde avançou.${more}`}
        </Text>
      </ReportCard>
    </>
  );
}

/**
 * Shows the course of clearing over time from the dated clearings, with a note for those that have
 * no year.
 */
function ChronologySection({ num, report: { analysis } }: SectionProps) {
  const {
    years,
    supressaoPolygons,
    postCutoffHa,
    peakYear,
    peakYearHa,
    recentHa,
    recentFromYear,
    lastImageDate,
    satellites,
  } = analysis;
  // The cards at the foot of the chapter. A single space as foot keeps that line's height where
  // there is nothing to explain. For the newest image, the filter drops the "false" left by an
  // empty satellite list, so no separator dangles. Labels serve as React keys and must differ.
  const facts = [
    {
      label: 'ANO DE PICO',
      value: peakYear === null ? '—' : String(peakYear),
      foot: peakYear === null ? ' ' : `${formatReportHa(peakYearHa)} ha no ano`,
      color: peakYear === null ? c.ink : c.danger,
    },
    {
      label: 'ÚLTIMOS 5 ANOS DA SÉRIE',
      // Clearings without a year may be recent, so the sum isn't known.
      value: recentFromYear === null && supressaoPolygons > 0 ? '—' : `${shortHectares(recentHa)} ha`,
      foot: recentFromYear === null ? ' ' : `de ${recentFromYear} em diante`,
      color: recentHa > 0 ? c.danger : c.ok,
    },
    {
      label: 'IMAGEM MAIS RECENTE',
      value: formatIsoDay(lastImageDate),
      foot: lastImageDate
        ? ['dos polígonos no imóvel', satellites.length > 0 && `Sensores: ${satellites.join(', ')}`]
            .filter(Boolean)
            .join(' · ')
        : ' ',
      color: c.ink,
    },
  ];
  // The bar chart also appears, empty, when nothing was cleared, but is omitted when all clearings
  // are undated: bare axes would then read as "no deforestation". The chip turns to a warning as
  // soon as any area was cleared after the cutoff. The cards are kept together on one page and
  // share the width equally.
  return (
    <>
      <SectionHeader
        num={num}
        title="Cronologia do desmatamento"
        chip={<ToneChip tone={postCutoffHa > 0 ? 'warn' : 'ok'} label={describeTrend(analysis)} />}
      />
      <ReportCard>
        <Overline below={8}>HECTARES DESMATADOS POR ANO — CADA BARRA NA COR DO ANO</Overline>
        {(years.length > 0 || supressaoPolygons === 0) && (
          <YearBarsChart years={years} width={reportCardWidth} height={200} />
        )}
        <UndatedNote analysis={analysis}>não entram na cronologia</UndatedNote>
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={8}>AVANÇO ACUMULADO SOBRE O IMÓVEL</Overline>
        <CumulativeCurve analysis={analysis} width={reportCardWidth} height={126} />
      </ReportCard>
      <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 10 }}>
        {facts.map(({ label, value, foot, color }) => (
          <ReportCard key={label} style={{ flex: 1, paddingVertical: 10 }}>
            <Text style={{ ...boldFace, ...sized(6.6), letterSpacing: 1, color: c.muted, marginBottom: 5 }}>
              {label}
            </Text>
            <Text style={{ ...boldFace, ...sized(17, 1.1), color }}>{value}</Text>
            <Text style={{ ...sized(7), color: c.faint, marginTop: 4 }}>{foot}</Text>
          </ReportCard>
        ))}
      </View>
    </>
  );
}
