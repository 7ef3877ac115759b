/*
 * Draws the dossier's cards for the PDF report with react-pdf's own elements. Each card receives a
 * block, the source's answer with the time it was fetched, or else a text saying why it is
 * missing, which is printed in its place. A printed page outlives the moment it was made, so
 * headings and chips switch from "now" wordings to a date when the answer was already old. Long
 * texts are measured and cut to the space in points, since nothing on paper can scroll or unfold.
 */
import { Circle, Path, Svg, Text, View } from '@react-pdf/renderer';
import { countOf } from '../../core/format';
import {
  boldFace,
  CardHeader,
  cutToWidth,
  formatFixed,
  pulsePalette,
  pulseStyles,
  SectionIcon,
  ShadowCard,
  sized,
  ToneChip,
} from '../../print/pulseKit';
import { formatDay } from '../farmTexts';
import { climateFigureDays } from '../sources/climate';
import { endOfOldFirePeriod, fireReachKm } from '../sources/fireSpots';
import { describeAptitude } from '../sources/landAptitude';
import {
  aroundFarmNote,
  highlightedMineralFamilies,
  type MiningProcess,
  nameMiningProcess,
} from '../sources/mining';
import { FireFociGauge, RainBarsChart, SoilTextureDonut } from './dossierChartsPdf';
import type { CardProps, TableColumn } from './dossierPartsPdf';
import {
  Bar,
  cardRoom,
  DossierTable,
  firstPageGap,
  oldAnswerDay,
  SourceFootnote,
  Unavailable,
} from './dossierPartsPdf';
import type { FarmDossierInput } from './farmDossier';
import { anmPhaseShortLabel, anmPhaseTone } from './miningPhases';
import { classifySoilTexture, wrbToSibcsNames } from './soilTexture';

const c = pulsePalette;
/**
 * Shared by the soil and fire cards. The soil card also works out from it how much text its chip
 * can hold, so a change here moves that cut as well.
 */
const sideCardWidth = 175;

export function ClimateCard({ block, missing }: CardProps<'clima'>) {
  // Null means no reading and prints a dash; a true 0 is printed as a temperature.
  const degrees = (value: number | null) => (value === null ? '—' : `${formatFixed(value, 1)} °C`);
  // Holds the last date of the series only when the answer is old. Without a block, with a recent
  // answer or with an empty series it is falsy, and the title then speaks of the latest days.
  const lastDay = block && oldAnswerDay(block.fetchedAt) && block.data.dias.at(-1)?.date;
  // The peak is the wettest single day of the period drawn, not the total that the screen shows.
  // Days without a figure count as 0, so 0, null and 12.4 give 12.4, and the leading 0 keeps an
  // empty series from yielding minus infinity.
  const figures: [string, string][] = block
    ? [
        ['T. MÁXIMA', degrees(block.data.tMaxAbs)],
        ['T. MÍNIMA', degrees(block.data.tMinAbs)],
        [
          'PICO DE CHUVA',
          `${formatFixed(Math.max(0, ...block.data.dias.slice(-climateFigureDays).map(({ chuvaMm }) => chuvaMm ?? 0)), 0)} mm`,
        ],
      ]
    : [];
  return (
    <ShadowCard style={{ flex: 1 }}>
      <CardHeader
        icon="clima"
        title={
          lastDay
            ? `CLIMA — ${climateFigureDays} DIAS ATÉ ${formatDay(lastDay)}`
            : `CLIMA — ÚLTIMOS ${climateFigureDays} DIAS`
        }
        chip={<ToneChip tone="info" label="NASA POWER" />}
      />
      {block ? (
        <>
          <RainBarsChart days={block.data.dias.slice(-climateFigureDays)} />
          <View style={pulseStyles.divider} />
          <View style={{ ...pulseStyles.row, gap: 18 }}>
            {figures.map(([label, value]) => (
              <View key={label}>
                <Text style={pulseStyles.overline}>{label}</Text>
                <Text style={{ ...boldFace, ...sized(11), color: c.ink, marginTop: 2 }}>{value}</Text>
              </View>
            ))}
          </View>
          <SourceFootnote
            text="Célula de reanálise ~50 km (MERRA-2). Série diária completa em CSV pelo app."
            fetchedAt={block.fetchedAt}
          />
        </>
      ) : (
        <Unavailable>{missing}</Unavailable>
      )}
    </ShadowCard>
  );
}

