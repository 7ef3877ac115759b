/*
 * Fills the shared report cover for a temporal survey: title and number, the origin of the data, a
 * box with the summary, and five area figures. TemporalCover picks texts and tones from the
 * prepared facts and hands them to the cover parts, while summarizeSurvey writes the sentences in
 * the box. The same hasPositiveArea flag decides the box's title and its text, so the two cannot
 * contradict each other.
 */
import { countOf, coverHectares, formatAreaOrDash, formatReportHa } from '../../core/format';
import { cutToWidth } from '../../print/pulseKit';
import { CoverBox, CoverChips, CoverFigures, ReportCover } from '../reportParts/reportCoverPdf';
import { isPositive, type SectionProps } from './temporalCardsPdf';
import type { TemporalReportFacts } from './temporalReportFacts';

/** What was found, in two or three sentences. */
function summarizeSurvey({
  analysis: { totalVectors, yearsWithIntervention, reviewedYears },
  hasPositiveArea,
  classSummary,
  yearSummary,
  outsideNote,
  partNote,
}: TemporalReportFacts): string {
  // Years with a confirmed review are counted apart from years with intervention; neither number
  // is derived from the other here.
  const reviewed = reviewedYears.length;
  if (hasPositiveArea) {
    const vectors = countOf(
      totalVectors,
      'polígono vetorizado ou importado',
      'polígonos vetorizados ou importados',
    );
    const years = countOf(yearsWithIntervention, 'ano informado', 'anos informados');
    // Zero gets its own wording, because the sentence needs "Nenhum ano teve" where countOf would
    // put a number.
    const reviews = reviewed === 0 ? 'Nenhum ano teve' : countOf(reviewed, 'ano teve', 'anos tiveram');
    return `${vectors} pelo usuário em ${years}. ${reviews} revisão confirmada separadamente. Classes interpretativas: ${classSummary}. Por ano: ${yearSummary}.${outsideNote}${partNote}`;
  }
  const found =
    reviewed === 0
      ? 'Nenhum ano teve revisão confirmada.'
      : `${countOf(reviewed, 'ano')} com revisão confirmada, sem polígonos positivos registrados.`;
  // The notes are attached without a space, so a note that is not empty must begin with one. This
  // branch also covers a survey whose only finding lies in outsideNote.
  return `${found}${outsideNote}${partNote} A ausência não constitui certidão negativa.`;
}

export function TemporalCover({ report }: SectionProps) {
  const { input, analysis, property, reportMetrics, isLaudo, imageryText, hasPositiveArea } = report;
  const { grossHa, uniqueHa, newHa, recurrentHa } = reportMetrics;
  const { propertyAreaHa } = analysis;
  const drawn =
    analysis.totalVectors > 0 ? 'Polígonos vetorizados ou importados pelo usuário' : 'Fotointerpretação';
  // The fallbacks use || so that empty texts are replaced too, not just missing ones. The line
  // joins up to three texts of unknown length, hence the cut to a width of 330 at size 6.6 where
  // it is printed.
  const made = `${drawn} · ${imageryText || 'imagens de satélite'} · ${property.sourceLabel || 'perímetro do imóvel'}`;
  // The box turns to the warning tone for an outsideNote even when no positive area exists; its
  // title then still says that none was recorded, and the text carries the note. Recurrence is
  // highlighted only if isPositive accepts it, so an unusable number is not shown as a hot figure.
  return (
    <ReportCover
      picture={input.coverSatellite?.dataUrl || undefined}
      reportNumber={report.printedNumber}
      issuedOn={report.issueDate}
      top={320}
      kind={report.reportTitle.toLocaleUpperCase('pt-BR')}
      subtitle="ANÁLISE TEMPORAL POR FOTOINTERPRETAÇÃO"
      title={report.propertyName}
      titleSize={report.propertyNameSize}
      notes={[
        cutToWidth(made, 330, { size: 6.6 }),
        `${isLaudo ? 'Documento técnico' : 'Relatório preliminar'} — não substitui certidão oficial`,
      ]}
    >
      <CoverChips
        place={report.locationText}
        code={property.code}
        source={property.sourceLabel || 'Perímetro do levantamento'}
      />
      <CoverBox
        tone={hasPositiveArea || report.outsideNote ? 'warn' : 'ok'}
        overline="SÍNTESE DO LEVANTAMENTO"
        title={
          hasPositiveArea
            ? `${formatReportHa(grossHa)} ha na soma bruta das áreas-observação`
            : 'Nenhuma área-observação positiva registrada'
        }
        text={summarizeSurvey(report)}
      />
      <CoverFigures
        hotColor="#FCD34D"
        figures={[
          { label: 'ÁREA DO IMÓVEL', value: coverHectares(propertyAreaHa), unit: 'ha' },
          { label: 'ÁREA BRUTA', value: formatAreaOrDash(grossHa), unit: 'ha', isHot: grossHa > 0 },
          { label: 'ÁREA FÍSICA ÚNICA', value: formatAreaOrDash(uniqueHa), unit: 'ha' },
          { label: 'ÁREA NOVA', value: formatAreaOrDash(newHa), unit: 'ha' },
          {
            label: 'RECORRÊNCIA ACUM.',
            value: formatAreaOrDash(recurrentHa),
            unit: 'ha',
            isHot: isPositive(recurrentHa),
          },
        ]}
      />
    </ReportCover>
  );
}
