import { useEffect, useEffectEvent, useState } from 'react';
import { formatFileDay } from '../../core/fileNames';
import type { PublicFeature } from '../../core/publicFeature';
import { deliverFile } from '../../platform/deliverFile';
import { logClientError } from '../../platform/errorLog';
import { recordToolUsage } from '../../platform/usageLog';
import { nameProperty } from '../farmTexts';
import type { DossierSourceBlock } from './farmDossier';
import type { DossierLoadState } from './useDossierLoader';
import type { DossierSources } from './useDossierSources';

/** What the document is told of a source: an empty answer is one, with its own age. */
function toBlock<Data>(source: DossierLoadState<Data>): DossierSourceBlock<Data> {
  if (source.state !== 'ok' && source.state !== 'vazio') return undefined;
  const { data, fetchedAt } = source.value;
  return { data, fetchedAt };
}

/**
 * Makes the dossier's PDF and hands it over; one at a time. It waits for sources that still load, unless the user wants
 * it without them.
 */
export function useDossierPdf(feature: PublicFeature, sources: DossierSources) {
  const [isBusy, setIsBusy] = useState(false);
  /** `whole` waits for the sources, `now` takes what is there. */
  const [order, setOrder] = useState<'whole' | 'now'>();
  const [hasFailed, setHasFailed] = useState(false);
  const { mining, climate, soil, aptitude, fire, warehouses } = sources;
  const printed = [mining, climate, soil, aptitude, fire, warehouses];
  const loadingCount = printed.filter(({ state }) => state === 'loading').length;
  const make = useEffectEvent(async () => {
    setOrder(undefined);
    setIsBusy(true);
    setHasFailed(false);
    try {
      const { buildFarmDossierPdfBlob } = await import('./farmDossier');
      const data = await buildFarmDossierPdfBlob({
        ...nameProperty(feature),
        fonteCamada: feature.sourceLabel,
        areaHa: feature.areaHa,
        semEsperar: loadingCount > 0,
        mineracao: toBlock(mining),
        clima: toBlock(climate),
        solo: toBlock(soil),
        aptidao: toBlock(aptitude),
        queimadas: toBlock(fire),
        armazens: toBlock(warehouses),
      });
      const filename = `relatorio-fazenda-${formatFileDay()}.pdf`;
      const { ok, canceled } = await deliverFile({ filename, mimeType: 'application/pdf', data });
      setHasFailed(!ok && !canceled);
    } catch (error) {
      logClientError(`dossiê: PDF falhou (${(error as Error)?.message ?? error})`);
      setHasFailed(true);
    }
    setIsBusy(false);
  });
  const isDue = order === 'now' || (order === 'whole' && loadingCount === 0);
  useEffect(() => {
    if (isDue) void make();
  }, [isDue]);
  const downloadDossierPdf = () => {
    recordToolUsage('satellite', 'farm_dossier_pdf', 'download', { label: 'PDF do dossiê' });
    setOrder('whole');
  };
  return {
    isBusy,
    hasFailed,
    /** How many sources the ordered document still waits for. */
    awaitedCount: order === 'whole' ? loadingCount : 0,
    downloadDossierPdf,
    makeWithoutWaiting: () => setOrder('now'),
  };
}
