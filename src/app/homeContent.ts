/*
 * Holds Portuguese texts, partly paired with icon names, as plain constant lists without logic or
 * state. The type-only imports tie each icon to one of three sets of names, so a misspelt one
 * fails the type check. The lists are readonly but the fields of their entries are not: a write to
 * an entry would compile and reach every reader.
 */
import type { IconName } from '../ui/icons';
import type { IllustrationName } from '../ui/illustrations';
import type { PictogramName } from './homePictograms';

export const homeSourceBadges: readonly { icon: IconName; label: string }[] = [
  { icon: 'satellite', label: 'Esri · Maxar' },
  { icon: 'shield-search', label: 'CAR · SIGEF · IBGE' },
  { icon: 'gnss', label: 'GNSS / RTK' },
];

export const homeDiagnosisChecks: readonly { label: string; hint: string }[] = [
  { label: 'Fechamento do polígono', hint: 'erro linear e angular' },
  { label: 'Qualidade GNSS/RTK', hint: 'PDOP, RMS e solução' },
  { label: 'Consistência de área', hint: 'declarada × calculada' },
  { label: 'Confronto fundiário', hint: 'CAR · SIGEF · matrícula' },
];

/**
 * These icons are checked against IllustrationName, while the 'gnss' in homeSourceBadges must be
 * an IconName: the same word in two separate sets.
 */
export const homeIncludedResources: readonly { icon: IllustrationName; label: string }[] = [
  { icon: 'map-polygon', label: 'Planta PDF' },
  { icon: 'document', label: 'Memorial' },
  { icon: 'diagnosis', label: 'Diagnóstico' },
  { icon: 'gnss', label: 'GNSS' },
  { icon: 'camera', label: 'Fotos' },
  { icon: 'package', label: 'Pacotes' },
];

/** Tools that live on the map. */
export const homeMapFeatures: readonly {
  icon: PictogramName;
  title: string;
  desc: string;
  /**
   * Left out where there is nothing to flag: the DXF entry has none, the other three carry 'Novo'.
   */
  badge?: string;
  ariaLabel: string;
}[] = [
  {
    icon: 'lots',
    title: 'Lotear / Subdividir',
    desc: 'Áreas iguais, %, fixa ou área+frente — em alqueire, hectare ou m².',
    badge: 'Novo',
    ariaLabel: 'Lotear e subdividir área',
  },
  {
    icon: 'target',
    title: 'Locação (GPS)',
    desc: 'Stakeout: a seta te guia até o ponto-alvo pelo GNSS do aparelho.',
    badge: 'Novo',
    ariaLabel: 'Locação por GPS (stakeout)',
  },
  {
    icon: 'overlay',
    title: 'Planta sobreposta',
    desc: 'Georreferencie uma matrícula/planta e redesenhe os vértices por cima.',
    badge: 'Novo',
    ariaLabel: 'Planta sobreposta georreferenciada',
  },
  {
    icon: 'exchange',
    title: 'DXF (AutoCAD)',
    desc: 'Importe e exporte DXF georreferenciado — abre no AutoCAD, QGIS e Civil 3D.',
    ariaLabel: 'Importar e exportar DXF',
  },
];

/** Registry layers that the map can open with. */
export type HomeMapLayer = 'car' | 'sigef' | 'ibge';

export const homeRegistryLayers: readonly {
  icon: IconName;
  title: string;
  subtitle: string;
  ariaLabel: string;
  /**
   * Independent of the title: 'SIGEF / INCRA' goes with 'sigef'. A new member of HomeMapLayer
   * compiles without an entry here, so the list has to be extended by hand.
   */
  layer: HomeMapLayer;
}[] = [
  {
    icon: 'layers',
    title: 'CAR',
    subtitle: 'Área do imóvel e ambiental',
    ariaLabel: 'Abrir camada CAR',
    layer: 'car',
  },
  {
    icon: 'shield-search',
    title: 'SIGEF / INCRA',
    subtitle: 'Parcelas certificadas',
    ariaLabel: 'Abrir camada SIGEF INCRA',
    layer: 'sigef',
  },
  {
    icon: 'landmark',
    title: 'IBGE',
    subtitle: 'Municípios e limites',
    ariaLabel: 'Abrir camada Municípios IBGE',
    layer: 'ibge',
  },
];
