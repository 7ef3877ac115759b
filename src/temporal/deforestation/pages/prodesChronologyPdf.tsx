/*
 * Draws the chronology chapter from one analysis of the property: bars per year, a curve of the
 * accumulated clearing and three fact cards. The section lays out the page and hands the same
 * analysis to three helpers, which turn it into labels, values, feet and colours. No area is
 * calculated here; the care goes into telling an unknown figure from a zero.
 */
import { formatReportHa, shortHectares } from '../../../core/format/formatHectares';
import { missingMark } from '../../../core/format/formatText';
import { pulsePalette, ToneChip } from '../../../print/pulseKit';
import { formatIsoDay } from '../../isoDays';
import { CumulativeCurve } from '../../reportParts/charts/shareCurvePdf';
import { YearBarsChart } from '../../reportParts/charts/yearBarsPdf';
import {
  FactCards,
  type KeyFact,
  Overline,
  ReportCard,
  reportCardWidth,
  SectionHeader,
} from '../../reportParts/reportBlocksPdf';
import { describeTrend } from '../clearedYears';
import type { ProdesAnalysis } from '../prodesAnalysis';
import { type SectionProps, UndatedNote } from './prodesPartsPdf';

const c = pulsePalette;

/** The chapter with the charts of the years. */
export function ChronologySection({ num, report: { analysis } }: SectionProps) {
  // With polygons that all lack a year, years is empty while supressaoPolygons is above zero. The
  // bar chart is then left out, since its empty text would deny clearings that exist, and the
  // undated note speaks in its place.
  const { years, supressaoPolygons, postCutoffHa } = analysis;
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
          <YearBarsChart
            years={years}
            width={reportCardWidth}
            height={200}
            empty="Nenhum polígono de desmatamento PRODES incidente sobre o imóvel."
          />
        )}
        <UndatedNote analysis={analysis}>não entram na cronologia</UndatedNote>
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={8}>AVANÇO ACUMULADO SOBRE O IMÓVEL</Overline>
        <CumulativeCurve analysis={analysis} width={reportCardWidth} height={126} />
      </ReportCard>
      <FactCards facts={[describePeak(analysis), describeRecent(analysis), describeLastImage(analysis)]} />
    </>
  );
}

/**
 * The peak area is read only when there is a peak year, so a property without one gets a dash in
 * plain ink instead of a red zero.
 */
function describePeak({ peakYear, peakYearHa }: ProdesAnalysis): KeyFact {
  const label = 'ANO DE PICO';
  return peakYear === null
    ? { label, value: missingMark, color: c.ink }
    : { label, value: String(peakYear), foot: `${formatReportHa(peakYearHa)} ha no ano`, color: c.danger };
}

/**
 * A null first year has two meanings: with no polygons the sum is printed as it stands, with
 * undated ones it becomes a dash. The foot is dropped in both cases.
 */
function describeRecent({ recentFromYear, recentHa, supressaoPolygons }: ProdesAnalysis): KeyFact {
  // Clearings without a year may be recent, so the sum isn't known.
  const isUnknown = recentFromYear === null && supressaoPolygons > 0;
  return {
    label: 'ÚLTIMOS 5 ANOS DA SÉRIE',
    value: isUnknown ? missingMark : `${shortHectares(recentHa)} ha`,
    foot: recentFromYear === null ? undefined : `de ${recentFromYear} em diante`,
    color: recentHa > 0 ? c.danger : c.ok,
  };
}

/**
 * The sensors are printed only behind a date; without one the whole foot goes, even if satellites
 * are listed.
 */
function describeLastImage({ lastImageDate, satellites }: ProdesAnalysis): KeyFact {
  const sensors = satellites.length > 0 ? ` · Sensores: ${satellites.join(', ')}` : '';
  return {
    label: 'IMAGEM MAIS RECENTE',
    value: formatIsoDay(lastImageDate),
    foot: lastImageDate ? `dos polígonos no imóvel${sensors}` : undefined,
    color: c.ink,
  };
}
