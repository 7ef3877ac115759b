/*
 * Shows the polygons of the review on the map of the property, with chips for the years and four
 * key figures beneath. listOverlays picks the polygons, orders them by year and gives them their
 * paint before the figure draws them. The counts come from the analysis and the gross area from
 * the report metrics. The closing note points to the chapter of evidence, as the background map
 * serves for orientation alone.
 */
import { View } from '@react-pdf/renderer';
import { coverHectares } from '../../../core/format/formatHectares';
import { pulsePalette, pulseStyles } from '../../../print/pulseKit';
import { mainMapHeight, YearChips } from '../../reportParts/charts/yearChipsPdf';
import { type MapOverlayFeature, PropertyMapFigure, paintYear } from '../../reportParts/propertyMapPdf';
import { KeyFigure, ReportCard, reportContentWidth } from '../../reportParts/reportBlocksPdf';
import type { TemporalReportFacts } from '../temporalReportFacts';
import { Note, numberOfChapter, Paragraph, type SectionProps } from './temporalPartsPdf';

const c = pulsePalette;

/** What stands under the map beside the chips of the years. */
const noteHeight = 32;

/** The chapter with all polygons on today's map. */
export function MapSection({ report }: SectionProps) {
  const { input, basemapText, reportMetrics } = report;
  // Two different counts of years: distinctYears is printed as the years informed,
  // yearsWithIntervention as those with a positive area. A year without any area can therefore
  // raise the first and not the second.
  const { years, totalVectors, distinctYears, yearsWithIntervention } = input.analysis;
  const { grossHa } = reportMetrics;
  // The height of the map is worked out from the number of years and noteHeight, as chips and note
  // follow below it. A longer note needs a larger noteHeight. The reference to the evidence asks
  // numberOfChapter for its number instead of spelling it out, so it follows when chapters are
  // moved.
  return (
    <>
      <PropertyMapFigure
        propertyGeometry={input.propertyGeometry}
        satellite={input.satellite}
        features={listOverlays(report)}
        mapId="thero"
        width={reportContentWidth}
        height={mainMapHeight(years.length, noteHeight)}
        imageryAttribution={basemapText}
      />
      <View style={{ marginTop: 8 }}>
        {years.length > 0 ? (
          <YearChips years={years} />
        ) : (
          <Paragraph color={c.muted}>Nenhum ano foi representado neste levantamento.</Paragraph>
        )}
      </View>
      <ReportCard isWhole style={{ marginTop: 4, paddingVertical: 9 }}>
        <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
          <KeyFigure label="POLÍGONOS VÁLIDOS" value={String(totalVectors)} />
          <KeyFigure label="ANOS INFORMADOS" value={String(distinctYears)} />
          <KeyFigure
            label="SOMA BRUTA DAS ÁREAS-OBS."
            value={coverHectares(grossHa)}
            unit="ha"
            color={grossHa > 0 ? c.warn : c.ok}
          />
          <KeyFigure label="ANOS COM ÁREA POSITIVA" value={String(yearsWithIntervention)} />
        </View>
      </ReportCard>
      <Note>
        {`O mosaico de fundo serve apenas para localização. As evidências históricas efetivamente anexadas são apresentadas no capítulo ${numberOfChapter('evidence')} e não são substituídas por este basemap.`}
      </Note>
    </>
  );
}

/**
 * The polygons as they were drawn. Those of the analysis are cut into pieces, whose edges would show: they are only
 * used without the drawn ones.
 */
function listOverlays({ input, evidence }: TemporalReportFacts): MapOverlayFeature[] {
  // Gives each drawn polygon the year of its observation: one for 2019 with two outlines becomes
  // two entries for 2019. An observation without outlines adds nothing.
  const drawn = evidence.observations.flatMap(({ year, outlines = [] }) =>
    outlines.map((rings) => ({ year, rings })),
  );
  // It is one source or the other, never a mix: a single drawn polygon is enough to leave out the
  // pieces of the analysis, which would otherwise cover the same ground twice. The sort goes from
  // the oldest year on and works on a copy, so mapFeatures keeps its order in the analysis.
  return (drawn.length > 0 ? drawn : input.analysis.mapFeatures)
    .toSorted((a, b) => a.year - b.year)
    .map((polygon) => paintYear(polygon, { fillOpacity: 0.74, strokeWidth: 0.7 }));
}
