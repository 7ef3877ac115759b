/*
 * Turns the text of a KML into findings: a polygon becomes either a vector or a reason why it was
 * left out. The names of the holders around a placemark help to describe it, and its polygons
 * share that one description. Rings are handed to buildVector unchecked, in the shape of GeoJSON
 * coordinates, and are judged there.
 */
import {
  childText,
  elementsNamed,
  parseKml,
  readKmlCoordinateTuples,
  readKmlData,
} from '../../../core/kmlElements';
import { describeFeature, type ImportDefaults } from './importedAttributes';
import { buildVector, type Finding, skip } from './vectorFindings';

/** Undefined for a text that is no KML. */
export function readKmlVectors(text: string, defaults: ImportDefaults): Finding[] | undefined {
  const document = parseKml(text.replace(/^\uFEFF/, ''));
  if (!document || elementsNamed(document, 'kml').length === 0) return undefined;
  return elementsNamed(document, 'Placemark').flatMap((placemark) => {
    const polygons = elementsNamed(placemark, 'Polygon');
    if (polygons.length === 0) return [skip('unsupported-geometry')];
    const attributes = Object.entries(readKmlData(placemark));
    const name = childText(placemark, 'name') || undefined;
    // A document's name counts only for a placemark without a name of its own: a named one inside
    // the document "Perícia 2011.kml" isn't dated 2011 by it.
    const folders = listHolders(placemark, name ? ['Folder'] : ['Folder', 'Document']);
    const description = describeFeature(attributes, name, defaults, folders);
    const label = name ?? folders[0];
    return polygons.map((polygon) => buildVector(readKmlPolygon(polygon), { ...description, label }));
  });
}

/** The names of the folders around a placemark, the nearest first. */
function listHolders(placemark: Element, kinds: readonly string[]): string[] {
  const names: string[] = [];
  for (let element = placemark.parentElement; element; element = element.parentElement) {
    const name = kinds.includes(element.localName) && childText(element, 'name');
    if (name) names.push(name);
  }
  return names;
}

/** The rings as in a GeoJSON polygon; undefined in place of a ring that can't be read. */
function readKmlPolygon(polygon: Element): unknown[] {
  const rings = (boundary: string) =>
    elementsNamed(polygon, boundary).flatMap((element) => {
      const texts = elementsNamed(element, 'coordinates').map(({ textContent }) => textContent);
      // Some programs write all holes into one boundary.
      return (texts.length > 0 ? texts : [null]).map(readKmlRing);
    });
  // The outer ring keeps the first place even when it is undefined. Otherwise a hole would move up
  // and be taken for the outline; so buildVector refuses the polygon.
  return [rings('outerBoundaryIs')[0], ...rings('innerBoundaryIs')];
}

function readKmlRing(text: string | null): number[][] | undefined {
  const positions = readKmlCoordinateTuples(text);
  // Number would turn a blank into 0, which is a valid degree; NaN makes the ring fail instead.
  const toNumber = (value: string | undefined) => (value?.trim() ? Number(value) : Number.NaN);
  return positions.length === 0 ? undefined : positions.map(({ lon, lat }) => [toNumber(lon), toNumber(lat)]);
}
