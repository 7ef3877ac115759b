/*
 * Lays out the deforestation report as a React PDF element tree, without turning it into bytes.
 * The input is described once, and the resulting report object goes to the cover and to each
 * section, so that their figures come from the same analysis. The cover brings its own page and
 * places its blocks absolutely, while the sections return only their content and need the builder
 * to put a page and footer around it. The cover figures, the year panels and the chronology facts
 * are lists that are mapped to columns of equal width.
 */
import {
  Circle,
  Defs,
  Document,
  LinearGradient,
  Page,
  Path,
  Polyline,
  Rect,
  Stop,
  Svg,
  Text,
  View,
} from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { prodesYearStrokeColor } from '../core/prodesYears';
import { Picture } from '../print/componentPdf';
import {
  boldFace,
  cutToWidth,
  formatFixed,
  monoFace,
  pulsePalette,
  pulseStyles,
  sized,
  ToneChip,
} from '../print/pulseKit';
import type { ProdesClassification } from './prodesAnalysis';
import { CumulativeCurve, PropertyMapFigure, YearBarsChart, YearChips } from './prodesChartsPdf';
import {
  coverTitleSize,
  describeProdesReport,
  formatIsoDay,
  type ProdesReportDocument,
  type ProdesReportInput,
  trendLabels,
} from './prodesReportFacts';
import {
  DeterSection,
  EmbargoSection,
  LegalSection,
  PradSection,
  TypeSection,
  YearTableSection,
} from './prodesSectionsPdf';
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
} from './reportBlocksPdf';

const c = pulsePalette;

/** What public sources say of deforestation, embargoes and alerts on a property, year by year. */
export function buildProdesReportDocument(input: ProdesReportInput) {
  const report = describeProdesReport(input);
  // Each call makes a new page element, so its content starts on a fresh sheet; content that is
  // too long runs on to further sheets, as pages wrap by default. Sections passed together in a
  // fragment share that flow, the second beginning where the first ends.
  const flow = (content: ReactNode) => (
    <Page size="A4" style={reportStyles.page}>
      <ReportFooter
        address={report.appAddress}
        reportNumber={report.reportNumber}
        closing="dados públicos oficiais · não substitui laudo ou certidão"
      />
      {content}
    </Page>
  );
  // The page of year panels is there only from two highlighted years up. Below that the comparison
  // gives false, which React leaves out. The map, year and chronology sections carry their numbers
  // in their own headings, so moving a page here doesn't renumber them.
  return (
    <Document
      title={`Relatório de Desmatamento — ${report.title}`}
      author="Velunor"
      creator="Velunor Lumbrava"
      subject="PRODES/INPE, embargos IBAMA e alertas DETER incidentes sobre o imóvel"
      language="pt-BR"
    >
      <Cover report={report} />
      {flow(<MapSection report={report} />)}
      {report.highlights.length >= 2 && flow(<YearPanels report={report} />)}
      {flow(<ChronologySection report={report} />)}
      {flow(
        <>
          <LegalSection report={report} />
          <TypeSection report={report} />
        </>,
      )}
      {flow(<YearTableSection report={report} />)}
      {flow(
        <>
          <EmbargoSection report={report} />
          <DeterSection report={report} />
        </>,
      )}
      {flow(<PradSection report={report} />)}
    </Document>
  );
}

/**
 * Keyed by the tones of the classification, so a tone added to that type doesn't compile until it
 * has its colours here. The accent fills the disc and colours the overline, the surface is the
 * ground of the box and the edge its border; the last two are dark because the box stands on the
 * dark cover.
 */
const coverSealTones: Record<
  ProdesClassification['tone'],
  { accent: string; surface: string; edge: string }
> = {
  danger: { accent: '#F87171', surface: '#2A1215', edge: '#7F1D1D' },
  warn: { accent: '#FBBF24', surface: '#2A2210', edge: '#92400E' },
  ok: { accent: '#34D399', surface: '#0E241C', edge: '#065F46' },
};

/**
 * A4 in points, 72 to the inch: 210 mm / 25.4 × 72 = 595.28, and 297 mm likewise gives the 841.89
 * of the height. The cover's drawing has the same numbers as its view box, so one unit in it is
 * one point on the page.
 */
const coverWidth = 595.28;
const coverHeight = 841.89;
/**
 * Taken out of the flow, so that the picture and the shade lie on top of each other instead of one
 * below the other. The literal type keeps the position acceptable as a style value.
 */
