/*
 * Lists the years of the loaded PRODES clearings with their colours, in one group for the
 * consolidated entries and one for the others. The entries are derived from the registry's
 * features; a new list of entries or a scroll measures the section again, which sets data-goes-on
 * while more lies below.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { buildProdesYearLegend, readProdesYear } from '../../core/prodesYears';
import { prodesLayerId } from '../../registries/publicLayers';
import type { MapGroups } from '../groups';
import styles from './ProdesLegend.module.css';

/** An edge this near to the end counts as the end, since heights are rounded. */
const edgePx = 4;

/** The years of the clearings in view, with their colours. */
export function ProdesLegend({ map: { registries } }: { map: MapGroups }) {
  const clearings = registries.features.get(prodesLayerId);
  // A clearing without a readable year adds nothing, because flatMap drops the empty list.
  const entries = useMemo(
    () =>
      buildProdesYearLegend((clearings ?? []).flatMap(({ properties }) => readProdesYear(properties) ?? [])),
    [clearings],
  );
  const frame = useRef<HTMLElement>(null);
  const [hasMoreBelow, setMoreBelow] = useState(false);
  const measure = () => {
    // The ref is empty while the legend renders nothing, yet the layout effect runs then too.
    if (!frame.current) return;
    const { scrollHeight, scrollTop, clientHeight } = frame.current;
    // With 300 px of content in a 200 px frame, scrollTop 97 leaves 3, which counts as the end; 90
    // leaves 10.
    setMoreBelow(scrollHeight - scrollTop - clientHeight > edgePx);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list's height changes with its entries
  useLayoutEffect(measure, [entries]);
  // Must stay below the hooks, which React needs in the same order on every render.
  if (entries.length === 0) return null;
  const groups = [
    { title: 'PRODES pós-08', years: entries.filter(({ consolidated }) => !consolidated) },
    { title: 'PRODES até 2008', years: entries.filter(({ consolidated }) => consolidated) },
  ];
  return (
    <section
      ref={frame}
      className={styles.legend}
      aria-label="Anos do desmatamento"
      data-goes-on={hasMoreBelow || undefined}
      data-map-control
      onScroll={measure}
    >
      {groups
        .filter(({ years }) => years.length > 0)
        .map(({ title, years }) => (
          <ul key={title} aria-label={title}>
            <li aria-hidden="true">{title}</li>
            {years.map(({ year, color }) => (
              <li key={year}>
                <i style={{ background: color }} />
                {year}
              </li>
            ))}
          </ul>
        ))}
    </section>
  );
}
