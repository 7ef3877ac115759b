/*
 * Fills the cover of the report from facts that were worked out before: title and kind, the
 * origins of the data, a summary box and five area figures. The gross, unique, new and recurrent
 * areas come from the report metrics, the area of the property from the analysis. Whether a
 * positive area was found decides on the headline of the box, and together with the note on
 * outside polygons it decides on the tone.
 */
import { coverHectares, formatAreaOrDash, formatReportHa } from '../../../core/format/formatHectares';
import { CoverBox, CoverChips, CoverFigures } from '../../reportParts/coverBlocksPdf';
import { ReportCover } from '../../reportParts/reportCoverPdf';
import { summarizeFindings } from '../reviewFindings';
import type { TemporalReportFacts } from '../temporalReportFacts';
import { isPositive, type SectionProps } from './temporalPartsPdf';

export function TemporalCover({ report }: SectionProps) {
  const { input, authorship, findings, reportMetrics } = report;
  const { analysis, property, coverSatellite } = input;
  // The last three may be unknown, as arePhysicalAreasKnown in temporalAreasPdf allows for. They
  // are formatted with formatAreaOrDash, and the highlight of the recurrent area goes through
  // isPositive instead of a bare comparison.
  const { grossHa, uniqueHa, newHa, recurrentHa } = reportMetrics;
  // Tone and headline can differ on purpose of their conditions: with no positive area but an
  // outside note, the box has the 'warn' tone and still says that no positive observation was
  // registered. The kind is put in capitals by the rules of Brazilian Portuguese, which covers its
  // accented letters.
  return (
    <ReportCover
      picture={coverSatellite?.dataUrl}
      reportNumber={report.printedNumber}
      issuedOn={report.issueDate}
      top={320}
      kind={authorship.reportTitle.toLocaleUpperCase('pt-BR')}
      subtitle="ANÁLISE TEMPORAL POR FOTOINTERPRETAÇÃO"
      title={report.propertyName}
      notes={[
        nameOrigins(report),
        `${authorship.isLaudo ? 'Documento técnico' : 'Relatório preliminar'} — não substitui certidão oficial`,
      ]}
    >
      <CoverChips property={property} source={property.sourceLabel || 'Perímetro do levantamento'} />
      <CoverBox
        tone={findings.hasPositiveArea || findings.outsideNote ? 'warn' : 'ok'}
        overline="SÍNTESE DO LEVANTAMENTO"
        title={
          findings.hasPositiveArea
            ? `${formatReportHa(grossHa)} ha na soma bruta das áreas-observação`
            : 'Nenhuma área-observação positiva registrada'
        }
        text={summarizeFindings(report)}
      />
      <CoverFigures
        hotColor="#FCD34D"
        figures={[
          { label: 'ÁREA DO IMÓVEL', value: coverHectares(analysis.propertyAreaHa), unit: 'ha' },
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

/** What the report is made of: the polygons, the pictures and the perimeter. */
function nameOrigins({ input: { analysis, property }, imageryText }: TemporalReportFacts): string {
  // Each of the three parts has a fixed text to fall back on, so the joined line has no empty
  // place between its dots. The fallbacks use ||, which replaces an empty label as well as a
  // missing one. With no vectors, imagery text or label it reads "Fotointerpretação · imagens de
  // satélite · perímetro do imóvel".
  return [
    analysis.totalVectors > 0 ? 'Polígonos vetorizados ou importados pelo usuário' : 'Fotointerpretação',
    imageryText || 'imagens de satélite',
    property.sourceLabel || 'perímetro do imóvel',
  ].join(' · ');
}
