import { Check, ChevronDown, Download, Pencil } from 'lucide-react';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import { getMainPolygonRings } from '../core/featureGeometry';
import { formatDecimal, formatFeatureArea } from '../core/format';
import type { PublicFeature } from '../core/publicFeature';
import { coverControls } from '../surface/coverControls';
import { Button } from '../ui/Button';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { SpokenOnly } from '../ui/SpokenOnly';
import styles from './FeatureCard.module.css';
import { listAttributes, titleOfFeature } from './featureTexts';
import { describeProjectOutline, findLeftOut } from './leftOut';
import { findPublicLayer } from './publicLayers';
import { confidenceTexts } from './publicSources';
import { usePulledCard } from './usePulledCard';

export type FeatureExportFormat = 'kml' | 'dxf' | 'shp';

const featureExportFormats: readonly { format: FeatureExportFormat; label: string; hint: string }[] = [
  { format: 'kml', label: 'KML', hint: 'Google Earth / Maps' },
  { format: 'dxf', label: 'DXF', hint: 'AutoCAD / Civil 3D' },
  { format: 'shp', label: 'SHP', hint: 'QGIS / ArcGIS' },
];

/** An action that isn't given has no button. */
interface FeatureCardProps {
  feature: PublicFeature;
  /** Hectares, measured on the geometry. */
  calculatedAreaHa?: number;
  /** What else lies where it was tapped. */
  others?: readonly PublicFeature[];
  onSelect?: (other: PublicFeature) => void;
  onUse: () => void;
  onClose: () => void;
  onEdit?: () => void;
  onExportGeometry?: (format: FeatureExportFormat) => void;
  onOpenDossier?: () => void;
  onGenerateProdesReport?: () => void;
  prodesReportBusy?: boolean;
  onStartTemporalSurvey?: () => void;
}

/** The sheet of a selected feature: what it is, how far it can be trusted, and what can be made of it. */
export function FeatureCard(props: FeatureCardProps) {
  const { feature, onClose } = props;
  const titleId = useId();
  useBackGesture(onClose);
  const { size, downPx, toggle, head } = usePulledCard(onClose);
  const confidence = confidenceTexts[feature.confidenceLevel];
  const title = titleOfFeature(feature);
  const isWhole = size === 'whole';
  return (
    <section
      ref={coverControls}
      className={`${styles.card} ${isWhole ? styles.whole : ''}`}
      // Pulled up, the card grows; pulled down, it follows the finger.
      style={
        downPx > 0
          ? { transform: `translateY(${downPx}px)` }
          : downPx < 0
            ? { maxHeight: `calc(${isWhole ? 78 : 46}dvh + ${-downPx}px)` }
            : undefined
      }
      aria-labelledby={titleId}
      data-map-control
      onKeyDown={({ key }) => key === 'Escape' && onClose()}
    >
      <header className={styles.header} {...head}>
        <button
          type="button"
          className={styles.grip}
          aria-label={isWhole ? 'Reduzir a ficha' : 'Mostrar a ficha inteira'}
          aria-expanded={isWhole}
          onClick={toggle}
        />
        <div className={styles.titleRow}>
          <div className={styles.titles}>
            <p className={styles.caption}>Feição encontrada</p>
            <h2 id={titleId} className={styles.title}>
              <span>{title}</span>{' '}
              <span
                className={styles.badge}
                style={{ color: confidence.badgeColor, background: confidence.badgeBackground }}
              >
                {confidence.label}
              </span>
            </h2>
            {title !== feature.sourceLabel && <p className={styles.source}>{feature.sourceLabel}</p>}
            {feature.fetchedAt && (
              <p className={`${styles.source} ${styles.time}`}>
                Consultado em {new Date(feature.fetchedAt).toLocaleString('pt-BR')}
              </p>
            )}
          </div>
          <button
            type="button"
            className={styles.close}
            aria-label="Fechar ficha de feição"
            onClick={onClose}
          >
            ✕
          </button>
        </div>
      </header>
      <div className={styles.body}>
        <Others {...props} />
        <Areas source={feature.areaHa} calculated={props.calculatedAreaHa} />
        <Entries {...props} />
        <p className={styles.diagnostic}>
          <span aria-hidden="true">⚠</span>
          {feature.diagnosticMessage || confidence.text}
        </p>
        {!feature.isUsableAsProject && <Unusable hasOutline={hasOutline(feature)} />}
        {/* Each feature begins with its attributes closed. */}
        <Attributes key={feature.id} feature={feature} />
        <Actions {...props} />
      </div>
      <MainAction feature={feature} onUse={props.onUse} />
    </section>
  );
}

