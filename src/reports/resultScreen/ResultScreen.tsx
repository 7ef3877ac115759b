/*
 * Brings the finished perimeter together on one screen: its validation, one document at a time
 * behind tabs, its main figures and the buttons that lead on. The screen owns both the chosen tab
 * and the zoom; the zoom's width goes to the frame around the plan as well as to the plan itself,
 * which keeps the two the same size. Export, back, home and map are callbacks, so where they lead
 * is up to the caller.
 */
import { type ReactNode, useState } from 'react';
import { formatArea, formatDistance } from '../../core/format/format';
import { joinPlace } from '../../core/format/formatText';
import type { PropertyInfo } from '../../core/records';
import { planPageWidth } from '../../documents/plans/planLayout';
import type { SatelliteCapture } from '../../platform/pictures/satelliteCapture';
import { ValidationPanel } from '../../quality/ValidationPanel';
import { Button } from '../../ui/Button';
import { Icon, type IconName } from '../../ui/drawing/icons';
import { MapButton } from '../../ui/MapButton';
import { WizardScreen } from '../../ui/WizardScreen';
import type { DrawnProperty, SurveyedProperty } from '../exportProject';
import { AnalyticTableTab, MemorialPremiumTab } from './DocumentTabs';
import { PlanPreview } from './PlanPreview';
import styles from './ResultScreen.module.css';
import { type PlanViewerZoom, usePlanZoom } from './usePlanZoom';

type ResultTab = 'planta' | 'memorial' | 'tabela';

/**
 * The order here is the order on screen. An id added here also needs its branch in the tab panel,
 * or its tab opens empty.
 */
const resultTabs: readonly { id: ResultTab; label: string; icon: IconName }[] = [
  { id: 'planta', label: 'Planta', icon: 'map-polygon' },
  { id: 'memorial', label: 'Memorial', icon: 'document' },
  { id: 'tabela', label: 'Tabela', icon: 'layers' },
];

interface ResultScreenProps extends SurveyedProperty, DrawnProperty {
  /**
   * Reaches the plan alone and spares it a capture; the memorial tab makes its own picture.
   */
  presetSat?: SatelliteCapture | null;
  /**
   * Without it the map button is left out.
   */
  onShowOnMap?: () => void;
  onExport: () => void;
  onBack: () => void;
  onHome: () => void;
}

/** The finished perimeter: its figures, what SIGEF would say of it, and its documents as they will look. */
export function ResultScreen({
  polygon,
  info,
  coordSystem,
  parsedData,
  companyInfo,
  presetSat,
  onShowOnMap,
  onExport,
  onBack,
  onHome,
}: ResultScreenProps) {
  // Only the chosen tab is mounted. Leaving a document's tab aborts its PDF run and discards the
  // result, so coming back builds the PDF again.
  const [tab, setTab] = useState<ResultTab>('planta');
  // Called here and not in `PlanViewer`, which is unmounted with its tab: the zoom state outlives
  // a look at another document.
  const zoom = usePlanZoom();
  // Both bundles are new objects on every render, which does no harm because they are spread into
  // props and the tabs depend on the single fields. Those fields have to keep their identity
  // between renders, though: a fresh `info` with equal content would restart the PDF.
  const drawn = { polygon, info, coordSystem, companyInfo };
  const surveyed = { polygon, info, parsedData, companyInfo };
  return (
    <WizardScreen
      title={info.nomeImovel.trim() || 'Resultado'}
      subtitle={describePlaceAndOwner(info)}
      onBack={onBack}
      aside={onShowOnMap && <MapButton onClick={onShowOnMap} />}
      footer={
        <div className={styles.ways}>
          <Button onClick={onHome}>Início</Button>
          <Button variant="primary" icon={<Icon name="package" size={20} />} onClick={onExport}>
            Exportar Documentos
          </Button>
        </div>
      }
    >
      <ValidationPanel polygon={polygon} />
      <div className={styles.tabs} role="tablist">
        {resultTabs.map(({ id, label, icon }) => (
          <button key={id} type="button" role="tab" aria-selected={id === tab} onClick={() => setTab(id)}>
            <Icon name={icon} size={20} />
            {label}
          </button>
        ))}
      </div>
      <div className={styles.content} role="tabpanel">
        {tab === 'planta' && (
          <PlanViewer zoom={zoom}>
            <PlanPreview {...drawn} width={zoom.width} presetSat={presetSat} />
          </PlanViewer>
        )}
        {tab === 'memorial' && <MemorialPremiumTab {...drawn} />}
        {tab === 'tabela' && <AnalyticTableTab {...surveyed} />}
      </div>
      <dl className={styles.figures}>
        <Figure label="Vértices" value={String(polygon.vertices.length)} />
        <Figure label="Área" value={formatArea(polygon.area)} />
        <Figure label="Perímetro" value={formatDistance(polygon.perimeter)} />
      </dl>
    </WizardScreen>
  );
}

