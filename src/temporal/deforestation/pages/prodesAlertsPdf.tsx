/*
 * Lays out the report's chapter on DETER alerts. DeterSection first settles whether there was an
 * answer at all, and from that follow the chip in the title and the body: a sentence when there is
 * no answer or no alert, otherwise the figures, bars, map and table of Alerts. The areas and the
 * total come from the summary, while the table shows only the rows that the summary lists, so a
 * note tells when there are more. With alerts listed, an answer that came only in part adds a
 * warning.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { formatTextOrDash } from '../../../core/format/formatText';
import { type ChipTone, pulsePalette, pulseStyles, sized, ToneChip } from '../../../print/pulseKit';
import { formatIsoDay, oneYearBefore } from '../../isoDays';
import { TypeBars } from '../../reportParts/charts/typeBarsPdf';
import {
  Divider,
  KeyFigure,
  ReportCard,
  reportCardWidth,
  SectionHeader,
  Swatch,
} from '../../reportParts/reportBlocksPdf';
import { type ReportColumn, ReportTable } from '../../reportParts/reportTablePdf';
import type { DeterAlertRow, DeterSummary } from '../deterAlerts';
import { answerOfDeter } from '../reportSources';
import {
  note,
  paragraph,
  type ReportProps,
  type SectionProps,
  SmallMap,
  smallMapWidth,
} from './prodesPartsPdf';

/** The chapter on alerts. */

const c = pulsePalette;

/** The figures, the bars with their map and the first alerts, which stay together under the chapter's title. */
const alertsPresence = 300;

/**
 * With alerts the card may break across pages, since the table can be long, and it gives up its
 * own lower padding because the last view in Alerts brings it along. Without alerts the card holds
 * one paragraph and stays whole, so the title needs no room reserved below it.
 */
export function DeterSection({ num, report }: SectionProps) {
  // A summary that no service stands behind is treated like a missing one. Its zero alerts would
  // otherwise be printed as a finding that the property has none.
  const deter = answerOfDeter(report.deter) === 'none' ? null : report.deter;
  const hasAlerts = deter !== null && deter.totalAlerts > 0;
  const [tone, label] = describeAlerts(deter);
  return (
    <>
      <SectionHeader
        num={num}
        title="Alertas DETER — monitoramento quase diário"
        chip={<ToneChip tone={tone} label={label} />}
        above={16}
        presence={hasAlerts ? alertsPresence : undefined}
      />
      <ReportCard isWhole={!hasAlerts} style={hasAlerts ? { paddingBottom: 0 } : {}}>
        {hasAlerts ? (
          <Alerts deter={deter} report={report} />
        ) : (
          <Text style={paragraph}>
            {deter
              ? 'Nenhum alerta DETER incidente sobre o perímetro do imóvel. O DETER é um sistema de aviso em quase tempo real — a ausência de alerta não substitui a análise consolidada do PRODES nem a verificação de campo. Foram consultados os serviços da Amazônia e do Cerrado: fora dessas áreas eles não emitem alertas.'
              : 'A consulta online ao DETER/INPE não pôde ser realizada nesta emissão. Gere o relatório novamente com internet para incluir os alertas de degradação, queimada, mineração e corte seletivo.'}
          </Text>
        )}
      </ReportCard>
    </>
  );
}

/**
 * The missing summary has to be sorted out first: only a summary that exists can lead to NADA
 * CONSTA. With 3 alerts the chip reads "3 ALERTA(S)" in the warning tone.
 */
function describeAlerts(deter: DeterSummary | null): [ChipTone, string] {
  if (!deter) return ['neutro', 'CONSULTA ONLINE INDISPONÍVEL'];
  return deter.totalAlerts > 0 ? ['warn', `${deter.totalAlerts} ALERTA(S)`] : ['ok', 'NADA CONSTA'];
}

/** Between the bars of the kinds and the map beside them. */
const mapGap = 12;

