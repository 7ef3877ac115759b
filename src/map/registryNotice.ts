import type { LatLon } from '../core/records';
import type { LonLatBox } from '../core/webMercator';
import type { PackageCoverage } from '../registries/offlinePackages';
import { formatCoverageMessage, formatEmptyView } from '../registries/packageTexts';
import type { ReadState } from '../registries/publishedFiles';
import { containsBox } from '../registries/staticSources';
import type { LayerBase, StaticLayerEntry } from './layerCatalogue';

export interface LoadedLayer extends Pick<StaticLayerEntry, 'id' | 'label' | 'base'> {
  count: number;
  state: ReadState;
  tooManyFeatures: boolean;
}

/** What the layers of a view answered. */
export interface LayersRead {
  box: LonLatBox;
  layers: readonly LoadedLayer[];
}

export interface LayerNotice {
  text: string;
  /** Something could not be read: the user may have it tried again. */
  canRetry?: boolean;
  /** It tells of this view only, and goes by itself. */
  isBrief?: boolean;
}

const isSigef = ({ base }: { base: LayerBase }) => base === 'sigef' || base === 'incra';

/** Layers that are on, but drawn only from nearer. */
export function describeTooFar(layers: readonly { base: LayerBase }[]): LayerNotice {
  return {
    text: layers.every(isSigef)
      ? 'Aproxime para visualizar parcelas SIGEF/INCRA.'
      : 'Aproxime o zoom para ver os imóveis.',
  };
}

const unreadText = 'Não foi possível ler os imóveis desta área.';

/** Why a tap found no parcel. There is none only if every layer that is on was read there, and whole. */
export function describeMissedTap(
  on: readonly Pick<StaticLayerEntry, 'id' | 'minZoom'>[],
  { lat, lon, zoom }: LatLon & { zoom: number },
  lastRead: LayersRead | undefined,
): string {
  if (on.some(({ minZoom }) => zoom < minZoom)) return 'Aproxime o zoom para ver os imóveis.';
  const answers = on.map(({ id }) => lastRead?.layers.find((layer) => layer.id === id));
  const isInside = lastRead && containsBox(lastRead.box, [lon, lat, lon, lat]);
  if (!isInside || answers.includes(undefined)) return 'Os imóveis desta área ainda estão carregando.';
  if (answers.some((answer) => answer?.state !== 'complete')) return unreadText;
  if (answers.some((answer) => answer?.tooManyFeatures)) return 'Aproxime o zoom para ver os imóveis.';
  return 'Nenhum imóvel encontrado neste ponto.';
}

/** What the map says after it read the layers of a view. The coverage is known without a network only. */
export function describeLoad(
  layers: readonly LoadedLayer[],
  zoom: number,
  coverage?: PackageCoverage,
): LayerNotice {
  const total = layers.reduce((sum, { count }) => sum + count, 0);
  const unread = layers.filter(({ state }) => state !== 'complete');
  if (!coverage && unread.length > 0) {
    return {
      text:
        total === 0
          ? unreadText
          : `Não foi possível ler tudo nesta área: ${unread.map(({ label }) => label).join(', ')}.`,
      canRetry: true,
    };
  }
  const full = layers.findLast(({ tooManyFeatures }) => tooManyFeatures);
  if (full) {
    return { text: `${full.count} imóveis carregados (limite atingido). Aproxime o zoom para ver mais.` };
  }
  if (coverage && (total === 0 || unread.length > 0)) return describeOffline(unread, total, zoom, coverage);
  if (zoom < 14 && layers.some((layer) => isSigef(layer) && layer.count > 0)) {
    return { text: 'SIGEF em modo leve — aproxime para mais detalhes.' };
  }
  if (total === 0) return { text: formatEmptyView(zoom), isBrief: true };
  return {
    text: total === 1 ? '1 imóvel carregado nesta área.' : `${total} imóveis carregados nesta área.`,
    isBrief: true,
  };
}

function describeOffline(
  unread: readonly LoadedLayer[],
  total: number,
  zoom: number,
  coverage: PackageCoverage,
): LayerNotice {
  const isCovered = coverage.kind === 'full' && !coverage.partialPackage;
  // Inside a whole package only layers that no package holds are missing.
  if (isCovered && unread.length > 0) {
    return { text: `Sem internet, não há dados de: ${unread.map(({ label }) => label).join(', ')}.` };
  }
  return { text: total === 0 || !isCovered ? formatCoverageMessage(coverage, zoom) : formatEmptyView(zoom) };
}
