/*
 * Holds the words, icons, colours and destinations of the home screen's tiles as plain data, apart
 * from the components that draw them. The interfaces build on HomeTile, and each adds what its
 * kind of tile needs: a look, and mostly a destination. Destinations are values, not functions, so
 * whoever renders a tile has to turn them into a click handler. Names of icons, tools and layers
 * are typed by the modules that own them, and a wrong one does not compile.
 */
import type { FirstLayer } from '../../map/opening';
import type { SoughtTool } from '../../map/useMapMode';
import type { IconName } from '../../ui/drawing/icons';
import type { MapShortcut } from './mapShortcut';
import type { PictogramName } from './Pictogram';

/** What a tile that leads somewhere says. */
export interface HomeTile {
  title: string;
  badge?: string;
  desc: string;
  /** Spoken in addition to what is shown. */
  ariaLabel: string;
}

export interface HomeMapFeature extends HomeTile {
  icon: PictogramName;
  gradient: string;
  /**
   * The tool to be marked when the map opens. As a shortcut, 'navigate' is special: openShortcut
   * leads to the saved projects first if there are some.
   */
  tool: SoughtTool;
}

export interface HomeWork extends HomeTile {
  icon: IconName;
  tint: string;
  /**
   * Either what the map opens with or the fixed words for starting a project. An empty object is a
   * valid shortcut, meaning the map with no layer or tool chosen, so tell the two apart by
   * comparing with 'new project'.
   */
  opens: MapShortcut | 'new project';
}

/**
 * Stands apart from HomeTile because it has a subtitle in place of desc and no badge; QuickTile
 * hands the subtitle on as the card's text.
 */
export interface HomeRegistryLayer {
  icon: IconName;
  title: string;
  subtitle: string;
  tint: string;
  ariaLabel: string;
  layer: FirstLayer;
}

/**
 * HomeIntro uses the label as the key, so labels must differ.
 */
export const homeSourceBadges: readonly { icon: IconName; label: string }[] = [
  { icon: 'satellite', label: 'Esri · Maxar' },
  { icon: 'shield-search', label: 'CAR · SIGEF · IBGE' },
  { icon: 'gnss', label: 'GNSS / RTK' },
];

/**
 * Shared by the CAD editor's card and the tile for dividing land, which therefore change colour
 * together.
 */
const blueGradient = 'linear-gradient(135deg, #3b82f6, #1d4ed8)';

/**
 * Has neither icon nor tool: CadEditorCard picks the pictogram itself and gets its click handler
 * from outside. The other field names match the props of Row, into which the object is spread.
 */
export const homeCadEditor = {
  title: 'Editor CAD no mapa',
  badge: 'Novo',
  desc: 'AutoCAD completo sobre o satélite: polígono, linha, COGO, arco, círculo, texto, offset, estender/aparar, seleção por janela, camadas e DXF.',
  gradient: blueGradient,
  ariaLabel: 'Abrir o Editor CAD no mapa',
};

/** Tools that live on the map. */
export const homeMapFeatures: readonly HomeMapFeature[] = [
  {
    icon: 'lots',
    title: 'Lotear / Subdividir',
    desc: 'Áreas iguais, %, fixa ou área+frente — em alqueire, hectare ou m².',
    badge: 'Novo',
    gradient: blueGradient,
    ariaLabel: 'Lotear e subdividir área',
    tool: 'division',
  },
  {
    icon: 'target',
    title: 'Locação (GPS)',
    desc: 'Stakeout: a seta te guia até o ponto-alvo pelo GNSS do aparelho.',
    badge: 'Novo',
    gradient: 'linear-gradient(135deg, #0891b2, #155e75)',
    ariaLabel: 'Locação por GPS (stakeout)',
    tool: 'navigate',
  },
  {
    icon: 'overlay',
    title: 'Planta sobreposta',
    desc: 'Georreferencie uma matrícula/planta e redesenhe os vértices por cima.',
    badge: 'Novo',
    gradient: 'linear-gradient(135deg, #6366f1, #4338ca)',
    ariaLabel: 'Planta sobreposta georreferenciada',
    tool: 'plan',
  },
  {
    icon: 'exchange',
    title: 'DXF (AutoCAD)',
    desc: 'Importe e exporte DXF georreferenciado — abre no AutoCAD, QGIS e Civil 3D.',
    gradient: 'linear-gradient(135deg, #64748b, #334155)',
    ariaLabel: 'Importar e exportar DXF',
    tool: 'cad',
  },
];

/**
 * Passed to openShortcut, the layer also becomes part of the recorded name: 'car' gives
 * "satellite_shortcut_car".
 */
export const homeRegistryLayers: readonly HomeRegistryLayer[] = [
  {
    icon: 'layers',
    title: 'CAR',
    subtitle: 'Área do imóvel e ambiental',
    ariaLabel: 'Abrir camada CAR',
    tint: '#60a5fa',
    layer: 'car',
  },
  {
    icon: 'shield-search',
    title: 'SIGEF / INCRA',
    subtitle: 'Parcelas certificadas',
    ariaLabel: 'Abrir camada SIGEF INCRA',
    tint: '#22d3ee',
    layer: 'sigef',
  },
  {
    icon: 'landmark',
    title: 'IBGE',
    subtitle: 'Municípios e limites',
    ariaLabel: 'Abrir camada Municípios IBGE',
    tint: '#a5b4fc',
    layer: 'ibge',
  },
];

/**
 * Spread whole into Row by EnvironmentalLayersButton, so a renamed field has to be renamed in
 * HomeTile too.
 */
export const homeEnvironmentalLayers = {
  title: 'Camadas ambientais',
  badge: 'Offline',
  desc: 'UC (ICMBio) · TI (FUNAI) · Embargos (IBAMA) · PRODES — clicáveis no mapa.',
  ariaLabel: 'Abrir camadas ambientais',
};

/** What the program does from the field to the delivery. */
export const homeWorks: readonly HomeWork[] = [
  {
    icon: 'satellite',
    title: 'Desenhe sobre o satélite',
    desc: 'Toque para criar os vértices — área e perímetro calculados ao vivo.',
    tint: '#60a5fa',
    ariaLabel: 'Desenhar área no satélite',
    opens: {},
  },
  {
    icon: 'layers',
    title: 'Bases oficiais no mapa',
    desc: 'CAR, SIGEF/INCRA e IBGE sobrepostos — puxe a geometria com 1 toque.',
    tint: '#22d3ee',
    badge: 'Oficial',
    ariaLabel: 'Abrir bases fundiárias no mapa',
    opens: { layer: 'car' },
  },
  {
    icon: 'shield-search',
    title: 'Diagnóstico inteligente',
    desc: 'Confere perímetro, GNSS/RTK e área antes de você entregar.',
    tint: '#a5b4fc',
    ariaLabel: 'Iniciar projeto com diagnóstico',
    opens: 'new project',
  },
  {
    icon: 'package',
    title: 'Pacote técnico completo',
    desc: 'Planta em PDF, memorial descritivo, KML, CSV e relatório fotográfico.',
    tint: '#7dd3fc',
    ariaLabel: 'Gerar pacote técnico',
    opens: 'new project',
  },
];
