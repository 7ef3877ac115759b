/*
 * Shows one boundary as label and value rows, worded differently for a municipality and a state.
 * It holds no state of its own: the caller passes the boundary in, and the close button and the
 * back gesture hook share one onClose, so taking the popup away is up to the caller.
 */
import { formatTextOrDash } from '../../core/format/formatText';
import { coverControls } from '../../surface/coverControls';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import styles from './IbgeBoundaryPopup.module.css';
import { type IbgeBoundary, ibgeBoundaryColor } from './ibgeBoundaries';

export function IbgeBoundaryPopup({ boundary, onClose }: { boundary: IbgeBoundary; onClose: () => void }) {
  useBackGesture(onClose);
  const { type, name, uf, code } = boundary;
  const isMunicipality = type === 'municipality';
  // Each label is also the React key of its row, so labels must stay distinct within the list. A
  // state without a name falls back to its uf, so "GO" would stand under both Estado and UF.
  const rows = [
    isMunicipality ? ['Município', formatTextOrDash(name)] : ['Estado', formatTextOrDash(name ?? uf)],
    ['UF', formatTextOrDash(uf)],
    ['Código IBGE', code],
    ['Fonte', 'IBGE'],
    ['Tipo', isMunicipality ? 'Limite municipal' : 'Limite estadual'],
  ];
  return (
    <section ref={coverControls} className={styles.popup} aria-label="Limite do IBGE" data-map-control>
      <header className={styles.header}>
        <span className={styles.dot} style={{ background: ibgeBoundaryColor }} />
        <h2 className={styles.title}>IBGE — Municípios e limites</h2>
        <button type="button" className={styles.close} aria-label="Fechar consulta IBGE" onClick={onClose}>
          ×
        </button>
      </header>
      <dl className={styles.rows}>
        {rows.map(([label, value]) => (
          <div key={label} className={styles.row}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <p className={styles.note}>
        Limite político-administrativo de referência (IBGE). Não é imóvel rural nem substitui levantamento
        técnico — CAR/SIGEF são camadas separadas.
      </p>
    </section>
  );
}
