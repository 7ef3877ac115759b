/*
 * Lists the mining processes that the ANM answer holds for a property. An empty answer becomes a
 * notice whose tone depends on its age; otherwise the processes appear as chips counted by mineral
 * family, followed by a cut list with details. `isAroundFarm` decides for the whole list whether
 * it is worded as lying on the property or in the region.
 */
import { countOf, formatDecimal } from '../../../core/format/format';
import {
  aroundFarmNote,
  highlightedMineralFamilies,
  isAroundFarm,
  type MiningProcess,
  nameMiningProcess,
} from '../../sources/mining';
import { oldAnswerDay } from '../oldAnswers';
import { MutedNote, type SourceCardProps, SourceSection, Unavailable } from './DossierSection';
import styles from './dossier.module.css';

/** The list scrolls; the printed card has room for fewer. */
const shownProcesses = 12;

/**
 * `oldAnswerDay` gives a day only for an older answer, and that day takes the place of the green
 * notice. It matters only for an empty list: processes that were found are shown whatever their
 * age, with the stamp of the section to date them.
 */
export function DossierMiningCard({ source }: SourceCardProps<MiningProcess[]>) {
  return (
    <SourceSection
      icon="⛏"
      title="Mineração no imóvel (ANM)"
      accent="var(--amber)"
      source={source}
      lines={3}
      missing={<Unavailable what="ANM" />}
    >
      {(processes, fetchedAt) =>
        processes.length === 0 ? (
          <NoMining oldDay={oldAnswerDay(fetchedAt)} />
        ) : (
          <MiningProcesses processes={processes} />
        )
      }
    </SourceSection>
  );
}

/** `oldDay` is that of an older answer, which gives no all-clear for today. */
const NoMining = ({ oldDay }: { oldDay?: string }) =>
  oldDay ? (
    <p>Nenhum processo minerário sobre este imóvel em {oldDay}</p>
  ) : (
    <div className={styles.good}>
      <strong>✓ Nenhum processo minerário sobre este imóvel</strong>
      <p>Base ANM/SIGMINE com atualização diária.</p>
    </div>
  );

function MiningProcesses({ processes }: { processes: readonly MiningProcess[] }) {
  // Negative for a short list, which is why the note asks for more than zero: 15 processes leave 3
  // to mention, while 12 leave 0 and 5 leave -7. The chips above still count all of them.
  const others = processes.length - shownProcesses;
  const place = isAroundFarm(processes) ? 'na região' : 'no imóvel';
  return (
    <>
      <ul className={styles.chips}>
        {countFamilies(processes).map(([family, count]) => {
          // The gem goes by family name, so the names in `highlightedMineralFamilies` must be
          // spelled exactly as in `familia`.
          const isPrecious = highlightedMineralFamilies.includes(family);
          return (
            <li key={family} className={isPrecious ? styles.precious : undefined}>
              {isPrecious && '💎 '}
              {family} ({count})
            </li>
          );
        })}
      </ul>
      <ul className={styles.processes}>
        {processes.slice(0, shownProcesses).map((process, index) => (
          <li key={`${process.processo} ${index}`}>
            <div className={styles.split}>
              <strong>{process.substancia}</strong>
              <span className={styles.muted}>{nameMiningProcess(process)}</span>
            </div>
            <p className={styles.phase}>{process.faseLeigo}</p>
            <p className={styles.muted}>
              {process.titular}
              {process.areaHa !== null && ` · ${formatDecimal(process.areaHa, 1)} ha`}
            </p>
          </li>
        ))}
      </ul>
      {others > 0 && <MutedNote>{`+ ${countOf(others, 'processo')} ${place}…`}</MutedNote>}
      {isAroundFarm(processes) && <MutedNote>{aroundFarmNote}</MutedNote>}
    </>
  );
}

/**
 * A Map keeps the order of insertion, so the chips follow the first appearance of each family, not
 * the size of its count: A, B, A gives A with 2, then B with 1.
 */
function countFamilies(processes: readonly MiningProcess[]): [family: string, count: number][] {
  const counts = new Map<string, number>();
  for (const { familia } of processes) counts.set(familia, (counts.get(familia) ?? 0) + 1);
  return [...counts];
}