/**
 * Expects at least one alert; DeterSection prints a sentence instead when there are none. The row
 * of figures and the row with the bars and the map are each kept on one page, while the table is
 * free to run on to the next. The bars get the card's width less the gap and the map, and the map
 * itself appears only if the report has shapes of alerts to draw.
 */
function Alerts({ deter, report }: ReportProps & { deter: DeterSummary }) {
  const { alerts, totalAlerts, lastDate } = deter;
  return (
    <>
      <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginBottom: 12 }}>
        <KeyFigure
          label="ÁREA EM ALERTA"
          value={formatReportHa(deter.totalAreaHa)}
          unit="ha"
          color={c.warn}
        />
        <KeyFigure label="ALERTA MAIS RECENTE" value={formatIsoDay(lastDate)} />
        <KeyFigure
          label="12 MESES ATÉ O ÚLTIMO ALERTA"
          value={formatReportHa(deter.recentAreaHa)}
          unit="ha"
          foot={describeAlertYear(lastDate)}
        />
      </View>
      <View wrap={false} style={{ ...pulseStyles.row, gap: mapGap }}>
        <View style={{ flex: 1 }}>
          <TypeBars types={deter.types} width={reportCardWidth - mapGap - smallMapWidth} />
        </View>
        {report.layers.deter.length > 0 && (
          <SmallMap
            report={report}
            caption="LOCALIZAÇÃO DOS ALERTAS"
            color={c.warn}
            mapId="det"
            features={report.layers.deter}
            height={150}
          />
        )}
      </View>
      <Divider />
      <ReportTable columns={alertColumns} rows={alerts} padding={3.5} />
      {totalAlerts > alerts.length && (
        <Text style={{ ...note(7.2, c.muted), marginTop: 8 }}>
          {`Listados os ${alerts.length} alertas mais recentes de ${totalAlerts}; as áreas acima contam todos.`}
        </Text>
      )}
      {answerOfDeter(deter) === 'part' && (
        <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>
          Os serviços do DETER não responderam por inteiro nesta emissão: pode haver outros alertas além dos
          listados.
        </Text>
      )}
      {/* Keeps the card's lower edge with this text: alone it could fall on a page of its own. */}
      <View wrap={false} style={{ paddingBottom: 14 }}>
        <Text style={{ ...note(6.8, c.faint), marginTop: 8 }}>
          DETER (INPE): alertas de supressão e degradação por satélite, com atualização quase diária (Amazônia
          e Cerrado). Não é o desmatamento consolidado do PRODES e não deve ser somado a ele.
        </Text>
      </View>
    </>
  );
}

/** The twelve months up to the latest alert, over which areas are summed: they may be years ago. */
function describeAlertYear(lastDate: string | null): string {
  // The period ends at the latest alert, not on the day of issue, so both ends are printed under
  // the figure. Without a date the line holds a single blank.
  return lastDate ? `de ${formatIsoDay(oneYearBefore(lastDate))} a ${formatIsoDay(lastDate)}` : ' ';
}

/**
 * The widths add up to 100, so widening one column means narrowing another.
 */
const alertColumns: readonly ReportColumn<DeterAlertRow>[] = [
  { title: 'DATA', width: 16, text: ({ date }) => formatIsoDay(date) },
  {
    title: 'TIPO DO ALERTA',
    width: 42,
    // Built as elements instead of plain text, because the swatch repeats the colour that the
    // alert's kind has in its row.
    content: ({ label, color }) => (
      <>
        <Swatch color={color} size={7} />
        <Text style={{ ...sized(8), marginLeft: 5 }}>{label}</Text>
      </>
    ),
  },
  { title: 'MUNICÍPIO', width: 24, text: ({ municipality }) => formatTextOrDash(municipality) },
  {
    title: 'ÁREA (ha)',
    width: 18,
    isRight: true,
    isBold: true,
    // The area of this one alert, so when the list is cut the column adds up to less than the
    // total above the table.
    text: ({ areaHa }) => formatReportHa(areaHa),
  },
];
