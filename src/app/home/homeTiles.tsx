/*
 * Turns the home screen's content into tiles that can be tapped, each a single native button. Most
 * go through one of two private layouts: Row sets the symbol beside the text, Card stacks its
 * parts. The exported components build the symbol, rename fields where needed and spread the rest
 * into the layout; the academy and map cards have markup of their own. Where a tile leads is not
 * known here, so the caller supplies the handler.
 */
import type { CSSProperties, ReactNode } from 'react';
import { settings } from '../../platform/settings';
import { Icon, type IconName } from '../../ui/drawing/icons';
import { SpokenOnly } from '../../ui/SpokenOnly';
import {
  type HomeMapFeature,
  type HomeRegistryLayer,
  type HomeTile,
  type HomeWork,
  homeCadEditor,
  homeEnvironmentalLayers,
} from './homeContent';
import styles from './homeTiles.module.css';
import { Pictogram } from './Pictogram';
import { SatelliteCardArt } from './SatelliteCardArt';

function Badge({ children }: { children: ReactNode }) {
  return <span className={styles.badge}>{children}</span>;
}

/**
 * Takes its texts from HomeTile, so a content object with those fields can be spread in directly.
 */
interface RowProps extends HomeTile {
  symbol: ReactNode;
  /** It stands out among the others. */
  isLeading?: boolean;
  onClick: () => void;
}

/**
 * Reads only the props it names and passes no others to the button, so extra fields of a spread
 * object, such as the editor's gradient, never reach the DOM. The ariaLabel is rendered as text
 * inside the button, not as an attribute, which would replace the visible words for a screen
 * reader.
 */
function Row({ symbol, title, badge, desc, ariaLabel, isLeading, onClick }: RowProps) {
  return (
    <button
      type="button"
      className={isLeading ? `${styles.row} ${styles.leading}` : styles.row}
      onClick={onClick}
    >
      {symbol}
      <span className={styles.rowText}>
        <strong>
          {title} {badge && <Badge>{badge}</Badge>}
        </strong>
        <span className={styles.note}>{desc}</span>
        <SpokenOnly>{ariaLabel}</SpokenOnly>
      </span>
      <Icon name="chevron-left" size={20} className={styles.forward} strokeWidth={2} />
    </button>
  );
}

interface CardProps {
  /** Its style. */
  look: string | undefined;
  head: ReactNode;
  title: string;
  text: string;
  ariaLabel: string;
  onClick: () => void;
}

function Card({ look, head, title, text, ariaLabel, onClick }: CardProps) {
  // The explicit type keeps the button from submitting a form around it, which is what a button
  // does by default. The parts written here are inline elements because HTML allows no blocks
  // inside a button.
  return (
    <button type="button" className={look} onClick={onClick}>
      {head}
      <strong>{title}</strong>
      <span className={styles.note}>{text}</span>
      <SpokenOnly>{ariaLabel}</SpokenOnly>
    </button>
  );
}

/**
 * The colour travels to the style sheet as the custom property --tint. React's style type does not
 * know such names, hence the cast.
 */
const tintedSymbol = (tint: string, icon: IconName, size: number) => (
  <span className={styles.tintBox} style={{ '--tint': tint } as CSSProperties}>
    <Icon name={icon} size={size} />
  </span>
);

/**
 * The layer is left out of the props: the caller has to put it into onClick.
 */
interface QuickTileProps extends Omit<HomeRegistryLayer, 'layer'> {
  onClick: () => void;
}

export function QuickTile({ icon, tint, subtitle, ...card }: QuickTileProps) {
  return <Card look={styles.quickTile} head={tintedSymbol(tint, icon, 20)} text={subtitle} {...card} />;
}

interface ToolCardProps extends Omit<HomeWork, 'opens'> {
  onClick: () => void;
}

/**
 * After icon and tint are taken out, what remains is just what Row needs: the texts, the badge if
 * there is one, and the handler.
 */
export function ToolCard({ icon, tint, ...row }: ToolCardProps) {
  return <Row symbol={tintedSymbol(tint, icon, 22)} {...row} />;
}

interface HomeFeatureCardProps extends Omit<HomeMapFeature, 'tool'> {
  onClick: () => void;
}

/**
 * Card has no place for a badge, so it is taken out of the rest and put into the head beside the
 * pictogram. Left in the rest, it would silently not be shown.
 */
export function HomeFeatureCard({ icon, gradient, badge, desc, ...card }: HomeFeatureCardProps) {
  const head = (
    <span className={styles.featureHead}>
      <span className={styles.gradientBox} style={{ background: gradient }}>
        <Pictogram name={icon} size={22} />
      </span>
      {badge && <Badge>{badge}</Badge>}
    </span>
  );
  return <Card look={styles.featureCard} head={head} text={desc} {...card} />;
}

export function CadEditorCard({ onClick }: { onClick: () => void }) {
  const symbol = (
    <span className={styles.gradientBox} style={{ background: homeCadEditor.gradient }}>
      <Pictogram name="set-square" size={24} />
    </span>
  );
  // isLeading adds a second class to the row's usual one, so the row keeps its layout and only
  // gains emphasis.
  return <Row isLeading symbol={symbol} {...homeCadEditor} onClick={onClick} />;
}

/**
 * The note promises videos only when an address for the media is set; without one it says that
 * they are in production. The card opens the academy in both cases.
 */
export function AcademyCard({ onOpen }: { onOpen: () => void }) {
  return (
    <button type="button" className={styles.academy} onClick={onOpen}>
      <span className={styles.academyMark}>
        <Pictogram name="cap" size={28} />
      </span>
      <span className={styles.rowText}>
        <strong>
          Academia Velunor <Pictogram name="video" size={18} />
        </strong>
        <span className={styles.note}>
          {settings.academyMediaBaseUrl
            ? 'Vídeos objetivos, com áudio e legendas'
            : 'O que cada ferramenta faz; vídeos em produção'}
        </span>
        <SpokenOnly>Abrir Academia Velunor</SpokenOnly>
      </span>
      <span className={styles.academyPlay}>
        <Pictogram name="play" size={22} strokeWidth={2} />
      </span>
    </button>
  );
}

/**
 * Needs no spoken label on the artwork, which is hidden from screen readers; the texts beside it
 * name the button.
 */
export function MapCard({ onClick }: { onClick: () => void }) {
  return (
    <button type="button" className={styles.mapCard} onClick={onClick}>
      <span className={styles.mapArt}>
        <SatelliteCardArt />
        <span className={styles.mapCredit}>
          <Icon name="map-grid" size={14} /> Esri · Maxar
        </span>
      </span>
      <span className={styles.mapText}>
        <span className={styles.rowText}>
          <strong>Mapa &amp; Satélite</strong>
          <span className={styles.note}>Desenhar área · medir · camadas CAR/SIGEF</span>
          <SpokenOnly>Abrir mapa e satélite</SpokenOnly>
        </span>
        <span className={styles.gradientBox}>
          <Icon name="satellite" size={22} />
        </span>
      </span>
    </button>
  );
}

export function EnvironmentalLayersButton({ onClick }: { onClick: () => void }) {
  // No --tint is set on this box, unlike in tintedSymbol, so its colour is left to the style
  // sheet.
  const symbol = (
    <span className={styles.tintBox}>
      <Pictogram name="leaf" size={22} />
    </span>
  );
  return <Row symbol={symbol} {...homeEnvironmentalLayers} onClick={onClick} />;
}
