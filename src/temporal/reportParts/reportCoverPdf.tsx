import {
  Circle,
  Defs,
  LinearGradient,
  Page,
  Path,
  Polyline,
  Rect,
  Stop,
  Svg,
  Text,
  View,
} from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { Picture } from '../../print/componentPdf';
import { a4PortraitSize } from '../../print/pageUtils';
import {
  boldFace,
  cutToWidth,
  cutWords,
  monoFace,
  pulsePalette,
  pulseStyles,
  sized,
} from '../../print/pulseKit';
import { breakLongWords } from './breakLongWords';
import { reportCoverColors } from './reportBlocksPdf';
import type { ReportProperty } from './reportProperty';

/** The dark first page that the deforestation report and the temporal report share. */

const c = pulsePalette;

const coverColors = {
  ground: '#0B1322',
  /** Towards the foot of the page, where the texts stand. */
  groundBelow: '#070D18',
  chipEdge: '#33415C',
  chipText: '#D7E1F2',
  boxText: '#C9D4E6',
  rule: '#22304A',
  note: '#5B6B85',
} as const;

type CoverTone = 'danger' | 'warn' | 'ok';

const sealTones: Record<CoverTone, { accent: string; surface: string; edge: string }> = {
  danger: { accent: '#F87171', surface: '#2A1215', edge: '#7F1D1D' },
  warn: { accent: '#FBBF24', surface: '#2A2210', edge: '#92400E' },
  ok: { accent: '#34D399', surface: '#0E241C', edge: '#065F46' },
};

const { W: coverWidth, H: coverHeight } = a4PortraitSize;
const wholeCover = { position: 'absolute', top: 0, left: 0, width: coverWidth, height: coverHeight } as const;
const sideMargin = 44;
const band = { position: 'absolute', left: sideMargin, right: sideMargin } as const;

interface ReportCoverProps {
  /** A data URL; without a picture the page is a plain dark gradient. */
  picture?: string;
  reportNumber: string;
  issuedOn: string;
  /** The height at which the title begins, from the page's top. */
  top: number;
  kind: string;
  /** A line under the kind of report. */
  subtitle?: string;
  title: string;
  /** Two notes at the foot of the page, left and right. */
  notes: readonly [string, string];
  children: ReactNode;
}

export function ReportCover({
  picture,
  reportNumber,
  issuedOn,
  top,
  kind,
  subtitle,
  title,
  notes,
  children,
}: ReportCoverProps) {
  return (
    <Page
      size="A4"
      wrap={false}
      style={{ backgroundColor: coverColors.ground, fontFamily: 'Arial', ...sized(8) }}
    >
      {/* A page with `wrap={false}` is only as high as its content: this makes it a whole one. */}
      <View style={{ height: coverHeight }} />
      {picture && <Picture src={picture} style={{ ...wholeCover, objectFit: 'fill' }} />}
      <CoverShade hasPicture={Boolean(picture)} />
      <CoverHead reportNumber={reportNumber} issuedOn={issuedOn} />
      <View style={{ ...band, top }}>
        <Text style={{ ...boldFace, ...sized(8.5), letterSpacing: 2.6, color: reportCoverColors.gold }}>
          {kind}
        </Text>
        {subtitle && (
          <Text style={{ ...sized(8), letterSpacing: 1.2, color: reportCoverColors.muted, marginTop: 5 }}>
            {subtitle}
          </Text>
        )}
        <CoverTitle>{title}</CoverTitle>
        {children}
      </View>
      <View style={{ ...pulseStyles.rowBetween, ...band, top: 800 }}>
        {notes.map((note) => (
          <Text key={note} style={{ ...sized(6.6), color: coverColors.note }}>
            {note}
          </Text>
        ))}
      </View>
    </Page>
  );
}

/** Darkens the picture so that texts can be read on it, least where the ground is to be seen. */
function CoverShade({ hasPicture }: { hasPicture: boolean }) {
  const [above, middle, below] = hasPicture ? [0.62, 0.4, 0.97] : [1, 1, 1];
  return (
    <Svg viewBox={`0 0 ${coverWidth} ${coverHeight}`} style={wholeCover}>
      <Defs>
        {/* Not from 0, which the renderer takes for 1. */}
        <LinearGradient
          id="cover-shade"
          gradientUnits="userSpaceOnUse"
          x1={300}
          x2={300}
          y1={0.001}
          y2={coverHeight}
        >
          <Stop offset={0} stopColor={coverColors.ground} stopOpacity={above} />
          <Stop offset={0.42} stopColor={coverColors.ground} stopOpacity={middle} />
          <Stop offset={1} stopColor={coverColors.groundBelow} stopOpacity={below} />
        </LinearGradient>
      </Defs>
      <Rect x={0} y={0} width={coverWidth} height={coverHeight} fill="url(#cover-shade)" />
      <Rect x={0} y={0} width={coverWidth} height={4} fill={c.brand} />
    </Svg>
  );
}