export function SoilCard({ block, missing }: CardProps<'solo'>) {
  const sample = block?.data;
  // Without a texture the card prints the missing text even though a block is there, whereas the
  // screen falls back to the bare percentages.
  const texture =
    sample && classifySoilTexture({ clay: sample.clayPct, sand: sample.sandPct, silt: sample.siltPct });
  // Takes the shares that belong to the texture, so the printed percentages agree with the class
  // named under them.
  const shares: [string, number, string][] = texture
    ? [
        ['Argila', texture.clay, c.soilClay],
        ['Silte', texture.silt, c.soilSilt],
        ['Areia', texture.sand, c.soilSand],
      ]
    : [];
  // The bar wants a fraction, so 35 percent goes in as 0.35. The chip's label is put in capitals
  // before it is measured, because capitals are wider, and the size, weight and spacing given to
  // the measurement have to match how the chip prints its text; otherwise the label is cut too
  // early or runs over.
  return (
    <ShadowCard style={{ width: sideCardWidth }}>
      <CardHeader icon="solo" title="SOLO" />
      {block && sample && texture ? (
        <>
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 8 }}>
            <SoilTextureDonut clay={sample.clayPct} silt={sample.siltPct} sand={sample.sandPct} />
            <View style={{ flex: 1, gap: 5 }}>
              {shares.map(([name, percent, color]) => (
                <View key={name}>
                  <View style={pulseStyles.rowBetween}>
                    <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 3 }}>
                      <View style={{ width: 6, height: 6, borderRadius: 1.5, backgroundColor: color }} />
                      <Text style={{ ...sized(7.5), color: c.body }}>{name}</Text>
                    </View>
                    <Text
                      style={{ ...boldFace, ...sized(7.5), color: c.ink }}
                    >{`${formatFixed(percent, 0)}%`}</Text>
                  </View>
                  <Bar width={49} height={3} share={percent / 100} color={color} />
                </View>
              ))}
            </View>
          </View>
          <View style={pulseStyles.divider} />
          <Text style={pulseStyles.statement}>{texture.classe}</Text>
          {sample.wrb && (
            <View style={{ marginTop: 4 }}>
              <ToneChip
                tone="info"
                label={cutToWidth(
                  `${(wrbToSibcsNames[sample.wrb] ?? sample.wrb).toUpperCase()}${sample.wrbProbabilidade === null ? '' : ` · ${sample.wrbProbabilidade}%`}`,
                  sideCardWidth - cardRoom - 26,
                  { size: 6.5, bold: true, letterSpacing: 0.8 },
                )}
              />
            </View>
          )}
          <SourceFootnote
            text="SoilGrids 0–5 cm — não substitui análise de laboratório."
            fetchedAt={block.fetchedAt}
          />
        </>
      ) : (
        <Unavailable>{missing}</Unavailable>
      )}
    </ShadowCard>
  );
}

/**
 * The family decides, not the name of the substance, by the same list that marks families on the
 * screen.
 */
const isPrecious = ({ familia }: MiningProcess) => highlightedMineralFamilies.includes(familia);

/**
 * The percentages share out the table's full width and add up to 100 (18 + 20 + 34 + 28), so
 * widening one column means narrowing another. Each cell sets the width it is given and cuts its
 * text to the room in points.
 */
