/*
 * Checks a survey for the details its documents need and shows the result as a card. The checks
 * are built as a plain list of items, and the number of failed ones decides between the short
 * "ready" card and the full list. Blank neighbours are counted once, and that count feeds both the
 * list and the button that leads to their editor.
 */
import { countOf } from '../core/format';
import type { MemorialModel, PropertyInfo } from '../core/records';
import { Button } from '../ui/Button';
import { Icon } from '../ui/icons';
import { countBlankNeighbours } from './confrontanteGroups';
import styles from './ExportChecklist.module.css';

interface ChecklistItem {
  label: string;
  ok: boolean;
  /** Shown while the item is not ok. */
  msg: string;
}

interface ExportChecklistProps {
  polygon: MemorialModel;
  info: PropertyInfo;
  coordSystem: string;
  onEditConfrontantes?: () => void;
}

function listChecklist(
  { vertices }: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  blankNeighbours: number,
): ChecklistItem[] {
  // Undefined, empty and whitespace-only text all count as missing.
  const filled = (label: string, text: string | undefined): ChecklistItem => ({
    label,
    ok: Boolean(text?.trim()),
    msg: 'Ausente',
  });
  // Three vertices are the fewest that enclose an area. With 2 the item fails and its message
  // gives the count; with 0 blank neighbours that item passes.
  return [
    { label: 'Vértices', ok: vertices.length >= 3, msg: countOf(vertices.length, 'vértice') },
    filled('Nome do imóvel', info.nomeImovel),
    filled('Proprietário', info.proprietario),
    filled('Matrícula', info.matricula),
    filled('Sistema coordenadas', coordinateSystem),
    { label: 'Confrontantes', ok: blankNeighbours === 0, msg: `${blankNeighbours} em branco` },
    filled('Responsável técnico', info.tecnico),
  ];
}

/** What the documents will lack. It warns and blocks nothing. */
export function ExportChecklist({ polygon, info, coordSystem, onEditConfrontantes }: ExportChecklistProps) {
  const blankNeighbours = countBlankNeighbours(polygon);
  const items = listChecklist(polygon, info, coordSystem, blankNeighbours);
  // Counts failed items, not blanks: five blank neighbours and no other gap make one pending item
  // here, while the button below still says five. The button also needs onEditConfrontantes, so
  // without that callback only the list entry remains.
  const failed = items.filter(({ ok }) => !ok).length;
  if (failed === 0) {
    return (
      <section className={`${styles.card} ${styles.ready}`}>
        <h2>
          <Icon name="check-circle" size={20} strokeWidth={2} />
          Pronto para exportação
        </h2>
        <p>Todos os campos obrigatórios preenchidos.</p>
      </section>
    );
  }
  return (
    <section className={`${styles.card} ${styles.pending}`}>
      <h2>
        <Icon name="alert-triangle" size={20} strokeWidth={2} />
        {countOf(failed, 'pendência encontrada', 'pendências encontradas')}
      </h2>
      <ul>
        {items.map(({ label, ok, msg }) => (
          <li key={label} className={ok ? styles.ok : styles.missing}>
            <span aria-hidden="true">{ok ? '✓' : '!'}</span>
            <div>
              {label}
              {!ok && <strong>{msg}</strong>}
            </div>
          </li>
        ))}
      </ul>
      {blankNeighbours > 0 && onEditConfrontantes && (
        <Button block icon={<Icon name="edit" size={20} />} onClick={onEditConfrontantes}>
          Ir para Confrontantes ({blankNeighbours} em branco)
        </Button>
      )}
      <p>
        Você pode exportar mesmo com pendências. O que falta aparece no documento como traço, linha em branco
        ou entre colchetes.
      </p>
    </section>
  );
}
