/*
 * Lays out the report chapter on how clearing advanced over the years: a bar chart, a cumulative
 * curve and a row of three fact cards. The section reads one finished analysis and computes no
 * areas itself. Small functions each turn part of that analysis into a label, value, foot and
 * colour, which a shared card then draws. Values that can't be known are printed as a mark rather
 * than as zero.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa, shortHectares } from '../../core/formatHectares';
import { missingMark } from '../../core/formatText';
import { boldFace, pulsePalette, pulseStyles, sized, ToneChip } from '../../print/pulseKit';
import { Overline, ReportCard, reportCardWidth, SectionHeader } from '../reportParts/reportBlocksPdf';
import { CumulativeCurve } from '../reportParts/shareCurvePdf';
import { YearBarsChart } from '../reportParts/yearBarsPdf';
import { describeTrend, formatIsoDay } from './describeProdesReport';
import type { ProdesAnalysis } from './prodesAnalysis';
import { type SectionProps, UndatedNote } from './prodesPartsPdf';

const c = pulsePalette;

/** The chapter with the charts of the years. */
export function ChronologySection({ num, report: { analysis } }: SectionProps) {
  const { years, supressaoPolygons, postCutoffHa } = analysis;
  // The bar chart is drawn with dated years, and also when there are no clearings at all, where an
  // empty chart is a true answer. With only undated clearings it is left out, since empty bars
  // would suggest that nothing was cleared.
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
        {[describePeak(analysis), describeRecent(analysis), describeLastImage(analysis)].map((fact) => (
          <FactCard key={fact.label} {...fact} />
        ))}
      </View>
    </>
  );
}

/**
 * The label doubles as the React key in the row of cards, so no two facts may share one.
 */
interface KeyFact {
  label: string;
  value: string;
  foot: string;
  color: string;
}

/** Keeps the line under a value that needs no explanation, so that neighbouring cards are as high. */
const noFoot = ' ';

function describePeak({ peakYear, peakYearHa }: ProdesAnalysis): KeyFact {
  const label = 'ANO DE PICO';
  // The peak year is compared with null, which also narrows its type; without any dated year there
  // is no peak to name.
  return peakYear === null
    ? { label, value: missingMark, foot: noFoot, color: c.ink }
    : { label, value: String(peakYear), foot: `${formatReportHa(peakYearHa)} ha no ano`, color: c.danger };
}

function describeRecent({ recentFromYear, recentHa, supressaoPolygons }: ProdesAnalysis): KeyFact {
  // Clearings without a year may be recent, so the sum isn't known.
  const isUnknown = recentFromYear === null && supressaoPolygons > 0;
  return {
    label: 'ÚLTIMOS 5 ANOS DA SÉRIE',
    value: isUnknown ? missingMark : `${shortHectares(recentHa)} ha`,
    foot: recentFromYear === null ? noFoot : `de ${recentFromYear} em diante`,
    color: recentHa > 0 ? c.danger : c.ok,
  };
}

/**
 * Date and satellites are gathered from every polygon kept on the property, burn scars included,
 * so the newest image need not show a clearing.
 */
function describeLastImage({ lastImageDate, satellites }: ProdesAnalysis): KeyFact {
  // Carries its own leading separator, so that the foot ends cleanly when no satellite is named.
  const sensors = satellites.length > 0 ? ` · Sensores: ${satellites.join(', ')}` : '';
  return {
    label: 'IMAGEM MAIS RECENTE',
    value: formatIsoDay(lastImageDate),
    foot: lastImageDate ? `dos polígonos no imóvel${sensors}` : noFoot,
    color: c.ink,
  };
}

const FactCard = ({ label, value, foot, color }: KeyFact) => (
  <ReportCard style={{ flex: 1, paddingVertical: 10 }}>
    <Text style={{ ...boldFace, ...sized(6.6), letterSpacing: 1, color: c.muted, marginBottom: 5 }}>
      {label}
    </Text>
    <Text style={{ ...boldFace, ...sized(17, 1.1), color }}>{value}</Text>
    <Text style={{ ...sized(7), color: c.faint, marginTop: 4 }}>{foot}</Text>
  </ReportCard>
);
