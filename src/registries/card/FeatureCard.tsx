/*
 * Draws the card of a selected feature and holds the label, colours and text for each confidence
 * level. `usePulledCard` gives the card's size and how far it is pulled, which the section's style
 * turns into growth or a shift downward, while the header takes its handlers. The back gesture,
 * Escape and the cross all lead to `onClose`, which `usePulledCard` is handed too. Reports,
 * outline and project buttons work through the caller's `actions`, and a tap on another feature at
 * the same place goes out through `onSelect`.
 */
import { ChevronDown } from 'lucide-react';
import { type CSSProperties, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { formatDateTime } from '../../core/dates';
import type { ConfidenceLevel, PublicFeature } from '../../core/earth/publicFeature';
import { formatFeatureArea } from '../../core/format/formatHectares';
import { coverControls } from '../../surface/coverControls';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { spokenName } from '../../ui/spokenName';
import { findPublicSource } from '../governmentMaps/publicSources';
import { findLayerColor } from '../publicLayers';
import styles from './FeatureCard.module.css';
import {
  type FeatureActions,
  FeatureReports,
  OutlineActions,
  ProjectButton,
  UnusableNote,
} from './featureActions';
import { listAttributes, titleBeside, titleOfFeature } from './featureTexts';
import { usePulledCard } from './usePulledCard';

interface FeatureCardProps {
  feature: PublicFeature;
  actions: FeatureActions;
  /** What else lies where it was tapped. */
  others: readonly PublicFeature[];
  onSelect: (other: PublicFeature) => void;
  onClose: () => void;
}

/** The sheet of a selected feature: what it is, how far it can be trusted, and what can be made of it. */
export function FeatureCard({ feature, actions, others, onSelect, onClose }: FeatureCardProps) {
  const titleId = useId();
  // Takes the focus when the card appears, because `onKeyDown` sits on the section and hears
  // Escape only from within it. The heading's `tabIndex` of -1 lets code focus it without making
  // it a stop for the Tab key.
  const heading = useRef<HTMLHeadingElement>(null);
  // Has to stay above the focus effect: React runs a component's effects in the order they are
  // written, so the heading gets its focus last.
  useBackGesture(onClose);
  // Escape closes the card wherever it was opened from. After the hook above, which gives the focus back.
  useEffect(() => heading.current?.focus({ preventScroll: true }), []);
  // `downPx` is negative while the card is pulled up. At -40 the style gets `--pulled-up` of 40px
  // and no transform; at 40 it gets 0px and a shift of 40px downward.
  const { size, downPx, toggle, head } = usePulledCard(onClose);
  // Gives the badge its label and colours whatever the feature says of itself; its text is only
  // the fallback for a feature without a diagnostic message.
  const confidence = confidenceTexts[feature.confidenceLevel];
  // Compared with the source's label below, so that the label isn't written twice when it already
  // serves as the title.
  const title = titleOfFeature(feature);
  // Turns the grip's spoken label and `aria-expanded` along with the card's style, so that what is
  // announced fits what is seen.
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
            <h2 ref={heading} id={titleId} className={styles.title} tabIndex={-1}>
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
                Consultado em {formatDateTime(feature.fetchedAt)}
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
        {others.length > 0 && <Others feature={feature} others={others} onSelect={onSelect} />}
        {feature.areaHa !== undefined && (
          <p className={styles.area}>
            <span>Área (fonte)</span>
            <strong>{formatFeatureArea(feature.areaHa)}</strong>
          </p>
        )}
        <FeatureReports actions={actions} />
        <p className={styles.diagnostic}>
          <span aria-hidden="true">⚠</span>
          {feature.diagnosticMessage || confidence.text}
        </p>
        <UnusableNote feature={feature} />
        {/* Each feature begins with its attributes closed. */}
        <FeatureAttributes key={feature.id} feature={feature} />
        <OutlineActions feature={feature} actions={actions} />
      </div>
      <ProjectButton feature={feature} onUse={actions.onUse} />
    </section>
  );
}

