import { Text, View } from '@react-pdf/renderer';
import { formatPositiveOrDash, formatReportHa, formatTextOrDash } from '../../core/format';
import {
  boldFace,
  type ChipTone,
  cutToWidth,
  pulsePalette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../print/pulseKit';
import {
  Divider,
  KeyFigure,
  ReportCard,
  ReportTable,
  SectionHeader,
  Swatch,
  TableCell,
  TableHeadCell,
} from '../reportParts/reportBlocksPdf';
import { TypeBars } from '../reportParts/reportChartsPdf';
import { describeAlertYear, formatIsoDay, type ProdesReportDocument } from './describeProdesReport';
import type { DeterAlertRow } from './deterAlerts';
import type { EmbargoRow } from './prodesAnalysis';
import { note, paragraph, type SectionProps, SmallMap } from './prodesSectionsPdf';

/** The chapters on embargoes and on alerts. */

const c = pulsePalette;

/** Embargoes overlap when their areas add up to more than the ground that they cover; up to this much is rounding. */
const roundingHa = 0.01;
/** The legal grounds of only the largest embargoes are printed. */
const mostDescriptions = 2;

function describeEmbargoes({ analysis, wereEmbargoesRead }: ProdesReportDocument): [ChipTone, string] {
  const { embargos, embargoAreaHa } = analysis;
  if (embargos.length > 0) {
    return ['danger', `${embargos.length} INCIDENTE(S) · ${formatReportHa(embargoAreaHa)} ha`];
  }
  return wereEmbargoesRead ? ['ok', 'NADA CONSTA'] : ['neutro', 'BASE NÃO CONSULTADA'];
}

export function EmbargoSection({ num, report }: SectionProps) {
  const { analysis, layers, wereEmbargoesRead } = report;
  const { embargos } = analysis;
  const [tone, label] = describeEmbargoes(report);
  const sumHa = embargos.reduce((sum, { areaHaNoImovel }) => sum + areaHaNoImovel, 0);
  const doOverlap = sumHa > analysis.embargoAreaHa + roundingHa;
  return (
    <>
      <SectionHeader
        num={num}
        title="Embargos IBAMA incidentes"
        chip={<ToneChip tone={tone} label={label} />}
      />
      <ReportCard>
        {embargos.length === 0 && (
          <Text style={paragraph}>
            {wereEmbargoesRead
              ? 'Não foi identificada área embargada pelo IBAMA incidente sobre o perímetro na base consultada. A ausência de registro não equivale a certidão negativa — confirme nos canais oficiais do IBAMA.'
              : 'A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão: nada se afirma sobre embargos neste imóvel. Gere o relatório novamente com internet e confirme nos canais oficiais do IBAMA.'}
          </Text>
        )}
        {embargos.length > 0 && (
          <>
            <EmbargoTable embargoes={embargos} />
            {!wereEmbargoesRead && (
              <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>
                A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão: pode haver
                outros embargos além dos listados.
              </Text>
            )}
            {doOverlap && (
              <Text style={{ ...note(7.2, c.muted), marginTop: 8 }}>
                {`Há embargos sobrepostos: a área total embargada no imóvel (${formatReportHa(analysis.embargoAreaHa)} ha) conta cada trecho uma única vez.`}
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
                  <Text style={{ ...sized(7.6, 1.45), maxLines: 3, textOverflow: 'ellipsis' }}>
                    {descricao}
                  </Text>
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
        )}
      </ReportCard>
    </>
  );
}

function EmbargoTable({ embargoes }: { embargoes: readonly EmbargoRow[] }) {
  return (
    <ReportTable
      padding={4.5}
      head={
        <>
          <TableHeadCell w={13}>TAD</TableHeadCell>
          <TableHeadCell w={27}>EMBARGADO</TableHeadCell>
          <TableHeadCell w={15}>AUTO INFR.</TableHeadCell>
          <TableHeadCell w={17}>MUNICÍPIO</TableHeadCell>
          <TableHeadCell w={14} right>
            ha NO IMÓVEL
          </TableHeadCell>
          <TableHeadCell w={14} right>
            ha TOTAL
          </TableHeadCell>
        </>
      }
      rows={embargoes}
      renderRow={({ tad, embargado, autoInfracao, municipio, areaHaNoImovel, areaHaTotal }) => (
        <>
          <TableCell w={13} bold>
            {formatTextOrDash(tad)}
          </TableCell>
          <TableCell w={27}>{formatTextOrDash(embargado)}</TableCell>
          <TableCell w={15}>{formatTextOrDash(autoInfracao)}</TableCell>
          <TableCell w={17}>{formatTextOrDash(municipio)}</TableCell>
          <TableCell w={14} right bold color={c.danger}>
            {formatReportHa(areaHaNoImovel)}
          </TableCell>
          <TableCell w={14} right>
            {formatPositiveOrDash(areaHaTotal, areaHaTotal < 1000 ? 2 : 0)}
          </TableCell>
        </>
      )}
    />
  );
}

export function DeterSection({ num, report }: SectionProps) {
  const deter = report.deter?.available ? report.deter : null;
  const hasAlerts = deter !== null && deter.totalAlerts > 0;
  const [tone, label]: [ChipTone, string] = !deter
    ? ['neutro', 'CONSULTA ONLINE INDISPONÍVEL']
    : deter.totalAlerts > 0
      ? ['warn', `${deter.totalAlerts} ALERTA(S)`]
      : ['ok', 'NADA CONSTA'];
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
        {!deter && (
          <Text style={paragraph}>
            A consulta online ao DETER/INPE não pôde ser realizada nesta emissão. Gere o relatório novamente
            com internet para incluir os alertas de degradação, queimada, mineração e corte seletivo.
          </Text>
        )}
        {deter?.totalAlerts === 0 && (
          <Text style={paragraph}>
            Nenhum alerta DETER incidente sobre o perímetro do imóvel. O DETER é um sistema de aviso em quase
            tempo real — a ausência de alerta não substitui a análise consolidada do PRODES nem a verificação
            de campo. Foram consultados os serviços da Amazônia e do Cerrado: fora dessas áreas eles não
            emitem alertas.
          </Text>
        )}
        {deter && hasAlerts && (
          <>
            <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginBottom: 12 }}>
              <KeyFigure
                label="ÁREA EM ALERTA"
                value={formatReportHa(deter.totalAreaHa)}
                unit="ha"
                color={c.warn}
              />
              <KeyFigure label="ALERTA MAIS RECENTE" value={formatIsoDay(deter.lastDate)} />
              <KeyFigure
                label="12 MESES ATÉ O ÚLTIMO ALERTA"
                value={formatReportHa(deter.recentAreaHa)}
                unit="ha"
                foot={describeAlertYear(deter.lastDate)}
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
            <AlertTable alerts={deter.alerts} />
            {deter.totalAlerts > deter.alerts.length && (
              <Text style={{ ...note(7.2, c.muted), marginTop: 8 }}>
                {`Listados os ${deter.alerts.length} alertas mais recentes de ${deter.totalAlerts}; as áreas acima contam todos.`}
              </Text>
            )}
            {deter.isWhole === false && (
              <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>
                Os serviços do DETER não responderam por inteiro nesta emissão: pode haver outros alertas além
                dos listados.
              </Text>
            )}
            {/* Keeps the card's lower edge with this text: alone it could fall on a page of its own. */}
            <View wrap={false} style={{ paddingBottom: 14 }}>
              <Text style={{ ...note(6.8, c.faint), marginTop: 8 }}>
                DETER (INPE): alertas de supressão e degradação por satélite, com atualização quase diária
                (Amazônia e Cerrado). Não é o desmatamento consolidado do PRODES e não deve ser somado a ele.
              </Text>
            </View>
          </>
        )}
      </ReportCard>
    </>
  );
}

function AlertTable({ alerts }: { alerts: readonly DeterAlertRow[] }) {
  return (
    <ReportTable
      padding={3.5}
      head={
        <>
          <TableHeadCell w={16}>DATA</TableHeadCell>
          <TableHeadCell w={42}>TIPO DO ALERTA</TableHeadCell>
          <TableHeadCell w={24}>MUNICÍPIO</TableHeadCell>
          <TableHeadCell w={18} right>
            ÁREA (ha)
          </TableHeadCell>
        </>
      }
      rows={alerts}
      renderRow={({ date, label, color, municipality, areaHa }) => (
        <>
          <TableCell w={16}>{formatIsoDay(date)}</TableCell>
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5, width: '42%' }}>
            <Swatch color={color} size={7} />
            <Text style={sized(8)}>{cutToWidth(label, 185, { size: 8 })}</Text>
          </View>
          <TableCell w={24}>{formatTextOrDash(municipality)}</TableCell>
          <TableCell w={18} right bold>
            {formatReportHa(areaHa)}
          </TableCell>
        </>
      )}
    />
  );
}