/**
 * Empty parts are dropped before joining, so no dash is left hanging: `Anápolis/GO` and `Ana` give
 * `Anápolis/GO — Ana`, while a blank owner leaves the place alone.
 */
const describePlaceAndOwner = (info: PropertyInfo) =>
  [joinPlace(info), info.proprietario.trim()].filter(Boolean).join(' — ');

/** Below the documents, since the drawing is what a surveyor looks for first. */
function Figure({ label, value }: { label: string; value: string }) {
  // The lookahead matches the space but not the unit, so `12 ha` and `12 m` keep their letters and
  // only the space changes; `m` covers `m²` as well. A bare count such as the number of vertices
  // passes through untouched.
  return (
    <div>
      <dt>{label}</dt>
      {/* No line ends between a number and its unit. */}
      <dd>{value.replace(/ (?=ha|m)/g, '\u00a0')}</dd>
    </div>
  );
}

/**
 * `viewerRef` gives the zoom hook the scrolling region. It belongs on that region and not on the
 * sheet inside, whose width is itself a result of the zoom. The sheet keeps this width even while
 * the preview draws nothing.
 */
function PlanViewer({ zoom, children }: { zoom: PlanViewerZoom; children: ReactNode }) {
  return (
    <>
      <div
        ref={zoom.viewerRef}
        className={styles.viewer}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus
        tabIndex={0}
        role="region"
        aria-label="Prancha da planta"
      >
        <div className={styles.sheet} style={{ width: zoom.width }}>
          {children}
        </div>
      </div>
      <div className={styles.toolbar}>
        <ToolbarButton
          label="Ajustar à tela"
          active={zoom.mode === 'fitPage'}
          onClick={() => zoom.fit('fitPage')}
        >
          Tela
        </ToolbarButton>
        <ToolbarButton
          label="Ajustar à largura"
          active={zoom.mode === 'fitWidth'}
          onClick={() => zoom.fit('fitWidth')}
        >
          Largura
        </ToolbarButton>
        <hr />
        <ToolbarButton label="Diminuir zoom" onClick={zoom.zoomOut}>
          −
        </ToolbarButton>
        <output>{zoom.percent}%</output>
        <ToolbarButton label="Aumentar zoom" onClick={zoom.zoomIn}>
          +
        </ToolbarButton>
        <hr />
        <ToolbarButton
          label="Zoom 1:1 — tamanho nativo"
          active={zoom.isNativeSize}
          onClick={zoom.showNativeSize}
        >
          1:1
        </ToolbarButton>
      </div>
      <p className={styles.caption}>
        Prancha A4 paisagem · {zoom.percent}% de {planPageWidth}px · Role para explorar
      </p>
    </>
  );
}

interface ToolbarButtonProps {
  label: string;
  active?: boolean;
  onClick: () => void;
  children: ReactNode;
}

/**
 * The label serves as tooltip and accessible name, since the visible content may be a mere sign
 * such as `−`. `aria-pressed` carries the active state, which is also where the browser tests read
 * it.
 */
function ToolbarButton({ label, active = false, onClick, children }: ToolbarButtonProps) {
  return (
    <button type="button" title={label} aria-label={label} aria-pressed={active} onClick={onClick}>
      {children}
    </button>
  );
}
