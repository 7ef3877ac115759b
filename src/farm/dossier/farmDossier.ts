import { formatTodayLong } from '../../core/dates';
import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/pdf/pdfMakerFor';
import type { DossierCacheEntry } from '../dossierCache';
import type { farmMakers } from '../farmMakers';
import type { ClimateSummary } from '../sources/climate';
import type { FireSpotsSummary } from '../sources/fireSpots';
import type { LandAptitude } from '../sources/landAptitude';
import type { MiningProcess } from '../sources/mining';
import type { SoilSample } from '../sources/soil';
import type { Warehouse } from '../sources/warehouses';

const makePdf = pdfMakerFor<typeof farmMakers>();

/** What a source said and when; none when it could not be asked. An empty list is an answer. */
export type DossierSourceBlock<Data> = DossierCacheEntry<Data> | undefined;

export interface FarmDossierInput {
  titulo: string;
  codigo: string;
  /** The registry that the property comes from. */
  fonteCamada: string;
  areaHa?: number;
  /** The user didn't wait for what is missing: nobody knows whether it was unavailable. */
  semEsperar?: boolean;
  mineracao?: DossierSourceBlock<MiningProcess[]>;
  clima?: DossierSourceBlock<ClimateSummary>;
  solo?: DossierSourceBlock<SoilSample>;
  aptidao?: DossierSourceBlock<LandAptitude>;
  queimadas?: DossierSourceBlock<FireSpotsSummary>;
  /** Nearest first. */
  armazens?: DossierSourceBlock<Warehouse[]>;
}

/** Everything the document prints beside its figures. */
export interface FarmDossierIssue {
  issuedOn: string;
  /** The program's own address, as a bare host name. */
  appAddress: string;
}

export async function buildFarmDossierPdfBlob(input: FarmDossierInput): Promise<Blob> {
  const bytes = await makePdf('farmDossier', input, {
    issuedOn: formatTodayLong(),
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
