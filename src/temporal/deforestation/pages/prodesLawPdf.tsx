/*
 * Sets out the clearings against the date in the forest code, with everything split into the same
 * two sides: up to 2008 and from 2009 on. LegalSection takes the areas from the analysis and shows
 * them as a summary sentence, a proportional bar, two boxes and two maps, in that order. The
 * earlier side comes first and in green, the later one second and in red. Notes below explain
 * clearings mapped late and how the PRODES year relates to the date.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { boldFace, pulsePalette, pulseStyles, sized, ToneChip } from '../../../print/pulseKit';
import { shortestBar } from '../../reportParts/charts/typeBarsPdf';
import { ReportCard, reportCardWidth, SectionHeader, Swatch } from '../../reportParts/reportBlocksPdf';
import type { ProdesAnalysis } from '../prodesAnalysis';
import {
  describeAlertedClearing,
  hasLateMapped,
  type ProdesClassification,
  prodesSummarySentence,
} from '../prodesVerdict';
import { heading, note, type ReportProps, type SectionProps, SmallMap, TintedBox } from './prodesPartsPdf';

const c = pulsePalette;

/**
 * Typed as a Record over the classification's levels, so a new level does not compile until it has
 * a label here.
 */
const levelLabels: Record<ProdesClassification['level'], string> = {
  critico: 'CRÍTICO',
  atencao: 'ATENÇÃO',
  consolidado: 'CONSOLIDADO',
  limpo: 'SEM REGISTRO',
};

/** The chapter on what the forest code says of the clearings, by the date that it names. */
export function LegalSection({ num, report }: SectionProps) {
  const { analysis, classification, deter } = report;
  const { consolidatedHa, postCutoffHa } = analysis;
  // The alerts are brought in only when the yearly map shows nothing after the date; otherwise the
  // second entry is false. The filter drops it, and any empty sentence, before joining, so no
  // stray "false" or space is printed.
  const sentences = [prodesSummarySentence(analysis), postCutoffHa <= 0 && describeAlertedClearing(deter)];
  return (
    <>
      <SectionHeader
        num={num}
        title="Enquadramento legal — marco de 22/07/2008"
        chip={<ToneChip tone={classification.tone} label={levelLabels[classification.level]} />}
      />
      <ReportCard>
        <Text style={{ ...boldFace, ...sized(11.5, 1.4), color: c.ink, marginBottom: 12 }}>
          {sentences.filter(Boolean).join(' ')}
        </Text>
        <ConsolidationBar
          consolidatedHa={consolidatedHa}
          postCutoffHa={postCutoffHa}
          width={reportCardWidth}
        />
        <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 14 }}>
          {listSides(analysis).map((side) => (
            <SideBox key={side.title} {...side} />
          ))}
        </View>
        <SideMaps report={report} />
        {hasLateMapped(analysis) && (
          <Text style={{ ...note(7.6, c.warn), marginTop: 10 }}>
            Há polígonos da classe resíduo: desmatamento de anos anteriores, mapeado mais tarde. O ano deles é
            o do mapeamento; a supressão pode ser anterior ao marco, o que precisa ser verificado.
          </Text>
        )}
        <Text style={{ ...note(7, c.faint), marginTop: 10 }}>
          O ano PRODES compreende agosto do ano anterior a julho do ano de referência: o de 2008, que vai até
          31/07/2008, é tratado como anterior ao marco de 22/07/2008; registros de 2009 em diante são
          posteriores.
        </Text>
      </ReportCard>
    </>
  );
}

/**
 * Colours of a box: its fill, its border, and its title and figure. The sentence below keeps the
 * body colour on both sides.
 */
interface SideColors {
  surface: string;
  edge: string;
  text: string;
}

/** What was cleared on one side of the date. */
interface Side {
  /**
   * Also serves as the React key of the box, so the two titles must differ.
   */
  title: string;
  areaHa: number;
  /**
   * Decides between the filled and the empty look of the box, and is printed beside the area.
   */
  polygons: number;
  /** What is said of the clearings there, and in their place when there are none. */
  text: string;
  /**
   * Speaks of dated records only, because clearings without a year may belong to this side without
   * being counted in it.
   */
  none: string;
  colors: SideColors;
}

/**
 * Builds the two sides in the order in which they are printed, left to right. The order matches
 * that of the bar above and the maps below, so a reader can follow one side down the page; keep
 * the three in step.
 */
