/*
 * Puts the errors, states, sizes, dates and coverage of offline packages into Portuguese text for
 * the user. Each function works from its arguments alone and stores nothing, so they can be called
 * in any order. Where several things are wrong at once, the order of the checks decides which one
 * sentence is shown. An area without gaps in its coverage falls through to the text for an empty
 * view.
 */
import { countOf, formatDecimal } from '../../core/format/format';
import { tellFailure } from '../../platform/logs/failureText';
import { isPropertyBase } from '../datasets/datasets';
import type { PackageCoverage } from './offlinePackages';
import { areaTooLarge, type OfflinePackage } from './offlineRecords';

/**
 * Goes by the error's name, not its class or sentence. Any other error is left to tellFailure,
 * with the caller's own sentence to fall back on.
 */
export function tellPackageFailure(error: unknown, otherwise: string): string {
  const isTooLarge = error instanceof Error && error.name === areaTooLarge;
  return isTooLarge ? 'Aproxime o zoom para baixar uma área menor.' : tellFailure(error, otherwise);
}

export const packageStatusLabels: Readonly<
  Record<OfflinePackage['status'], { label: string; color: string }>
> = {
  complete: { label: 'Completo', color: '#4ade80' },
  partial: { label: 'Incompleto', color: 'var(--amber)' },
  downloading: { label: 'Baixando…', color: '#60a5fa' },
  interrupted: { label: 'Interrompido', color: 'var(--amber)' },
};

/**
 * Built once and shared. It names no time zone, so the device's own applies.
 */
const shortDateFormat = new Intl.DateTimeFormat('pt-BR', {
  day: '2-digit',
  month: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});

/** "05/03, 14:07" */
export function formatPackageDate(time: number): string {
  return shortDateFormat.format(time);
}

/**
 * Rounds to whole kibibytes before it picks the unit, so "1024 KB" can't appear: 1,048,200 bytes
 * round to 1024 and are shown as megabytes. Anything below one kibibyte, even 0 bytes, is shown as
 * 1 KB.
 */
export function formatPackageSize(bytes: number): string {
  const kibibytes = Math.max(1, Math.round(bytes / 1024));
  return kibibytes < 1024 ? `${kibibytes} KB` : `${formatDecimal(kibibytes / 1024, 1)} MB`;
}

export function packageDoneMessage({ status, counts, sizeBytes, sources }: OfflinePackage): string {
  const features = formatDecimal(counts.features, 0);
  if (status === 'complete') {
    // It may not be published.
    const hasBasemap = sources.some(({ baseId, layers }) => baseId === 'basemap' && layers.length > 0);
    return `Pacote baixado — ${countOf(counts.features, 'imóvel', 'imóveis')}${hasBasemap ? ' + mapa base' : ''} (${formatPackageSize(sizeBytes)}).`;
  }
  // One sentence is shown for the gravest gap: properties first, then the environmental layers,
  // then the base map. With both sigef and ambiental incomplete, only the properties are
  // mentioned.
  const missing = sources.filter(({ incomplete }) => incomplete).map(({ baseId }) => baseId);
  if (missing.some(isPropertyBase)) {
    return 'Pacote incompleto — parte dos imóveis não baixou. Com internet, baixe a área novamente para completar.';
  }
  if (missing.includes('ambiental')) {
    return `Imóveis CAR/SIGEF baixados (${features}). As camadas ambientais (embargos, desmatamento) ficaram incompletas — com internet, baixe a área novamente para completar.`;
  }
  return `Imóveis CAR/SIGEF baixados (${features}). O mapa base (contexto) ficou incompleto — com internet, baixe a área novamente para completar o fundo.`;
}

/** Why no property is seen in a view without a network. */
export function formatCoverageMessage({ kind, partialPackage }: PackageCoverage, zoom: number): string {
  if (kind === 'unknown') {
    return 'Não foi possível ler os pacotes deste aparelho — feche o aplicativo e abra-o de novo.';
  }
  if (kind === 'none') {
    return 'Você está fora da área baixada — sem internet, aparecem só os pacotes salvos.';
  }
  // Comes before the check for the edge: a view at the edge of an incomplete package is told to
  // download again, which may bring the missing properties.
  if (partialPackage) {
    return 'Pacote incompleto nesta área — com internet, baixe a área novamente para completar.';
  }
  if (kind === 'edge') {
    return 'Parte desta área está fora do pacote baixado — alguns imóveis podem não aparecer.';
  }
  return formatEmptyView(zoom);
}

/** From here on a view can lie within one property. */
const nearZoom = 17;

/** Everything was read, and there is nothing. */
export function formatEmptyView(zoom: number): string {
  // Zoom 17 itself counts as near; at 16.9 the user is told to move the map or zoom out.
  return zoom >= nearZoom
    ? 'Nenhum imóvel visível neste zoom. Afaste (−) para ver os da região.'
    : 'Nenhum imóvel nesta área. Mova o mapa ou afaste o zoom.';
}
