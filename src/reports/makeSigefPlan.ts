import { exportPlantaSigefPdf } from '../documents/exportPlans';
import { buildSigefPlanBackground } from '../documents/plans/sigef/sigefSurroundings';
import { findNeighbourParcels } from '../registries/neighbourParcels';
import type { DrawnProperty } from './exportProject';

/** The plan for SIGEF, with the public parcels around the property. `warn` takes a sentence on what it lacks. */
export async function makeSigefPlan(
  { polygon, info, companyInfo, coordSystem }: DrawnProperty,
  warn: (text: string) => void,
) {
  const { parcels, unread } = await findNeighbourParcels(polygon, coordSystem);
  // A sheet without neighbours would read as "nobody borders it".
  if (unread.length > 0) {
    warn(
      `Podem faltar confrontantes na Planta SIGEF: não foi possível ler ${unread.join(' e ')}. Baixe de novo com internet.`,
    );
  }
  const background = await buildSigefPlanBackground(polygon, coordSystem, parcels.length > 0);
  return exportPlantaSigefPdf(polygon, info, coordSystem, companyInfo, background, parcels);
}