const listSides = (analysis: ProdesAnalysis): Side[] => [
  {
    title: 'ÁREA RURAL CONSOLIDADA (ATÉ 2008)',
    areaHa: analysis.consolidatedHa,
    polygons: analysis.consolidatedPolygons,
    text: 'Uso anterior ao marco do art. 61-A da Lei 12.651/2012 — tende a ser tratado como consolidado, conforme análise do órgão ambiental.',
    none: 'Sem registro datado de até 2008 na base consultada.',
    colors: { surface: c.okBg, edge: c.okBorder, text: c.ok },
  },
  {
    title: 'DESMATAMENTO POSTERIOR A 2008',
    areaHa: analysis.postCutoffHa,
    polygons: analysis.postCutoffPolygons,
    text: 'Sujeito a regularização: ASV, adesão ao PRA ou recuperação via PRAD, conforme exigência do órgão competente.',
    none: 'Sem registro datado de 2009 em diante na base consultada.',
    colors: { surface: c.dangerBg, edge: c.dangerBorder, text: c.danger },
  },
];

/** A side without clearings is grey: red or green would be a judgement. */
const emptySide: SideColors = { surface: c.insetBg, edge: c.hairline, text: c.muted };

/**
 * The test is on the number of polygons and not on the area, so a sliver that prints as zero
 * hectares still gets its side's colours and text. The field text of the colours is renamed to
 * color, since text already names the sentence.
 */
function SideBox({ title, areaHa, polygons, none, text, colors }: Side) {
  const { surface, edge, text: color } = polygons > 0 ? colors : emptySide;
  return (
    <TintedBox surface={surface} edge={edge}>
      <Text style={{ ...heading, color }}>{title}</Text>
      <Text style={{ ...boldFace, ...sized(19, 1.2), color, marginVertical: 3 }}>
        {formatReportHa(areaHa)}
        <Text style={{ fontSize: 8.5, fontWeight: 400, color: c.muted }}>
          {` ha · ${polygons} polígono(s)`}
        </Text>
      </Text>
      <Text style={note(7.4, c.body)}>{polygons > 0 ? text : none}</Text>
    </TintedBox>
  );
}

/**
 * Both maps are drawn as soon as one side has clearings. The other then shows the property without
 * overlays, which keeps the pair side by side and comparable. With nothing on either side the row
 * is left out.
 */
function SideMaps({ report }: ReportProps) {
  const { before, after } = report.layers;
  if (before.length + after.length === 0) return null;
  return (
    <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 12 }}>
      <SmallMap
        report={report}
        caption="ATÉ 2008 — CONSOLIDADO"
        color={c.ok}
        mapId="leg-pre"
        features={before}
      />
      <SmallMap
        report={report}
        caption="APÓS 2008 — PASSIVO"
        color={c.danger}
        mapId="leg-pos"
        features={after}
      />
    </View>
  );
}

/**
 * Areas in hectares, and the full length of the bar in points. Undated clearings belong to neither
 * area, so the bar can stand for less than the whole cleared area.
 */
interface ConsolidationBarProps {
  consolidatedHa: number;
  postCutoffHa: number;
  width: number;
}

/** A bar with the areas cleared before and after the date of the forest code. */
export function ConsolidationBar({ consolidatedHa, postCutoffHa, width }: ConsolidationBarProps) {
  // The parts are shares of this sum and not of the property, so together they fill the bar
  // whatever the property's size.
  const total = consolidatedHa + postCutoffHa;
  // With 30 ha and 10 ha on a width of 500 the parts are 375 and 125. A tiny share is raised to
  // shortestBar to stay visible; the two can then exceed the width, which the row's hidden
  // overflow cuts off. An area of zero returns 0 before the division, so two empty sides give an
  // empty bar and not 0 / 0.
  const lengthOf = (areaHa: number) => (areaHa > 0 ? Math.max(shortestBar, (areaHa / total) * width) : 0);
  // Used twice, for the coloured parts and for the legend below. The legend keeps both entries
  // even when one has no length in the bar.
  const parts = [
    { label: 'Consolidado até 2008 — ', areaHa: consolidatedHa, color: c.ok },
    { label: 'Posterior a 2008 — ', areaHa: postCutoffHa, color: c.danger },
  ];
  // The row and its parts share this height, so the colours fill the bar from top to bottom.
  const bar = { height: 22 };
  return (
    <View wrap={false} style={{ width }}>
      <View
        style={{
          ...pulseStyles.row,
          ...bar,
          width,
          borderRadius: 5,
          backgroundColor: c.insetBg,
          overflow: 'hidden',
        }}
      >
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ ...bar, width: lengthOf(areaHa), backgroundColor: color }} />
        ))}
      </View>
      <View style={{ ...pulseStyles.rowBetween, marginTop: 5 }}>
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ ...pulseStyles.row, alignItems: 'center', gap: 4 }}>
            <Swatch color={color} size={7} />
            <Text style={{ ...sized(8) }}>
              {label}
              <Text style={{ fontWeight: 700, color }}>{`${formatReportHa(areaHa)} ha`}</Text>
            </Text>
          </View>
        ))}
      </View>
    </View>
  );
}
