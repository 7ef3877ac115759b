import { formatDecimal } from '../../core/format/format';
import { isFiniteNumber } from '../../core/numbers';
import { trimOrEmpty } from '../../core/texts';
import { formatStatedNumber } from '../../registries/attributes';
import type { SceneEvidence } from './temporalReportInput';

/** What the report prints beside a picture: its source, its details and whether it is still the one attached. */

export type AttachedScene = SceneEvidence & { dataUrl: string };

export function hasAttachedImage(scene: SceneEvidence | undefined): scene is AttachedScene {
  return trimOrEmpty(scene?.dataUrl) !== '';
}

export const unknownSource = 'Fonte não informada';

/** Who took a picture, and with what; empty when nobody says it. */
export const nameSource = ({
  provider,
  sensor,
  product,
}: Pick<SceneEvidence, 'provider' | 'sensor' | 'product'>): string =>
  [provider, sensor, product].map(trimOrEmpty).filter(Boolean).join(' · ');

export function sceneSourceLine(scene: SceneEvidence = {}): string {
  return nameSource(scene) || trimOrEmpty(scene.attribution) || unknownSource;
}

export function sceneMetadataLine(scene: SceneEvidence | undefined): string {
  if (!scene) return 'Metadados não informados';
  const { spatialResolutionM, cloudCoverPct } = scene;
  const identifier = trimOrEmpty(scene.sceneId ?? scene.reference);
  return (
    [
      ...(identifier ? [`Cena ${identifier}`] : []),
      ...(isFiniteNumber(spatialResolutionM) ? [`${formatPixel(spatialResolutionM)} m`] : []),
      ...(isFiniteNumber(cloudCoverPct) ? [`nuvens ${formatDecimal(cloudCoverPct, 1)}%`] : []),
    ].join(' · ') || 'Metadados complementares não informados'
  );
}

/** With one decimal, or as it is stated: a drone's 0.03 m are not 0,0 m. */
const formatPixel = (metres: number) => (metres < 1 ? formatStatedNumber(metres) : formatDecimal(metres, 1));

export function formatFileSize(bytes: number | undefined): string {
  if (!isFiniteNumber(bytes) || bytes < 0) return '';
  if (bytes < 1024) return `${Math.round(bytes)} B`;
  return bytes < 1024 ** 2
    ? `${formatDecimal(bytes / 1024, 1)} KB`
    : `${formatDecimal(bytes / 1024 ** 2, 2)} MB`;
}

/** Writes a digest in groups of eight characters, which can be compared by eye. */
export function groupDigest(digest: string | undefined): string {
  return (
    trimOrEmpty(digest)
      .toLowerCase()
      .match(/.{1,8}/g)
      ?.join(' ') ?? ''
  );
}

export function integrityLine(scene: SceneEvidence | undefined): string {
  switch (scene?.integrity) {
    case 'verified':
      return 'Integridade: verificada na emissão';
    case 'mismatch':
      return 'Integridade: DIVERGENTE';
    case 'not_verified':
      return 'Integridade: não verificada';
    default:
      return scene?.integrity || trimOrEmpty(scene?.sha256)
        ? 'Integridade: hash registrado; não revalidado'
        : '';
  }
}
