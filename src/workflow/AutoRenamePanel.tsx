import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../ui/Button';
import { CheckField, TextField } from '../ui/Field';
import { Icon } from '../ui/icons';
import styles from './AutoRenamePanel.module.css';
import { computeNamePadding, formatRenamePreview, type SequentialRenameOptions } from './pointNames';

interface AutoRenamePanelProps {
  /** How many points will be renamed. */
  count: number;
  onApply: (options: SequentialRenameOptions) => void;
}

/** Names a whole list in sequence: V1, V2, V3… */
export function AutoRenamePanel({ count, onApply }: AutoRenamePanelProps) {
  const [isOpen, setOpen] = useState(false);
  const [prefix, setPrefix] = useState('V');
  const [start, setStart] = useState(1);
  const [hasZeros, setZeros] = useState(false);
  const padding = hasZeros ? computeNamePadding(start, count) : 0;

  return (
    <section className={styles.panel}>
      <button type="button" className={styles.head} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <Icon name="edit" size={22} />
        <span>
          <strong>Renomear automático</strong>
          <small>Renomeia os {count} pontos em sequência</small>
        </span>
        <ChevronDown size={22} aria-hidden="true" />
      </button>
      {isOpen && (
        <div className={styles.content}>
          <div className={styles.pair}>
            <TextField
              label="Prefixo"
              value={prefix}
              onChange={setPrefix}
              placeholder="V"
              autoComplete="off"
            />
            <TextField
              label="Início"
              type="number"
              inputMode="numeric"
              min={0}
              value={String(start)}
              onChange={(text) => setStart(Math.max(0, Math.trunc(Number(text)) || 0))}
            />
          </div>
          <CheckField label="Zeros à esquerda (01, 02…)" checked={hasZeros} onChange={setZeros} />
          <p className={styles.preview}>
            <span>Prévia</span> {formatRenamePreview(prefix, start, padding, count)}
          </p>
          <Button
            block
            onClick={() => {
              onApply({ prefix, start, padding });
              setOpen(false);
            }}
          >
            Aplicar a todos
          </Button>
        </div>
      )}
    </section>
  );
}
