/*
 * Turns two dated satellite releases into the stored evidence of one observation.
 * `checkHistoricalPair` first refuses unsuitable pairs without asking the archive;
 * `storeHistoricalPair` then validates both releases at the zoom of the capture, checks their days
 * again, takes the pictures one after the other and stores them together. Nothing is written until
 * both pictures exist, so a failure at an earlier step leaves the former evidence as it was. The
 * result holds scene fields only: putting them into the survey is left to the caller.
 */
import { formatDay } from '../../../core/dates';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import type { LonLatBox } from '../../../core/records';
import { calculateSatelliteCaptureZoom } from '../../../platform/pictures/captureView';
import { buildSatelliteImage } from '../../../platform/pictures/satelliteCapture';
import { buildCaptureFootprint, type CaptureFootprint } from '../../imagery/picture/footprint';
import { validateReleaseUniformity } from '../../imagery/releases/releaseScenes';
import {
  firstLandsatYear,
  isLandsatRelease,
  lastLandsatYear,
  type WaybackRelease,
} from '../../imagery/releases/releases';
import { releaseTileSource } from '../../imagery/releases/releaseTiles';
import type { EditedRole, TemporalScene } from '../record/surveyModel';
import { captureFileName, captureSize, sceneAttachmentFields, waybackSceneMetadata } from './capturedScene';
import { type EvidencePlace, putEvidencePair } from './evidenceStore';

/** Makes two old satellite pictures the evidence of an observation: with the property's outline, dated and stored. */

interface PairRequest {
  geometry: FeatureGeometry;
  /**
   * May be undefined, so that an incomplete choice gets the same sentence as choosing one release
   * twice.
   */
  before: WaybackRelease | undefined;
  after: WaybackRelease | undefined;
}

interface CheckedPair {
  pair: Record<EditedRole, WaybackRelease>;
  footprint: CaptureFootprint;
}

/** Throws a sentence for the user if the pair can't serve as evidence. */
export function checkHistoricalPair({ geometry, before, after }: PairRequest): CheckedPair {
  if (!before || !after || before.releaseNumber === after.releaseNumber) {
    throw new Error('Escolha duas imagens diferentes para a comparação.');
  }
  // Comes before the outline and Landsat checks, so a pair with several problems is told of its
  // days first.
  readDays(
    before,
    after,
    'A data real de aquisição não está disponível em uma das imagens. Escolha outro par.',
  );
  const footprint = buildCaptureFootprint(geometry);
  // Fewer than three points enclose no area, so there would be no outline to capture.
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
      `Os anos de ${firstLandsatYear} a ${lastLandsatYear} vêm de mosaico anual Landsat (30 m), sem data de passagem sobre este imóvel. Use-os para observar a mudança na linha do tempo; para anexar evidência ao levantamento, escolha um par a partir de 2009.`,
    );
  }
  return { pair: { anterior: before, posterior: after }, footprint };
}

/** The days of two pictures. Throws `undatedText` if one has none, and another sentence if they are in the wrong order. */
function readDays(before: WaybackRelease, after: WaybackRelease, undatedText: string): [string, string] {
  const [from, to] = [before.acquisitionDate, after.acquisitionDate];
  if (!from || !to) throw new Error(undatedText);
  // Days are compared as text, which follows the calendar for year-month-day: "2015-01-01" against
  // "2014-01-01" is refused. Two scenes of the same day are refused too, as they show no change
  // over time.
  if (from >= to) {
    throw new Error('A cena anterior precisa ter data de aquisição menor que a cena posterior.');
  }
  return [from, to];
}

/** Stores both pictures, or none, and returns the fields of their scenes. */
export async function storeHistoricalPair(
  request: PairRequest,
  place: Omit<EvidencePlace, 'role'>,
): Promise<Record<EditedRole, Partial<TemporalScene>>> {
  const { pair, footprint } = checkHistoricalPair(request);
  const { captureCoordinates, metadataSamples } = footprint;
  // The same points and picture size go into the capture, so the days are asked for at the zoom
  // that the picture will have.
  const zoom = calculateSatelliteCaptureZoom(captureCoordinates, captureSize.width, captureSize.height);
  const [earlier, later] = await Promise.all([
    validateReleaseUniformity(pair.anterior, metadataSamples, zoom),
    validateReleaseUniformity(pair.posterior, metadataSamples, zoom),
  ]);
  // Asked again: at another zoom a release can show another scene.
  const [earlierDay, laterDay] = readDays(
    earlier.release,
    later.release,
    'A data real de aquisição não está disponível no zoom usado pela captura.',
  );

  // Uses the validated release and its day, not the one from the request, since its date may
  // differ at this zoom. If this picture fails, the later one isn't requested.
  const before = await takePicture(earlier.release, { role: 'anterior', day: earlierDay }, footprint);
  const after = await takePicture(later.release, { role: 'posterior', day: laterDay }, footprint);
  // The survey's roles change names here: `anterior` is stored as `before`, `posterior` as
  // `after`.
  const stored = await putEvidencePair(place, { before: before.file, after: after.file });
  return {
    anterior: {
      ...waybackSceneMetadata(earlier.release, { zoom, sampleCount: earlier.sampleCount }),
      ...sceneAttachmentFields(stored.before, before.box),
    },
    posterior: {
      ...waybackSceneMetadata(later.release, { zoom, sampleCount: later.sampleCount }),
      ...sceneAttachmentFields(stored.after, after.box),
    },
  };
}

interface TakenPicture {
  file: File;
  box: LonLatBox | undefined;
}

async function takePicture(
  release: WaybackRelease,
  { role, day }: { role: EditedRole; day: string },
  { captureCoordinates, overlayRings }: CaptureFootprint,
): Promise<TakenPicture> {
  const { width, height } = captureSize;
  // Without the fallback the capture may end in null. That is wanted: a picture from another
  // source would carry a day that isn't its own.
  const capture = await buildSatelliteImage(captureCoordinates, width, height, {
    source: releaseTileSource(release),
    allowServerFallback: false,
    overlayRings,
  });
  if (!capture) {
    throw new Error(
      `Não foi possível capturar a imagem de ${formatDay(day)} sem substituir a fonte histórica. Tente de novo com uma conexão melhor, ou escolha outra data.`,
    );
  }
  // `fetch` decodes the data URL into bytes, which the next check and the `File` need.
  const picture = await (await fetch(capture.dataUrl)).blob();
  if (picture.size === 0 || !picture.type.startsWith('image/')) {
    throw new Error('A captura histórica ficou vazia e não foi anexada.');
  }
  const file = new File([picture], captureFileName(day, role), { type: 'image/jpeg' });
  // The box ends up in the scene as `attachmentBox`. It marks the picture as the program's own, so
  // that `fieldsOfLeavingPicture` clears the date and source along with it.
  return { file, box: capture.bbox };
}
