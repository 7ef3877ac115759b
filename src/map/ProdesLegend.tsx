/*
 * Builds a colour key from the clearings of one registry: their properties give the years, which
 * become entries, split by the consolidated flag into two lists.
 */
import { useMemo } from 'react';
import { buildProdesYearLegend, readProdesYear } from '../core/prodesYears';
import type { MapGroups } from './groups';
import styles from './ProdesLegend.module.css';

/** The years of the clearings in the view, by colour. */
export function ProdesLegend({ map: { registries } }: { map: MapGroups }) {
  const clearings = registries.features.get('prodes-desmatamento');
  // Clearings without a readable year become an empty array, which flatMap drops. The legend is
  // built anew only when the registry holds another array of features.
  const entries = useMemo(
    () =>
      buildProdesYearLegend((clearings ?? []).flatMap(({ properties }) => readProdesYear(properties) ?? [])),
    [clearings],
  );
  // Covers both a registry that isn't loaded and clearings without years: no empty frame is drawn.
  if (entries.length === 0) return null;
  const groups = [
    { title: 'PRODES pós-08', years: entries.filter(({ consolidated }) => !consolidated) },
    { title: 'PRODES até 2008', years: entries.filter(({ consolidated }) => consolidated) },
  ];
  return (
    <section className={styles.legend} aria-label="Anos do desmatamento">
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
