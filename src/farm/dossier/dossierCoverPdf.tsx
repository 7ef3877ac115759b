/*
 * Paints a gradient 150 units high across the page and lays the brand line, the heading and a row
 * of chips over it. Both layers are placed absolutely, so they take no room in the page's flow and
 * push nothing down. The heading is fitted in two steps, first by its number of characters and
 * then by its measured width, while chip texts are cut to fixed widths.
 */
import { Circle, Defs, LinearGradient, Path, Rect, Stop, Svg, Text, View } from '@react-pdf/renderer';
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
import { measureText } from '../../print/sheetText';
import { contentWidth } from './dossierPartsPdf';
import type { FarmDossierInput } from './farmDossier';

/** The dark band over the first page: the farm's name, its code, and where it was found. */

const c = pulsePalette;

/**
 * Must stay in ascending order, as the first match wins: 28 characters get size 22, 29 get 17, and
 * 45 get 14. The endless last entry is what makes the non-null assertion in Heading hold.
 */
const headingSizes = [
  { longest: 28, size: 22 },
  { longest: 44, size: 17 },
  { longest: Number.POSITIVE_INFINITY, size: 14 },
];

/** A name too long for its line gets two smaller ones: a bank has to read it whole. */
function Heading({ text }: { text: string }) {
  // 511 points, 4 less than the box the text stands in, as a margin between measuring and layout.
  const width = contentWidth - 4;
  const { size } = headingSizes.find(({ longest }) => text.length <= longest)!;
  // Letter spacing and weight have to equal those of the style below, or the measured width is not
  // the printed one.
  const isLong = measureText(text, { size, bold: true, letterSpacing: 0.2 }) > width;
  // The size drawn and the size used for breaking words come from this one object, so the breaks
  // fit the text as printed.
  const font = { size: isLong ? 11.5 : size, bold: true, letterSpacing: 0.2 };
  return (
    <Text
      style={{
        ...boldFace,
        ...sized(font.size, isLong ? 1.1 : 1),
        letterSpacing: 0.2,
        color: '#ffffff',
        marginTop: isLong ? 10 : 14,
        ...(isLong && { maxLines: 2, textOverflow: 'ellipsis' }),
      }}
    >
      {cutWords(text, width, font)}
    </Text>
  );
}

interface CoverProps {
  input: FarmDossierInput;
  heading: string;
  issuedOn: string;
}

export function DossierCover({ input: { codigo, fonteCamada }, heading, issuedOn }: CoverProps) {
  const small = { ...sized(6.5), color: c.heroChipText };
  // The size given to cutToWidth has to match the chip's own style. Chips left without text are
  // dropped, so a farm with no code shows no empty pill. The text is also the React key, so two
  // chips should not read the same.
  const chips = [
    // Whole, or the registry can't be asked for it: the longest are the CAR's 43 characters.
    {
      text: cutToWidth(codigo, 200, { size: 7, mono: true }),
      style: { ...monoFace, ...sized(7), color: c.heroChipText },
    },
    { text: cutToWidth(fonteCamada, 150, { size: 6.5 }), style: small },
    { text: 'DADOS PÚBLICOS OFICIAIS', style: small },
  ].filter(({ text }) => text);
  const { W: width } = a4PortraitSize;
  const band = { position: 'absolute', top: 0, left: 0, width, height: 150 } as const;
  // The gradient comes first because later elements are painted over earlier ones. Its viewBox has
  // the same width and height as its style, so nothing is stretched; the two faint circles hang
  // over the edges on purpose of their centres and radii.
  return (
    <>
      <Svg viewBox={`0 0 ${width} 150`} style={band}>
        <Defs>
          <LinearGradient id="band" gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={width} y2={150}>
            <Stop offset="0" stopColor={c.heroA} />
            <Stop offset="1" stopColor={c.heroB} />
          </LinearGradient>
        </Defs>
        <Rect x={0} y={0} width={width} height={150} fill="url(#band)" />
        <Circle cx={560} cy={-40} r={180} fill="#ffffff" fillOpacity={0.03} />
        <Circle cx={620} cy={90} r={110} fill="#ffffff" fillOpacity={0.03} />
      </Svg>
      <View style={{ position: 'absolute', top: 20, left: 40, width: contentWidth }}>
        <View style={pulseStyles.rowBetween}>
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 7 }}>
            <Svg viewBox="0 0 22 22" style={{ width: 22, height: 22 }}>
              <Rect x={0} y={0} width={22} height={22} rx={5} fill={c.brand} />
              <Path
                d="M4.5 14.5 L9 8.5 L12.5 12.5 L17.5 6"
                fill="none"
                stroke="#ffffff"
                strokeWidth={1.6}
                strokeLinecap="round"
              />
              <Circle cx={17.5} cy={6} r={1.6} fill="#ffffff" />
            </Svg>
            <Text style={{ ...pulseStyles.overline, color: c.heroMuted }}>
              VELUNOR · RELATÓRIO DA FAZENDA
            </Text>
          </View>
          <Text style={{ ...sized(6.5), color: c.heroMuted }}>{`Emitido em ${issuedOn}`}</Text>
        </View>
        <Heading text={heading} />
        <View style={{ ...pulseStyles.row, gap: 6, marginTop: 8 }}>
          {chips.map(({ text, style }) => (
            <View
              key={text}
              style={{
                paddingHorizontal: 8,
                paddingVertical: 3,
                borderWidth: 1,
                borderColor: c.heroChipBorder,
                borderRadius: 8,
                backgroundColor: c.heroChipBg,
              }}
            >
              <Text style={style}>{text}</Text>
            </View>
          ))}
        </View>
      </View>
    </>
  );
}
