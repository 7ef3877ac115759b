/*
 * Shows the soil's texture as a ring of clay, silt and sand beside a legend with bars, then the
 * name of the texture class and, where known, the soil group. The raw sample is first turned into
 * a texture, and the card treats a sample that yields none like a source that never answered. Ring
 * and legend walk the same list of fractions and share one set of colours, so they match in order
 * and look.
 */
import { Path, Svg, Text, View } from '@react-pdf/renderer';
import { arcPath } from '../../../core/geometry/segment';
import { cutToWidth } from '../../../print/measureText';
import {
  boldFace,
  formatFixed,
  pulsePalette as palette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../../print/pulseKit';
import type { SoilSample } from '../../sources/soil';
import type { DossierSourceBlock } from '../farmDossier';
import {
  classifySoilTexture,
  nameSoilGroup,
  readSoilFractions,
  type SoilTexture,
  soilFractionNames,
} from '../soilTexture';
import {
  Bar,
  type CardProps,
  ChartFigure,
  cardRoom,
  DossierCard,
  SourceFootnote,
  sideCardWidth,
} from './dossierCardPdf';

/**
 * The keys are those of the texture's fractions, by which both ring and legend look a colour up.
 */
const fractionColors = { clay: palette.soilClay, silt: palette.soilSilt, sand: palette.soilSand };

export function SoilCard({ block, missing }: CardProps<'solo'>) {
  return (
    <DossierCard
      icon="solo"
      title="SOLO"
      style={{ width: sideCardWidth }}
      block={readSoil(block)}
      missing={missing}
    >
      {({ data: { sample, texture }, fetchedAt }) => (
        <>
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 8 }}>
            <SoilTextureDonut texture={texture} />
            <Legend texture={texture} />
          </View>
          <View style={pulseStyles.divider} />
          <Text style={pulseStyles.statement}>{texture.classe}</Text>
          {sample.wrb && (
            <View style={{ marginTop: 4 }}>
              <GroupChip wrb={sample.wrb} probability={sample.wrbProbabilidade} />
            </View>
          )}
          <SourceFootnote
            text="SoilGrids 0–5 cm — não substitui análise de laboratório."
            fetchedAt={fetchedAt}
          />
        </>
      )}
    </DossierCard>
  );
}

/** An answer without a texture tells as little as none. */
function readSoil(
  block: DossierSourceBlock<SoilSample>,
): DossierSourceBlock<{ sample: SoilSample; texture: SoilTexture }> {
  // A missing block or a texture that can't be classified comes out falsy here, and DossierCard
  // then prints its missing text. Otherwise the sample travels on with its texture, and the day of
  // the answer is kept for the footnote.
  const texture = block && classifySoilTexture(readSoilFractions(block.data));
  return texture && { data: { sample: block.data, texture }, fetchedAt: block.fetchedAt };
}

/** What a chip takes of its width beside the text. */
const chipRoom = 26;

function GroupChip({ wrb, probability }: { wrb: string; probability: number | null }) {
  const name = nameSoilGroup(wrb).toUpperCase();
  // Compared with null and not just tested, so that a probability of 0 is still printed.
  const text = probability === null ? name : `${name} · ${probability}%`;
  const font = { size: 6.5, bold: true, letterSpacing: 0.8 };
  // 175 points of card less 26 for its edge and padding and 26 for the chip leave 123 for the
  // text. The cut only holds while ToneChip draws in the font given here.
  return <ToneChip tone="info" label={cutToWidth(text, sideCardWidth - cardRoom - chipRoom, font)} />;
}

const legendStyles = {
  swatch: { width: 6, height: 6, borderRadius: 1.5 },
  name: { ...sized(7.5), color: palette.body },
  percent: { ...boldFace, ...sized(7.5), color: palette.ink },
} as const;

function Legend({ texture }: { texture: SoilTexture }) {
  // Beside the ring, 149 - 82 - 8 = 59 points are left, which the bars of 49 have to stay within.
  return (
    <View style={{ flex: 1, gap: 5 }}>
      {soilFractionNames.map(([fraction, name]) => {
        // Each percentage is rounded by itself, so the printed ones needn't add up to 100: 33.4,
        // 33.3 and 33.3 print as 33 three times. The bar uses the unrounded value.
        const [percent, color] = [texture[fraction], fractionColors[fraction]];
        return (
          <View key={fraction}>
            <View style={pulseStyles.rowBetween}>
              <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 3 }}>
                <View style={{ ...legendStyles.swatch, backgroundColor: color }} />
                <Text style={legendStyles.name}>{name}</Text>
              </View>
              <Text style={legendStyles.percent}>{`${formatFixed(percent, 0)}%`}</Text>
            </View>
            <Bar width={49} height={3} share={percent / 100} color={color} />
          </View>
        );
      })}
    </View>
  );
}

/**
 * Half the stroke lies outside the radius: the ring reaches 37.5 of the 41 points to the edge and
 * leaves a hole 53 wide for the figure.
 */
const donut = { width: 82, middle: 41, radius: 32, strokeWidth: 11 };
/** Degrees left free on either side of a share. */
const arcGap = 2;

export function SoilTextureDonut({ texture }: { texture: SoilTexture }) {
  const toDegrees = (percent: number) => (percent / 100) * 360;
  // Each share starts where the one before it ends, clay at the top. With 25% clay, 25% silt and
  // 50% sand the starts are 0, 90 and 180 degrees.
  const starts = { clay: 0, silt: toDegrees(texture.clay), sand: toDegrees(texture.clay + texture.silt) };
  const { width, middle, radius, strokeWidth } = donut;
  return (
    <View style={{ width, height: width }}>
      <Svg viewBox={`0 0 ${width} ${width}`} style={{ width, height: width }}>
        {soilFractionNames.map(([fraction]) => {
          // A whole circle has no ends to draw an arc between.
          const sweep = Math.min(toDegrees(texture[fraction]), 359);
          // Less than one degree, about 0.28%, gets no arc; the legend still lists the fraction.
          if (sweep < 1) return null;
          const [from, to] = [starts[fraction] + arcGap, starts[fraction] + sweep - arcGap];
          return (
            <Path
              key={fraction}
              d={arcPath(middle, middle, radius, from, to)}
              fill="none"
              stroke={fractionColors[fraction]}
              strokeWidth={strokeWidth}
            />
          );
        })}
      </Svg>
      <ChartFigure
        value={`${formatFixed(texture.clay, 0)}%`}
        size={13}
        color={palette.ink}
        caption="ARGILA"
        top={30}
      />
    </View>
  );
}
