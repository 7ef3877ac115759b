/*
 * Lays out the dossier as a tree of two A4 pages for the PDF renderer. The input holds one block
 * per source; a block that is undefined means no answer, while an empty list is an answer, and
 * tiles and cards keep the two apart throughout. The time in a block decides whether its figures
 * count as of today or are printed with the day up to which they hold. Page one has the cover, the
 * headline tiles and the cards of the sources; page two has warehouses, certificates and the list
 * of who was asked. Nothing is fetched here.
 */
import { Document, Link, Page, Path, Svg, Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { countOf } from '../../core/format';
import {
  boldFace,
  CardHeader,
  cutToWidth,
  cutWords,
  formatFixed,
  formatShortDate,
  KpiTile,
  monoFace,
  oneLine,
  pulsePalette,
  pulseStyles,
  ShadowCard,
  sized,
  ToneChip,
} from '../../print/pulseKit';
import { formatDay } from '../farmTexts';
import { climateFigureDays, countRainDays } from '../sources/climate';
import { endOfOldFirePeriod } from '../sources/fireSpots';
import { type Warehouse, warehouseRadiusKm } from '../sources/warehouses';
import { AptitudeCard, ClimateCard, FireCard, MiningCard, SoilCard } from './dossierCardsPdf';
import { DossierCover } from './dossierCoverPdf';
import type { TableColumn } from './dossierPartsPdf';
import {
  Bar,
  DossierTable,
  firstPageGap,
  oldAnswerDay,
  SourceFootnote,
  Unavailable,
} from './dossierPartsPdf';
import { askedSources, nameAskedSources } from './dossierSourceNames';
import type { DossierSourceBlock, FarmDossierInput, FarmDossierIssue } from './farmDossier';
import { officialDocuments } from './officialDocuments';

const c = pulsePalette;
/**
 * Points between neighbours in a row, for tiles as for cards. The space above a row of cards is
 * firstPageGap.
 */
const gap = 10;

/** A farm on two pages: what public sources say of it, each with the day on which it was asked. */
export function buildFarmDossierDocument(input: FarmDossierInput, issue: FarmDossierIssue) {
  // `||` and not `??`, because a farm without a name comes with an empty title. Both pages print
  // this heading.
  const heading = (input.titulo || 'IMÓVEL RURAL').toUpperCase();
  // The sentence for the cards of page one. Tiles picks its shorter wording from the same flag, so
  // a change here usually needs one there; the warehouse card has a sentence of its own.
  const missing = input.semEsperar
    ? 'Sem resposta desta fonte até a emissão.'
    : 'Fonte indisponível no momento da emissão.';
  return (
    <Document
      title={`Relatório da Fazenda — ${input.titulo}`}
      author="Velunor"
      creator="Velunor Lumbrava"
      language="pt-BR"
    >
      <Page size="A4" style={pulseStyles.page1}>
        <PageFooter page={1} address={issue.appAddress} />
        <DossierCover input={input} heading={heading} issuedOn={issue.issuedOn} />
        <Tiles input={input} />
        <Row>
          <ClimateCard block={input.clima} missing={missing} />
          <SoilCard block={input.solo} missing={missing} />
        </Row>
        <MiningCard block={input.mineracao} missing={missing} />
        <Row>
          <AptitudeCard block={input.aptidao} missing={missing} />
          <FireCard block={input.queimadas} missing={missing} />
        </Row>
      </Page>
      <Page size="A4" style={pulseStyles.page2}>
        <PageFooter page={2} address={issue.appAddress} />
        <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 6 }}>
          <View style={{ width: 4, height: 18, borderRadius: 2, backgroundColor: c.brand }} />
          <Text style={{ ...boldFace, ...sized(10), color: c.ink, maxWidth: 380 }}>
            {cutWords(heading, 380, { size: 10, bold: true })}
          </Text>
          <Text style={{ ...sized(8), color: c.muted }}>· Relatório da Fazenda</Text>
        </View>
        <View style={{ ...pulseStyles.divider, marginBottom: 12 }} />
        <WarehouseCard block={input.armazens} />
        <CertificatesCard />
        <SourcesCard input={input} />
      </Page>
    </Document>
  );
}

/** Cards side by side. */
const Row = ({ children }: { children: ReactNode }) => (
  <View style={{ ...pulseStyles.row, gap, marginTop: firstPageGap }}>{children}</View>
);

