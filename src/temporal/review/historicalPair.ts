/*
 * Turns two chosen satellite releases into the stored evidence of an observation.
 * `checkHistoricalPair` makes the checks that need no waiting and can be called alone;
 * `storeHistoricalPair` begins with it, validates both releases at the zoom of the capture, takes
 * the pictures and stores them in one call. A step that fails throws, and nothing is handed to the
 * store before both pictures exist. `findCaptureBox` works the other way round: it computes the
 * box of a picture that was stored without one, from the property's shape and the shared picture
 * size.
 */
import type { FeatureGeometry } from '../../core/publicFeature';
import type { LonLatBox } from '../../core/webMercator';
import { calculateSatelliteCaptureZoom, findCaptureExtent } from '../../platform/captureView';
import { buildSatelliteImage } from '../../platform/satelliteCapture';
import { serviceUrl } from '../../platform/settings';
import { buildCaptureFootprint, type CaptureFootprint } from '../imagery/footprint';
import { type UniformRelease, validateReleaseUniformity } from '../imagery/releaseScenes';
import {
  firstLandsatYear,
  isLandsatRelease,
  lastLandsatYear,
  releaseTileSource,
  type WaybackRelease,
} from '../imagery/releases';
import { writeDay } from '../writeDay';
import { type EvidenceMetadata, type EvidencePlace, putEvidencePair } from './evidenceStore';
import {
  type CaptureDetails,
  captureFileName,
  captureNote,
  isCaptureFileName,
  sceneAttachmentFields,
} from './sceneAttachment';
import type { EditedRole, TemporalScene } from './surveyModel';

/** Makes two old satellite pictures the evidence of an observation: with the property's outline, dated and stored. */

type Pair = Record<EditedRole, WaybackRelease>;

/**
 * `findCaptureBox` uses this size for pictures that already exist, so a change here would also
 * move the boxes computed for them.
 */
const [pictureWidth, pictureHeight] = [1200, 900];

/** Throws `unknown` if a picture isn't dated, and if the earlier one isn't the earlier one. */
function checkDates(before: WaybackRelease, after: WaybackRelease, unknown: string): void {
  const [from, to] = [before.acquisitionDate, after.acquisitionDate];
  if (!from || !to) throw new Error(unknown);
  // The dates are compared as text, which follows the calendar for year-first dates: "2014-08-01"
  // comes before "2015-08-01". Two pictures of the same day are refused too.
  if (from >= to) {
    throw new Error('A cena anterior precisa ter data de aquisição menor que a cena posterior.');
  }
}

interface PairRequest {
  geometry: FeatureGeometry;
  before: WaybackRelease | undefined;
  after: WaybackRelease | undefined;
}

/** Throws a sentence for the user if the pair can't serve as evidence. */
export function checkHistoricalPair({ geometry, before, after }: PairRequest): {
  pair: Pair;
  footprint: CaptureFootprint;
} {
  // A picture not yet chosen and the same release chosen twice get the same sentence. The checks
  // run in order and the first that fails decides what the user reads.
  if (!before || !after || before.releaseNumber === after.releaseNumber) {
    throw new Error('Escolha duas imagens diferentes para a comparação.');
  }
  checkDates(
    before,
    after,
    'A data real de aquisição não está disponível em uma das imagens. Escolha outro par.',
  );
  const footprint = buildCaptureFootprint(geometry);
  // Fewer than three points enclose no area.
  if (!footprint || footprint.captureCoordinates.length < 3) {
    throw new Error('O perímetro deste imóvel não pôde ser preparado para a captura.');
  }
  if (!footprint.metadataCoverageComplete) {
    throw new Error(
      'Este imóvel possui mais de oito partes separadas. Divida a análise antes de anexar uma única evidência histórica.',
    );
  }
  // One Landsat picture is enough to refuse the pair, even if the other has a day of its own.
  if (isLandsatRelease(before) || isLandsatRelease(after)) {
    throw new Error(
      `Os anos de ${firstLandsatYear} a ${lastLandsatYear} vêm de mosaico anual Landsat (30 m), sem data de passagem sobre este imóvel. Use-os para observar a mudança na linha do tempo; para anexar evidência ao levantamento, escolha um par a partir de 2009.`,
    );
  }
  return { pair: { anterior: before, posterior: after }, footprint };
}

