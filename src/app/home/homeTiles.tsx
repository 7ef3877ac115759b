import type { CSSProperties, ReactNode } from 'react';
import { settings } from '../../platform/settings';
import { Icon } from '../../ui/icons';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { SatelliteCardArt } from './homeArt';
import {
  type HomeMapFeature,
  type HomeRegistryLayer,
  type HomeTile,
  type HomeWork,
  homeCadEditor,
  homeEnvironmentalLayers,
} from './homeContent';
import { Pictogram } from './homePictograms';
import styles from './homeTiles.module.css';

const tinted = (tint: string) => ({ '--tint': tint }) as CSSProperties;

function Badge({ children }: { children: ReactNode }) {
  return <span className={styles.badge}>{children}</span>;
}

interface RowProps extends HomeTile {
  symbol: ReactNode;
  /** It stands out among the others. */
  isLeading?: boolean;
  onClick: () => void;
}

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

interface QuickTileProps extends Omit<HomeRegistryLayer, 'layer'> {
  onClick: () => void;
}

export function QuickTile({ icon, title, subtitle, tint, onClick, ariaLabel }: QuickTileProps) {
  return (
    <button type="button" className={styles.quickTile} onClick={onClick}>
      <span className={styles.tintBox} style={tinted(tint)}>
        <Icon name={icon} size={20} />
      </span>
      <strong>{title}</strong>
      <span className={styles.note}>{subtitle}</span>
      <SpokenOnly>{ariaLabel}</SpokenOnly>
    </button>
  );
}

interface ToolCardProps extends Omit<HomeWork, 'opens'> {
  onClick: () => void;
}

export function ToolCard({ icon, tint, ...row }: ToolCardProps) {
  const symbol = (
    <span className={styles.tintBox} style={tinted(tint)}>
      <Icon name={icon} size={22} />
    </span>
  );
  return <Row symbol={symbol} {...row} />;
}

interface HomeFeatureCardProps extends Omit<HomeMapFeature, 'tool'> {
  onClick: () => void;
}

export function HomeFeatureCard({
  icon,
  title,
  desc,
  gradient,
  badge,
  onClick,
  ariaLabel,
}: HomeFeatureCardProps) {
  return (
    <button type="button" className={styles.featureCard} onClick={onClick}>
      <span className={styles.featureHead}>
        <span className={styles.gradientBox} style={{ background: gradient }}>
          <Pictogram name={icon} size={22} />
        </span>
        {badge && <Badge>{badge}</Badge>}
      </span>
      <strong>{title}</strong>
      <span className={styles.note}>{desc}</span>
      <SpokenOnly>{ariaLabel}</SpokenOnly>
    </button>
  );
}

export function CadEditorCard({ onClick }: { onClick: () => void }) {
  const symbol = (
    <span className={styles.gradientBox} style={{ background: homeCadEditor.gradient }}>
      <Pictogram name="set-square" size={24} />
    </span>
  );
  return <Row isLeading symbol={symbol} {...homeCadEditor} onClick={onClick} />;
}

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
  const symbol = (
    <span className={styles.tintBox}>
      <Pictogram name="leaf" size={22} />
    </span>
  );
  return <Row symbol={symbol} {...homeEnvironmentalLayers} onClick={onClick} />;
}
