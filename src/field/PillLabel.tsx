import styles from './fieldLayers.module.css';

interface PillLabelProps {
  /** SVG transform to its middle. */
  place: string;
  text: string;
  className?: string;
}

/** Roughly what a letter of the label takes. */
const letterPx = 8;
const sidesPx = 14;
const leastWidthPx = 40;

export function PillLabel({ place, text, className }: PillLabelProps) {
  const width = Math.max(leastWidthPx, letterPx * text.length + sidesPx);
  return (
    <g transform={place} className={className}>
      <rect x={-width / 2} y="-11" width={width} height="22" rx="11" className={styles.pill} />
      <text y="5" className={styles.pillText}>
        {text}
      </text>
    </g>
  );
}
