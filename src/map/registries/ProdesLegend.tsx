import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { buildProdesYearLegend, readProdesYear } from '../../core/prodesYears';
import type { MapGroups } from '../groups';
import styles from './ProdesLegend.module.css';

/** The years of the clearings in the view, by colour. */
export function ProdesLegend({ map: { registries } }: { map: MapGroups }) {
  const clearings = registries.features.get('prodes-desmatamento');
  const entries = useMemo(
    () =>
      buildProdesYearLegend((clearings ?? []).flatMap(({ properties }) => readProdesYear(properties) ?? [])),
    [clearings],
  );
  const frame = useRef<HTMLElement>(null);
  const [goesOn, setGoesOn] = useState(false);
  const look = () => {
    const { scrollHeight, scrollTop, clientHeight } = frame.current ?? document.body;
    setGoesOn(scrollHeight - scrollTop - clientHeight > 4);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: other years are another height
  useLayoutEffect(look, [entries]);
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
      data-goes-on={goesOn || undefined}
      data-map-control
      onScroll={look}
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
