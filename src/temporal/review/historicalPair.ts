import type { FeatureGeometry } from '../../core/publicFeature';
import type { LonLatBox } from '../../core/webMercator';
import {
  buildSatelliteImage,
  calculateSatelliteCaptureZoom,
  findCaptureExtent,
} from '../../platform/satelliteCapture';
import { serviceUrl } from '../../platform/settings';
import { buildCaptureFootprint, type CaptureFootprint } from '../imagery/footprint';
import { isLandsatRelease, releaseTileSource, type WaybackRelease } from '../imagery/releases';
import { validateReleaseUniformity } from '../imagery/wayback';
import { type EvidencePlace, evidenceStoreRole, putEvidences, sceneAttachmentFields } from './evidenceStore';
import { type EditedRole, editedRoles, type TemporalScene } from './surveyModel';

/** Two old pictures of a property become the evidence of an observation: pictured with its outline, dated and stored. */

type Pair = Record<EditedRole, WaybackRelease>;

const [pictureWidth, pictureHeight] = [1200, 900];
const wrongOrder = 'A cena anterior precisa ter data de aquisição menor que a cena posterior.';

interface PairRequest {
  geometry: FeatureGeometry;
  before: WaybackRelease | undefined;
  after: WaybackRelease | undefined;
}

/** Throws why a pair can't be taken as evidence. */
export function checkHistoricalPair({ geometry, before, after }: PairRequest): {
  pair: Pair;
  footprint: CaptureFootprint;
} {
  if (!before || !after || before.releaseNumber === after.releaseNumber) {
    throw new Error('Escolha duas imagens diferentes para a comparação.');
  }
  if (!before.acquisitionDate || !after.acquisitionDate) {
    throw new Error('A data real de aquisição não está disponível em uma das imagens. Escolha outro par.');
  }
  if (before.acquisitionDate >= after.acquisitionDate) throw new Error(wrongOrder);
  const footprint = buildCaptureFootprint(geometry);
  if (!footprint || footprint.captureCoordinates.length < 3) {
    throw new Error('O perímetro deste imóvel não pôde ser preparado para a captura.');
  }
  if (!footprint.metadataCoverageComplete) {
    throw new Error(
      'Este imóvel possui mais de oito partes separadas. Divida a análise antes de anexar uma única evidência histórica.',
    );
  }
  if (isLandsatRelease(before) || isLandsatRelease(after)) {
    throw new Error(
      'Os anos de 1983 a 2000 vêm de mosaico anual Landsat (30 m), sem data de passagem sobre este imóvel. Use-os para observar a mudança na linha do tempo; para anexar evidência ao levantamento, escolha um par a partir de 2009.',
    );
  }
  return { pair: { anterior: before, posterior: after }, footprint };
}

/** Both pictures are stored, or none. */
export async function storeHistoricalPair(
  request: PairRequest,
  place: Omit<EvidencePlace, 'role'>,
): Promise<Record<EditedRole, Partial<TemporalScene>>> {
  const { pair, footprint } = checkHistoricalPair(request);
  const { captureCoordinates, metadataSamples, overlayRings } = footprint;
  const zoom = calculateSatelliteCaptureZoom(captureCoordinates, pictureWidth, pictureHeight);
  const scenes = await Promise.all(
    editedRoles.map((role) => validateReleaseUniformity(pair[role], metadataSamples, zoom)),
  );
  const [from, to] = scenes.map(({ release }) => release.acquisitionDate);
  if (!from || !to)
    throw new Error('A data real de aquisição não está disponível no zoom usado pela captura.');
  if (from >= to) throw new Error(wrongOrder);

  const taken: { file: File; box: LonLatBox | undefined }[] = [];
  for (const [index, { release }] of scenes.entries()) {
    taken.push(await takePicture(release, editedRoles[index]!, captureCoordinates, overlayRings));
  }
  const stored = await putEvidences(
    taken.map(({ file }, index) => ({
      file,
      place: { ...place, role: evidenceStoreRole(editedRoles[index]!) },
    })),
  );
  const [anterior, posterior] = scenes.map(({ release, sampleCount }, index) => ({
    ...waybackSceneMetadata(release, { zoom, sampleCount }),
    ...sceneAttachmentFields(stored[index]!),
    attachmentBox: taken[index]!.box,
  }));
  return { anterior: anterior!, posterior: posterior! };
}

async function takePicture(
  release: WaybackRelease,
  role: EditedRole,
  coordinates: CaptureFootprint['captureCoordinates'],
  overlayRings: CaptureFootprint['overlayRings'],
): Promise<{ file: File; box: LonLatBox | undefined }> {
  const { acquisitionDate } = release;
  const capture = await buildSatelliteImage(coordinates, pictureWidth, pictureHeight, {
    source: releaseTileSource(release),
    allowServerFallback: false,
    overlayRings,
  });
  if (!capture) {
    throw new Error(
      `Não foi possível capturar a imagem de ${acquisitionDate?.split('-').reverse().join('/')} sem substituir a fonte histórica. Tente de novo com uma conexão melhor, ou escolha outra data.`,
    );
  }
  const picture = await (await fetch(capture.dataUrl)).blob();
  if (picture.size === 0 || !picture.type.startsWith('image/')) {
    throw new Error('A captura histórica ficou vazia e não foi anexada.');
  }
  const file = new File([picture], `wayback-${acquisitionDate}-${role}.jpg`, { type: 'image/jpeg' });
  return { file, box: capture.bbox };
}

/** Of pictures that were taken before their place was noted; nothing for any other file. */
export function findCaptureBox(fileName: string, property: FeatureGeometry): LonLatBox | undefined {
  if (!/^wayback-\d{4}-\d\d-\d\d-(anterior|posterior)\.jpg$/.test(fileName)) return undefined;
  const { captureCoordinates = [] } = buildCaptureFootprint(property) ?? {};
  return captureCoordinates.length < 3
    ? undefined
    : findCaptureExtent(captureCoordinates, pictureWidth, pictureHeight);
}

/** What is known of a release's scene, as the fields of an observation's scene; unknown ones are emptied. */
export function waybackSceneMetadata(
  release: WaybackRelease,
  { zoom, sampleCount }: { zoom: number; sampleCount: number },
): Partial<TemporalScene> {
  const { layerIdentifier, releaseNumber, itemId, releaseDate, accuracyM } = release;
  const s = sampleCount === 1 ? '' : 's';
  return {
    acquisitionDate: release.acquisitionDate,
    provider: release.provider ?? 'Esri World Imagery Wayback',
    sensor: release.source,
    product: `World Imagery Wayback · ${layerIdentifier}`,
    spatialResolutionM: release.resolutionM,
    reference: [layerIdentifier, `release ${releaseNumber}`, `item ${itemId}`].join(' · '),
    sourceUrl: serviceUrl('arcgisItems', `/home/item.html?id=${encodeURIComponent(itemId)}`),
    notes: [
      `Esri World Imagery Wayback ${layerIdentifier}`,
      `release ${releaseNumber}`,
      `publicação ${releaseDate}`,
      ...(accuracyM === undefined ? [] : [`acurácia declarada ${accuracyM.toLocaleString('pt-BR')} m`]),
      `metadados coincidentes em ${sampleCount} ponto${s} interno${s} amostrado${s} no zoom ${zoom}`,
      'recorte do perímetro gerado automaticamente pelo Velunor',
    ].join(' · '),
  };
}