/** Buttons to the other features at the tapped place. */
function Others({ feature, others = [], onSelect }: FeatureCardProps) {
  if (others.length === 0 || !onSelect) return null;
  const titles = [feature, ...others].map(titleOfFeature);
  return (
    <nav className={styles.others} aria-label="Neste ponto também">
      <span>Neste ponto também:</span>
      <div>
        {others.map((other) => {
          const title = titleOfFeature(other);
          const layer = findPublicLayer(other.sourceId);
          const isShared = titles.filter((text) => text === title).length > 1;
          return (
            <button key={other.id} type="button" onClick={() => onSelect(other)}>
              <span style={{ background: layer?.color ?? '#c4b5fd' }} />
              {title}
              {isShared && ` · ${layer?.label ?? other.sourceLabel}`}
            </button>
          );
        })}
      </div>
    </nav>
  );
}

const hasOutline = ({ geometry }: PublicFeature) => getMainPolygonRings(geometry) !== undefined;

/** Why the feature can't become a project, and what can. */
function Unusable({ hasOutline }: { hasOutline: boolean }) {
  return (
    <div className={styles.unusable}>
      <strong>{hasOutline ? 'Geometria apenas de referência' : 'Geometria vetorial não disponível'}</strong>
      <p>
        {hasOutline
          ? 'Não é possível criar um projeto a partir desta camada.'
          : 'Esta fonte retornou apenas atributos. O botão "Usar geometria" não está disponível.'}{' '}
        Para gerar planta/memorial, importe um arquivo GeoJSON/KML ou use o modo Desenhar.
      </p>
    </div>
  );
}

function Entries({
  onOpenDossier,
  onGenerateProdesReport,
  prodesReportBusy = false,
  onStartTemporalSurvey,
}: FeatureCardProps) {
  return (
    <>
      {onOpenDossier && (
        <Entry
          name="Abrir dossiê completo da fazenda"
          title="📋 Dossiê completo da fazenda"
          text="Mineração (ouro? diamante?) · clima 30 dias · solo · aptidão · armazéns · queimadas · certidões grátis"
          onClick={onOpenDossier}
        />
      )}
      {onGenerateProdesReport && (
        <Entry
          name="Gerar relatório de desmatamento e embargos em PDF"
          title={prodesReportBusy ? '⏳ Montando o relatório…' : '🌳 Relatório de desmatamento (PDF)'}
          text={
            prodesReportBusy
              ? 'Recortando PRODES e embargos pelo perímetro do imóvel'
              : 'PRODES por ano · área consolidada × pós-2008 · embargos IBAMA · gráficos · subsídio ao PRAD'
          }
          disabled={prodesReportBusy}
          onClick={onGenerateProdesReport}
        />
      )}
      {onStartTemporalSurvey && (
        <Entry
          name="Abrir levantamento temporal para laudo de exploração seletiva"
          title="🌲 Levantamento temporal"
          text="Organize vetores por ano e classe, importe KML/GeoJSON e gere o relatório ou laudo técnico"
          onClick={onStartTemporalSurvey}
        />
      )}
    </>
  );
}

interface EntryProps {
  name: string;
  title: string;
  text: string;
  disabled?: boolean;
  onClick: () => void;
}

function Entry({ name, title, text, disabled, onClick }: EntryProps) {
  return (
    <button type="button" className={styles.entry} disabled={disabled} onClick={onClick}>
      <span className={styles.entryText}>
        <strong>{title}</strong>
        <span>{text}</span>
      </span>
      <span aria-hidden="true">→</span>
      <SpokenOnly>{name}</SpokenOnly>
    </button>
  );
}