/** Stores both pictures, or none, and returns the fields of their scenes. */
export async function storeHistoricalPair(
  request: PairRequest,
  place: Omit<EvidencePlace, 'role'>,
): Promise<Record<EditedRole, Partial<TemporalScene>>> {
  const { pair, footprint } = checkHistoricalPair(request);
  const { captureCoordinates, metadataSamples } = footprint;
  // Both releases are checked at one zoom, worked out from the same coordinates and picture size
  // that `takePicture` passes on. It is also written into the scenes' notes.
  const zoom = calculateSatelliteCaptureZoom(captureCoordinates, pictureWidth, pictureHeight);
  const [earlier, later] = await Promise.all([
    validateReleaseUniformity(pair.anterior, metadataSamples, zoom),
    validateReleaseUniformity(pair.posterior, metadataSamples, zoom),
  ]);
  // Asked again: at another zoom a release can show another scene.
  checkDates(
    earlier.release,
    later.release,
    'A data real de aquisição não está disponível no zoom usado pela captura.',
  );

  // From here on the validated releases are used, not those of the request, so the picture, its
  // file name and the scene's fields share one date. The pictures are taken one after the other;
  // if the second fails, the first was never stored.
  const before = await takePicture(earlier.release, 'anterior', footprint);
  const after = await takePicture(later.release, 'posterior', footprint);
  const stored = await putEvidencePair(place, { before: before.file, after: after.file });
  // Joins the release's details, the stored file's fields and the box. On a shared key the later
  // spread wins, so the stored file goes before the release.
  const describe = (
    { release, sampleCount }: UniformRelease,
    metadata: EvidenceMetadata,
    { box }: TakenPicture,
  ) => ({
    ...waybackSceneMetadata(release, { zoom, sampleCount }),
    ...sceneAttachmentFields(metadata),
    attachmentBox: box,
  });
  return {
    anterior: describe(earlier, stored.before, before),
    posterior: describe(later, stored.after, after),
  };
}

interface TakenPicture {
  file: File;
  box: LonLatBox | undefined;
}

async function takePicture(
  release: WaybackRelease,
  role: EditedRole,
  { captureCoordinates, overlayRings }: CaptureFootprint,
): Promise<TakenPicture> {
  const { acquisitionDate } = release;
  // With the fallback turned off, a capture that fails comes back empty and throws below, so no
  // picture from another source can be filed under this release's date.
  const capture = await buildSatelliteImage(captureCoordinates, pictureWidth, pictureHeight, {
    source: releaseTileSource(release),
    allowServerFallback: false,
    overlayRings,
  });
  if (!capture) {
    throw new Error(
      `Não foi possível capturar a imagem de ${writeDay(acquisitionDate ?? '')} sem substituir a fonte histórica. Tente de novo com uma conexão melhor, ou escolha outra data.`,
    );
  }
  // The capture is a data URL; `fetch` decodes it into a blob.
  const picture = await (await fetch(capture.dataUrl)).blob();
  // Without this check an empty file or one that isn't a picture would be attached as evidence.
  if (picture.size === 0 || !picture.type.startsWith('image/')) {
    throw new Error('A captura histórica ficou vazia e não foi anexada.');
  }
  // The name carries the date and the role. `findCaptureBox` recognises captures by name, so
  // `captureFileName` and `isCaptureFileName` have to stay in step.
  const file = new File([picture], captureFileName(acquisitionDate, role), { type: 'image/jpeg' });
  return { file, box: capture.bbox };
}

/**
 * The box of a picture that an earlier version took without noting it. It is recognised by its file name; undefined for
 * any other file.
 */
export function findCaptureBox(fileName: string, property: FeatureGeometry): LonLatBox | undefined {
  if (!isCaptureFileName(fileName)) return undefined;
  // If no footprint can be built, the list stays empty and the answer is undefined, not an error.
  const { captureCoordinates = [] } = buildCaptureFootprint(property) ?? {};
  return captureCoordinates.length < 3
    ? undefined
    : findCaptureExtent(captureCoordinates, pictureWidth, pictureHeight);
}

/** The release's details as the fields of an observation's scene; unknown ones are cleared. */
export function waybackSceneMetadata(
  release: WaybackRelease,
  { zoom, sampleCount }: { zoom: number; sampleCount: number },
): CaptureDetails {
  const { layerIdentifier, releaseNumber, itemId, releaseDate, accuracyM } = release;
  // Agrees the three words of the last note with the count: "1 ponto interno amostrado", but "3
  // pontos internos amostrados".
  const plural = sampleCount === 1 ? '' : 's';
  // Details that the release lacks are still present as keys holding undefined, so spreading the
  // result over a scene wipes what a former picture left there. Two cases differ: a missing
  // provider gets a default name, and a missing accuracy drops out of the notes, while an accuracy
  // of 0 is written.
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
      `metadados coincidentes em ${sampleCount} ponto${plural} interno${plural} amostrado${plural} no zoom ${zoom}`,
      captureNote,
    ].join(' · '),
  };
}