const miningColumns: readonly TableColumn<MiningProcess>[] = [
  {
    label: 'PROCESSO',
    percent: 18,
    // The mono flag must go with the mono style: measured in another face, the number would be cut
    // at the wrong place.
    cell: (process, { width, roomPt }) => (
      <Text style={{ ...pulseStyles.mono, color: c.body, width }}>
        {cutToWidth(nameMiningProcess(process), roomPt - 2, { size: 7.5, mono: true })}
      </Text>
    ),
  },
  {
    label: 'SUBSTÂNCIA',
    percent: 20,
    cell: (process, { width, roomPt }) => {
      // Decided once for both drawing and measuring. Bold letters are wider, so a bold name
      // measured as regular would overrun its column.
      const bold = isPrecious(process);
      return (
        <Text style={{ ...sized(8), ...(bold && boldFace), color: bold ? c.ink : c.body, width }}>
          {cutToWidth(process.substancia, roomPt - 4, { size: 8, bold })}
        </Text>
      );
    },
  },
  {
    label: 'SITUAÇÃO',
    percent: 34,
    // Nothing is cut here, so the fit rests on how short the labels from anmPhaseShortLabel are.
    // The tone and the label come from the same fase and cannot drift apart.
    cell: ({ fase }, { width }) => (
      <View style={{ width, paddingRight: 4 }}>
        <ToneChip tone={anmPhaseTone(fase)} label={anmPhaseShortLabel(fase)} />
      </View>
    ),
  },
  {
    label: 'TITULAR',
    percent: 28,
    cell: ({ titular }, { width, roomPt }) => (
      <Text style={{ ...sized(7.5), color: c.body, width }}>
        {cutToWidth(titular, roomPt - 2, { size: 7.5 })}
      </Text>
    ),
  },
];
/**
 * Half as many as on the screen, to save room on the page; the footnote counts the rest.
 */
const shownProcesses = 6;

export function MiningCard({ block, missing }: CardProps<'mineracao'>) {
  // Is 0 both for an empty answer and for no answer at all, so the code below has to look at the
  // block as well before it says that nothing was found.
  const count = block?.data.length ?? 0;
  const lastDay = block && oldAnswerDay(block.fetchedAt);
  // With no processes, a recent answer earns the 'ok' tone, while an old one gets a neutral tone
  // and the day it held for.
  const chip =
    count > 0 ? (
      <ToneChip tone="warn" label={`${count} PROCESSO(S)`} />
    ) : (
      <ToneChip
        tone={lastDay ? 'neutro' : 'ok'}
        label={lastDay ? `NADA CONSTAVA EM ${lastDay}` : 'NADA CONSTA'}
      />
    );
  // The chip is passed on only with a block; without that check, a source that never answered
  // would be headed "NADA CONSTA". Of the three bodies below exactly one is drawn: missing, empty
  // or table.
  return (
    <ShadowCard style={{ marginTop: firstPageGap }}>
      <CardHeader icon="mina" title="PROCESSOS MINERÁRIOS — ANM/SIGMINE" chip={block && chip} />
      {!block && <Unavailable>{missing}</Unavailable>}
      {block && count === 0 && <NoMining lastDay={lastDay} />}
      {block && count > 0 && <MiningTable block={block} />}
    </ShadowCard>
  );
}

/**
 * An old answer changes the second line only: it names the day of the data and asks the reader to
 * consult the agency again.
 */
function NoMining({ lastDay }: { lastDay?: string }) {
  return (
    <View
      style={{
        ...pulseStyles.row,
        alignItems: 'center',
        gap: 8,
        padding: 10,
        borderRadius: 6,
        borderLeftWidth: 3,
        borderLeftColor: c.ok,
        backgroundColor: c.okBg,
      }}
    >
      <Svg viewBox="0 0 18 18" style={{ width: 18, height: 18 }}>
        <Circle cx={9} cy={9} r={8} fill="none" stroke={c.ok} strokeWidth={1.4} />
        <Path
          d="M5.5 9.3 L8 11.8 L12.6 6.6"
          fill="none"
          stroke={c.ok}
          strokeWidth={1.6}
          strokeLinecap="round"
        />
      </Svg>
      <View>
        <Text style={{ fontFamily: 'Times-Bold', ...sized(11), color: c.ok }}>
          Nenhum processo minerário incidente sobre o imóvel.
        </Text>
        <Text style={{ ...sized(7), color: c.muted, marginTop: 1 }}>
          {lastDay
            ? `Conforme a base da Agência Nacional de Mineração em ${lastDay}. Consulte-a de novo.`
            : 'Base diária da Agência Nacional de Mineração.'}
        </Text>
      </View>
    </View>
  );
}

/**
 * Expects a block with at least one process; the card above checks both before drawing it.
 */