/**
 * For features whose layer has no colour of its own. It is read while the module loads, so the
 * public sources must have an entry `imported-vector`: without it the import itself would throw,
 * not just this card.
 */
const importedColor = findPublicSource('imported-vector')!.color;

/** Buttons to the other features at the tapped place. */
function Others({ feature, others, onSelect }: Pick<FeatureCardProps, 'feature' | 'others' | 'onSelect'>) {
  // The open feature gets no button, but it is in the list handed to `titleBeside`, so that the
  // other titles can be weighed against it too.
  const all = [feature, ...others];
  return (
    <nav className={styles.others} aria-label="Neste ponto também">
      <span>Neste ponto também:</span>
      <div>
        {others.map((other) => (
          <button key={other.id} type="button" onClick={() => onSelect(other)}>
            <span style={{ background: findLayerColor(other) ?? importedColor }} />
            {titleBeside(other, all)}
          </button>
        ))}
      </div>
    </nav>
  );
}

/** Everything that the registry tells of a feature, folded up at first. */
export function FeatureAttributes({ feature }: { feature: PublicFeature }) {
  // Lasts as long as the feature does: the card passes the feature's id as `key`, so another id
  // mounts a new component instead of taking over an open list.
  const [isOpen, setIsOpen] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  // Scrolls to the attributes when they open: they stand at the card's end, where they would not be seen.
  useLayoutEffect(() => {
    // This is the card's body, the direct parent of the frame. Wrapping the attributes in a
    // further element would make that one the target of the scroll.
    const body = frame.current?.parentElement;
    if (isOpen && body) {
      // Moves the frame's upper edge to the body's: with the frame 200 px below it and a scroll of
      // 100, the new scroll is 300, or as far as the content allows. A layout effect does this
      // before the browser paints, so the list isn't first seen in the wrong place.
      body.scrollTop += frame.current!.getBoundingClientRect().top - body.getBoundingClientRect().top;
    }
  }, [isOpen]);
  const entries = listAttributes(feature);
  // Has to come after the hooks, since React expects the same ones even when there is nothing to
  // show.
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

/**
 * One entry is needed for each `ConfidenceLevel`: the `Record` below makes a level without one a
 * type error, and the card looks its entry up without a fallback.
 */
interface ConfidenceText {
  label: string;
  badgeColor: string;
  /**
   * The badge's own colour at a tenth of its strength, so the two have to be changed together:
   * `#4ade80` is 74, 222, 128.
   */
  badgeBackground: string;
  /**
   * Shown beside the warning sign when the feature's `diagnosticMessage` is missing or empty.
   */
  text: string;
}

/** How far a feature can be trusted, as its card says. */
export const confidenceTexts: Readonly<Record<ConfidenceLevel, ConfidenceText>> = {
  certified: {
    label: 'Certificado',
    badgeColor: '#4ade80',
    badgeBackground: 'rgba(74,222,128,0.10)',
    text: 'Geometria de fonte pública/certificada. Confira a situação atual e a responsabilidade técnica.',
  },
  declaratory: {
    label: 'Declaratório',
    badgeColor: '#fbbf24',
    badgeBackground: 'rgba(251,191,36,0.10)',
    text: 'Geometria declaratória. Não substitui levantamento GNSS/RTK.',
  },
  reference: {
    label: 'Referência',
    badgeColor: '#93c5fd',
    badgeBackground: 'rgba(147,197,253,0.10)',
    text: 'Camada de referência. Não usar como perímetro oficial.',
  },
  user: {
    label: 'Arquivo do usuário',
    badgeColor: '#c4b5fd',
    badgeBackground: 'rgba(196,181,253,0.10)',
    text: 'Arquivo fornecido pelo usuário. Confiabilidade depende da fonte.',
  },
  estimated: {
    label: 'Estimativa',
    badgeColor: '#f87171',
    badgeBackground: 'rgba(248,113,113,0.10)',
    text: 'Estimativa geométrica. Use apenas como croqui inicial.',
  },
};
