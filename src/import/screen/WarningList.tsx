/*
 * Shows import warnings as a list that stays short when many are alike. `foldWarnings` turns them
 * into lines, each with a count of those hidden behind it; the button raises the limit per kind,
 * and the lines are computed afresh.
 */
import { useState } from 'react';
import { countOf } from '../../core/format/format';
import { Button } from '../../ui/Button';
import type { ImportIssue } from '../results';
import styles from './import.module.css';

export function WarningList({ warnings }: { warnings: readonly ImportIssue[] }) {
  const [maxAlike, setMaxAlike] = useState(alikeAtFirst);
  const lines = foldWarnings(warnings, maxAlike);
  return (
    <>
      <ul className={styles.warnings}>
        {lines.map(({ message, folded }, i) => (
          <li key={i}>
            ⚠ {message}
            {folded > 0 && (
              <span className={styles.faint}> E mais {countOf(folded, 'aviso')} deste tipo.</span>
            )}
          </li>
        ))}
      </ul>
      {lines.some(({ folded }) => folded > 0) && (
        <Button variant="quiet" onClick={() => setMaxAlike(maxAlike + alikeMore)}>
          Mostrar mais avisos
        </Button>
      )}
    </>
  );
}

const fewWarnings = 20;
const alikeAtFirst = 3;
const alikeMore = 100;

interface WarningLine {
  message: string;
  /** Warnings of the same kind that follow and are folded away. */
  folded: number;
}

/** A large survey can bring one warning a point: of each kind only the first ones are shown. */
export function foldWarnings(warnings: readonly ImportIssue[], maxAlike: number): WarningLine[] {
  // Up to 20 warnings appear in full, however alike they are.
  if (warnings.length <= fewWarnings) return warnings.map(({ message }) => ({ message, folded: 0 }));
  const counts = new Map<string, number>();
  const lastShown = new Map<string, WarningLine>();
  const lines: WarningLine[] = [];
  for (const { code, message } of warnings) {
    const count = (counts.get(code) ?? 0) + 1;
    counts.set(code, count);
    const last = lastShown.get(code);
    // `last` already stands in `lines`, so raising its count changes what is shown. With 25
    // warnings of one code and a limit of 3, the third line carries 22; one click lifts the limit
    // to 103 and shows them all.
    if (last && count > maxAlike) {
      last.folded++;
      continue;
    }
    const line = { message, folded: 0 };
    lastShown.set(code, line);
    lines.push(line);
  }
  return lines;
}
