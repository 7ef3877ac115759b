/*
 * Shows how the observed area is spread over the years: bars for each year, a curve of the running
 * total and three key facts. The figures arrive ready in the analysis and are only chosen, worded
 * and coloured here. The overlap flag changes two things together, the unit printed with the curve
 * and the warning beneath it, so that a share above 100% is explained where it appears.
 */
import { formatReportHa, shortHectares } from '../../../core/format/formatHectares';
import { missingMark } from '../../../core/format/formatText';
import { pulsePalette } from '../../../print/pulseKit';
import { ShareCurve } from '../../reportParts/charts/shareCurvePdf';
import { YearBarsChart } from '../../reportParts/charts/yearBarsPdf';
import {
  FactCards,
  type KeyFact,
  Overline,
  ReportCard,
  reportCardWidth,
} from '../../reportParts/reportBlocksPdf';
import { describeWindow } from '../reviewFindings';
import type { TemporalReportFacts } from '../temporalReportFacts';
import { DatesCard, Note, type SectionProps, Warning } from './temporalPartsPdf';

const c = pulsePalette;

/** The chapter on how much was observed in which year. */
export function ChronologySection({ report }: SectionProps) {
  // The flag says that the summed observations exceed the area of the property. A curve that ends
  // at 130%, for example, is then labelled as including overlap.
  const { years, cumulative, sumExceedsProperty } = report.input.analysis;
  // The card of dates is added here when there are observations. With none, EvidenceSection prints
  // it beside its notice of missing evidence, so the two conditions must stay opposites or the
  // card would appear twice or not at all.
  return (
    <>
      <ReportCard>
        <Overline below={8}>SOMA DAS ÁREAS-OBSERVAÇÃO POR ANO INFORMADO</Overline>
        <YearBarsChart
          years={years}
          width={reportCardWidth}
          height={200}
          empty="Nenhum ano foi representado."
        />
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={8}>ÁREA-OBSERVAÇÃO ACUMULADA</Overline>
        <ShareCurve
          points={cumulative}
          width={reportCardWidth}
          height={126}
          color={c.warn}
          unit={`% de área-equivalente${sumExceedsProperty ? ' (com sobreposição)' : ''}`}
          tooShort="Informe ao menos dois anos representados para formar a curva acumulada."
        />
        {sumExceedsProperty && (
          <Warning>
            A soma das áreas-observação supera a área do imóvel por sobreposição geométrica entre observações,
            inclusive de anos distintos. O percentual é de área-equivalente e pode superar 100%; não
            representa área física única nem prova repetição de uma ocorrência.
          </Warning>
        )}
      </ReportCard>
      <FactCards facts={listKeyFacts(report)} />
      <Note>
        Os gráficos são comparações descritivas das áreas informadas. Não estimam tendência ambiental:
        sensores, resolução, cobertura de nuvens, datas de captura e esforço de interpretação podem variar
        entre os anos.
      </Note>
      {report.evidence.observations.length > 0 && <DatesCard report={report} />}
    </>
  );
}

/**
 * Turns the findings into three cards. Each has its own way of being empty, and each then shows
 * the missing mark in place of a figure.
 */
function listKeyFacts({ input, findings, imageryText }: TemporalReportFacts): KeyFact[] {
  const { peakYear, peakYearHa, recentHa, recentFromYear } = input.analysis;
  const { hasPositiveArea } = findings;
  // Both conditions matter. Without a positive area there is no peak worth naming, and the null
  // check keeps the word "null" from being printed as a year.
  const hasPeak = hasPositiveArea && peakYear !== null;
  // The window at the end depends on recentFromYear, not on its area: a known window with 0 ha
  // prints its zero in the plain ink colour, while a null start prints the missing mark. Amber
  // marks an area above zero. The text on imagery falls back with ||, so an empty string gives the
  // missing mark too.
  return [
    {
      label: 'ANO DE MAIOR ÁREA-OBS.',
      value: hasPeak ? String(peakYear) : missingMark,
      foot: hasPeak ? `${formatReportHa(peakYearHa)} ha observados` : undefined,
      color: hasPositiveArea ? c.warn : c.ink,
    },
    {
      label: 'JANELA FINAL DE 5 ANOS-CALENDÁRIO',
      value: recentFromYear === null ? missingMark : `${shortHectares(recentHa)} ha`,
      foot: describeWindow(input.analysis),
      color: recentHa > 0 ? c.warn : c.ink,
    },
    {
      label: 'IMAGENS INFORMADAS',
      value: imageryText || missingMark,
      foot: 'fonte declarada pelo usuário',
      color: c.ink,
      isText: true,
    },
  ];
}
