import type { ReportProperty } from '../reportParts/reportProperty';
import type { DeterSummary } from './deterAlerts';
import type { ProdesAnalysis } from './prodesAnalysis';

/** What was read of each source for the deforestation report, and what may therefore be said of it. */

/** Stands for the number of files when not all could be read: the source then says nothing of the property. */
export const notReadWhole = -1;

export interface ReadSources {
  /** How many files were read, or `notReadWhole`. */
  prodesChunks: number;
  embargoChunks: number;
  /** When the files read were published. */
  prodesPublishedAt?: string;
  embargoPublishedAt?: string;
  /** How far the yearly map goes in the region. */
  prodesLatestYear?: number;
  prodesCandidates: number;
  embargoCandidates: number;
  partial: boolean;
}

/** Everything that was read and measured for the report. */
export interface ProdesReportContext {
  analysis: ProdesAnalysis;
  /** Null when the alerts could not be read. */
  deter: DeterSummary | null;
  property: ReportProperty;
  collection: ReadSources;
}

export const wasReadWhole = (chunks: number) => chunks !== notReadWhole;

/** How completely the two services answered that know of alerts. */
export function answerOfDeter(deter: DeterSummary | null | undefined): 'whole' | 'part' | 'none' {
  if (deter?.available) return 'whole';
  return deter && deter.totalAlerts > 0 ? 'part' : 'none';
}

/** The sources that were read completely, as the cover lists them. */
export function listAnswered(sources: ReadSources, deter: DeterSummary | null): string[] {
  return [
    'PRODES/INPE',
    ...(wasReadWhole(sources.embargoChunks) ? ['Embargos IBAMA'] : []),
    ...(answerOfDeter(deter) === 'whole' ? ['Alertas DETER'] : []),
  ];
}

/** The last year that the map covers in the region, which may be long after the latest clearing on the property. */
export function describeReach({ prodesLatestYear }: ReadSources): string {
  return prodesLatestYear ? `registros até ${prodesLatestYear} nesta região` : '';
}

/**
 * Whether the map has nothing at all in the region. There are clearings nearly everywhere, so it may be missing there.
 */
export const isRegionBlank = ({ prodesChunks }: ReadSources) => prodesChunks === 0;
export const regionBlankText =
  'A base PRODES consultada não tem nenhum registro nesta região: confirme na fonte oficial se ela já foi mapeada.';
