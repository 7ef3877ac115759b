/*
 * Draws the two map chapters: one large map with the clearings of the different years, and a grid
 * of small maps with one year in each. MapSection sizes its map by what has to fit below it, which
 * measureNotes estimates before the layout. The grid needs at least two highlighted years;
 * hasYearMaps holds that rule, and the first chapter uses it to explain why the second is absent.
 * Both chapters draw the same property outline and satellite picture through PropertyMapFigure.
 */
import { Text, View } from '@react-pdf/renderer';
import { coverHectares, formatReportHa } from '../../../core/format/formatHectares';
import { boldFace, pulsePalette, pulseStyles, sized, ToneChip } from '../../../print/pulseKit';
import type { YearAreaRow } from '../../reportParts/areaRows';
import { mainMapHeight, YearChips } from '../../reportParts/charts/yearChipsPdf';
import { PropertyMapFigure, paintYear } from '../../reportParts/propertyMapPdf';
import {
  KeyFigure,
  ReportCard,
  reportContentWidth,
  SectionHeader,
  Swatch,
} from '../../reportParts/reportBlocksPdf';
import type { ProdesReportDocument } from '../describeProdesReport';
import { hasUndated } from '../prodesVerdict';
import { numberOfChapter, type ReportProps, type SectionProps, UndatedNote } from './prodesPartsPdf';

const c = pulsePalette;

/** The chapter that compares years is left out when there is only one. */
export const hasYearMaps = ({ highlights }: ProdesReportDocument) => highlights.length >= 2;

/** The chapter with the clearings of all years on one map. */
export function MapSection({ num, report }: SectionProps) {
  // The note on the absent chapter can still name it as 02, because the numbers come from the
  // fixed list of chapters and not from those printed.
  const { analysis, layers, propertyGeometry, satellite } = report;
  const { years, supressaoPolygons } = analysis;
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
        height={mainMapHeight(years.length, measureNotes(report))}
        imageryAttribution={report.basemapSource}
      />
      <View style={{ marginTop: 8 }}>
        <YearChips years={years} />
        {supressaoPolygons === 0 && (
          <Text style={{ ...sized(8.5), color: c.muted }}>
            Nenhum polígono de desmatamento PRODES incide sobre o imóvel.
          </Text>
        )}
        <UndatedNote analysis={analysis}>não aparecem no mapa por ano</UndatedNote>
      </View>
      <MapFigures report={report} />
      {!hasYearMaps(report) && (
        <Text style={{ ...sized(7, 1.4), color: c.faint, marginTop: 4 }}>
          {`O capítulo ${numberOfChapter('yearMaps')} compara anos entre si: ele só existe com desmatamento em dois anos ou mais.`}
        </Text>
      )}
    </>
  );
}

/** What stands under the map beside the chips of the years, in points: its margins, and each note's line. */
const notesMargin = 12;
/**
 * Reserved under the same condition, hasUndated, that makes UndatedNote print itself.
 */
const undatedNoteHeight = 16;
/**
 * Reserved for the note that the chapter comparing years is absent.
 */
const chapterNoteHeight = 14;

/**
 * Gives the height to keep free below the map, apart from the chips, which mainMapHeight gets as a
 * number of years. It runs from 12 with no notes to 12 + 16 + 14 = 42 with both. The conditions
 * repeat those in MapSection: a note that is added or enlarged there must be counted here too, or
 * the content may run past the page.
 */
const measureNotes = (report: ProdesReportDocument) =>
  notesMargin +
  (hasUndated(report.analysis) ? undatedNoteHeight : 0) +
  (hasYearMaps(report) ? 0 : chapterNoteHeight);

/**
 * Four totals taken as they are from the analysis. The cleared area is red as soon as it exceeds
 * zero, while the remainder keeps the default colour and carries a foot that limits what it may be
 * taken to mean.
 */
function MapFigures({ report: { analysis } }: ReportProps) {
  const { supressaoPolygons, distinctYears, totalDeforestedHa, remainingHa } = analysis;
  return (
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
  );
}

/**
 * Size of a small map in points. Three widths take 495 of the row, and space-between shares out
 * what is left as gaps, so the maps must not grow beyond a third of the content width.
 */
const smallMap = { width: 165, height: 173 };
/**
 * Governs the number of fillers. Four highlights leave one map in the last row and need 3 - 1 = 2
 * fillers; six leave none, and the outer remainder turns 3 - 0 into 0 instead of a full row of
 * blanks. Without fillers, two maps in the last row would be pushed to its opposite edges.
 */
const mapsInRow = 3;

/** The chapter with a small map for each year of much clearing. */
export function YearMapsSection({ num, report }: SectionProps) {
  const { analysis, highlights } = report;
  // Added only when some years were left out of the highlights, and it tells the reader where to
  // find them. It starts with a space because it is appended directly to the closing sentence.
  const more =
    analysis.years.length > highlights.length
      ? ` Mostrando os ${highlights.length} anos de maior área; os demais constam na tabela e na legenda do mapa geral.`
      : '';
  // Empty places fill up the last row, so that its maps stand under those above.
  const fillers = (mapsInRow - (highlights.length % mapsInRow)) % mapsInRow;
  return (
    <>
      <SectionHeader
        num={num}
        title="O imóvel ano a ano"
        chip={<ToneChip tone="info" label={`${highlights.length} ANO(S) EM DESTAQUE`} />}
      />
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap', justifyContent: 'space-between' }}>
        {highlights.map((row) => (
          <YearMap key={row.year} row={row} report={report} />
        ))}
        {Array.from({ length: fillers }, (_, i) => (
          <View key={`filler-${i}`} style={{ width: smallMap.width }} />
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
 * One picture of the grid, with the year, its area and its side of the legal date above the map.
 * The outline and satellite picture are the same for each year, which is what makes the pictures
 * comparable.
 */
function YearMap({ row, report }: ReportProps & { row: YearAreaRow }) {
  const { year, areaHa, color, consolidated } = row;
  // Selects from the full set of map features by strict equality, so a feature of another year, or
  // without one, is left out of this picture.
  const clearings = report.analysis.mapFeatures.filter((feature) => feature.year === year);
  // The block must not break across pages, or the heading would part from its map. The year goes
  // into the map's id, which keeps the ids in the grid distinct as long as a year has a single
  // row.
  return (
    <View wrap={false} style={{ width: smallMap.width, marginBottom: 12 }}>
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
        propertyGeometry={report.propertyGeometry}
        satellite={report.satellite}
        features={clearings.map((clearing) => paintYear(clearing, { fillOpacity: 0.85, strokeWidth: 0.6 }))}
        mapId={`mm-${year}`}
        {...smallMap}
        imageryAttribution={report.basemapSource}
        showChips={false}
      />
    </View>
  );
}
