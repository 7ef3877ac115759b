/*
 * Paints a gradient band across the top of the first page and sets a logo line, the farm's heading
 * and a row of chips on it. Band and text are both placed absolutely, so neither pushes the page's
 * other content down. The heading, the source and the code are measured with the size they are
 * drawn in: the heading to find a size that fits, the other two to be cut to a fixed width.
 */
import { Circle, Defs, LinearGradient, Path, Rect, Stop, Svg, Text, View } from '@react-pdf/renderer';
import { cutToWidth, cutWords, measureText } from '../../../print/measureText';
import { a4PortraitSize } from '../../../print/paper';
import { boldFace, monoFace, pulsePalette as palette, pulseStyles, sized } from '../../../print/pulseKit';
import type { FarmDossierInput } from '../farmDossier';
import { contentWidth } from './dossierCardPdf';

interface CoverProps {
  input: FarmDossierInput;
  /**
   * Arrives in capitals and with a general wording where the farm has no title, so it is measured
   * here just as it is drawn.
   */
  heading: string;
  issuedOn: string;
}

/** The dark band over the first page: the farm's name, its code, and where it was found. */
export function DossierCover({ input: { codigo, fonteCamada }, heading, issuedOn }: CoverProps) {
  // The band has to come first: what follows it is painted over it. With 40 points left on either
  // side, 515 of content make up the 595 of an A4 page.
  return (
    <>
      <Band />
      <View style={{ position: 'absolute', top: 20, left: 40, width: contentWidth }}>
        <View style={pulseStyles.rowBetween}>
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 7 }}>
            <Logo />
            <Text style={{ ...pulseStyles.overline, color: palette.heroMuted }}>
              VELUNOR · RELATÓRIO DA FAZENDA
            </Text>
          </View>
          <Text style={{ ...sized(6.5), color: palette.heroMuted }}>{`Emitido em ${issuedOn}`}</Text>
        </View>
        <Heading text={heading} />
        <View style={{ ...pulseStyles.row, gap: 6, marginTop: 8 }}>
          <CodeChip code={codigo} />
          <TextChip text={cutToWidth(fonteCamada, longestSource, { size: textChipSize })} />
          <TextChip text="DADOS PÚBLICOS OFICIAIS" />
        </View>
      </View>
    </>
  );
}

/**
 * Gives both the viewBox and the drawn size, so a unit inside the drawing is one point; the
 * gradient runs from corner to corner in the same units.
 */
const band = { width: a4PortraitSize.W, height: 150 };

function Band() {
  const { width, height } = band;
  const lightSpot = { fill: '#ffffff', fillOpacity: 0.03 };
  return (
    <Svg viewBox={`0 0 ${width} ${height}`} style={{ position: 'absolute', top: 0, left: 0, ...band }}>
      <Defs>
        <LinearGradient id="band" gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={width} y2={height}>
          <Stop offset="0" stopColor={palette.heroA} />
          <Stop offset="1" stopColor={palette.heroB} />
        </LinearGradient>
      </Defs>
      <Rect x={0} y={0} width={width} height={height} fill="url(#band)" />
      <Circle cx={560} cy={-40} r={180} {...lightSpot} />
      <Circle cx={620} cy={90} r={110} {...lightSpot} />
    </Svg>
  );
}

const Logo = () => (
  <Svg viewBox="0 0 22 22" style={{ width: 22, height: 22 }}>
    <Rect x={0} y={0} width={22} height={22} rx={5} fill={palette.brand} />
    <Path
      d="M4.5 14.5 L9 8.5 L12.5 12.5 L17.5 6"
      fill="none"
      stroke="#ffffff"
      strokeWidth={1.6}
      strokeLinecap="round"
    />
    <Circle cx={17.5} cy={6} r={1.6} fill="#ffffff" />
  </Svg>
);

/**
 * The heading is judged against 511 points though its box has 515, so a line that just passes
 * still has 4 to spare.
 */
const headingRoom = contentWidth - 4;
const headingFont = { bold: true, letterSpacing: 0.2 };

/** A name too long for its line gets two smaller ones: a bank has to read it whole. */
function Heading({ text }: { text: string }) {
  // The character count only proposes a size; the measured width decides. A name of 40 characters
  // is tried at 17 and, if wider than 511 points, set at 11.5 on up to two lines.
  const oneLineSize = pickHeadingSize(text);
  const isLong = measureText(text, { ...headingFont, size: oneLineSize }) > headingRoom;
  const size = isLong ? 11.5 : oneLineSize;
  const lines = isLong
    ? ({ ...sized(size, 1.1), marginTop: 10, maxLines: 2, textOverflow: 'ellipsis' } as const)
    : { ...sized(size, 1), marginTop: 14 };
  return (
    <Text style={{ ...boldFace, letterSpacing: headingFont.letterSpacing, color: '#ffffff', ...lines }}>
      {cutWords(text, headingRoom, { ...headingFont, size })}
    </Text>
  );
}

/** By the number of characters. */
function pickHeadingSize({ length }: string): number {
  if (length <= 28) return 22;
  return length <= 44 ? 17 : 14;
}

const chipStyles = {
  frame: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderWidth: 1,
    borderColor: palette.heroChipBorder,
    borderRadius: 8,
    backgroundColor: palette.heroChipBg,
  },
  color: { color: palette.heroChipText },
} as const;

const textChipSize = 6.5;
/**
 * Text only; padding and border add 18. With the code's 200 + 18 and two gaps of 6, that leaves
 * 117 of the 515 points for the last chip.
 */
const longestSource = 150;

function TextChip({ text }: { text: string }) {
  if (!text) return null;
  return (
    <View style={chipStyles.frame}>
      <Text style={{ ...sized(textChipSize), ...chipStyles.color }}>{text}</Text>
    </View>
  );
}

/** Holds the longest code whole, the CAR's 43 characters: the registry can't be asked for a part of it. */
const longestCode = 200;

function CodeChip({ code }: { code: string }) {
  // Without this an empty code would still draw its frame.
  if (!code) return null;
  return (
    <View style={chipStyles.frame}>
      <Text style={{ ...monoFace, ...sized(7), ...chipStyles.color }}>
        {cutToWidth(code, longestCode, { size: 7, mono: true })}
      </Text>
    </View>
  );
}