/** The program's name, and the report's number and date. */
const CoverHead = ({ reportNumber, issuedOn }: Pick<ReportCoverProps, 'reportNumber' | 'issuedOn'>) => (
  <View style={{ ...pulseStyles.rowBetween, ...band, top: 34 }}>
    <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 8 }}>
      <ProductMark />
      <View>
        <Text style={{ ...boldFace, ...sized(11), letterSpacing: 2.2, color: reportCoverColors.white }}>
          VELUNOR
        </Text>
        <Text style={{ ...sized(6), letterSpacing: 1.6, color: reportCoverColors.muted }}>
          INTELIGÊNCIA TERRITORIAL
        </Text>
      </View>
    </View>
    <View style={{ alignItems: 'flex-end' }}>
      <Text style={{ ...monoFace, fontWeight: 700, ...sized(8.5), color: reportCoverColors.gold }}>
        {reportNumber}
      </Text>
      <Text style={{ ...sized(7), color: reportCoverColors.muted }}>{`Emitido em ${issuedOn}`}</Text>
    </View>
  </View>
);

/** The title's size in points: a long name is set smaller. */
export function coverTitleSize(title: string): number {
  if (title.length > 40) return 22;
  return title.length > 26 ? 27 : 32;
}

function CoverTitle({ children: title }: { children: string }) {
  const size = coverTitleSize(title);
  return (
    <Text
      style={{
        ...boldFace,
        ...sized(size, 1.04),
        color: reportCoverColors.white,
        marginTop: 10,
        maxLines: 4,
        textOverflow: 'ellipsis',
      }}
    >
      {cutWords(title, coverWidth - 2 * sideMargin, { size, bold: true })}
    </Text>
  );
}

interface CoverChipsProps {
  property: ReportProperty;
  /** Where the perimeter comes from. */
  source: string;
}

export function CoverChips({ property: { code, municipio, uf }, source }: CoverChipsProps) {
  const place = [municipio, uf].filter(Boolean).join(' — ');
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap', gap: 7, marginTop: 12 }}>
      {place !== '' && <CoverChip>{cutToWidth(place, 300, { size: 8 })}</CoverChip>}
      {code !== '' && (
        <CoverChip mono>{breakLongWords(code, coverWidth - 110, { size: 7.5, mono: true })}</CoverChip>
      )}
      <CoverChip>{cutToWidth(source, 300, { size: 8 })}</CoverChip>
    </View>
  );
}

function ProductMark() {
  return (
    <Svg viewBox="0 0 26 26" style={{ width: 26, height: 26 }}>
      <Rect x={0} y={0} width={26} height={26} rx={6} fill={c.brand} />
      <Polyline
        points="5.5,17 10.5,10 14.8,14.6 20.5,7"
        fill="none"
        stroke={reportCoverColors.white}
        strokeWidth={1.9}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Circle cx={20.5} cy={7} r={1.9} fill={reportCoverColors.white} />
    </Svg>
  );
}

function CoverChip({ mono, children }: { mono?: boolean; children: string }) {
  return (
    <View
      style={{
        borderWidth: 1,
        borderColor: coverColors.chipEdge,
        borderRadius: 7,
        paddingHorizontal: 8,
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
        stroke={coverColors.ground}
        strokeWidth={3.2}
        strokeLinecap="round"
      />
    ) : (
      <>
        <Path
          d="M18 9.5 L18 20.5"
          fill="none"
          stroke={coverColors.ground}
          strokeWidth={3.4}
          strokeLinecap="round"
        />
        <Circle cx={18} cy={26} r={2} fill={coverColors.ground} />
      </>
    )}
  </Svg>
);

interface CoverFigure {
  label: string;
  value: string;
  unit?: string;
  isHot?: boolean;
}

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
              ...sized(value.length > 6 ? 17 : 20, 1.1),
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
