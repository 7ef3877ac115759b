/*
 * Lists the mining processes found for the farm, or states that there are none. An answer with
 * processes becomes a table of the first few with a footnote; an empty one becomes a panel whose
 * wording and colour depend on the answer's age. The chip in the card's header follows the same
 * rule, so header and body agree.
 */
import { Circle, Path, Svg, Text, View } from '@react-pdf/renderer';
import { countOf } from '../../../core/format/format';
import {
  chipToneColors,
  pulsePalette as palette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../../print/pulseKit';
import type { DossierCacheEntry } from '../../dossierCache';
import {
  anmPhaseShortLabel,
  anmPhaseTone,
  aroundFarmNote,
  highlightedMineralFamilies,
  isAroundFarm,
  type MiningProcess,
  nameMiningProcess,
} from '../../sources/mining';
import { oldAnswerDay } from '../oldAnswers';
import {
  type CardProps,
  CutText,
  DossierCard,
  DossierTable,
  firstPageGap,
  SourceFootnote,
  type TableColumn,
} from './dossierCardPdf';

/**
 * The header is drawn even without an answer, so the chip needs its own check of block; the
 * function below it runs only when there is one.
 */
export function MiningCard({ block, missing }: CardProps<'mineracao'>) {
  return (
    <DossierCard
      icon="mina"
      title="PROCESSOS MINERÁRIOS — ANM/SIGMINE"
      chip={block && <MiningChip count={block.data.length} oldDay={oldAnswerDay(block.fetchedAt)} />}
      style={{ marginTop: firstPageGap }}
      block={block}
      missing={missing}
    >
      {(answer) =>
        answer.data.length > 0 ? (
          <MiningTable answer={answer} />
        ) : (
          <NoMining oldDay={oldAnswerDay(answer.fetchedAt)} />
        )
      }
    </DossierCard>
  );
}

/** `oldDay` is that of an older answer, which gives no all-clear for today. */
function MiningChip({ count, oldDay }: { count: number; oldDay?: string }) {
  // Processes found are a warning at any age; only an empty answer is told apart by its day.
  if (count > 0) return <ToneChip tone="warn" label={`${count} PROCESSO(S)`} />;
  return oldDay ? (
    <ToneChip tone="neutro" label={`NADA CONSTAVA EM ${oldDay}`} />
  ) : (
    <ToneChip tone="ok" label="NADA CONSTA" />
  );
}

/**
 * The panel has a left border but no colour for it: NoMining adds that with the background.
 * Times-Bold is one of the standard PDF fonts and needs no registering.
 */
const noMiningStyles = {
  panel: {
    ...pulseStyles.row,
    alignItems: 'center',
    gap: 8,
    padding: 10,
    borderRadius: 6,
    borderLeftWidth: 3,
  },
  statement: { fontFamily: 'Times-Bold', ...sized(11) },
  source: { ...sized(7), color: palette.muted, marginTop: 1 },
} as const;

function NoMining({ oldDay }: { oldDay?: string }) {
  // The same two tones as the chip's. An older answer also loses the check mark and asks the
  // reader to consult the register again.
  const { surface, text: color } = chipToneColors[oldDay ? 'neutro' : 'ok'];
  return (
    <View style={{ ...noMiningStyles.panel, borderLeftColor: color, backgroundColor: surface }}>
      {!oldDay && <CheckMark />}
      <View>
        <Text style={{ ...noMiningStyles.statement, color }}>
          Nenhum processo minerário incidente sobre o imóvel.
        </Text>
        <Text style={noMiningStyles.source}>
          {oldDay
            ? `Conforme a base da Agência Nacional de Mineração em ${oldDay}. Consulte-a de novo.`
            : 'Base diária da Agência Nacional de Mineração.'}
        </Text>
      </View>
    </View>
  );
}

function CheckMark() {
  const line = { fill: 'none', stroke: palette.ok } as const;
  return (
    <Svg viewBox="0 0 18 18" style={{ width: 18, height: 18 }}>
      <Circle cx={9} cy={9} r={8} {...line} strokeWidth={1.4} />
      <Path d="M5.5 9.3 L8 11.8 L12.6 6.6" {...line} strokeWidth={1.6} strokeLinecap="round" />
    </Svg>
  );
}

/**
 * The percentages add up to 100 and are taken of 489 points, the content width less the card's
 * edge and padding. Labels serve as React keys, so no two may be alike.
 */
const columns: readonly TableColumn<MiningProcess>[] = [
  {
    label: 'PROCESSO',
    percent: 18,
    // 18% of 489 is 88.02 points; less the gap of 2, the name is cut at 86.02.
    cell: (process, place) => (
      <CutText {...place} gapPt={2} font={{ size: 7.5, mono: true }}>
        {nameMiningProcess(process)}
      </CutText>
    ),
  },
  {
    label: 'SUBSTÂNCIA',
    percent: 20,
    cell: ({ familia, substancia }, place) => (
      <CutText {...place} gapPt={4} font={{ size: 8, bold: highlightedMineralFamilies.includes(familia) }}>
        {substancia}
      </CutText>
    ),
  },
  {
    label: 'SITUAÇÃO',
    percent: 34,
    // Takes only the column's style, as the chip's label isn't cut here: it has to fit into 166.26
    // points less the padding of 4.
    cell: ({ fase }, { inColumn }) => (
      <View style={{ ...inColumn, paddingRight: 4 }}>
        <ToneChip tone={anmPhaseTone(fase)} label={anmPhaseShortLabel(fase)} />
      </View>
    ),
  },
  {
    label: 'TITULAR',
    percent: 28,
    cell: ({ titular }, place) => (
      <CutText {...place} gapPt={2} font={{ size: 7.5 }}>
        {titular}
      </CutText>
    ),
  },
];

/** As many as the first page has room for; the screen's card lists more. */
const printedProcesses = 6;

function MiningTable({ answer: { data, fetchedAt } }: { answer: DossierCacheEntry<MiningProcess[]> }) {
  // With 8 processes this is 2, and the first note mentions them; with 6 or fewer it is zero or
  // negative and the note drops out. The table takes the first six in the order they arrive, so
  // that order decides what is printed.
  const others = data.length - printedProcesses;
  // Notes that don't apply are false and are filtered out before joining. The check for
  // surroundings looks at the whole list, not just the printed rows.
  const notes = [
    others > 0 && `+ ${countOf(others, 'processo adicional', 'processos adicionais')} na área consultada.`,
    'Situação traduzida do estágio legal do processo na ANM.',
    isAroundFarm(data) && aroundFarmNote,
  ];
  return (
    <>
      <DossierTable columns={columns} rows={data.slice(0, printedProcesses)} />
      <SourceFootnote text={notes.filter(Boolean).join(' ')} fetchedAt={fetchedAt} />
    </>
  );
}
