/*
 * Switches the road frontage on or off, steps through the tract's sides to say which one is the
 * road, and takes the minimum front. Each control passes a change function to `panel.change`; the
 * side's number comes from the settings and the length of `panel.ring`.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import styles from './DivisionPanel.module.css';
import { cycleFrontEdge, setMinFront, toggleFront } from './divisionSettings';
import { NumberInput } from './NumberInput';
import type { LotPanel } from './useLotPanel';

/** Which side of the tract is the road that all lots have to reach. */
export function RoadSettings({ panel }: { panel: LotPanel }) {
  const { settings, change, ring } = panel;
  // The stored index may exceed the number of sides, so it is wrapped for display: 4 on a ring of
  // four reads "lado 1".
  const { mode, frontEnabled, frontEdgeIdx } = settings;
  return (
    <>
      <div className={styles.front}>
        <button
          type="button"
          className={styles.switch}
          aria-pressed={frontEnabled}
          disabled={mode === 'areafront'}
          onClick={() => change(toggleFront)}
        >
          Frente p/ via
        </button>
        {frontEnabled && (
          <>
            <button
              type="button"
              aria-label="Aresta anterior da via"
              onClick={() => change(cycleFrontEdge(-1))}
            >
              <ChevronLeft size={18} aria-hidden />
            </button>
            <span>via: lado {(frontEdgeIdx % ring.length) + 1}</span>
            <button
              type="button"
              aria-label="Próxima aresta da via"
              onClick={() => change(cycleFrontEdge(1))}
            >
              <ChevronRight size={18} aria-hidden />
            </button>
          </>
        )}
      </div>
      {frontEnabled && mode !== 'areafront' && (
        <div className={styles.fields}>
          <LeastFront panel={panel} />
        </div>
      )}
    </>
  );
}

/**
 * Exported because `areafront` mode places the field elsewhere, beside the lot's area;
 * `RoadSettings` leaves it out in that mode.
 */
export function LeastFront({ panel: { settings, change } }: { panel: LotPanel }) {
  return (
    <NumberInput
      label="Frente mín (m)"
      value={settings.minFront}
      emptyValue={0}
      placeholder="0"
      onChange={(metres) => change(setMinFront(metres))}
    />
  );
}