function PageFooter({ page, address }: { page: number; address: string }) {
  // `fixed` repeats the footer on any sheet that its Page runs over to. The page number and the
  // total of 2 are written in, not counted, so the content of a Page element has to fit on one
  // sheet.
  return (
    <View fixed style={pulseStyles.footer}>
      <Text style={{ ...boldFace, ...sized(6.5), color: c.muted }}>{`Velunor · ${address}`}</Text>
      <Text style={{ ...sized(6), color: c.muted }}>Documento informativo — dados públicos oficiais</Text>
      <Text style={{ ...sized(6.5), color: c.muted }}>{`Página ${page} de 2`}</Text>
    </View>
  );
}

/** The colour of what is neither good nor bad, as nothing is that nobody answered. */
const unknownColor = c.muted;

interface CountTileProps {
  label: string;
  /** Undefined without an answer. */
  count: number | undefined;
  /** An answer that is not of today counts up to this day. */
  lastDay: string | undefined;
  /** The colour when there is something. */
  alarm: string;
  /**
   * For the figure itself; `alarm` colours the dot.
   */
  valueColor?: string;
  /** What stands under the count when there is something, nothing, or no answer. */
  some: string;
  none: string;
  missing: string;
}

/** A number of things that had better be none: nothing is green only in an answer of today. */
function CountTile({ label, count, lastDay, alarm, valueColor, some, none, missing }: CountTileProps) {
  // Zero is green only without a lastDay. An older zero and a missing answer both get the neutral
  // colour, whereas a count above zero keeps its alarm colour below however old it is.
  const calm = count === 0 && !lastDay ? c.ok : unknownColor;
  // A missing count has to be sorted out first, or it would read as "none". A lastDay replaces
  // this text altogether, so callers must leave it undefined when there is no answer; Tiles does
  // so by taking it from the block.
  const foot = count === undefined ? missing : count > 0 ? some : none;
  return (
    <KpiTile
      label={label}
      value={count === undefined ? '—' : String(count)}
      dotColor={count ? alarm : calm}
      valueColor={valueColor}
      foot={lastDay ? `até ${lastDay}` : foot}
    />
  );
}

function Tiles({ input }: { input: FarmDossierInput }) {
  const { areaHa, fonteCamada, clima, queimadas, mineracao, semEsperar } = input;
  const missing = semEsperar ? 'sem resposta' : 'fonte indisponível';
  // Counts the fires near the farm, not the focos48h of the same answer. Without an answer it is
  // undefined, which CountTile tells apart from 0.
  const fires = queimadas?.data.focosProximos.length;
  // The area loses its decimals from 1000 ha up: 1234.5 prints as 1.235, while 999.5 keeps two
  // places. The rain label names the days that the answer really covers, and the usual number when
  // there is none.
  return (
    <View style={{ ...pulseStyles.row, gap }}>
      <KpiTile
        label="ÁREA DO IMÓVEL"
        value={areaHa === undefined ? '—' : formatFixed(areaHa, areaHa >= 1000 ? 0 : 2)}
        unit="ha"
        dotColor={c.brand}
        foot={fonteCamada}
      />
      <KpiTile
        label={`CHUVA ${clima ? countRainDays(clima.data) : climateFigureDays} DIAS`}
        value={clima ? formatFixed(clima.data.chuvaTotalMm, 0) : '—'}
        unit="mm"
        dotColor={clima ? c.info : unknownColor}
        foot={clima ? describeRain(clima) : missing}
      />
      <CountTile
        label="FOCOS DE CALOR 48H"
        count={fires}
        lastDay={queimadas && endOfOldFirePeriod(queimadas.fetchedAt)}
        alarm={c.danger}
        valueColor={fires ? c.danger : c.ink}
        some="atenção na região"
        none="sem focos na região"
        missing={missing}
      />
      <CountTile
        label="PROCESSOS ANM"
        count={mineracao?.data.length}
        lastDay={mineracao && oldAnswerDay(mineracao.fetchedAt)}
        alarm={c.warn}
        some="há processos na área"
        none="nada consta"
        missing={missing}
      />
    </View>
  );
}

/**
 * An old answer is dated by the last day of its data, not by the day of asking: a series that ends
 * on 23 December and was fetched on the 24th holds up to the 23rd. oldAnswerDay serves as a yes or
 * no here. If the series has no days, the count of rainy days is printed even for an old answer.
 */
