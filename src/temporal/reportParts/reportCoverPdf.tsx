import {
  Circle,
  Defs,
  LinearGradient,
  Page,
  Polyline,
  Rect,
  Stop,
  Svg,
  Text,
  View,
} from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { cutToWidth, cutWords, measureText } from '../../print/measureText';
import { a4PortraitSize } from '../../print/paper';
import { Picture } from '../../print/pdf/componentPdf';
import { boldFace, monoFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { reportCoverColors } from './reportBlocksPdf';

/** The dark first page that the deforestation report and the temporal report share. */

const coverColors = {
  ground: '#0B1322',
  /** Towards the foot of the page, where the texts stand. */
  groundBelow: '#070D18',
  note: '#5B6B85',
} as const;

const { W: coverWidth, H: coverHeight } = a4PortraitSize;
const wholeCover = { position: 'absolute', top: 0, left: 0, width: coverWidth, height: coverHeight } as const;
const sideMargin = 44;
/** The width that the cover leaves for its texts. */
export const coverTextWidth = coverWidth - 2 * sideMargin;
/** Where the notes at the foot of the page begin. */
const footTop = 800;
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
  /** Two notes at the foot of the page. The left one is cut where the right one needs the room. */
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
      <View style={{ ...pulseStyles.rowBetween, ...band, top: footTop }}>
        {fitNotes(notes).map((note) => (
          <Text key={note} style={{ ...sized(noteSize), color: coverColors.note }}>
            {note}
          </Text>
        ))}
      </View>
    </Page>
  );
}

const noteSize = 6.6;
const noteGap = 12;

function fitNotes([left, right]: ReportCoverProps['notes']): string[] {
  const font = { size: noteSize };
  return [cutToWidth(left, coverTextWidth - noteGap - measureText(right, font), font), right];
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
          x1={coverWidth / 2}
          x2={coverWidth / 2}
          y1={0.001}
          y2={coverHeight}
        >
          <Stop offset={0} stopColor={coverColors.ground} stopOpacity={above} />
          <Stop offset={0.42} stopColor={coverColors.ground} stopOpacity={middle} />
          <Stop offset={1} stopColor={coverColors.groundBelow} stopOpacity={below} />
        </LinearGradient>
      </Defs>
      <Rect x={0} y={0} width={coverWidth} height={coverHeight} fill="url(#cover-shade)" />
      <Rect x={0} y={0} width={coverWidth} height={4} fill={pulsePalette.brand} />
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
      {cutWords(title, coverTextWidth, { size, bold: true })}
    </Text>
  );
}

/** The title's size in points: a long name is set smaller. */
function coverTitleSize(title: string): number {
  if (title.length > 40) return 22;
  return title.length > 26 ? 27 : 32;
}

function ProductMark() {
  return (
    <Svg viewBox="0 0 26 26" style={{ width: 26, height: 26 }}>
      <Rect x={0} y={0} width={26} height={26} rx={6} fill={pulsePalette.brand} />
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
