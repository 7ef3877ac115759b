import { formatFileDay } from '../../core/fileNames';
import { kmlMimeType } from '../../core/kmlWriter';
import { buildLotsKml } from '../../core/lotsKml';
import { deliverFile } from '../../platform/deliverFile';
import type { NamedLot } from './lots';

/** Hands the lots over as a file, and says so when that fails. */
export async function deliverLotsKml(lots: readonly NamedLot[], say: (text: string) => void): Promise<void> {
  const { ok, canceled } = await deliverFile({
    filename: `subdivisao-velunor-${formatFileDay()}.kml`,
    mimeType: kmlMimeType,
    data: buildLotsKml(lots),
  });
  if (!ok && !canceled) say('Não foi possível salvar o KML neste aparelho.');
}
