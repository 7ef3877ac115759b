/*
 * Builds the fixed sections of a layer list: the IBGE boundaries, the IBGE base map and the entry
 * for importing a file. Each section turns the state it is given into one Row, and switching goes
 * back to the caller through `onToggle`; nothing is kept here. The two IBGE states differ: the
 * boundaries have a loading status, the base map has a dataset that may be missing.
 */
import { Upload } from 'lucide-react';
import type { ReactNode } from 'react';
import { ibgeBoundaryColor } from './ibgeBoundaries';
import { vectorLayerExtensions } from './importedLayers';
import { amber, Badge, isShown, NoData, Row } from './layerRows';
import styles from './MapLayersPanel.module.css';

export interface IbgeLayerState {
  active: boolean;
  status: 'idle' | 'loading' | 'ready' | 'empty' | 'error';
  /**
   * When empty, the section's standing text takes its place, still in the colour of the status.
   */
  message: string;
}

export interface BasemapLayerState {
  active: boolean;
  isAvailable: boolean;
  /**
   * Shown whether or not the dataset is available, above the usual line.
   */
  failure?: string;
}

const basemapColor = '#94a3b8';
/**
 * Idle has no colour of its own, so its message inherits that of the row. Being a Record over the
 * status type, the table won't compile when a new status is left out.
 */
const ibgeStatusColors: Readonly<Record<IbgeLayerState['status'], string | undefined>> = {
  idle: undefined,
  loading: amber,
  ready: ibgeBoundaryColor,
  empty: amber,
  error: '#f87171',
};

export function Section({ title, text, children }: { title: string; text?: string; children: ReactNode }) {
  return (
    <div className={styles.section}>
      <h3>{title}</h3>
      {text && <p>{text}</p>}
      {children}
    </div>
  );
}

/**
 * The switch follows `active` alone, so after an error it still stands on and can be switched off.
 * The loading badge needs both, since a status may remain from before.
 */
export function IbgeSection({ layer, onToggle }: { layer: IbgeLayerState; onToggle?: () => void }) {
  return (
    <Section title="Referência territorial — IBGE">
      <Row
        label="IBGE — Municípios e limites"
        color={ibgeBoundaryColor}
        on={layer.active}
        onToggle={onToggle}
        badge={layer.active && layer.status === 'loading' && <Badge color={amber}>…</Badge>}
      >
        <span style={{ color: ibgeStatusColors[layer.status] }}>
          {layer.message || 'Apenas referência oficial de limites municipais/estaduais.'}
        </span>
        <span>Limite político-administrativo — não é imóvel rural (CAR/SIGEF).</span>
      </Row>
    </Section>
  );
}

/**
 * Unlike the boundaries, this one can't be switched while its dataset is missing, and then shows
 * as off even if `active` is true.
 */
export function BasemapSection({ layer, onToggle }: { layer: BasemapLayerState; onToggle?: () => void }) {
  return (
    <Section title="Mapa base — contexto">
      <Row
        label="Mapa base IBGE"
        color={basemapColor}
        on={isShown(layer)}
        onToggle={layer.isAvailable ? onToggle : undefined}
        badge={!layer.isAvailable && <NoData />}
      >
        {layer.failure && <span className={styles.failure}>{layer.failure}</span>}
        <span>
          {layer.isAvailable
            ? 'Estradas, rios, localidades e limites — referência de contexto, sem valor cadastral.'
            : 'Base não gerada (basemap:prepare) nem publicada.'}
        </span>
      </Row>
    </Section>
  );
}

/**
 * Only the "Camada" line follows the list of extensions in code; the other formats are written out
 * here, and the aria-label repeats the kinds for screen readers, so they have to be changed by
 * hand.
 */
export function ImportEntry({ onClick }: { onClick: () => void }) {
  return (
    <div className={styles.import}>
      <button
        type="button"
        className={styles.importButton}
        aria-label="Importar arquivo no mapa: planilha ODS, PDF SIGEF, coletora, KML ou camada vetorial — acumula com os já importados"
        onClick={onClick}
      >
        <Upload size={18} /> Importar arquivo
      </button>
      <p>Planilha: .ods · PDF SIGEF: .pdf</p>
      <p>Coletora: .html · .csv · .txt · .dat · .asc · .kml</p>
      <p>Camada: {vectorLayerExtensions.join(' · ')}</p>
    </div>
  );
}
