/*
 * Renders the card of one selected public feature from the props its parent holds. The header
 * names the feature and its confidence, and the body stacks the other features found there, the
 * areas, the entries, a diagnostic, a notice of limited use, the attributes and the actions; the
 * main action follows outside that body. The same onClose serves the close button, Escape, the
 * back gesture and the pulling of the card. What the feature may be used for is asked of judgeUse,
 * and texts and titles come from shared helpers, so the pieces agree on them. Besides the pulling,
 * the one state kept here is whether the attributes are open.
 */
import { ChevronDown } from 'lucide-react';
import { type CSSProperties, useId, useLayoutEffect, useRef, useState } from 'react';
import { formatDecimal } from '../core/format';
import { formatFeatureArea } from '../core/formatHectares';
import type { PublicFeature } from '../core/publicFeature';
import { coverControls } from '../surface/coverControls';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { spokenName } from '../ui/spokenName';
import { confidenceTexts } from './confidenceTexts';
import styles from './FeatureCard.module.css';
import { Actions, Entries, type FeatureActions, judgeUse, MainAction } from './featureActions';
import { listAttributes, titleOfFeature } from './featureTexts';
import { findPublicLayer } from './publicLayers';
import { usePulledCard } from './usePulledCard';

interface FeatureCardProps extends FeatureActions {
  feature: PublicFeature;
  /** Hectares, measured on the geometry. */
  calculatedAreaHa?: number;
  /** What else lies where it was tapped. */
  others?: readonly PublicFeature[];
  /**
   * Without it no buttons to the other features are drawn, even if others has entries.
   */
  onSelect?: (other: PublicFeature) => void;
  onClose: () => void;
}

/** The sheet of a selected feature: what it is, how far it can be trusted, and what can be made of it. */
export function FeatureCard(props: FeatureCardProps) {
  const { feature, onClose } = props;
  const titleId = useId();
  useBackGesture(onClose);
  // downPx is signed: at -40 the card gets --pulled-up of 40px and no transform, at 40 it gets 0px
  // and is shifted down by 40px. The handlers in head are spread on the header alone, so a drag
  // within the body is left to scrolling.
  const { size, downPx, toggle, head } = usePulledCard(onClose);
  // Gives the badge its label and colours, and its text stands in for the diagnostic where the
  // feature brings no message of its own.
  const confidence = confidenceTexts[feature.confidenceLevel];
  // Compared with the source label below, so that a feature titled by its source doesn't show the
  // same words twice.
  const title = titleOfFeature(feature);
  // Sets the class as well as the grip's label and aria-expanded, which keeps what is spoken in
  // step with what is seen.
  const isWhole = size === 'whole';
  return (
    <section
      ref={coverControls}
      className={`${styles.card} ${isWhole ? styles.whole : ''}`}
      // Pulled up, the card grows; pulled down, it follows the finger.
      style={
        {
          '--pulled-up': `${Math.max(0, -downPx)}px`,
          transform: downPx > 0 ? `translateY(${downPx}px)` : undefined,
        } as CSSProperties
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
        <Unusable feature={feature} />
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
  // The shown feature's title is counted too. With it titled A and others titled A and B, the list
  // is A, A, B: the button for A gets its layer's name added, the one for B doesn't.
  const titles = [feature, ...others].map(titleOfFeature);
  return (
    <nav className={styles.others} aria-label="Neste ponto também">
      <span>Neste ponto também:</span>
      <div>
        {others.map((other) => {
          const title = titleOfFeature(other);
          // May be undefined for a source that has no layer; the dot then takes a fixed colour and
          // the added name comes from the feature's sourceLabel.
          const layer = findPublicLayer(other.sourceId);
          // Each title finds itself in the list once, so it takes a second match to be shared.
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

/** Why the feature can't become a project, and what can. */
function Unusable({ feature }: Pick<FeatureCardProps, 'feature'>) {
  // Any answer but 'project' is used as a key of unusableTexts, so a new kind of use needs an
  // entry there.
  const use = judgeUse(feature);
  if (use === 'project') return null;
  const { title, text } = unusableTexts[use];
  return (
    <div className={styles.unusable}>
      <strong>{title}</strong>
      <p>{text} Para gerar planta/memorial, importe um arquivo GeoJSON/KML ou use o modo Desenhar.</p>
    </div>
  );
}

/**
 * Declared below the component that reads it, which works because the read happens at rendering,
 * after the module has run. Unusable adds the advice on importing or drawing to either text.
 */
const unusableTexts = {
  reference: {
    title: 'Geometria apenas de referência',
    text: 'Não é possível criar um projeto a partir desta camada.',
  },
  attributes: {
    title: 'Geometria vetorial não disponível',
    text: 'Esta fonte retornou apenas atributos. O botão "Usar geometria" não está disponível.',
  },
};

function Areas({ source, calculated }: { source?: number; calculated?: number }) {
  // Tested against undefined and not for truth, so an area of 0 is still shown.
  if (source === undefined && calculated === undefined) return null;
  // The difference is relative to the source's area: 50 ha against 51 ha calculated gives 2% and
  // is reported, while 100 against 100.5 gives 0.5% and is not. A missing or zero source area
  // yields 0, which avoids dividing by it.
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
    // Takes the direct parent for the scrolling element. An element put between this block and the
    // card's body would break the scrolling.
    const body = frame.current?.parentElement;
    if (isOpen && body) {
      // The gap between both tops is how far the block lies below the body's upper edge. With tops
      // at 520 and 200 and scrollTop at 100, it becomes 420; the browser stops at the end of the
      // content. As a layout effect this happens before painting, so no jump is seen.
      body.scrollTop += frame.current!.getBoundingClientRect().top - body.getBoundingClientRect().top;
    }
  }, [isOpen]);
  const entries = listAttributes(feature);
  // Has to stay below the hooks, which React needs to be called in the same order on every render.
  if (entries.length === 0) return null;
  const title = `Atributos técnicos públicos (${entries.length})`;
  return (
    <div ref={frame} className={styles.attributes}>
      <button
        type="button"
        className={styles.attributesButton}
        aria-label={spokenName(title, isOpen ? 'Ocultar atributos públicos' : 'Ver atributos públicos')}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        {title}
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
