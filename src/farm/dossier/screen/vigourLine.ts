import type { NdviSeries } from '../../sources/ndvi';

/** Units of the drawing, which is stretched to the card's width. */
export const vigourChart = { width: 300, height: 54 };
/** Where the least value stands, and how far above it the greatest can be. */
const [lowestY, reach] = [48, 40];
/** Between the least and the greatest value: smaller changes are no ups and downs. */
const leastRange = 0.05;

export function placeVigour(serie: NdviSeries['serie']): { x: number; y: number }[] {
  const values = serie.map(({ ndvi }) => ndvi);
  const least = Math.min(...values);
  const range = Math.max(Math.max(...values) - least, leastRange);
  return values.map((value, index) => ({
    x: (vigourChart.width * index) / (values.length - 1),
    y: lowestY - (reach * (value - least)) / range,
  }));
}
