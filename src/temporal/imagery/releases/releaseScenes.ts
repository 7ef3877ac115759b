import type { LatLon } from '../../../core/records';
import { raceWithAbort } from './raceWithAbort';
import {
  applyReleaseMetadata,
  hasReleaseMetadata,
  releaseMetadataSignature,
  type WaybackRelease,
} from './releases';
import { fetchSceneMetadata } from './waybackArchive';

/** Asks when, by whom and how sharply the picture of a release was taken at a place. */

/** Thrown when the archive has answered, but knows of no scene there: it needn't be asked again. */
export class UnknownScene extends Error {}

export async function fetchReleaseMetadataAt(
  release: WaybackRelease,
  place: LatLon,
  zoom: number,
  signal?: AbortSignal,
): Promise<WaybackRelease> {
  const { releaseNumber } = release;
  signal?.throwIfAborted();
  const metadata = await raceWithAbort(fetchSceneMetadata(place, zoom, releaseNumber, signal), signal);
  if (!metadata) throw new UnknownScene(`A release ${releaseNumber} não retornou metadados neste ponto.`);
  return applyReleaseMetadata(release, metadata);
}

export async function ensureReleaseMetadata(
  release: WaybackRelease,
  place: LatLon,
  zoom: number,
  signal?: AbortSignal,
): Promise<WaybackRelease> {
  return hasReleaseMetadata(release) ? release : fetchReleaseMetadataAt(release, place, zoom, signal);
}

/** A release with its scene, which is the same at all samples of the property. */
interface UniformRelease {
  release: WaybackRelease;
  sampleCount: number;
}

/** Throws when the scene isn't the same at all samples of the property. */
export async function validateReleaseUniformity(
  release: WaybackRelease,
  samples: readonly LatLon[],
  zoom: number,
  signal?: AbortSignal,
): Promise<UniformRelease> {
  const found = await Promise.all(
    samples.map((sample) => fetchReleaseMetadataAt(release, sample, zoom, signal)),
  );
  const [described] = found;
  if (!described) {
    throw new Error('A geometria não forneceu um ponto interno para validar a imagem histórica.');
  }
  if (new Set(found.map(releaseMetadataSignature)).size > 1) {
    throw new Error(
      `A imagem histórica da release ${release.releaseNumber} reúne datas ou fontes diferentes dentro do imóvel. Escolha outra data ou divida a área antes de anexar a evidência.`,
    );
  }
  return { release: described, sampleCount: samples.length };
}
