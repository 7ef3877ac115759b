/*
 * Checks the project for what its documents need and lists the gaps, with a button to the right
 * field where the caller supplies one. `listChecklist` turns the model, the property's data and
 * the coordinate system into items; the component counts the failed ones and chooses between a
 * ready and a pending card. The SIGEF lines come from the caller already judged. They are shown
 * folded in both cards and do not enter the count.
 */
import type { Ref } from 'react';
import { countOf } from '../../core/format/format';
import type { MemorialModel, PropertyInfo } from '../../core/records';
import { Icon } from '../../ui/drawing/icons';
import { countBlankNeighbours } from '../confrontanteGroups';
import styles from './ExportChecklist.module.css';

interface ChecklistItem {
  label: string;
  ok: boolean;
  /** Shown while the item is not ok. */
  msg: string;
  /** Where it is filled in. */
  field?: keyof PropertyInfo;
}

/** One line of what is missing. */
export interface MissingLine {
  text: string;
  /** Leads to where it is filled in. */
  onFill?: () => void;
}

interface ExportChecklistProps {
  polygon: MemorialModel;
  info: PropertyInfo;
  coordSystem: string;
  onEditConfrontantes?: () => void;
  /** Leads to a field of the form about the property. */
  onEditInfo?: (field: keyof PropertyInfo) => void;
  /** What only the documents for SIGEF ask for, behind a line of its own. */
  ofSigef?: readonly MissingLine[];
  ref?: Ref<HTMLElement>;
}

/**
 * Both the label of the item and the mark by which the list below recognises it, so the two cannot
 * drift apart.
 */
const neighbours = 'Confrontantes';

/** All that the documents will lack, each with the way to its field. It warns and blocks nothing. */
export function ExportChecklist({
  polygon,
  info,
  coordSystem,
  onEditConfrontantes,
  onEditInfo,
  ofSigef = [],
  ref,
}: ExportChecklistProps) {
  // Counted once here and passed on, so that the check and its message rest on the same number.
  const blankNeighbours = countBlankNeighbours(polygon);
  const items = listChecklist(polygon, info, coordSystem, blankNeighbours);
  const failed = items.filter(({ ok }) => !ok).length;
  // False when there are no lines, which React renders as nothing. The text of a line is its key,
  // so two lines must not read the same.
  const sigefLines = ofSigef.length > 0 && (
    <details className={styles.sigef}>
      <summary>Só para o SIGEF: {countOf(ofSigef.length, 'pendência')}</summary>
      <ul>
        {ofSigef.map((line) => (
          <Missing key={line.text} {...line} />
        ))}
      </ul>
    </details>
  );
  // Judged by the general items alone: the card can say it is ready while SIGEF lines are still
  // open below.
  if (failed === 0) {
    return (
      <section ref={ref} className={`${styles.card} ${styles.ready}`}>
        <h2>
          <Icon name="check-circle" size={20} strokeWidth={2} />
          Pronto para exportação
        </h2>
        <p>Todos os campos obrigatórios preenchidos.</p>
        {sigefLines}
      </section>
    );
  }
  return (
    <section ref={ref} className={`${styles.card} ${styles.pending}`}>
      <h2>
        <Icon name="alert-triangle" size={20} strokeWidth={2} />
        {countOf(failed, 'pendência encontrada', 'pendências encontradas')}
      </h2>
      <ul>
        {items.map(({ label, ok, msg, field }) => {
          if (ok) {
            return (
              <li key={label} className={styles.ok}>
                <span aria-hidden="true">✓</span> {label}
              </li>
            );
          }
          // Neighbours are filled in elsewhere than the property's form, so they have no `field`
          // and use their own callback. Without that callback they fall to the general branch and
          // appear as plain text. There, too, a button needs both a `field` and `onEditInfo`.
          return label === neighbours && onEditConfrontantes ? (
            <Missing key={label} text={`Ir para ${label} (${msg})`} onFill={onEditConfrontantes} />
          ) : (
            <Missing
              key={label}
              text={label}
              msg={msg}
              onFill={field && onEditInfo && (() => onEditInfo(field))}
            />
          );
        })}
      </ul>
      <p>
        Você pode exportar mesmo com pendências. O que falta aparece no documento como traço, linha em branco
        ou entre colchetes.
      </p>
      {sigefLines}
    </section>
  );
}

function listChecklist(
  { vertices }: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  blankNeighbours: number,
): ChecklistItem[] {
  // Missing, empty and blank text all count as not filled, so "  " fails just as undefined does.
  const filled = (label: string, text: string | undefined, field?: keyof PropertyInfo): ChecklistItem => ({
    label,
    ok: Boolean(text?.trim()),
    msg: 'Ausente',
    field,
  });
  // The order is that of the screen. Three vertices are the least that enclose an area; with two,
  // the item fails and says "2 vértices". An empty property name and two blank neighbours make two
  // failed items, however many sides are blank. Vertices and coordinate system have no `field`, so
  // they lead nowhere.
  return [
    { label: 'Vértices', ok: vertices.length >= 3, msg: countOf(vertices.length, 'vértice') },
    filled('Nome do imóvel', info.nomeImovel, 'nomeImovel'),
    filled('Proprietário', info.proprietario, 'proprietario'),
    filled('Matrícula', info.matricula, 'matricula'),
    filled('Sistema coordenadas', coordinateSystem),
    { label: neighbours, ok: blankNeighbours === 0, msg: `${blankNeighbours} em branco` },
    filled('Responsável técnico', info.tecnico, 'tecnico'),
  ];
}

/**
 * A button is drawn just when there is somewhere to go; otherwise the same words stand as text.
 * The "!" is hidden from assistive technology, so the button's name is simply "Matrícula Ausente".
 */
function Missing({ text, msg, onFill }: MissingLine & { msg?: string }) {
  const words = (
    <>
      <span aria-hidden="true">!</span>
      <span>
        {text}
        {msg && <strong> {msg}</strong>}
      </span>
    </>
  );
  return (
    <li className={styles.missing}>
      {onFill ? (
        <button type="button" onClick={onFill}>
          {words}
          <Icon name="chevron-left" size={18} />
        </button>
      ) : (
        words
      )}
    </li>
  );
}