function describeRain({ data, fetchedAt }: NonNullable<FarmDossierInput['clima']>): string {
  const lastDay = oldAnswerDay(fetchedAt) && data.dias.at(-1)?.date;
  return lastDay ? `até ${formatDay(lastDay)}` : `${countOf(data.diasComChuva, 'dia')} c/ chuva`;
}

const plainText = { ...sized(8), color: c.body };

/**
 * The percentages add up to 100 and have to go on doing so when a column is added. DossierTable
 * uses the labels as React keys, so they must differ from one another.
 */
const warehouseColumns: readonly TableColumn<Warehouse>[] = [
  {
    label: 'ARMAZÉM',
    percent: 40,
    // 40 % of the table's 489 points is 195.6, so the name is cut to 189.6 and stays clear of the
    // next column.
    cell: ({ nome }, { width, roomPt }) => (
      <Text style={{ ...plainText, width }}>{cutToWidth(nome, roomPt - 6, { size: 8 })}</Text>
    ),
  },
  {
    label: 'MUNICÍPIO/UF',
    percent: 22,
    cell: ({ municipio, uf }, { width, roomPt }) => (
      <Text style={{ ...plainText, width }}>{cutToWidth(`${municipio}/${uf}`, roomPt - 4, { size: 8 })}</Text>
    ),
  },
  {
    label: 'DISTÂNCIA',
    percent: 23,
    // The bar grows with distance: 6.2 km of a radius of 50 fill 0.124 of it, about 6.7 of 54
    // points. Figure, gap and bar take 38 + 5 + 54 = 97 points of the column's 112.
    cell: ({ distanciaKm }, { width }) => (
      <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5, width }}>
        <Text style={{ ...boldFace, ...sized(8), color: c.ink, width: 38 }}>
          {`${formatFixed(distanciaKm, 1)} km`}
        </Text>
        <Bar width={54} height={4} share={distanciaKm / warehouseRadiusKm} color={c.rain} />
      </View>
    ),
  },
  {
    label: 'CAP. (T)',
    percent: 15,
    isRight: true,
    // An unknown capacity prints a dash, while a capacity of 0 prints as 0. 12500.5 becomes
    // 12.500,5.
    cell: ({ capacidadeT }, { width }) => (
      <Text style={{ ...plainText, width, textAlign: 'right' }}>
        {capacidadeT?.toLocaleString('pt-BR') ?? '—'}
      </Text>
    ),
  },
];
/**
 * The list comes nearest first, so cutting it after five keeps the closest. The chip still gives
 * the full number: 8 found are announced above 5 rows.
 */
const shownWarehouses = 5;

function WarehouseCard({ block }: { block: FarmDossierInput['armazens'] }) {
  // Without an answer the list is empty too, so what follows has to look at `block` to tell
  // silence from an empty answer.
  const list = block?.data ?? [];
  const chip =
    list.length > 0 ? (
      <ToneChip tone="info" label={`${list.length} PRÓXIMO(S)`} />
    ) : (
      <ToneChip tone="neutro" label="NENHUM" />
    );
  // Exactly one of three bodies appears: no answer, an empty answer, or the table. The chip is
  // withheld without an answer, since "NENHUM" would claim that somebody had looked. The footnote
  // with its date comes with the table; the date of an empty answer still stands in SourcesCard.
  return (
    <ShadowCard>
      <CardHeader
        icon="armazem"
        title={`ARMAZÉNS CONAB — RAIO DE ${warehouseRadiusKm} KM`}
        chip={block && chip}
      />
      {!block && <Unavailable>Cadastro CONAB ainda não sincronizado.</Unavailable>}
      {block && list.length === 0 && (
        <Unavailable>{`Nenhum armazém CONAB num raio de ${warehouseRadiusKm} km.`}</Unavailable>
      )}
      {list.length > 0 && (
        <>
          <DossierTable columns={warehouseColumns} rows={list.slice(0, shownWarehouses)} />
          <SourceFootnote text="Distância em linha reta do centro do imóvel." fetchedAt={block?.fetchedAt} />
        </>
      )}
    </ShadowCard>
  );
}

