import styles from './fieldLayers.module.css';

interface PillLabelProps {
  /** SVG transform to its middle. */
  place: string;
  text: string;
  className?: string;
}

export function PillLabel({ place, text, className }: PillLabelProps) {
  const width = Math.max(40, 8 * text.length + 14);
  return (
    <g transform={place} className={className}>
      <rect x={-width / 2} y="-11" width={width} height="22" rx="11" className={styles.pill} />
      <text y="5" className={styles.pillText}>
        {text}
      </text>
    </g>
  );
}
