/*
 * Goes through a DXF text once, gathering the remarks on layers that show which may name a
 * coordinate system, and one northing from the drawn places. The tables met in the same scan tell
 * isHidden about the layers. Afterwards remarks and northing together give the system, which is
 * parsed for its zone label.
 */
import { readDxfRemark } from '../../core/drawing/cadText';
import { dxfGroupText, readDxfNumber } from '../../core/drawing/dxfRecords';
import { scanDxfEntities } from '../../core/drawing/dxfScanner';
import { watchHiddenLayers } from '../../core/drawing/hiddenLayers';
import { findRemarkedSystem, mayNameSystem } from '../../core/systems/namedSystem';
import { parseCoordinateSystem } from '../../core/systems/systemText';
import { isEasting, isNorthing } from '../../core/systems/utmZones';

/** The UTM zone that the texts of a DXF drawing name, as "23S"; none when no title block does. */
export function findDxfZone(text: string): string | undefined {
  const remarks: string[] = [];
  let northing = Number.NaN;
  const { isHidden, visitTable } = watchHiddenLayers();
  scanDxfEntities(
    text,
    (record) => {
      // NaN means that no place was found yet; the first pair to pass both checks is kept.
      if (Number.isNaN(northing)) {
        const [x, y] = [10, 20].map((code) => readDxfNumber(dxfGroupText(record, code)));
        if (isEasting(x!) && isNorthing(y!)) northing = y!;
      }
      const remark = readDxfRemark(record);
      if (mayNameSystem(remark) && !isHidden(record)) remarks.push(remark);
    },
    visitTable,
  );
  return parseCoordinateSystem(findRemarkedSystem(remarks, northing).system).zoneLabel;
}
