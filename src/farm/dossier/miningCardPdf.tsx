/*
 * Draws the dossier card for mining processes as react-pdf elements. The cached answer decides
 * everything: a list with entries goes into a table, an empty one into a green panel, and the age
 * of the answer is worked out from its `fetchedAt` for both the chip and that panel, so the two
 * name the same day. The table prints a limited number of rows, and its footnote says how many
 * were left out. Cell texts are cut beforehand to the room that the table reports for their
 * column.
 */
import { Circle, Path, Svg, Text, View } from '@react-pdf/renderer';
import { countOf } from '../../core/format';
import { cutToWidth } from '../../print/cutToWidth';
import { boldFace, pulsePalette as palette, pulseStyles, sized, ToneChip } from '../../print/pulseKit';
import type { DossierCacheEntry } from '../dossierCache';
import { highlightedMineralFamilies } from '../sources/minerals';
import { aroundFarmNote, isAroundFarm, type MiningProcess, nameMiningProcess } from '../sources/mining';
import { anmPhaseShortLabel, anmPhaseTone } from '../sources/miningPhases';
import { type CardProps, DossierCard, firstPageGap, oldAnswerDay, SourceFootnote } from './dossierCardPdf';
import { DossierTable, type TableColumn } from './dossierTablePdf';

/**
 * The chip is built from `block` directly, not inside the function that gets the answer, so
 * without a block there is no chip. Both places read the same entry and can't disagree on the
 * count.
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
  // Findings come first and warn whatever the age of the answer; only an empty answer is worded by
  // its age.
  if (count > 0) return <ToneChip tone="warn" label={`${count} PROCESSO(S)`} />;
  return oldDay ? (
    <ToneChip tone="neutro" label={`NADA CONSTAVA EM ${oldDay}`} />
  ) : (
    <ToneChip tone="ok" label="NADA CONSTA" />
  );
}

const noMiningStyles = {
  panel: {
    ...pulseStyles.row,
    alignItems: 'center',
    gap: 8,
    padding: 10,
    borderRadius: 6,
    borderLeftWidth: 3,
    borderLeftColor: palette.ok,
    backgroundColor: palette.okBg,
  },
  statement: { fontFamily: 'Times-Bold', ...sized(11), color: palette.ok },
  source: { ...sized(7), color: palette.muted, marginTop: 1 },
} as const;

/**
 * With `oldDay` the small line dates the statement and asks the reader to consult the agency
 * again; without it the line just names the daily base.
 */
function NoMining({ oldDay }: { oldDay?: string }) {
  return (
    <View style={noMiningStyles.panel}>
      <CheckMark />
      <View>
        <Text style={noMiningStyles.statement}>Nenhum processo minerário incidente sobre o imóvel.</Text>
        <Text style={noMiningStyles.source}>
          {oldDay
            ? `Conforme a base da Agência Nacional de Mineração em ${oldDay}. Consulte-a de novo.`
            : 'Base diária da Agência Nacional de Mineração.'}
        </Text>
      </View>
    </View>
  );
}

/**
 * The view box is as large as the drawn size, so one unit is one point. The circle's outer edge,
 * radius 8 plus half of the 1.4 stroke, stays 0.3 inside the box and isn't clipped.
 */
function CheckMark() {
  const line = { fill: 'none', stroke: palette.ok } as const;
  return (
    <Svg viewBox="0 0 18 18" style={{ width: 18, height: 18 }}>
      <Circle cx={9} cy={9} r={8} {...line} strokeWidth={1.4} />
      <Path d="M5.5 9.3 L8 11.8 L12.6 6.6" {...line} strokeWidth={1.6} strokeLinecap="round" />
    </Svg>
  );
}

/** Points left free between a cut text and the next column. */
const cellGap = { number: 2, substance: 4, holder: 2 };

/**
 * The percentages add up to 100, so widening one column means narrowing another. `inColumn` is
 * spread after a cell's own text style and wins where both set the same key.
 */
const columns: readonly TableColumn<MiningProcess>[] = [
  {
    label: 'PROCESSO',
    percent: 18,
    // `cutToWidth` sees only a string, so the size and face given to it have to match the style
    // that is drawn, or the cut comes too early or too late.
    cell: (process, { inColumn, roomPt }) => (
      <Text style={{ ...pulseStyles.mono, color: palette.body, ...inColumn }}>
        {cutToWidth(nameMiningProcess(process), roomPt - cellGap.number, { size: 7.5, mono: true })}
      </Text>
    ),
  },
  {
    label: 'SUBSTÂNCIA',
    percent: 20,
    cell: ({ familia, substancia }, { inColumn, roomPt }) => {
      // One flag sets both the bold face and the width the text is measured with, since bold
      // letters take more room.
      const isPrecious = highlightedMineralFamilies.includes(familia);
      const look = isPrecious ? { ...boldFace, color: palette.ink } : { color: palette.body };
      return (
        <Text style={{ ...sized(8), ...look, ...inColumn }}>
          {cutToWidth(substancia, roomPt - cellGap.substance, { size: 8, bold: isPrecious })}
        </Text>
      );
    },
  },
  {
    label: 'SITUAÇÃO',
    percent: 34,
    // Nothing is cut to `roomPt` here; the chip relies on `anmPhaseShortLabel` for a short text.
    cell: ({ fase }, { inColumn }) => (
      <View style={{ ...inColumn, paddingRight: 4 }}>
        <ToneChip tone={anmPhaseTone(fase)} label={anmPhaseShortLabel(fase)} />
      </View>
    ),
  },
  {
    label: 'TITULAR',
    percent: 28,
    cell: ({ titular }, { inColumn, roomPt }) => (
      <Text style={{ ...sized(7.5), color: palette.body, ...inColumn }}>
        {cutToWidth(titular, roomPt - cellGap.holder, { size: 7.5 })}
      </Text>
    ),
  },
];

/** As many as the first page has room for; the screen's card lists more. */
const printedProcesses = 6;

function MiningTable({ answer: { data, fetchedAt } }: { answer: DossierCacheEntry<MiningProcess[]> }) {
  // Zero or negative when everything fits. With 9 processes, 6 are printed and the note counts 3
  // others.
  const others = data.length - printedProcesses;
  // Notes that don't apply are `false` and are filtered out before joining, so no stray word or
  // double space is printed. `isAroundFarm` is asked about the whole list, not only the printed
  // rows.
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
