import { normalizeDegrees } from '../../core/numbers';
import type { LatLon } from '../../core/records';

export type TargetOrigin = 'project' | 'car' | 'sigef' | 'public' | 'manual';

export interface StakeoutTarget {
  id: string;
  name: string;
  coord: LatLon;
  origin: TargetOrigin;
  /** The map writes it above the place. */
  isNameShown?: boolean;
}

/** A side of a boundary that can be aimed at between its vertices. */
export interface NavigationEdge {
  a: LatLon;
  b: LatLon;
  origin: TargetOrigin;
  id: string;
  fromName: string;
  toName: string;
}

export interface NavigationTargets {
  vertices: StakeoutTarget[];
  edges: NavigationEdge[];
}

interface TargetOriginLabels {
  originLabel: string;
  /** How far the user may trust the target's place. */
  reliabilityLabel: string;
  color: string;
}

const targetOriginLabels: Record<TargetOrigin, TargetOriginLabels> = {
  project: {
    originLabel: 'Projeto atual',
    reliabilityLabel: 'desenho/levantamento do projeto',
    color: '#7dd3fc',
  },
  car: { originLabel: 'CAR', reliabilityLabel: 'declaratória', color: '#fbbf24' },
  sigef: { originLabel: 'SIGEF/INCRA', reliabilityLabel: 'certificada', color: '#4ade80' },
  public: {
    originLabel: 'Base pública',
    reliabilityLabel: 'limite publicado, sem certificação',
    color: '#fbbf24',
  },
  manual: {
    originLabel: 'Coordenada manual',
    reliabilityLabel: 'coordenada informada pelo usuário',
    color: '#c4b5fd',
  },
};

export function getTargetOriginLabels(origin: TargetOrigin): TargetOriginLabels {
  return targetOriginLabels[origin];
}

interface TargetInput extends LatLon {
  name?: string;
  origin?: TargetOrigin;
  id?: string;
}

export function makeStakeoutTarget({ lat, lon, name, origin = 'manual', id }: TargetInput): StakeoutTarget {
  return {
    id: id ?? `${origin}-${lat.toFixed(6)}-${lon.toFixed(6)}`,
    name: name?.trim() || 'Vértice',
    coord: { lat, lon },
    origin,
  };
}

/** A direction as seen from the phone's top; with no compass the top stands for north. */
export function relativeBearing(bearingDeg: number, headingDeg: number | null | undefined): number {
  return normalizeDegrees(bearingDeg - (headingDeg ?? 0));
}
