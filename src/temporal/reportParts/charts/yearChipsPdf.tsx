import { Text, View } from '@react-pdf/renderer';
import { shortHectares } from '../../../core/format/formatHectares';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import type { YearAreaRow } from '../areaRows';
import { Swatch } from '../reportBlocksPdf';

/** The legend under a report's main map, which leaves the map the less room the more years it has. */

const c = pulsePalette;

const chipsInRow = 6;
const chipRowHeight = 22;
/** The height that the map shares with the chips and with notes. */
const mapPageHeight = 624;
const tallestMap = 536;

/** The height of the main map, which leaves room on its page for what stands under it. */
export const mainMapHeight = (yearCount: number, noteHeight: number) =>
  Math.min(tallestMap, mapPageHeight - chipRowHeight * Math.ceil(yearCount / chipsInRow) - noteHeight);

/** Rounded down, or the last chip of a full row could fall into the next one. */
const chipWidth = `${Math.floor(100_000 / chipsInRow) / 1000}%`;

/** The years with their colours and areas, newest first. */
export function YearChips({ years }: { years: readonly YearAreaRow[] }) {
  if (years.length === 0) return null;
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
      {years
        .toSorted((a, b) => b.year - a.year)
        .map((row) => (
          <View key={row.year} style={{ width: chipWidth, paddingRight: 6, paddingBottom: 5 }}>
            <YearChip {...row} />
          </View>
        ))}
    </View>
  );
}

const YearChip = ({ year, areaHa, color }: YearAreaRow) => (
  <View
    style={{
      ...pulseStyles.row,
      alignItems: 'center',
      gap: 4,
      backgroundColor: c.insetBg,
      borderWidth: 1,
      borderColor: c.hairline,
      borderRadius: 6,
      paddingHorizontal: 6,
      paddingVertical: 3.5,
    }}
  >
    <Swatch color={color} size={9} />
    <Text style={{ ...boldFace, ...sized(7.6, 1.1), color: c.ink }}>{year}</Text>
    <Text style={{ ...sized(7, 1.1), color: c.muted }}>{`${shortHectares(areaHa)} ha`}</Text>
  </View>
);
