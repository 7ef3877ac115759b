/*
 * Supplies the finished example: a survey built from fixed vertices, property data to go with it,
 * and a satellite picture fetched at run time. The survey needs no network, and a picture that
 * fails to load gives null instead of an error.
 */
import type { ParsedData, PropertyInfo } from '../../core/records';
import { buildParsedDataFromLatLon } from '../../core/surveyFromRing';
import { readFileAsDataUrl } from '../../platform/readFileAsDataUrl';
import type { SatelliteCapture } from '../../platform/satelliteCapture';
import { exampleSatelliteExtent, exampleVertices } from './exampleFarm';

export const examplePropertyInfo: Partial<PropertyInfo> = {
  nomeImovel: 'Fazenda Modelo (exemplo)',
  proprietario: 'Proprietário de exemplo',
  uf: 'PA',
};

export function buildExampleProject(): ParsedData {
  const survey = buildParsedDataFromLatLon(exampleVertices.map((vertex) => ({ ...vertex, source: 'typed' })));
  return { ...survey, info: { ...survey.info, name: 'Fazenda Modelo — Exemplo' } };
}

const examplePicturePath = '/example-satellite.jpg';

/** The picture under the example's plan; null when it cannot be read, and the plan then takes one of its own. */
export async function loadExampleSatelliteSnapshot(): Promise<Required<SatelliteCapture> | null> {
  try {
    const response = await fetch(examplePicturePath);
    const picture = await response.blob();
    // fetch does not reject on a status such as 404, and a server may answer an unknown path with
    // an HTML page and status 200, so both the status and the type are tested.
    if (!response.ok || !picture.type.startsWith('image/')) return null;
    const dataUrl = await readFileAsDataUrl(picture);
    return dataUrl === null ? null : { ...exampleSatelliteExtent, dataUrl };
  } catch {
    return null;
  }
}
