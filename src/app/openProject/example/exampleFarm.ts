import type { LatLon } from '../../../core/records';
import type { SatelliteCapture } from '../../../platform/pictures/satelliteCapture';

/** A farm in Pará, clockwise from its northernmost vertex. A local run's made-up municipality lies around it. */
export const exampleVertices: readonly LatLon[] = [
  { lat: -2.467059722122, lon: -48.488149166941 },
  { lat: -2.468628055455, lon: -48.483895278055 },
  { lat: -2.469802222122, lon: -48.481575833612 },
  { lat: -2.470251944344, lon: -48.481176666946 },
  { lat: -2.478523055455, lon: -48.480240278057 },
  { lat: -2.478932499899, lon: -48.479812222502 },
  { lat: -2.478961666566, lon: -48.478823333614 },
  { lat: -2.479373333233, lon: -48.47835388917 },
  { lat: -2.482213888788, lon: -48.477867222504 },
  { lat: -2.483929444344, lon: -48.477938333615 },
  { lat: -2.490450833232, lon: -48.479751111391 },
  { lat: -2.481938333233, lon: -48.494413333603 },
  { lat: -2.475816111011, lon: -48.491908333605 },
  { lat: -2.4746799999, lon: -48.493358889159 },
];

/** Where the shipped picture lies: the farm's extent, widened on each side by 12 %. */
export const exampleSatelliteExtent: Required<Omit<SatelliteCapture, 'dataUrl'>> = {
  centerLat: -2.478755277677,
  centerLon: -48.4861402780535,
  zoom: 14,
  bbox: [-48.49639886693488, -2.4932577665652, -48.47588168917212, -2.4642527887887997],
};
