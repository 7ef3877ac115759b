/*
 * Lays out three blocks that share no state: a wrapping row of chips, a toned result box and a row
 * of key figures. Each gets its content through props and takes its colours from the constants
 * here or from reportCoverColors. Chip texts are cut or broken into lines before layout, by
 * measuring them, and CoverChip only sets the result. The tone given to CoverBox picks its colours
 * from sealTones and also decides which sign Seal draws.
 */
import { Circle, Path, Svg, Text, View } from '@react-pdf/renderer';
import { cutToWidth } from '../../print/measureText';
import { boldFace, monoFace, pulseStyles, sized } from '../../print/pulseKit';
import { breakLongWords, reportCoverColors } from './reportBlocksPdf';
import { coverTextWidth } from './reportCoverPdf';
import type { ReportProperty } from './reportProperty';

/** What stands under the title of a report's cover: the property, the result and the key figures. */

const coverColors = {
  chipEdge: '#33415C',
  chipText: '#D7E1F2',
  boxText: '#C9D4E6',
  rule: '#22304A',
  sign: '#0B1322',
} as const;

type CoverTone = 'danger' | 'warn' | 'ok';

/**
 * The Record type demands an entry for each tone, so a new CoverTone does not compile until its
 * colours are added. The accent is used twice, for the seal's disc and for the overline.
 */
const sealTones: Record<CoverTone, { accent: string; surface: string; edge: string }> = {
  danger: { accent: '#F87171', surface: '#2A1215', edge: '#7F1D1D' },
  warn: { accent: '#FBBF24', surface: '#2A2210', edge: '#92400E' },
  ok: { accent: '#34D399', surface: '#0E241C', edge: '#065F46' },
};

const chipPadding = 8;
/** Longer texts are cut, while a long code is printed whole, on lines of its own. */
const chipTextWidth = 300;
/**
 * Padding and a border of 1 point stand on both sides of the text, so 18 points come off the
 * cover's text width. The border is a literal in CoverChip: if it grows there, it must grow here
 * too, or a full line of a code no longer fits.
 */
const codeWidth = coverTextWidth - 2 * (chipPadding + 1);

interface CoverChipsProps {
  property: ReportProperty;
  /** Where the perimeter comes from. */
  source: string;
}

export function CoverChips({ property: { code, municipio, uf }, source }: CoverChipsProps) {
  // Empty parts are dropped before joining, so the dash stands only between two names: with an
  // empty municipio and the uf 'MT' the chip reads 'MT'. If both are empty, the chip is left out.
  const place = [municipio, uf].filter(Boolean).join(' — ');
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap', gap: 7, marginTop: 12 }}>
      {place !== '' && <CoverChip>{cutToWidth(place, chipTextWidth, { size: 8 })}</CoverChip>}
      {code !== '' && (
        <CoverChip mono>{breakLongWords(code, codeWidth, { size: 7.5, mono: true })}</CoverChip>
      )}
      <CoverChip>{cutToWidth(source, chipTextWidth, { size: 8 })}</CoverChip>
    </View>
  );
}

/**
 * The sizes, 7.5 points with mono and 8 without, must equal those that CoverChips measures with,
 * or a text that was cut to fit could overrun its width.
 */
function CoverChip({ mono, children }: { mono?: boolean; children: string }) {
  return (
    <View
      style={{
        borderWidth: 1,
        borderColor: coverColors.chipEdge,
        borderRadius: 7,
        paddingHorizontal: chipPadding,
        paddingVertical: 3.5,
      }}
    >
      <Text style={{ ...(mono && monoFace), ...sized(mono ? 7.5 : 8), color: coverColors.chipText }}>
        {children}
      </Text>
    </View>
  );
}

interface CoverBoxProps {
  tone: CoverTone;
  overline: string;
  title: string;
  /**
   * Neither this nor the title is cut, so longer texts wrap and make the box higher.
   */
  text: string;
}

/** The result of the report in a coloured box, with a sign for its tone. */
export function CoverBox({ tone, overline, title, text }: CoverBoxProps) {
  const { accent, surface, edge } = sealTones[tone];
  return (
    <View
      style={{
        ...pulseStyles.row,
        alignItems: 'center',
        gap: 14,
        marginTop: 18,
        padding: 14,
        backgroundColor: surface,
        borderWidth: 1,
        borderColor: edge,
        borderRadius: 12,
      }}
    >
      <Seal tone={tone} />
      <View style={{ flex: 1 }}>
        <Text style={{ ...boldFace, ...sized(6.6), letterSpacing: 1.6, color: accent }}>{overline}</Text>
        <Text style={{ ...boldFace, ...sized(14.5), color: reportCoverColors.white, marginTop: 2 }}>
          {title}
        </Text>
        <Text style={{ ...sized(8.4, 1.45), color: coverColors.boxText, marginTop: 3 }}>{text}</Text>
      </View>
    </View>
  );
}

/** A tick for a good result, else an exclamation mark. */
const Seal = ({ tone }: { tone: CoverTone }) => (
  <Svg viewBox="0 0 36 36" style={{ width: 36, height: 36 }}>
    <Circle cx={18} cy={18} r={18} fill={sealTones[tone].accent} />
    {tone === 'ok' ? (
      // Drawn, since none of the embedded fonts has a tick.
      <Path
        d="M11 18.5 L16 23.5 L25.5 13"
        fill="none"
        stroke={coverColors.sign}
        strokeWidth={3.2}
        strokeLinecap="round"
      />
    ) : (
      <>
        <Path
          d="M18 9.5 L18 20.5"
          fill="none"
          stroke={coverColors.sign}
          strokeWidth={3.4}
          strokeLinecap="round"
        />
        <Circle cx={18} cy={26} r={2} fill={coverColors.sign} />
      </>
    )}
  </Svg>
);

interface CoverFigure {
  /**
   * Also the key of its column, so the labels in one row must differ.
   */
  label: string;
  /**
   * Its count of characters sets its size: '1234,5' has six and gets 20 points, '12.345,6' has
   * eight and gets 17. The unit is not counted.
   */
  value: string;
  unit?: string;
  isHot?: boolean;
}

/** A figure's size in points: a long one is set smaller, or it would reach into the next. */
const sizeFigure = (value: string) => (value.length > 6 ? 17 : 20);

/**
 * The columns are equally wide, so each further figure narrows them all. The unit is nested in the
 * value's text to follow it on the same line.
 */
export function CoverFigures({ figures, hotColor }: { figures: readonly CoverFigure[]; hotColor: string }) {
  return (
    <View
      style={{
        ...pulseStyles.row,
        marginTop: 20,
        paddingTop: 14,
        borderTopWidth: 1,
        borderTopColor: coverColors.rule,
      }}
    >
      {figures.map(({ label, value, unit, isHot }) => (
        <View key={label} style={{ flex: 1 }}>
          <Text style={{ ...boldFace, ...sized(5.8), letterSpacing: 0.9, color: reportCoverColors.muted }}>
            {label}
          </Text>
          <Text
            style={{
              ...boldFace,
              ...sized(sizeFigure(value), 1.1),
              color: isHot ? hotColor : reportCoverColors.white,
            }}
          >
            {value}
            {unit && (
              <Text
                style={{ fontSize: 8, fontWeight: 400, color: reportCoverColors.muted }}
              >{` ${unit}`}</Text>
            )}
          </Text>
        </View>
      ))}
    </View>
  );
}