const wholeCover = { position: 'absolute', top: 0, left: 0, width: coverWidth, height: coverHeight } as const;
/** Large areas without decimals. */
const coverHectares = (areaHa: number) => formatFixed(areaHa, areaHa >= 1000 ? 0 : 1);

interface SectionProps {
  report: ProdesReportDocument;
}

/**
 * Painted from back to front: the satellite picture, the shade with the brand line, then the
 * texts. Later siblings cover earlier ones, so the shade has to stay between the picture and the
 * words. Without a picture the shade alone is the background.
 */
function Cover({ report }: SectionProps) {
  const { coverSatellite, property, classification, title, place } = report;
  // An empty label falls back as well as a missing one. The line at the foot of the cover makes
  // its own choice and writes CAR instead.
  const source = property.sourceLabel || 'Cadastro rural';
  // Opacity of the shade at the top, at 42% of the height and at the bottom. Over a picture it is
  // thinnest at 0.42 × 841.89 = 353.6 points, just above the title block at 356, and grows to 0.97
  // below, so that the texts there stand on an almost solid ground. Without a picture all three
  // are opaque.
  const shades = coverSatellite?.dataUrl ? [0.62, 0.4, 0.97] : [1, 1, 1];
  const white = reportCoverColors.white;
  // The title block hangs from 356 and the closing line stands at 800, which leaves 444 points for
  // the title, chips, classification and figures. Nothing moves the closing line down when the
  // block grows: the limit of four title lines and the shortened chips hold its height back.
  return (
    <Page size="A4" wrap={false} style={{ backgroundColor: '#0B1322', fontFamily: 'Arial', ...sized(8) }}>
      {/* A page that is not broken is only as high as what stands in it. */}
      <View style={{ height: coverHeight }} />
      {coverSatellite?.dataUrl && (
        <Picture src={coverSatellite.dataUrl} style={{ ...wholeCover, objectFit: 'fill' }} />
      )}
      <Svg viewBox={`0 0 ${coverWidth} ${coverHeight}`} style={wholeCover}>
        <Defs>
          <LinearGradient
            id="cover-shade"
            gradientUnits="userSpaceOnUse"
            x1={300}
            x2={300}
            y1={0.001}
            y2={coverHeight}
          >
            <Stop offset={0} stopColor="#0B1322" stopOpacity={shades[0]} />
            <Stop offset={0.42} stopColor="#0B1322" stopOpacity={shades[1]} />
            <Stop offset={1} stopColor="#070D18" stopOpacity={shades[2]} />
          </LinearGradient>
        </Defs>
        <Rect x={0} y={0} width={coverWidth} height={coverHeight} fill="url(#cover-shade)" />
        <Rect x={0} y={0} width={coverWidth} height={4} fill={c.brand} />
      </Svg>
      <View style={{ ...pulseStyles.rowBetween, position: 'absolute', top: 34, left: 44, right: 44 }}>
        <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 8 }}>
          <ProductMark />
          <View>
            <Text style={{ ...boldFace, ...sized(11), letterSpacing: 2.2, color: white }}>VELUNOR</Text>
            <Text style={{ ...sized(6), letterSpacing: 1.6, color: reportCoverColors.muted }}>
              INTELIGÊNCIA TERRITORIAL
            </Text>
          </View>
        </View>
        <View style={{ alignItems: 'flex-end' }}>
          <Text style={{ ...monoFace, fontWeight: 700, ...sized(8.5), color: reportCoverColors.gold }}>
            {report.reportNumber}
          </Text>
          <Text
            style={{ ...sized(7), color: reportCoverColors.muted }}
          >{`Emitido em ${report.issuedOn}`}</Text>
        </View>
      </View>
      <View style={{ position: 'absolute', top: 356, left: 44, right: 44 }}>
        <Text style={{ ...boldFace, ...sized(8.5), letterSpacing: 2.6, color: reportCoverColors.gold }}>
          RELATÓRIO DE DESMATAMENTO E EMBARGOS
        </Text>
        <Text
          style={{
            ...boldFace,
            ...sized(coverTitleSize(title), 1.04),
            color: white,
            marginTop: 10,
            maxLines: 4,
            textOverflow: 'ellipsis',
          }}
        >
          {title}
        </Text>
        <View style={{ ...pulseStyles.row, flexWrap: 'wrap', gap: 7, marginTop: 12 }}>
          {place !== '' && <CoverChip>{cutToWidth(place, 300, { size: 8 })}</CoverChip>}
          {property.code !== '' && <CoverChip mono>{shortenCode(property.code)}</CoverChip>}
          <CoverChip>{cutToWidth(source, 300, { size: 8 })}</CoverChip>
        </View>
        <ClassificationBox classification={classification} />
        <CoverFigures report={report} />
      </View>
      <View style={{ ...pulseStyles.rowBetween, position: 'absolute', top: 800, left: 44, right: 44 }}>
        <Text style={coverNote}>
          {`PRODES/INPE · Embargos IBAMA · Alertas DETER · ${cutToWidth(property.sourceLabel || 'CAR', 130, { size: 6.6 })}`}
        </Text>
        <Text style={coverNote}>Documento informativo — não substitui certidão oficial</Text>
      </View>
    </Page>
  );
}

