import { countOf } from '../../core/format/format';
import type { LonLatBox } from '../../core/records';
import type { ReadState } from '../../registries/datasets/publishedFiles';
import type { PackageCoverage } from '../../registries/offline/offlinePackages';
import { formatCoverageMessage, formatEmptyView } from '../../registries/offline/packageTexts';
import type { LayerBase, PublicLayer } from '../../registries/publicLayers';
import { wholeSigefZoom } from './shownParcels';

export interface LoadedLayer extends Pick<PublicLayer, 'id' | 'label' | 'base' | 'noun'> {
  count: number;
  state: ReadState;
  tooManyFeatures: boolean;
  /** When the data were published: those of a package on the device may be older than the newest. */
  generatedAt?: string;
}

/** What was read of the layers, and for which box. */
export interface LayersRead {
  box: LonLatBox;
  layers: readonly LoadedLayer[];
}

export interface LayerNotice {
  text: string;
  /** What was read whole is told for a moment only; after a failure the user can try again. */
  outcome?: 'read' | 'failed';
}

const isSigef = ({ base }: { base: LayerBase }) => base === 'sigef';

type Named = Pick<PublicLayer, 'noun'>;

export const areProperties = (layers: readonly Named[]) =>
  layers.every(({ noun: [one] }) => one === 'imóvel');
/** "Imóveis" only for layers of properties: clearings and reserves are none. */
const nameAll = (layers: readonly Named[]) => (areProperties(layers) ? 'os imóveis' : 'as camadas ativas');

export const describeNearer = (layers: readonly Named[]) => `Aproxime o zoom para ver ${nameAll(layers)}.`;
export const describeLoading = (layers: readonly Named[]) =>
  areProperties(layers) ? 'Carregando imóveis…' : 'Carregando as camadas ativas…';
export const describeUnread = (layers: readonly Named[]) =>
  `Não foi possível ler ${nameAll(layers)} desta área.`;

/** Tells that the layers are on, but the map is too far away to draw them. */
export function describeTooFar(layers: readonly (Named & { base: LayerBase })[]): LayerNotice {
  return {
    text: layers.every(isSigef) ? 'Aproxime para visualizar parcelas SIGEF/INCRA.' : describeNearer(layers),
  };
}

const listLabels = (layers: readonly LoadedLayer[]) => layers.map(({ label }) => label).join(', ');

interface LoadedView {
  zoom: number;
  /** Layers that are on, but drawn only from nearer: they weren't read, and may have something here. */
  far?: readonly (Named & { base: LayerBase })[];
  /** Given only without a network. */
  coverage?: PackageCoverage;
}

/** What the map says after it read the layers in view. */
export function describeLoad(
  layers: readonly LoadedLayer[],
  { zoom, far = [], coverage }: LoadedView,
): LayerNotice {
  const total = layers.reduce((sum, { count }) => sum + count, 0);
  const unread = layers.filter(({ state }) => state !== 'complete');
  if (far.length > 0 && total === 0 && unread.length === 0) return describeTooFar(far);
  if (!coverage && unread.length > 0) {
    const text =
      total > 0 ? `Não foi possível ler tudo nesta área: ${listLabels(unread)}.` : describeUnread(layers);
    return { text, outcome: 'failed' };
  }
  const full = layers.findLast(({ tooManyFeatures }) => tooManyFeatures);
  if (full) {
    const areas = `${countOf(full.count, ...full.noun)}${areProperties([full]) ? ' carregados' : ''}`;
    return { text: `${areas} (limite atingido). Aproxime o zoom para ver mais.` };
  }
  if (coverage && (total === 0 || unread.length > 0)) return describeOffline(layers, zoom, coverage);
  if (zoom < wholeSigefZoom && layers.some((layer) => isSigef(layer) && layer.count > 0)) {
    return { text: 'SIGEF em modo leve — aproxime para mais detalhes.' };
  }
  if (total === 0) return { text: describeEmpty(layers, zoom), outcome: 'read' };
  const found = layers.filter(({ count }) => count > 0);
  if (found.length > 1 || !areProperties(layers)) {
    return { text: `Nesta área: ${countAreas(found)}.`, outcome: 'read' };
  }
  return { text: `${countAreas(found)} carregado${total === 1 ? '' : 's'} nesta área.`, outcome: 'read' };
}

const describeEmpty = (layers: readonly LoadedLayer[], zoom: number) =>
  areProperties(layers)
    ? formatEmptyView(zoom)
    : 'As camadas ativas não têm nada nesta área. Mova o mapa ou afaste o zoom.';

function describeOffline(
  layers: readonly LoadedLayer[],
  zoom: number,
  coverage: PackageCoverage,
): LayerNotice {
  const isCovered = coverage.kind === 'full' && !coverage.partialPackage;
  if (!isCovered) return { text: formatCoverageMessage(coverage, zoom) };
  // Inside a whole package only layers that no package holds are missing.
  const missing = layers.filter(({ state }) => state !== 'complete');
  return {
    text:
      missing.length > 0
        ? `Sem internet, não há dados de: ${listLabels(missing)}.`
        : describeEmpty(layers, zoom),
  };
}

/** "30 imóveis, 6 desmatamentos". Each registry is counted by itself, since the same farm is in several. */
function countAreas(layers: readonly LoadedLayer[]): string {
  return layers
    .map(({ noun: [one, many], count, label }) => {
      const isAlone = layers.filter(({ noun }) => noun[0] === one).length === 1;
      return `${countOf(count, one, many)}${isAlone ? '' : ` (${label.split(' — ')[0]})`}`;
    })
    .join(', ');
}
