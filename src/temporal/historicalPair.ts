/*
 * Turns two dated releases into a before-and-after pair of stored pictures with the fields that
 * describe them. The pair is first checked on what the releases say of themselves, then again on
 * the dates found at the zoom of the capture, and only then pictured and stored. Roles, scenes,
 * files and stored results are matched by position in `editedRoles`, so that order must hold
 * throughout, with `anterior` first. A refused pair or failed capture is thrown as an error with a
 * Portuguese message.
 */
import type { FeatureGeometry } from '../core/publicFeature';
import { buildSatelliteImage, calculateSatelliteCaptureZoom } from '../platform/satelliteCapture';
import { serviceUrl } from '../platform/settings';
import { type EvidencePlace, evidenceStoreRole, putEvidences, sceneAttachmentFields } from './evidenceStore';
import { buildCaptureFootprint, type CaptureFootprint } from './footprint';
import { isLandsatRelease, releaseTileSource, type WaybackRelease } from './releases';
import { type EditedRole, editedRoles, type TemporalScene } from './surveyModel';
import { validateReleaseUniformity } from './wayback';

/** Two old pictures of a property become the evidence of an observation: pictured with its outline, dated and stored. */

type Pair = Record<EditedRole, WaybackRelease>;

/**
 * The zoom is calculated for this size and the pictures are taken at it; using different sizes
 * would check the dates at a zoom that doesn't fit the picture.
 */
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
  // Equal dates are refused too, since such a pair shows no passing of time.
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
  // The check is repeated here, so a caller that skipped it still can't store a refused pair.
  const { pair, footprint } = checkHistoricalPair(request);
  const { captureCoordinates, metadataSamples, overlayRings } = footprint;
  const zoom = calculateSatelliteCaptureZoom(captureCoordinates, pictureWidth, pictureHeight);
  const scenes = await Promise.all(
    editedRoles.map((role) => validateReleaseUniformity(pair[role], metadataSamples, zoom)),
  );
  // The dates are compared a second time because validation returns its own release for the
  // capture's zoom, whose date may be missing or differ from the one chosen.
  const [from, to] = scenes.map(({ release }) => release.acquisitionDate);
  if (!from || !to)
    throw new Error('A data real de aquisição não está disponível no zoom usado pela captura.');
  if (from >= to) throw new Error(wrongOrder);

  const files: File[] = [];
  // Both pictures are finished before anything is stored, so a failure on the second leaves no
  // lone first one behind.
  for (const [index, { release }] of scenes.entries()) {
    files.push(await takePicture(release, editedRoles[index]!, captureCoordinates, overlayRings));
  }
  const stored = await putEvidences(
    files.map((file, index) => ({ file, place: { ...place, role: evidenceStoreRole(editedRoles[index]!) } })),
  );
  // Attachment fields are spread last and win over a metadata field of the same name.
  const [anterior, posterior] = scenes.map(({ release, sampleCount }, index) => ({
    ...waybackSceneMetadata(release, { zoom, sampleCount }),
    ...sceneAttachmentFields(stored[index]!),
  }));
  return { anterior: anterior!, posterior: posterior! };
}

async function takePicture(
  release: WaybackRelease,
  role: EditedRole,
  coordinates: CaptureFootprint['captureCoordinates'],
  overlayRings: CaptureFootprint['overlayRings'],
): Promise<File> {
  const { acquisitionDate } = release;
  // With the fallback off, a failed capture ends in the error below instead of a picture from
  // another source that would carry this release's date.
  const capture = await buildSatelliteImage(coordinates, pictureWidth, pictureHeight, {
    source: releaseTileSource(release),
    allowServerFallback: false,
    overlayRings,
  });
  if (!capture) {
    throw new Error(
      `Não foi possível capturar a imagem de ${acquisitionDate} sem substituir a fonte histórica.`,
    );
  }
  const picture = await (await fetch(capture.dataUrl)).blob();
  // The data URL can decode to nothing or to something other than an image, and either would be
  // worthless as evidence.
  if (picture.size === 0 || !picture.type.startsWith('image/')) {
    throw new Error('A captura histórica ficou vazia e não foi anexada.');
  }
  return new File([picture], `wayback-${acquisitionDate}-${role}.jpg`, { type: 'image/jpeg' });
}

/** What is known of a release's scene, as the fields of an observation's scene; unknown ones are emptied. */
export function waybackSceneMetadata(
  release: WaybackRelease,
  { zoom, sampleCount }: { zoom: number; sampleCount: number },
): Partial<TemporalScene> {
  const { layerIdentifier, releaseNumber, itemId, releaseDate, accuracyM } = release;
  // Portuguese inflects all three words: 1 gives "1 ponto interno amostrado", 3 gives "3 pontos
  // internos amostrados".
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
