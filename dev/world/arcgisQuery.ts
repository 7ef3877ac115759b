/*
 * Answers a layer query from a list of records. The condition and the place are read first, and
 * either can end in a refusal; then the records are filtered, cut to the asked number and shaped
 * into features. A refusal is also a JSON body, with its code inside and no status beside it.
 */
import { isInLonLatRing } from '../../src/core/earth/featureGeometry.ts';
import { bboxesOverlap } from '../../src/core/earth/lonLatBox.ts';
import { parseCondition } from './arcgisCondition.ts';
import { middleOf } from './areas.ts';
import type { AreaRecord } from './records.ts';
import { type Attributes, readBox } from './service.ts';

/** A query of an ArcGIS layer: by condition, and by a point or box that the areas must meet. */
export function queryArcgis(records: AreaRecord[], query: URLSearchParams) {
  // An empty condition asks for everything, just as a missing one does.
  const isWanted = parseCondition(query.get('where') || '1=1');
  if (!isWanted) return refuse("'where' clause is invalid");
  const isThere = readPlace(query.get('geometry'));
  if (!isThere) return refuse('Invalid geometry');
  const found = records
    .filter((record) => isThere(record) && isWanted(record.properties))
    .slice(0, Number(query.get('resultRecordCount') ?? 1000));
  const fields = query.get('outFields') ?? '*';
  const features = found.map(({ ring, box, properties }) => {
    const [x, y] = middleOf(box);
    return {
      attributes: pickFields(properties, fields),
      ...(query.get('returnGeometry') !== 'false' && { geometry: { rings: [ring] } }),
      ...(query.get('returnCentroid') === 'true' && { centroid: { x, y } }),
    };
  });
  return { body: JSON.stringify({ features }) };
}

const refuse = (message: string) => ({
  body: JSON.stringify({ error: { code: 400, message, details: [] } }),
});

/** Tells which areas are at the asked point or box, or undefined when that is neither. */
function readPlace(geometry: string | null): ((record: AreaRecord) => boolean) | undefined {
  if (geometry === null) return () => true;
  const numbers = geometry.split(',').map(Number);
  // One part that is no number spoils the geometry, so a place written as JSON is refused.
  if (!numbers.every(Number.isFinite)) return undefined;
  const asked = readBox(geometry);
  // Four numbers are compared with the box around the area, which is coarser than its ring; a
  // point is tested against the ring itself.
  if (numbers.length === 4) return ({ box }) => bboxesOverlap(box, asked);
  const [lon, lat] = asked;
  return ({ ring }) => isInLonLatRing(lon, lat, ring);
}

/**
 * An unknown field is answered with null instead of being left out.
 */
const pickFields = (attributes: Attributes, fields: string) =>
  fields === '*'
    ? attributes
    : Object.fromEntries(fields.split(',').map((field) => [field, attributes[field] ?? null]));
