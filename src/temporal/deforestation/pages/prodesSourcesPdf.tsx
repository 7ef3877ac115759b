/*
 * Draws the closing card of the report: four sources in two columns, each with what was got from
 * it, and under them the limits of the document. The card only lays out pairs of name and
 * description. listSources makes them from the state of each source, so that one that could not be
 * read is named as unavailable instead of being left out.
 */
import { Text, View } from '@react-pdf/renderer';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { Divider, Overline, ReportCard } from '../../reportParts/reportBlocksPdf';
import { formatReportDate } from '../../reportParts/reportDate';
import type { ProdesReportDocument } from '../describeProdesReport';
import { answerOfDeter, describeReach } from '../reportSources';
import type { ReportProps } from './prodesPartsPdf';

const c = pulsePalette;

/** The sources that were asked for the report, and what it is no substitute for. */
export function SourcesCard({ report }: ReportProps) {
  const { basemapSource } = report;
  return (
    <ReportCard isWhole style={{ marginTop: 12 }}>
      <Overline below={7}>FONTES CONSULTADAS</Overline>
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
        {listSources(report).map(([name, description]) => (
          <View key={name} wrap={false} style={{ width: '50%', paddingRight: 8, marginBottom: 6 }}>
            <Text style={{ ...boldFace, ...sized(8.5), color: c.ink }}>{name}</Text>
            <Text style={{ ...sized(7.2), color: c.faint }}>{description}</Text>
          </View>
        ))}
      </View>
      <Divider />
      <Text style={{ ...sized(7.2, 1.5), fontStyle: 'italic', color: c.faint }}>
        Documento informativo gerado pelo Velunor a partir de dados públicos oficiais. Não constitui certidão,
        laudo pericial, licença ou manifestação de órgão ambiental, e não substitui vistoria de campo,
        georreferenciamento ou análise jurídica. Divergências entre as bases públicas e a situação real do
        imóvel devem ser apuradas junto aos órgãos competentes. Imagens de satélite: {basemapSource} (quando
        disponíveis).
      </Text>
    </ReportCard>
  );
}

/**
 * The name serves as React key in the card, so no two entries may share one.
 */
function listSources(report: ProdesReportDocument): [name: string, description: string][] {
  const { collection, deter, property, wereEmbargoesRead, issuedOn } = report;
  const { prodesPublishedAt, embargoPublishedAt } = collection;
  // Brings its own separator along, so a missing date adds nothing and leaves no dangling dot.
  const published = (date: string | undefined) =>
    date ? ` · base publicada em ${formatReportDate(date)}` : '';
  // The template below prints a falsy reach as it is, so having nothing to say must be an empty
  // string: undefined would appear as a word.
  const reach = describeReach(collection);
  const unavailable = 'Indisponível nesta emissão';
  // One text for each answer that answerOfDeter can give; a partial answer still counts as
  // consulted, but says so.
  const alerts = {
    whole: `Alertas quase diários (consultado online em ${issuedOn})`,
    part: `Alertas quase diários (consultado online em parte em ${issuedOn})`,
    none: unavailable,
  };
  return [
    [
      'PRODES / INPE',
      `Desmatamento anual consolidado por bioma${published(prodesPublishedAt)}${reach && ` · ${reach}`}`,
    ],
    [
      'Áreas Embargadas / IBAMA',
      wereEmbargoesRead ? `Fiscalização ambiental federal${published(embargoPublishedAt)}` : unavailable,
    ],
    ['DETER / INPE', alerts[answerOfDeter(deter)]],
    [property.sourceLabel || 'Cadastro do imóvel', 'Perímetro utilizado no recorte'],
  ];
}
