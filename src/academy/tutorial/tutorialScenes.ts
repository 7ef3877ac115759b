/*
 * Lists the tutorial's scenes in order, pairing the texts of each with the component that draws
 * its picture. It is plain data: a hero is stored as a component and not as a rendered element, so
 * its CSS animations begin when it is mounted. Heroes take nothing from their entry, so texts and
 * pictures have to be kept in step by hand.
 */
import type { ComponentType } from 'react';
import { TutorialHeroCad } from './TutorialHeroCad';
import { TutorialHeroDelivery } from './TutorialHeroDelivery';
import { TutorialHeroDiagnosis } from './TutorialHeroDiagnosis';
import { TutorialHeroImport } from './TutorialHeroImport';
import { TutorialHeroLayers } from './TutorialHeroLayers';
import { TutorialHeroRadar } from './TutorialHeroRadar';
import { TutorialHeroSatellite } from './TutorialHeroSatellite';
import { TutorialHeroStakeout } from './TutorialHeroStakeout';

export interface TutorialScene {
  /**
   * A CSS colour. It is not passed to the hero, which has its own colours written in.
   */
  accent: string;
  kicker: string;
  title: string;
  desc: string;
  /**
   * Must render without props. The capital letter lets it be used directly as a JSX tag.
   */
  Hero: ComponentType;
}

/**
 * The array order is the order of the scenes, and entries carry no id or number. Some texts mirror
 * their pictures: the layer title names the plates from top to bottom, and the diagnosis text
 * names its checks in the order of the rows. A change to one of these calls for the same change in
 * TutorialHeroLayers or TutorialHeroDiagnosis.
 */
export const tutorialScenes: readonly TutorialScene[] = [
  {
    accent: '#3b82f6',
    kicker: 'Velunor · Lumbrava',
    title: 'Do levantamento ao documento técnico',
    desc: 'Planta topográfica e memorial descritivo georreferenciados, gerados no próprio celular — 100% offline, sem depender de internet.',
    Hero: TutorialHeroRadar,
  },
  {
    accent: '#38bdf8',
    kicker: 'Comece do seu jeito',
    title: 'Importe da coletora ou desenhe',
    desc: 'Importe o levantamento da coletora GPS (LandStar LS7/LS8), CSV ou KML — ou desenhe a área direto sobre o satélite. Marque os pontos do perímetro, e o polígono está montado.',
    Hero: TutorialHeroImport,
  },
  {
    accent: '#60a5fa',
    kicker: 'Mapa & Satélite',
    title: 'Desenhe e meça sobre o satélite',
    desc: 'Toque para criar os vértices, arraste para ajustar e dê pinch para o zoom. Área e perímetro calculados ao vivo.',
    Hero: TutorialHeroSatellite,
  },
  {
    accent: '#2563eb',
    kicker: 'Editor CAD no mapa · Novo',
    title: 'AutoCAD completo sobre o satélite',
    desc: 'Polígono, linha, COGO, arco, círculo e texto. Offset (paralela), estender/aparar, seleção por janela e camadas. Loteie por alqueire/hectare/m² e exporte DXF — sem trocar de app.',
    Hero: TutorialHeroCad,
  },
  {
    accent: '#22c55e',
    kicker: 'Consulta Fundiária',
    title: 'Camadas CAR · SIGEF · IBGE',
    desc: 'Sobreponha as bases oficiais ao satélite e toque num imóvel para puxar a geometria e os dados já preenchidos — também offline, nas regiões baixadas.',
    Hero: TutorialHeroLayers,
  },
  {
    accent: '#22d3ee',
    kicker: 'Locação · Navegação de Campo',
    title: 'Ache o vértice no terreno',
    desc: 'Locação (stakeout): o GPS nativo + bússola estilo Garmin guiam você até cada vértice ou divisa, com distância e direção em tempo real.',
    Hero: TutorialHeroStakeout,
  },
  {
    accent: '#4ade80',
    kicker: 'Diagnóstico Inteligente',
    title: 'Conferência antes da entrega',
    desc: 'Geometria do perímetro, qualidade GNSS/RTK, consistência de área e confrontantes — verificados automaticamente.',
    Hero: TutorialHeroDiagnosis,
  },
  {
    accent: '#f59e0b',
    kicker: 'Pacote de Entrega',
    title: 'Planta, memorial, KML e mais',
    desc: 'Planta em PDF, memorial descritivo com confrontantes e coordenadas UTM, KML, CSV, planilha SIGEF e relatório fotográfico — tudo num pacote ZIP pronto para entregar.',
    Hero: TutorialHeroDelivery,
  },
];
