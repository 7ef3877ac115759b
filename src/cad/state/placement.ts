import type { CadEditorDrawing, CadVertex } from '../../core/drawing/drawing';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { zoneOfRing } from '../../core/geometry/ringMeasures';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { latLonToUtm, utmToLatLon } from '../../core/systems/utmCoordinates';
import { createEmptyDrawing } from '../drawing/cadModel';
import { type Command, record } from './editorState';

/**
 * Where on the earth a drawing lies. One that was begun on an empty grid, to type the courses of a deed, lies nowhere
 * until a picture, the user's position or a typed coordinate tells it: its papers have lengths, azimuths and areas.
 */

/** Some 50 km: nobody moves an empty grid farther. */
const reachDeg = 0.5;

export function createUnplacedDrawing({ lat, lon }: LatLon): CadEditorDrawing {
  return { ...createEmptyDrawing(), unplacedAt: { lat, lon } };
}

export function lacksPlace({ unplacedAt }: CadEditorDrawing, figure: readonly LatLon[]): boolean {
  return unplacedAt !== undefined && nearTestOf(figure, reachDeg)(unplacedAt);
}

/** Whether a figure was drawn on an empty grid beside others: its place is only what it has from theirs. */
export function hasPlaceOfOthers(drawing: CadEditorDrawing, figure: readonly CadVertex[]): boolean {
  const isOfGrid = ({ source }: CadVertex) => source === 'sketched' || source === 'typed';
  return (
    !lacksPlace(drawing, figure) &&
    figure[0]?.source === 'sketched' &&
    figure.every(isOfGrid) &&
    drawing.entities.some(({ vertices }) => vertices.some(({ source }) => source !== 'sketched'))
  );
}

/** What is drawn about this place lies where it was drawn. */
export const settleAt =
  (place: LatLon): Command =>
  (state) => {
    const { drawing } = state;
    if (!lacksPlace(drawing, [place])) return {};
    return { state: { ...state, drawing: { ...drawing, unplacedAt: undefined } } };
  };

/** Moves a figure so that its first vertex comes to the typed position, and with it all that has no place yet. */
export function placeDrawing(figure: readonly CadVertex[], position: RingVertex): Command {
  return (state) => {
    const { drawing, draft } = state;
    const vertex = figure[0]!;
    const [from, to] = [zoneOfRing([vertex])!, zoneOfRing([position])!];
    const start = latLonToUtm(vertex.lat, vertex.lon, from);
    const end = latLonToUtm(position.lat, position.lon, to);
    const move = (moved: CadVertex): CadVertex => {
      const { e, n } = latLonToUtm(moved.lat, moved.lon, from);
      const place = utmToLatLon(e - start.e + end.e, n - start.n + end.n, to);
      const isTyped = moved.lat === vertex.lat && moved.lon === vertex.lon;
      return { ...moved, ...place, zone: to, ...(isTyped && { source: position.source }) };
    };
    const moveAll = (vertices: readonly CadVertex[]) =>
      vertices === figure || lacksPlace(drawing, vertices) ? vertices.map(move) : vertices;
    // What stays is the same record: another one would count as drawn just now.
    const entities = drawing.entities.map((entity) => {
      const vertices = moveAll(entity.vertices);
      return vertices === entity.vertices ? entity : { ...entity, vertices };
    });
    return {
      state: record(state, {
        drawing: { ...drawing, entities, unplacedAt: undefined },
        draft: moveAll(draft),
      }),
    };
  };
}

/** Some 5 km: further apart lie other properties. */
const nearDeg = 0.05;

/** Tells whether a place lies within or near what the points span. */
export function nearTestOf(points: readonly LatLon[], reachDeg = nearDeg): (place: LatLon) => boolean {
  const [west, south, east, north] = boxOfPlaces(points);
  return ({ lat, lon }) =>
    lat > south - reachDeg && lat < north + reachDeg && lon > west - reachDeg && lon < east + reachDeg;
}
