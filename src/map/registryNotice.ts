import type { PackageCoverage } from '../registries/offlinePackages';
import { formatCoverageMessage, formatEmptyView } from '../registries/packageTexts';
import type { ReadState } from '../registries/publishedFiles';
import type { LayerBase, StaticLayerEntry } from './layerCatalogue';

export interface LoadedLayer extends Pick<StaticLayerEntry, 'label' | 'base'> {
  count: number;
  state: ReadState;
  tooManyFeatures: boolean;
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
          ? 'Não foi possível ler os imóveis desta área.'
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