/**
 * May stand below the cover that uses it, because it is read only when the cover is rendered,
 * after the module has loaded.
 */
const coverNote = { ...sized(6.6), color: '#5B6B85' } as const;

/**
 * Up to 40 characters stay whole; a code of 43 keeps its first 38 and gets an ellipsis, 39 in all.
 * This counts characters, while the texts of the other chips are cut to a width.
 */
const shortenCode = (code: string) => (code.length > 40 ? `${code.slice(0, 38)}…` : code);

/**
 * Drawn in a box of 26 units shown at 26 points, so the coordinates are points. The dot sits on
 * the last corner of the line, at 20.5 and 7: whoever moves one has to move the other.
 */
function ProductMark() {
  return (
    <Svg viewBox="0 0 26 26" style={{ width: 26, height: 26 }}>
      <Rect x={0} y={0} width={26} height={26} rx={6} fill={c.brand} />
      <Polyline
        points="5.5,17 10.5,10 14.8,14.6 20.5,7"
        fill="none"
        stroke="#FFFFFF"
        strokeWidth={1.9}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Circle cx={20.5} cy={7} r={1.9} fill="#FFFFFF" />
    </Svg>
  );
}

/**
 * The text size of 8 is also the size with which the cover cuts the place and the source to 300
 * points, so both have to change together. The mono variant is set at 7.5 and gets a text
 * shortened by its length. Without the flag the spread adds nothing.
 */
function CoverChip({ mono, children }: { mono?: boolean; children: string }) {
  return (
    <View
      style={{
        borderWidth: 1,
        borderColor: '#33415C',
        borderRadius: 7,
        paddingHorizontal: 8,
        paddingVertical: 3.5,
      }}
    >
      <Text style={{ ...(mono && monoFace), ...sized(mono ? 7.5 : 8), color: '#D7E1F2' }}>{children}</Text>
    </View>
  );
}

/**
 * The tone chooses the colours and also the sign: only ok gets the tick, while warn and danger
 * share the exclamation mark and differ by colour alone.
 */
function ClassificationBox({
  classification: { tone, title, summary },
}: {
  classification: ProdesClassification;
}) {
  const { accent, surface, edge } = coverSealTones[tone];
  // The text column takes the width that the 36-point sign and the gap leave over, so a long
  // summary breaks into lines beside the sign and the box grows in height.
  return (
    <View
      style={{
        ...pulseStyles.row,
        alignItems: 'center',
        gap: 14,
        marginTop: 18,
        padding: 14,
        backgroundColor: surface,
        borderWidth: 1,
        borderColor: edge,
        borderRadius: 12,
      }}
    >
      <Svg viewBox="0 0 36 36" style={{ width: 36, height: 36 }}>
        <Circle cx={18} cy={18} r={18} fill={accent} />
        {tone === 'ok' ? (
          // No font at hand has the tick.
          <Path
            d="M11 18.5 L16 23.5 L25.5 13"
            fill="none"
            stroke="#0B1322"
            strokeWidth={3.2}
            strokeLinecap="round"
          />
        ) : (
          <>
            <Path d="M18 9.5 L18 20.5" fill="none" stroke="#0B1322" strokeWidth={3.4} strokeLinecap="round" />
            <Circle cx={18} cy={26} r={2} fill="#0B1322" />
          </>
        )}
      </Svg>
      <View style={{ flex: 1 }}>
        <Text style={{ ...boldFace, ...sized(6.6), letterSpacing: 1.6, color: accent }}>
          CLASSIFICAÇÃO DO IMÓVEL
        </Text>
        <Text style={{ ...boldFace, ...sized(14.5), color: '#FFFFFF', marginTop: 2 }}>{title}</Text>
        <Text style={{ ...sized(8.4, 1.45), color: '#C9D4E6', marginTop: 3 }}>{summary}</Text>
      </View>
    </View>
  );
}

