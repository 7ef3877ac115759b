import { countOf } from '../../core/format';
import type { LatLon } from '../../core/records';
import type { LonLatBox } from '../../core/webMercator';
import { containsBox } from '../../registries/boxes';
import { findIbgeBoundaryAt } from '../../registries/ibgeBoundaries';
import type { PackageCoverage } from '../../registries/packageCoverage';
import { formatCoverageMessage, formatEmptyView } from '../../registries/packageTexts';
import type { LayerBase, PublicLayer } from '../../registries/publicLayers';
import type { ReadState } from '../../registries/publishedFiles';
import { wholeSigefZoom } from './shownParcels';
import type { IbgeState } from './useIbgeLayer';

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
  /** Something could not be read, and the user can try again. */
  canRetry?: boolean;
  /** The notice disappears by itself. */
  isBrief?: boolean;
}

const isSigef = ({ base }: { base: LayerBase }) => base === 'sigef' || base === 'incra';

type Named = Pick<PublicLayer, 'noun'>;

const areProperties = (layers: readonly Named[]) => layers.every(({ noun: [one] }) => one === 'imóvel');
/** "Imóveis" only for layers of properties: clearings and reserves are none. */
const nameAll = (layers: readonly Named[]) => (areProperties(layers) ? 'os imóveis' : 'as camadas ativas');

const describeNearer = (layers: readonly Named[]) => `Aproxime o zoom para ver ${nameAll(layers)}.`;
const describeUnread = (layers: readonly Named[]) => `Não foi possível ler ${nameAll(layers)} desta área.`;

/** Tells that the layers are on, but the map is too far away to draw them. */
export function describeTooFar(layers: readonly (Named & { base: LayerBase })[]): LayerNotice {
  return {
    text: layers.every(isSigef) ? 'Aproxime para visualizar parcelas SIGEF/INCRA.' : describeNearer(layers),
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

/** Whether the layers have been read at this place, with or without success. If not, they are still loading. */
export function isReadAt({ lat, lon }: LatLon, lastRead: LayersRead | undefined): lastRead is LayersRead {
  return lastRead !== undefined && containsBox(lastRead.box, [lon, lat, lon, lat]);
}

/** Why a tap found no parcel. "Nothing there" is said only when every layer was read there completely. */
export function describeMissedTap(
  on: readonly Pick<PublicLayer, 'id' | 'minZoom' | 'noun'>[],
  place: LatLon & { zoom: number },
  lastRead: LayersRead | undefined,
): string {
  if (on.some(({ minZoom }) => place.zoom < minZoom)) return describeNearer(on);
  const answers = on.map(({ id }) => lastRead?.layers.find((layer) => layer.id === id));
  if (!isReadAt(place, lastRead) || answers.includes(undefined)) {
    return areProperties(on)
      ? 'Os imóveis desta área ainda estão carregando.'
      : 'As camadas desta área ainda estão carregando.';
  }
  if (answers.some((answer) => answer?.state !== 'complete')) return describeUnread(on);
  if (answers.some((answer) => answer?.tooManyFeatures)) return describeNearer(on);
  return areProperties(on)
    ? 'Nenhum imóvel encontrado neste ponto.'
    : 'As camadas ativas não têm nada neste ponto.';
}

/** Why a tap found no municipality. Those of a state that is too far away to be read may well be there. */
export function describeMissedBoundary(
  { status, message, municipalities, states }: IbgeState,
  { lat, lon }: LatLon,
): string {
  const isRead = status === 'empty' || (status === 'ready' && municipalities.length > 0);
  if (!isRead && message) return message;
  return findIbgeBoundaryAt(states, lon, lat)
    ? 'Aproxime o mapa deste ponto para ver o município.'
    : 'Nenhum município encontrado neste ponto.';
}

/** What the map says after it read the layers in view. `coverage` is given only without a network. */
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
          ? describeUnread(layers)
          : `Não foi possível ler tudo nesta área: ${unread.map(({ label }) => label).join(', ')}.`,
      canRetry: true,
    };
  }
  const full = layers.findLast(({ tooManyFeatures }) => tooManyFeatures);
  if (full) {
    const areas = `${countOf(full.count, ...full.noun)}${areProperties([full]) ? ' carregados' : ''}`;
    return { text: `${areas} (limite atingido). Aproxime o zoom para ver mais.` };
  }
  if (coverage && (total === 0 || unread.length > 0))
    return describeOffline({ unread, total, zoom, coverage });
  if (zoom < wholeSigefZoom && layers.some((layer) => isSigef(layer) && layer.count > 0)) {
    return { text: 'SIGEF em modo leve — aproxime para mais detalhes.' };
  }
  if (total === 0) return { text: describeEmpty(layers, zoom), isBrief: true };
  const found = layers.filter(({ count }) => count > 0);
  if (found.length > 1 || !areProperties(layers)) {
    return { text: `Nesta área: ${countAreas(found)}.`, isBrief: true };
  }
  return { text: `${countAreas(found)} carregado${total === 1 ? '' : 's'} nesta área.`, isBrief: true };
}

const describeEmpty = (layers: readonly LoadedLayer[], zoom: number) =>
  areProperties(layers)
    ? formatEmptyView(zoom)
    : 'As camadas ativas não têm nada nesta área. Mova o mapa ou afaste o zoom.';

interface OfflineLoad {
  unread: readonly LoadedLayer[];
  /** How many areas were found. */
  total: number;
  zoom: number;
  coverage: PackageCoverage;
}

function describeOffline({ unread, total, zoom, coverage }: OfflineLoad): LayerNotice {
  const isCovered = coverage.kind === 'full' && !coverage.partialPackage;
  // Inside a whole package only layers that no package holds are missing.
  if (isCovered && unread.length > 0) {
    return { text: `Sem internet, não há dados de: ${unread.map(({ label }) => label).join(', ')}.` };
  }
  return { text: total === 0 || !isCovered ? formatCoverageMessage(coverage, zoom) : formatEmptyView(zoom) };
}
