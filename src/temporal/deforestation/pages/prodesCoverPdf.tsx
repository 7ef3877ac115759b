/*
 * Composes the report's cover: title and sources at the head, then the classification box, five
 * key figures and a note on how far the consulted base reaches. ProdesCover takes finished values
 * from the report and decides just their wording, units and highlighting. Two helpers supply the
 * text for the period and the reach, and both depend on whether the analysis has a first year.
 */
import { Text } from '@react-pdf/renderer';
import { coverHectares } from '../../../core/format/formatHectares';
import { missingMark } from '../../../core/format/formatText';
import { formatFixed, sized } from '../../../print/pulseKit';
import { CoverBox, CoverChips, CoverFigures } from '../../reportParts/coverBlocksPdf';
import { reportCoverColors } from '../../reportParts/reportBlocksPdf';
import { ReportCover } from '../../reportParts/reportCoverPdf';
import type { ProdesAnalysis } from '../prodesAnalysis';
import { describeReach, listAnswered } from '../reportSources';
import type { ReportProps } from './prodesPartsPdf';

/** More of the property than this, in percent, is printed in the colour of a warning. */
const muchClearedPct = 20;

/**
 * A figure turns hot by its own test: any cleared area above zero, a share strictly above
 * muchClearedPct (20.0 stays plain, 20.1 is hot), or at least one embargo. The embargo count has
 * three outcomes: none found in a base read in full prints 0, none found in a base not read in
 * full prints the missing mark, and embargoes that were found are counted even when the reading
 * was incomplete.
 */
export function ProdesCover({ report }: ReportProps) {
  const { property, classification, analysis, deter, collection, wereEmbargoesRead } = report;
  const { totalDeforestedHa, pctDeforested, embargos } = analysis;
  const answered = listAnswered(collection, deter);
  // The perimeter's source closes the first note, after the sources that answered. Its fallback is
  // shorter than the one used for the chips, because it stands in a list of names.
  const perimeter = property.sourceLabel || 'CAR';
  return (
    <ReportCover
      picture={report.coverSatellite?.dataUrl}
      reportNumber={report.reportNumber}
      issuedOn={report.issuedOn}
      top={356}
      kind="RELATÓRIO DE DESMATAMENTO E EMBARGOS"
      title={report.title}
      notes={[[...answered, perimeter].join(' · '), 'Documento informativo — não substitui certidão oficial']}
    >
      <CoverChips property={property} source={property.sourceLabel || 'Cadastro rural'} />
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
            isHot: pctDeforested > muchClearedPct,
          },
          { label: 'PERÍODO', value: describePeriod(analysis) },
          {
            label: 'EMBARGOS',
            value: embargos.length === 0 && !wereEmbargoesRead ? missingMark : String(embargos.length),
            isHot: embargos.length > 0,
          },
        ]}
      />
      <ReachNote report={report} />
    </ReportCover>
  );
}

/** The years of the first and the last clearing. A single year stands alone, since "2005–05" would read as a month. */
function describePeriod({ firstYear, lastYear }: ProdesAnalysis): string {
  // Without a first year there is no period to print. From 2005 to 2019 the result is "2005–19"; a
  // last year that is null or the same gives "2005" alone.
  if (firstYear === null) return missingMark;
  return lastYear === null || lastYear === firstYear
    ? String(firstYear)
    : `${firstYear}–${String(lastYear).slice(-2)}`;
}

function ReachNote({ report: { analysis, collection } }: ReportProps) {
  // When no reach can be described the note vanishes, including the sentence on the period.
  const reach = describeReach(collection);
  if (!reach) return null;
  // This sentence explains the period figure above, so it is left out when that figure is just the
  // missing mark.
  const period = analysis.firstYear === null ? '' : 'Período: anos com desmatamento registrado no imóvel. ';
  return (
    <Text style={{ ...sized(7, 1.4), color: reportCoverColors.muted, marginTop: 8 }}>
      {`${period}A base PRODES consultada tem ${reach}.`}
    </Text>
  );
}
