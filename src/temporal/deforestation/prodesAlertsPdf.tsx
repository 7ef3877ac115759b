/*
 * Draws the chapters on embargoes and on DETER alerts, which are built alike: a heading with a
 * coloured chip, then a card with either the findings or a paragraph on why there are none. Both
 * keep "nothing was found" apart from "the source could not be asked", since the second must never
 * read as a clean result. Chip and paragraph are therefore chosen from the same state of the
 * report. Findings from a source that was read in part are shown with a warning that there may be
 * more.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatPositiveOrDash, formatReportHa } from '../../core/format';
import { formatTextOrDash } from '../../core/formatText';
import {
  boldFace,
  type ChipTone,
  cutToWidth,
  pulsePalette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../print/pulseKit';
import { Divider, KeyFigure, ReportCard, SectionHeader, Swatch } from '../reportParts/reportBlocksPdf';
import { TypeBars } from '../reportParts/reportChartsPdf';
import { type ReportColumn, ReportTable } from '../reportParts/reportTablePdf';
import { describeAlertYear, formatIsoDay, type ProdesReportDocument } from './describeProdesReport';
import type { DeterAlertRow, DeterSummary } from './deterAlerts';
import type { EmbargoRow } from './embargoes';
import { note, paragraph, type ReportProps, type SectionProps, SmallMap } from './prodesPartsPdf';
import { answerOfDeter } from './reportSources';

/** The chapters on embargoes and on alerts. */

const c = pulsePalette;

/** Embargoes overlap when their areas add up to more than the ground that they cover; up to this much is rounding. */
const roundingHa = 0.01;
/** The legal grounds of only the largest embargoes are printed. */
const mostDescriptions = 2;

/**
 * Embargoes that were found come first, even if the source was not read to its end. Without that
 * order a partial reading would hide them behind the neutral chip.
 */
function describeEmbargoes({ analysis, wereEmbargoesRead }: ProdesReportDocument): [ChipTone, string] {
  const { embargos, embargoAreaHa } = analysis;
  if (embargos.length > 0) {
    // The area is that of the ground covered, so it can be smaller than the sum of the table's
    // rows.
    return ['danger', `${embargos.length} INCIDENTE(S) · ${formatReportHa(embargoAreaHa)} ha`];
  }
  // An empty list proves nothing by itself: it means no embargoes only when the source was read.
  return wereEmbargoesRead ? ['ok', 'NADA CONSTA'] : ['neutro', 'BASE NÃO CONSULTADA'];
}

export function EmbargoSection({ num, report }: SectionProps) {
  const { wereEmbargoesRead } = report;
  const { embargos } = report.analysis;
  const [tone, label] = describeEmbargoes(report);
  return (
    <>
      <SectionHeader
        num={num}
        title="Embargos IBAMA incidentes"
        chip={<ToneChip tone={tone} label={label} />}
      />
      <ReportCard>
        {embargos.length > 0 ? (
          <Embargoes report={report} />
        ) : (
          <Text style={paragraph}>
            {wereEmbargoesRead
              ? 'Não foi identificada área embargada pelo IBAMA incidente sobre o perímetro na base consultada. A ausência de registro não equivale a certidão negativa — confirme nos canais oficiais do IBAMA.'
              : 'A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão: nada se afirma sobre embargos neste imóvel. Gere o relatório novamente com internet e confirme nos canais oficiais do IBAMA.'}
          </Text>
        )}
      </ReportCard>
    </>
  );
}

/**
 * Expects at least one embargo; EmbargoSection sees to the empty case.
 */
function Embargoes({ report }: ReportProps) {
  const { analysis, layers, wereEmbargoesRead } = report;
  const { embargos, embargoAreaHa } = analysis;
  // Counts shared ground once for each embargo, whereas embargoAreaHa counts it once. Two
  // embargoes of 1 ha that share half a hectare give 2 against 1.5, and the note on overlaps
  // appears; a difference of 0.005 is taken for rounding and stays unmentioned.
  const sumHa = embargos.reduce((sum, { areaHaNoImovel }) => sum + areaHaNoImovel, 0);
  // The legal grounds are those of the first rows, which are the largest embargoes as long as the
  // list comes sorted by area. A row without a description leaves its place empty; the third does
  // not move up. The index is the key because a TAD can be missing.
  return (
    <>
      <ReportTable columns={embargoColumns} rows={embargos} padding={4.5} />
      {!wereEmbargoesRead && (
        <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>
          A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão: pode haver outros
          embargos além dos listados.
        </Text>
      )}
      {sumHa > embargoAreaHa + roundingHa && (
        <Text style={{ ...note(7.2, c.muted), marginTop: 8 }}>
          {`Há embargos sobrepostos: a área total embargada no imóvel (${formatReportHa(embargoAreaHa)} ha) conta cada trecho uma única vez.`}
        </Text>
      )}
      {embargos.slice(0, mostDescriptions).map(({ tad, descricao }, i) =>
        descricao ? (
          <View
            key={i}
            wrap={false}
            style={{ marginTop: 8, padding: 9, borderRadius: 7, backgroundColor: c.dangerBg }}
          >
            <Text style={{ ...boldFace, ...sized(7.5), color: c.danger }}>
              {`TAD ${formatTextOrDash(tad)} — enquadramento da autuação`}
            </Text>
            <Text style={{ ...sized(7.6, 1.45), maxLines: 3, textOverflow: 'ellipsis' }}>{descricao}</Text>
          </View>
        ) : null,
      )}
      {layers.embargoes.length > 0 && (
        <View style={{ marginTop: 10 }}>
          <SmallMap
            report={report}
            caption="LOCALIZAÇÃO DA ÁREA EMBARGADA"
            color={c.danger}
            mapId="emb"
            features={layers.embargoes}
          />
        </View>
      )}
    </>
  );
}

