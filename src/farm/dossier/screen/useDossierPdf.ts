import { useEffect, useEffectEvent, useState } from 'react';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { formatFileDay } from '../../../core/format/fileNames';
import { deliverFile } from '../../../platform/device/deliverFile';
import { logClientError } from '../../../platform/logs/errorLog';
import { failureText } from '../../../platform/logs/failureText';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { nameProperty } from '../../farmTexts';
import type { DossierSourceBlock, FarmDossierInput } from '../farmDossier';
import { answerOf, type DossierLoadState, type DossierSources } from './useDossierSources';

/** Of the sources that are printed, which are all but the vegetation's. */
const countLoading = ({ ndvi: _, ...printed }: DossierSources) =>
  Object.values(printed).filter(({ state }) => state === 'loading').length;

export interface DossierPdfOrder {
  /** The document is being made. */
  isBusy: boolean;
  hasFailed: boolean;
  /** How many sources the ordered document still waits for. */
  awaitedCount: number;
  downloadDossierPdf: () => void;
  makeWithoutWaiting: () => void;
}

/**
 * Makes the dossier's PDF and hands it over; one at a time. It waits for sources that still load, unless the user wants
 * it without them.
 */
export function useDossierPdf(feature: PublicFeature, sources: DossierSources): DossierPdfOrder {
  const [isBusy, setIsBusy] = useState(false);
  /** `whole` waits for the sources, `now` takes what is there. */
  const [order, setOrder] = useState<'whole' | 'now'>();
  const [hasFailed, setHasFailed] = useState(false);
  const loadingCount = countLoading(sources);
  const make = useEffectEvent(async () => {
    setOrder(undefined);
    setIsBusy(true);
    setHasFailed(false);
    setHasFailed(!(await deliverDossier(feature, sources)));
    setIsBusy(false);
  });
  const isDue = order === 'now' || (order === 'whole' && loadingCount === 0);
  useEffect(() => {
    if (isDue) void make();
  }, [isDue]);
  return {
    isBusy,
    hasFailed,
    awaitedCount: order === 'whole' ? loadingCount : 0,
    downloadDossierPdf() {
      recordToolUsage('satellite', 'farm_dossier_pdf', 'download', { label: 'PDF do dossiê' });
      setOrder('whole');
    },
    makeWithoutWaiting: () => setOrder('now'),
  };
}

/** False when it could not be made or handed over; a user who changes their mind is no failure. */
async function deliverDossier(feature: PublicFeature, sources: DossierSources): Promise<boolean> {
  try {
    const { buildFarmDossierPdfBlob } = await import('../farmDossier');
    const data = await buildFarmDossierPdfBlob(toDossierInput(feature, sources));
    const filename = `relatorio-fazenda-${formatFileDay()}.pdf`;
    const { ok, canceled } = await deliverFile({ filename, mimeType: 'application/pdf', data });
    return ok || canceled === true;
  } catch (error) {
    logClientError(`dossiê: PDF falhou (${failureText(error)})`);
    return false;
  }
}

function toDossierInput(feature: PublicFeature, sources: DossierSources): FarmDossierInput {
  const { titulo, codigo, sourceLabel } = nameProperty(feature);
  return {
    titulo,
    codigo,
    fonteCamada: sourceLabel,
    areaHa: feature.areaHa,
    semEsperar: countLoading(sources) > 0,
    mineracao: toBlock(sources.mining),
    clima: toBlock(sources.climate),
    solo: toBlock(sources.soil),
    aptidao: toBlock(sources.aptitude),
    queimadas: toBlock(sources.fire),
    armazens: toBlock(sources.warehouses),
  };
}

/** What the document is told of a source: an empty answer is one, with its own age. */
function toBlock<Data>(source: DossierLoadState<Data>): DossierSourceBlock<Data> {
  const answer = answerOf(source);
  return answer && { data: answer.data, fetchedAt: answer.fetchedAt };
}