function MiningTable({ block: { data, fetchedAt } }: { block: NonNullable<FarmDossierInput['mineracao']> }) {
  // With 9 processes, 3 are counted in the footnote; with 6 or fewer the result is 0 or negative
  // and that sentence is left out.
  const others = data.length - shownProcesses;
  // As on the screen, the first process decides for the whole list whether the note about the
  // surroundings is added.
  return (
    <>
      <DossierTable columns={miningColumns} rows={data.slice(0, shownProcesses)} />
      <SourceFootnote
        text={`${others > 0 ? `+ ${countOf(others, 'processo adicional', 'processos adicionais')} na área consultada. ` : ''}Situação traduzida do estágio legal do processo na ANM.${data[0]?.emVolta ? ` ${aroundFarmNote}` : ''}`}
        fetchedAt={fetchedAt}
      />
    </>
  );
}

export function AptitudeCard({ block, missing }: CardProps<'aptidao'>) {
  const facts = block?.data;
  // Uses || and not ??, so that an empty symbol also gives way to the next field. Five characters
  // are the most the 44-point square gets; when both fields are empty, the section's icon fills
  // it.
  const badge = (facts?.simbolo || facts?.aptidao || '').slice(0, 5);
  // Undefined without an answer and empty when there is nothing to describe; either way the small
  // line is not drawn.
  const details = facts && describeAptitude(facts).join(' · ');
  // The plain-language name comes first, and the legend stands in when that is empty. The details
  // are held to two lines, so a long description cannot make the card grow.
  return (
    <ShadowCard style={{ flex: 1 }}>
      <CardHeader
        icon="apto"
        title="APTIDÃO AGRÍCOLA"
        chip={<ToneChip tone="neutro" label="EMBRAPA 1:500.000" />}
      />
      {facts ? (
        <>
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 10 }}>
            <View
              style={{
                width: 44,
                height: 44,
                alignItems: 'center',
                justifyContent: 'center',
                borderWidth: 1,
                borderColor: c.infoBorder,
                borderRadius: 8,
                backgroundColor: c.infoBg,
              }}
            >
              {badge ? (
                <Text style={{ ...boldFace, ...sized(13, 1), color: c.info }}>{badge}</Text>
              ) : (
                <SectionIcon kind="apto" />
              )}
            </View>
            <View style={{ flex: 1 }}>
              <Text style={{ fontFamily: 'Times-Bold', ...sized(11), color: c.ink }}>
                {facts.aptidaoLeigo || facts.legenda}
              </Text>
              {details && (
                <Text
                  style={{
                    ...sized(6.5),
                    color: c.faint,
                    maxLines: 2,
                    textOverflow: 'ellipsis',
                    marginTop: 3,
                  }}
                >
                  {details}
                </Text>
              )}
            </View>
          </View>
          <SourceFootnote text="Sistema de aptidão Ramalho Filho & Beek." fetchedAt={block?.fetchedAt} />
        </>
      ) : (
        <Unavailable>{missing}</Unavailable>
      )}
    </ShadowCard>
  );
}

export function FireCard({ block, missing }: CardProps<'queimadas'>) {
  const count = block?.data.focosProximos.length ?? 0;
  // Asks for the end of the fire period and not for the day of the answer, because the claim on
  // the chip is about the 48 hours covered.
  const lastDay = block && endOfOldFirePeriod(block.fetchedAt);
  const clear = lastDay ? `SEM FOCOS ATÉ ${lastDay}` : 'SEM FOCOS EM 48 H';
  // Fires outrank age: 3 of them give the danger tone and the count, even in an old answer, whose
  // time is then left to the footnote. Only without fires does an old answer turn the chip neutral
  // and put the date on it. The gauge and the chip are drawn only with a block, so the fallback
  // count of 0 is never printed.
  return (
    <ShadowCard style={{ width: sideCardWidth }}>
      <CardHeader icon="fogo" title="QUEIMADAS" />
      {block ? (
        <>
          <FireFociGauge count={count} />
          <View style={{ alignItems: 'center', marginTop: 6 }}>
            <View>
              <ToneChip
                tone={count > 0 ? 'danger' : lastDay ? 'neutro' : 'ok'}
                label={count > 0 ? `${count} FOCO(S) EM ~${fireReachKm} KM` : clear}
              />
            </View>
          </View>
          <SourceFootnote text="INPE · satélite de referência · 48h." fetchedAt={block.fetchedAt} />
        </>
      ) : (
        <Unavailable>{missing}</Unavailable>
      )}
    </ShadowCard>
  );
}