/**
 * Needs nothing from a particular report, so it is shared by all of them. The widths add up to
 * 100.
 */
const embargoColumns: readonly ReportColumn<EmbargoRow>[] = [
  { title: 'TAD', width: 13, isBold: true, text: ({ tad }) => formatTextOrDash(tad) },
  { title: 'EMBARGADO', width: 27, text: ({ embargado }) => formatTextOrDash(embargado) },
  { title: 'AUTO INFR.', width: 15, text: ({ autoInfracao }) => formatTextOrDash(autoInfracao) },
  { title: 'MUNICÍPIO', width: 17, text: ({ municipio }) => formatTextOrDash(municipio) },
  {
    title: 'ha NO IMÓVEL',
    width: 14,
    isRight: true,
    isBold: true,
    color: c.danger,
    // The part inside the property; the next column has the embargo's whole area, which may reach
    // far beyond it.
    text: ({ areaHaNoImovel }) => formatReportHa(areaHaNoImovel),
  },
  {
    title: 'ha TOTAL',
    width: 14,
    isRight: true,
    // Drops the decimals from 1000 ha on, to fit the narrow column: 999.5 keeps two, 1000 has
    // none.
    text: ({ areaHaTotal }) => formatPositiveOrDash(areaHaTotal, areaHaTotal < 1000 ? 2 : 0),
  },
];

/**
 * Null stands for no answer and a summary with zero alerts for an answer. The caller has to turn
 * an unusable summary into null first, or it would be announced as nothing found.
 */
function describeAlerts(deter: DeterSummary | null): [ChipTone, string] {
  if (!deter) return ['neutro', 'CONSULTA ONLINE INDISPONÍVEL'];
  return deter.totalAlerts > 0 ? ['warn', `${deter.totalAlerts} ALERTA(S)`] : ['ok', 'NADA CONSTA'];
}

export function DeterSection({ num, report }: SectionProps) {
  // Folds a summary without any usable answer into null, so that chip, paragraph and card below
  // have one case to test for instead of two.
  const deter = answerOfDeter(report.deter) === 'none' ? null : report.deter;
  // The null check is part of this constant so that TypeScript knows deter is set wherever
  // hasAlerts holds, as where it is handed to Alerts.
  const hasAlerts = deter !== null && deter.totalAlerts > 0;
  const [tone, label] = describeAlerts(deter);
  // Alerts ends with a block that has a lower padding of its own, so the card's is set to 0 for
  // it; change the two together. The short paragraph is kept in one piece, while a card with a
  // table of alerts may run over several pages.
  return (
    <>
      <SectionHeader
        num={num}
        title="Alertas DETER — monitoramento quase diário"
        chip={<ToneChip tone={tone} label={label} />}
        above={16}
        presence={hasAlerts ? 300 : 60}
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

function Alerts({ deter, report }: ReportProps & { deter: DeterSummary }) {
  // The list can be shorter than the total. The key figures come from the summary and not from the
  // rows, so they do not shrink with the list, and a note below the table gives both counts.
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
      <View wrap={false} style={{ ...pulseStyles.row, gap: 12 }}>
        <View style={{ flex: 1 }}>
          <TypeBars types={deter.types} width={241} />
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

/**
 * The widths add up to 100, as in the table of embargoes.
 */
const alertColumns: readonly ReportColumn<DeterAlertRow>[] = [
  { title: 'DATA', width: 16, text: ({ date }) => formatIsoDay(date) },
  {
    title: 'TIPO DO ALERTA',
    width: 42,
    // Uses content in place of text because of the swatch. The label is measured at size 8, the
    // size it is printed in: if one changes without the other, the label is cut too early or runs
    // out of its column.
    content: ({ label, color }) => (
      <>
        <Swatch color={color} size={7} />
        <Text style={{ ...sized(8), marginLeft: 5 }}>{cutToWidth(label, 185, { size: 8 })}</Text>
      </>
    ),
  },
  { title: 'MUNICÍPIO', width: 24, text: ({ municipality }) => formatTextOrDash(municipality) },
  {
    title: 'ÁREA (ha)',
    width: 18,
    isRight: true,
    isBold: true,
    text: ({ areaHa }) => formatReportHa(areaHa),
  },
];
