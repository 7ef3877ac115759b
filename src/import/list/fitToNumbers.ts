import { isEasting } from '../../core/utmRanges';
import { parseLocaleNumber } from '../parseLocaleNumber';
import { aboveAnyHeight, largestEasting, mapRowToRawPoint, type PointColumns } from '../rawPoints';
import { largestSurveyDeg } from '../surveyExtent';
import { middleOf } from '../typicalValues';
import { isOnEarth, toDecimalText } from '../writtenAngles';
import { ungroupThousands } from './groupedThousands';

type AxisPair = readonly ['lat', 'lon'] | readonly ['lon', 'lat'] | readonly ['n', 'e'] | readonly ['e', 'n'];

/** Degrees from the equator within which Brazil lies, and from Greenwich beyond which it does. */
const southernmostLatitude = 34;
const easternmostLongitude = 28;

/** Some lists leave out the signs. */
const areDegrees = (lat: number, lon: number) => Math.abs(lon) > easternmostLongitude && isOnEarth(lat, lon);

/** What a point's two numbers are by their size, judged by the middle of the survey: no wrong number moves it. */
function findAxes(firsts: readonly number[], seconds: readonly number[]): AxisPair | undefined {
  const [first, second] = [middleOf(firsts), middleOf(seconds)];
  const reach = middleOf(firsts.map((each, i) => Math.hypot(each - first, seconds[i]! - second)));
  // No survey is a degree wide, and none in metres is as narrow.
  if (reach < largestSurveyDeg) {
    if (Math.abs(first) <= southernmostLatitude && areDegrees(first, second)) return ['lat', 'lon'];
    if (areDegrees(second, first)) return ['lon', 'lat'];
  }
  if (first > largestEasting && second > aboveAnyHeight && second < largestEasting) return ['n', 'e'];
  return isEasting(first) && second > aboveAnyHeight ? ['e', 'n'] : undefined;
}

/**
 * Many call longitude and latitude "X" and "Y" too, surveyors often count X northwards, and "E/Long" and "N/Lat" stand over
 * metres as well: the numbers tell.
 */
export function fitToNumbers(mapping: PointColumns, points: readonly string[][]): PointColumns {
  const { e, n, lat, lon, ...others } = mapping;
  if (e !== undefined && lat !== undefined) return mapping;
  const areNamedDegrees = e === undefined && n === undefined;
  const [first, second] = areNamedDegrees ? [lon, lat] : [e, n];
  if (first === undefined || second === undefined) return mapping;
  const positions = points
    // Written angles under "Latitude" say by their letters what they are.
    .map((cells) => (areNamedDegrees ? cells : cells.map(toDecimalText)))
    .map((cells) => ungroupThousands(mapRowToRawPoint(cells, { e: first, n: second })))
    .map((row) => ({ x: parseLocaleNumber(row.e), y: parseLocaleNumber(row.n) }))
    .filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y));
  const axes = findAxes(
    positions.map(({ x }) => x),
    positions.map(({ y }) => y),
  );
  return axes ? { ...others, [axes[0]]: first, [axes[1]]: second } : mapping;
}