function CertificatesCard() {
  // Takes nothing from the input, so this card is the same for all farms. An entry is kept from
  // breaking across pages, which holds a title and its address together, and the address is
  // printed in full so that it can be read on paper as well as clicked. The titles are React keys
  // and must be distinct.
  return (
    <ShadowCard style={{ marginTop: 12 }}>
      <CardHeader
        icon="certidao"
        title="CERTIDÕES OFICIAIS DO IMÓVEL — EMISSÃO GRATUITA"
        chip={<ToneChip tone="ok" label="SEM CUSTO" />}
      />
      <Text style={{ ...sized(8, 1.4), color: c.body, marginBottom: 6 }}>
        As certidões abaixo são emitidas gratuitamente nos portais oficiais (algumas exigem login gov.br ou
        dados do titular — por isso a emissão é pessoal e não pode ser automatizada por terceiros):
      </Text>
      {officialDocuments.map(({ titulo, orgao, url }, index) => (
        <View
          key={titulo}
          wrap={false}
          style={{
            paddingVertical: 4,
            ...(index > 0 && { borderTopWidth: 0.75, borderTopColor: c.hairline }),
          }}
        >
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5 }}>
            <Svg viewBox="0 0 6 6" style={{ width: 6, height: 6 }}>
              <Path
                d="M0.8 3 L5.2 3 M3.4 1.2 L5.2 3 L3.4 4.8"
                fill="none"
                stroke={c.brand}
                strokeWidth={1}
                strokeLinecap="round"
              />
            </Svg>
            <Text style={{ ...boldFace, ...sized(8), color: c.ink }}>{titulo}</Text>
            <Text style={{ ...sized(7), color: c.muted }}>{`· ${orgao}`}</Text>
          </View>
          <Link
            src={url}
            style={{
              ...monoFace,
              ...sized(6.5),
              color: c.brand,
              textDecoration: 'none',
              marginLeft: 11,
              marginTop: 1.5,
            }}
          >
            {url}
          </Link>
        </View>
      ))}
    </ShadowCard>
  );
}

function SourcesCard({ input }: { input: FarmDossierInput }) {
  // Pairs each source's printed name with its block, in the order of askedSources. A source added
  // to that list therefore shows up here without further work, provided its key is a field of the
  // input.
  const blocks = askedSources.map(({ name, isDaily, key }): [string, DossierSourceBlock<unknown>] => [
    isDaily ? `${name} (diária)` : name,
    input[key],
  ]);
  // flatMap drops the empty arrays and keeps a name whole, as it flattens arrays but not strings.
  // The names carry their "(diária)" mark with them into the sentence below.
  const silent = blocks.flatMap(([name, block]) => (block ? [] : name));
  // With all answers in, every source is named; with none, the sentence claims no data at all. In
  // between it points to the list printed above and names the silent ones: with only mining and
  // warehouses answered, four names follow.
  const sources =
    silent.length === 0
      ? `com dados públicos oficiais (${nameAskedSources('; ', ' — atualização diária')})`
      : silent.length === blocks.length
        ? 'sem dados: nenhuma fonte respondeu até a emissão'
        : `com dados públicos oficiais das fontes acima; sem resposta até a emissão: ${silent.join('; ')}`;
  // Three sources stand in a row, each a third of the width. An empty list still gets its cell and
  // date, because its block exists; a silent source gets no cell and is found in the closing
  // sentence, which is held to four lines.
  return (
    <ShadowCard style={{ marginTop: 12 }}>
      <CardHeader icon="fontes" title="FONTES E METODOLOGIA" />
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
        {blocks.map(
          ([name, block]) =>
            block && (
              <View key={name} style={{ width: '33.33%', marginBottom: 6 }}>
                <Text style={{ ...boldFace, ...sized(7.5), color: c.ink }}>{name}</Text>
                <Text style={{ ...sized(6.5), color: c.faint }}>
                  {`consultado em ${formatShortDate(block.fetchedAt)}`}
                </Text>
              </View>
            ),
        )}
      </View>
      <View style={pulseStyles.divider} />
      <Text style={{ ...sized(6.5, 1.4), ...oneLine, maxLines: 4, fontStyle: 'italic', color: c.faint }}>
        {`Documento informativo gerado pelo Velunor ${sources}. Não substitui certidões oficiais, matrícula, georreferenciamento ou laudo de responsável técnico.`}
      </Text>
    </ShadowCard>
  );
}
