import proj4 from 'proj4';
import type { PlaneVertex } from './geometry/ringGeometry';
import type { LatLon } from './records';
import type { SurveySystem } from './systems/coordinateSystem';
import { defineUtm } from './systems/utmCoordinates';

/**
 * The shift that the program used for SAD 69 before, 0.75 m off: records that were stored under a place on the map
 * are still found with it.
 */
const formerShift = '+ellps=aust_SA +towgs84=-66.87,4.37,-38.52,0,0,0,0';

/** Where earlier versions of the program placed a survey in SAD 69; nothing for all others. */
export function findFormerPlaces(points: readonly PlaneVertex[], system: SurveySystem): LatLon[] | undefined {
  if (system.datum !== 'SAD 69') return undefined;
  const converter = proj4('WGS84', defineUtm(system.zone, formerShift));
  return points.map(({ e, n }) => {
    const [lon, lat] = converter.inverse([e, n]) as [number, number];
    return { lat, lon };
  });
}
