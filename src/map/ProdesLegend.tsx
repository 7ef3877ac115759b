import { useMemo } from 'react';
import { buildProdesYearLegend, readProdesYear } from '../core/prodesYears';
import type { MapGroups } from './groups';
import styles from './ProdesLegend.module.css';

/** The years of the clearings in the view, by colour. */
export function ProdesLegend({ map: { registries } }: { map: MapGroups }) {
  const clearings = registries.features.get('prodes-desmatamento');
  const entries = useMemo(
    () =>
      buildProdesYearLegend((clearings ?? []).flatMap(({ properties }) => readProdesYear(properties) ?? [])),
    [clearings],
  );
  if (entries.length === 0) return null;
  return (
    <section className={styles.legend} aria-label="Anos do desmatamento">
      <h2>PRODES — ANO</h2>
      <ul>
        {entries.map(({ year, color, consolidated }) => (
          <li key={year}>
            <i style={{ background: color }} />
            {year}
            {!consolidated && <small>pós-08</small>}
          </li>
        ))}
      </ul>
    </section>
  );
}