function Areas({ source, calculated }: { source?: number; calculated?: number }) {
  if (source === undefined && calculated === undefined) return null;
  const percent =
    source && source > 0 && calculated !== undefined ? (Math.abs(calculated - source) / source) * 100 : 0;
  return (
    <div className={styles.areas}>
      {source !== undefined && (
        <div>
          <span>Área (fonte)</span>
          <strong>{formatFeatureArea(source)}</strong>
        </div>
      )}
      {calculated !== undefined && (
        <div>
          <span>Área (calculada)</span>
          <strong>{formatFeatureArea(calculated)}</strong>
        </div>
      )}
      {percent > 1 && (
        <p className={styles.difference}>
          Diferença de {formatDecimal(percent, 1)}% entre área da fonte e calculada
        </p>
      )}
    </div>
  );
}

function Attributes({ feature }: Pick<FeatureCardProps, 'feature'>) {
  const [isOpen, setIsOpen] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  // Scrolls to the attributes when they open: they stand at the card's end, where they would not be seen.
  useLayoutEffect(() => {
    const body = frame.current?.parentElement;
    if (isOpen && body) {
      body.scrollTop += frame.current!.getBoundingClientRect().top - body.getBoundingClientRect().top;
    }
  }, [isOpen]);
  const entries = listAttributes(feature);
  if (entries.length === 0) return null;
  return (
    <div ref={frame} className={styles.attributes}>
      <button
        type="button"
        className={styles.attributesButton}
        aria-label={isOpen ? 'Ocultar atributos públicos' : 'Ver atributos públicos'}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        Atributos técnicos públicos ({entries.length})
        <ChevronDown size={18} className={isOpen ? styles.turned : undefined} />
      </button>
      {isOpen && (
        <dl className={styles.attributeList}>
          {entries.map(({ name, label, value }) => (
            <div key={name}>
              <dt title={name}>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </div>
  );
}

/** The card's main button stays in reach, with what has to be known before it is pressed. */
function MainAction({ feature, onUse }: Pick<FeatureCardProps, 'feature' | 'onUse'>) {
  const { isUsableAsProject } = feature;
  const leftOut = isUsableAsProject && describeProjectOutline(findLeftOut(feature));
  return (
    <footer className={styles.footer}>
      {leftOut && <p className={styles.leftOut}>{leftOut}</p>}
      <Button
        variant="primary"
        block
        aria-label="Usar esta geometria como projeto"
        disabled={!isUsableAsProject}
        icon={isUsableAsProject && <Check size={20} />}
        onClick={onUse}
      >
        {isUsableAsProject
          ? 'Usar esta geometria'
          : hasOutline(feature)
            ? 'Apenas para referência'
            : 'Geometria não disponível'}
      </Button>
    </footer>
  );
}

function Actions({ feature, onEdit, onExportGeometry }: FeatureCardProps) {
  const { externalLinks = [], warning } = feature;
  return (
    <>
      {onEdit && (
        <Button
          block
          aria-label="Editar a geometria (ajustar vértices manualmente)"
          icon={<Pencil size={18} />}
          onClick={onEdit}
        >
          Editar geometria
        </Button>
      )}
      {onExportGeometry && (
        <div>
          <h3 className={styles.exportTitle}>
            <Download size={16} /> Exportar geometria
          </h3>
          <div className={styles.formats}>
            {featureExportFormats.map(({ format, label, hint }) => (
              <button
                key={format}
                type="button"
                className={styles.format}
                aria-label={`Exportar ${label}`}
                onClick={() => onExportGeometry(format)}
              >
                <strong>{label}</strong>
                <span>{hint}</span>
              </button>
            ))}
          </div>
        </div>
      )}
      {externalLinks.map(({ label, url }) => (
        <a key={url} className={styles.link} href={url} target="_blank" rel="noreferrer">
          <Download size={16} /> {label}
        </a>
      ))}
      {warning && <p className={styles.warning}>{warning}</p>}
    </>
  );
}
