import { Eye, EyeOff } from 'lucide-react';
import type { ReactNode } from 'react';
import styles from './MapLayersPanel.module.css';

interface LayerRowProps {
  label: string;
  color: string;
  on: boolean;
  /** None while there is nothing to switch on. */
  onToggle?: () => void;
  /** Short, and under the name, where it never presses the name aside. */
  status?: ReactNode;
  badge?: ReactNode;
  /** Lines under the name. */
  children?: ReactNode;
}

/** A layer with its switch. */
export function LayerRow({ label, color, on, onToggle, status, badge, children }: LayerRowProps) {
  return (
    <div className={styles.row}>
      <div className={styles.rowHead}>
        <span className={styles.dot} style={on ? { background: color } : undefined} />
        <span className={styles.name}>
          {label} {status}
        </span>
        {badge}
        <LayerToggle label={label} tint={color} on={on} onToggle={onToggle} />
      </div>
      {children && <div className={styles.lines}>{children}</div>}
    </div>
  );
}

/** One that is switched on has nothing to show while its dataset is out of reach. */
export const isShown = ({ active, isAvailable }: { active: boolean; isAvailable: boolean }) =>
  active && isAvailable;

export function Badge({ color, children }: { color: string; children: ReactNode }) {
  return (
    <span className={styles.badge} style={{ color }}>
      {children}
    </span>
  );
}

export const NoData = () => <Badge color="var(--amber)">sem dados</Badge>;

interface LayerToggleProps extends Pick<LayerRowProps, 'label' | 'on' | 'onToggle'> {
  tint: string;
}

export function LayerToggle({ label, tint, on, onToggle }: LayerToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      className={styles.toggle}
      aria-checked={on}
      aria-label={`Ativar ${label}`}
      style={on ? { color: tint, borderColor: tint, background: `${tint}26` } : undefined}
      disabled={!onToggle}
      onClick={onToggle}
    >
      {on ? <Eye size={18} /> : <EyeOff size={18} />}
    </button>
  );
}

/** Layers of one kind, under their heading. */
export function LayerSection({
  title,
  text,
  children,
}: {
  title: string;
  text?: string;
  children: ReactNode;
}) {
  return (
    <div className={styles.section}>
      <h3>{title}</h3>
      {text && <p>{text}</p>}
      {children}
    </div>
  );
}