/**
 * Each figure takes an equal share of the row: the 595.28 points of the page less 44 on either
 * side, divided by five, give about 101 points. The labels are also the React keys and have to
 * stay distinct.
 */
function CoverFigures({ report: { analysis, wereEmbargoesRead } }: SectionProps) {
  const { firstYear, lastYear, totalDeforestedHa, pctDeforested, embargos } = analysis;
  // The years 2008 and 2023 give 2008–23. Without a last year the first one stands in for it,
  // giving 2008–08, and without a first year there is only a dash.
  const period = firstYear === null ? '—' : `${firstYear}–${String(lastYear ?? firstYear).slice(-2)}`;
  // Zero embargoes are printed as 0 only if the embargoes were read; otherwise a dash keeps an
  // unanswered question from looking like a finding of none. A figure without the hot flag stays
  // white, and so does a share of exactly 20%, since the comparison is strict.
  const figures = [
    { label: 'ÁREA DO IMÓVEL', value: coverHectares(analysis.propertyAreaHa), unit: 'ha' },
    {
      label: 'DESMATADO (PRODES)',
      value: coverHectares(totalDeforestedHa),
      unit: 'ha',
      isHot: totalDeforestedHa > 0,
    },
    { label: '% DO IMÓVEL', value: formatFixed(pctDeforested, 1), unit: '%', isHot: pctDeforested > 20 },
    { label: 'PERÍODO', value: period },
    {
      label: 'EMBARGOS',
      value: embargos.length === 0 && !wereEmbargoesRead ? '—' : String(embargos.length),
      isHot: embargos.length > 0,
    },
  ];
  // Values of more than six characters are set at 17 instead of 20 to fit their column; a period
  // such as 2008–23 has seven and gets the smaller size. The unit is nested in the same text, so
  // it follows the number on its line, with its own size, weight and colour.
  return (
    <View
      style={{
        ...pulseStyles.row,
        marginTop: 20,
        paddingTop: 14,
        borderTopWidth: 1,
        borderTopColor: '#22304A',
      }}
    >
      {figures.map(({ label, value, unit, isHot }) => (
        <View key={label} style={{ flex: 1 }}>
          <Text style={{ ...boldFace, ...sized(5.8), letterSpacing: 0.9, color: reportCoverColors.muted }}>
            {label}
          </Text>
          <Text
            style={{
              ...boldFace,
              ...sized(value.length > 6 ? 17 : 20, 1.1),
              color: isHot ? '#FCA5A5' : '#FFFFFF',
            }}
          >
            {value}
            {unit && (
              <Text
                style={{ fontSize: 8, fontWeight: 400, color: reportCoverColors.muted }}
              >{` ${unit}`}</Text>
            )}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * Draws the prepared main layer as it comes, with the polygons already styled, unlike the year
 * panels, which style theirs on the spot. On a property without deforested years a sentence
 * replaces the chips, but the card of key figures stays.
 */
function MapSection({ report }: SectionProps) {
  const { analysis, layers, propertyGeometry, satellite } = report;
  const { years, supressaoPolygons, distinctYears, totalDeforestedHa, remainingHa } = analysis;
  return (
    <>
      <SectionHeader
        num="01"
        title="Mapa do desmatamento por ano"
        chip={<ToneChip tone="info" label="PRODES/INPE" />}
      />
      <PropertyMapFigure
        propertyGeometry={propertyGeometry}
        satellite={satellite}
        features={layers.main}
        mapId="hero"
        width={reportContentWidth}
        height={536}
      />
      <View style={{ marginTop: 8 }}>
        {years.length > 0 ? (
          <YearChips years={years} columns={6} />
        ) : (
          <Text style={{ ...sized(8.5), color: c.muted }}>
            Nenhum polígono de desmatamento PRODES incide sobre o imóvel.
          </Text>
        )}
      </View>
      <ReportCard style={{ marginTop: 4, paddingVertical: 9 }}>
        <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
          <KeyFigure label="POLÍGONOS" value={String(supressaoPolygons)} />
          <KeyFigure label="ANOS DISTINTOS" value={String(distinctYears)} />
          <KeyFigure
            label="ÁREA DESMATADA"
            value={coverHectares(totalDeforestedHa)}
            unit="ha"
            color={totalDeforestedHa > 0 ? c.danger : c.ok}
          />
          <KeyFigure label="REMANESCENTE" value={coverHectares(remainingHa)} unit="ha" color={c.ok} />
        </View>
      </ReportCard>
    </>
  );
}

/**
 * Three panels take 3 × 165 = 495 points, and the rest of the row becomes the gaps between them. A
 * wider panel could push the third one to the next row, while the fillers are counted for rows of
 * three.
 */
const panelWidth = 165;

/**
 * Filters the polygons of each highlighted year and draws them over the same property, picture and
 * size, so that the panels can be compared. The fill is the highlight's own colour, the one its
 * swatch shows. A panel doesn't break across pages, which keeps the year above its map.
 */
function YearPanels({ report }: SectionProps) {
  const { analysis, highlights, propertyGeometry, satellite } = report;
  // Stays empty when each year has its panel. The text begins with a space because it is appended
  // directly to the closing sentence of the card.
  const more =
    analysis.years.length > highlights.length
      ? ` Mostrando os ${highlights.length} anos de maior área; os demais constam na tabela e na legenda do mapa geral.`
      : '';
  // Filled up, so that a last row of two keeps its columns.
  const fillers = (3 - (highlights.length % 3)) % 3;
  // Eight highlights leave two in the last row and get (3 − 2) % 3 = 1 filler. Nine leave none
  // over, and the outer remainder turns 3 into 0, so no empty row is added. Without fillers,
  // spreading the space between would push the last of two panels to the right edge.
  return (
    <>
      <SectionHeader
        num="02"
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
              >{`${formatFixed(areaHa)} ha`}</Text>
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
              showChips={false}
            />
          </View>
        ))}
        {Array.from({ length: fillers }, (_, i) => (
          <View key={`filler-${i}`} style={{ width: panelWidth }} />
        ))}
      </View>
      <ReportCard style={{ paddingVertical: 10 }}>
        <Text style={{ ...sized(8, 1.5) }}>
          {`Cada quadro isola o desmatamento de UM ano sobre o mesmo enquadramento — dá para ver onde a supressão começou e para onde avançou.${more}`}
        </Text>
      </ReportCard>
    </>
  );
}

/**
 * The bars, the curve and the facts below read the same analysis; only the wording and rounding of
 * the facts are settled here.
 */
function ChronologySection({ report: { analysis } }: SectionProps) {
  const {
    years,
    trend,
    postCutoffHa,
    peakYear,
    peakYearHa,
    recentHa,
    recentFromYear,
    lastImageDate,
    satellites,
  } = analysis;
  // A foot with nothing to say is a space, not an empty text, so that its line keeps its height
  // beside the other cards. The recent area has one decimal below 100 ha and none from 100 ha on.
  const facts = [
    {
      label: 'ANO DE PICO',
      value: peakYear === null ? '—' : String(peakYear),
      foot: peakYear === null ? ' ' : `${formatFixed(peakYearHa)} ha no ano`,
      color: peakYear === null ? c.ink : c.danger,
    },
    {
      label: 'ÚLTIMOS 5 ANOS DA SÉRIE',
      value: `${formatFixed(recentHa, recentHa >= 100 ? 0 : 1)} ha`,
      foot: recentFromYear === null ? ' ' : `de ${recentFromYear} em diante`,
      color: recentHa > 0 ? c.danger : c.ok,
    },
    {
      label: 'IMAGEM MAIS RECENTE',
      value: formatIsoDay(lastImageDate),
      foot: satellites.length > 0 ? `Sensores: ${satellites.join(', ')}` : ' ',
      color: c.ink,
    },
  ];
  // The chip's words come from the trend but its colour from the area after the cutoff, so any
  // trend is shown as a warning once that area is above zero. The three fact cards stay together
  // on one page.
  return (
    <>
      <SectionHeader
        num="03"
        title="Cronologia do desmatamento"
        chip={<ToneChip tone={postCutoffHa > 0 ? 'warn' : 'ok'} label={`TENDÊNCIA: ${trendLabels[trend]}`} />}
      />
      <ReportCard>
        <Overline below={8}>HECTARES DESMATADOS POR ANO — CADA BARRA NA COR DO ANO</Overline>
        <YearBarsChart years={years} width={reportCardWidth} height={200} />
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
