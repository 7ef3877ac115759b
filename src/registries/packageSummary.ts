import { isPropertyBase } from './datasets';
import type { PackageEstimate } from './packageEstimate';

interface PackageEstimateSummary {
  imoveis: number;
  imoveisChunks: number;
  /** Features of the background map and of the environmental layers. */
  basemapFeats: number;
  hasBasemap: boolean;
}

/** What the user reads of an estimate before the download. */
export function summarizePackageEstimate({ sources }: PackageEstimate): PackageEstimateSummary {
  const properties = sources.filter(({ baseId }) => isPropertyBase(baseId)).flatMap(({ layers }) => layers);
  const others = sources.filter(({ baseId }) => !isPropertyBase(baseId)).flatMap(({ layers }) => layers);
  return {
    imoveis: properties.reduce((sum, { featureCount }) => sum + featureCount, 0),
    imoveisChunks: properties.reduce((sum, { chunkCount }) => sum + chunkCount, 0),
    basemapFeats: others.reduce((sum, { featureCount }) => sum + featureCount, 0),
    hasBasemap: others.some(({ chunkCount }) => chunkCount > 0),
  };
}
