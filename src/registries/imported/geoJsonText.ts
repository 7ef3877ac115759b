import { isRecord } from '../../core/isRecord';
import { type LocateMetres, placeInSystem } from './importedOutline';

/** What a text holds, as it stands there: nothing is checked yet. */
interface GeoJsonContent {
  features: unknown[];
  layerName?: string;
  /** None when the file doesn't name its system. */
  locateMetres?: LocateMetres;
  /** The file ends in the middle, or is damaged. */
  isBroken: boolean;
}

/** Degrees in SAD 69, Córrego Alegre, Aratu and Chuá lie tens of metres beside those of the map. */
const shiftedDegrees = [4618, 4291, 5527, 4225, 5524, 4208, 4224];

export function extractGeoJsonFeatures(text: string): GeoJsonContent {
  const content = parseLenientJson(text);
  const isBroken = content === undefined && /^\uFEFF?\s*\{|=\s*\{/.test(text);
  if (!isRecord(content)) return { features: [], isBroken };
  const layerName = [content.name, content.label].find(
    (name): name is string => typeof name === 'string' && name !== '',
  );
  const epsgCode = readEpsgCode(content.crs);
  if (shiftedDegrees.includes(epsgCode)) return { features: [], isBroken };
  const locateMetres = epsgCode ? placeInSystem(epsgCode) : undefined;
  if (content.type === 'FeatureCollection' && Array.isArray(content.features)) {
    return { features: content.features, layerName, locateMetres, isBroken };
  }
  const asFeature = (geometry: unknown) => ({ type: 'Feature', geometry });
  // Without attributes some programs write the areas of a layer so.
  const { geometries } = content;
  const features = Array.isArray(geometries)
    ? geometries.map(asFeature)
    : [Array.isArray(content.coordinates) ? asFeature(content) : content];
  return { features, layerName, locateMetres, isBroken };
}

/** Behind "EPSG" the version of the list can stand before the code: "EPSG:8.9:31982", "EPSG/0/31982". */
const readEpsgCode = (crs: unknown) => Number(/EPSG.*?(\d{4,})/i.exec(JSON.stringify(crs ?? ''))?.[1]);

/** JSON, or the first object that a script assigns to a variable. The script never runs. */
function parseLenientJson(text: string): unknown {
  const trimmed = text.replace(/^\uFEFF/, '').trim();
  const whole = parseJson(trimmed);
  if (whole !== undefined) return whole;
  const assignment = /=\s*\{/.exec(trimmed);
  if (!assignment) return undefined;
  const start = assignment.index + assignment[0].length - 1;
  const end = findClosingBrace(trimmed, start);
  return end === undefined ? undefined : parseJson(trimmed.slice(start, end + 1));
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function findClosingBrace(text: string, start: number): number | undefined {
  let depth = 0;
  let isInString = false;
  for (let index = start; index < text.length; index++) {
    const character = text[index];
    if (isInString && character === '\\') index += 1;
    else if (character === '"') isInString = !isInString;
    else if (isInString) continue;
    else if (character === '{') depth += 1;
    else if (character === '}' && --depth === 0) return index;
  }
  return undefined;
}
