/*
 * Lays out one picture of an observation as a card: the picture on the left, its facts and an
 * enlarged detail in a column on the right. SceneCard first settles whether the scene has an image
 * and which parts of the ground to show, then passes the same outlines and year colour to
 * EvidencePicture for both the main view and the detail. EvidencePicture turns the chosen frame
 * into a projection and uses it for picture and outlines alike, which keeps them aligned. Without
 * an image a placeholder takes the picture's place, while the facts are still printed from
 * whatever the scene record holds.
 */
import { Circle, G, Path, Rect, Svg, Text, View } from '@react-pdf/renderer';
import type { FeatureGeometry, LonLatRing } from '../../../core/earth/publicFeature';
import { prodesYearColor } from '../../../core/prodesYears';
import type { LonLatBox } from '../../../core/records';
import { trimOrEmpty } from '../../../core/texts';
import { Picture } from '../../../print/pdf/componentPdf';
import { boldFace, monoFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { figureProjection, ringsPath } from '../../reportParts/mapFrame';
import { placePicture } from '../../reportParts/propertyMapPdf';
import { overlay, reportCardWidth, type SizedProps } from '../../reportParts/reportBlocksPdf';
import { formatReportDate } from '../../reportParts/reportDate';
import {
  type AttachedScene,
  formatFileSize,
  groupDigest,
  hasAttachedImage,
  integrityLine,
  sceneMetadataLine,
  sceneSourceLine,
} from '../sceneTexts';
import type { ObservationEvidence, SceneEvidence } from '../temporalReportInput';
import { findDetailFrame, findPropertyFrame } from './evidenceFrames';
import { FittedText } from './temporalPartsPdf';

const c = pulsePalette;
const gap = 12;
/**
 * The ratio of these sides, 325 / 244 or about 1.33, is also given to findPropertyFrame, so the
 * ground that is asked for has the shape of the box it is drawn in.
 */
const pictureSize = { width: 325, height: 244 };
/** The column beside a picture, with its facts and a detail of it. */
const asideWidth = reportCardWidth - pictureSize.width - gap;
/**
 * Takes the whole width of the aside, so its ratio changes with pictureSize and gap. That ratio is
 * passed on to findDetailFrame.
 */
const detailSize = { width: asideWidth, height: 108 };
const smallLabel = { ...boldFace, ...sized(7, 1.2), letterSpacing: 0.7, color: c.muted } as const;

interface SceneCardProps {
  side: 'ANTES' | 'DEPOIS';
  scene: SceneEvidence | undefined;
  observation: ObservationEvidence;
  property: FeatureGeometry;
}

/** One picture of a pair, with its source, its file and whether that is still the one that was attached. */
export function SceneCard({ side, scene, observation: { outlines = [], year }, property }: SceneCardProps) {
  // Narrows the scene to one with an image, as EvidencePicture needs a dataUrl. The original scene
  // is kept too, because its facts are printed even when no image is attached.
  const attached = hasAttachedImage(scene) ? scene : undefined;
  // The part of the ground for the large picture. When this is undefined, EvidencePicture falls
  // back to the whole box of the scene.
  const frame = findPropertyFrame(scene?.box, property, pictureSize.width / pictureSize.height);
  // Gets the frame of the large picture as well as the outlines, since the detail is chosen in
  // relation to what is already shown. An undefined result leaves the detail out of the card.
  const detail = findDetailFrame(
    { picture: scene?.box, shown: frame },
    outlines,
    detailSize.width / detailSize.height,
  );
  // Shared by the large picture and the detail, so both draw the same outlines in the colour of
  // the observation's year.
  const drawing = { outlines, color: prodesYearColor(year) };
  // With wrap off, a card that doesn't fit moves to the next page as a whole instead of being cut
  // through the picture. The automatic top margin in the aside pushes the detail down to the foot
  // of the column.
  return (
    <View wrap={false} style={{ ...pulseStyles.row, gap, marginBottom: 10 }}>
      {attached ? (
        <EvidencePicture scene={attached} {...drawing} frame={frame} {...pictureSize} />
      ) : (
        <NoPicture />
      )}
      <View style={{ width: asideWidth }}>
        <View style={{ ...pulseStyles.rowBetween, marginBottom: 3 }}>
          <Text style={{ ...smallLabel, ...sized(9, 1.2), color: c.ink }}>{side}</Text>
          <Text style={{ ...smallLabel, color: attached ? c.ok : c.warn }}>
            {attached ? 'ANEXADA' : 'NÃO ANEXADA'}
          </Text>
        </View>
        <SceneFacts scene={scene} />
        {attached && detail && (
          <View style={{ marginTop: 'auto' }}>
            <Text style={{ ...smallLabel, marginVertical: 3 }}>DETALHE DO CONTORNO</Text>
            <EvidencePicture scene={attached} {...drawing} frame={detail} {...detailSize} />
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * Keeps the full picture width so that the facts stay in their column, but is 90 high instead of
 * 244. It reads pictureBackground, which is declared further down; that works because the body
 * runs at rendering, after the module has loaded.
 */
const NoPicture = () => (
  <View
    style={{
      width: pictureSize.width,
      height: 90,
      borderRadius: 6,
      backgroundColor: pictureBackground,
      alignItems: 'center',
      justifyContent: 'center',
    }}
  >
    <PicturePictogram width={34} />
    <Text style={{ ...smallLabel, marginTop: 4 }}>EVIDÊNCIA NÃO ANEXADA</Text>
  </View>
);

function SceneFacts({ scene }: { scene: SceneEvidence | undefined }) {
  const fileName = trimOrEmpty(scene?.fileName);
  // Has to be an empty string when there is no size: the template below would print an undefined
  // value as a word. With a name but no size, the line ends after the name; with a size but no
  // name, it says that the name wasn't given.
  const fileSize = formatFileSize(scene?.fileSize);
  const digest = groupDigest(scene?.sha256);
  // An empty result leaves the line out. The danger colour is kept for the 'mismatch' state; other
  // results are printed in the muted one.
  const integrity = integrityLine(scene);
  // Common props of the two small lines, the metadata and the file, which share one width, font
  // and colour.
  const small = { width: asideWidth, font: sized(6.6), style: { color: c.muted } };
  return (
    <>
      <Text style={{ ...boldFace, ...sized(8), color: c.ink }}>
        {`Aquisição: ${formatReportDate(scene?.acquiredAt)}`}
      </Text>
      <FittedText width={asideWidth} font={sized(7.2)}>
        {sceneSourceLine(scene)}
      </FittedText>
      <FittedText {...small}>{sceneMetadataLine(scene)}</FittedText>
      {(fileName || fileSize) && (
        <FittedText {...small}>
          {`Arquivo: ${fileName || 'nome não informado'}${fileSize && ` · ${fileSize}`}`}
        </FittedText>
      )}
      {digest && (
        <Text style={{ ...monoFace, ...sized(5.6, 1.25), color: c.muted }}>{`SHA-256: ${digest}`}</Text>
      )}
      {integrity && (
        <Text
          style={{ ...boldFace, ...sized(6.6), color: scene?.integrity === 'mismatch' ? c.danger : c.muted }}
        >
          {integrity}
        </Text>
      )}
    </>
  );
}

export const pictureBackground = '#E9EEF5';

/**
 * Width and height come from SizedProps and set both the clipping box and the scale of the
 * projection.
 */
interface EvidencePictureProps extends SizedProps {
  scene: AttachedScene;
  /**
   * One entry for each polygon, and within it one for each of its rings.
   */
  outlines: readonly (readonly LonLatRing[])[];
  color: string;
  /** The part of the ground to show; the whole picture if undefined. */
  frame?: LonLatBox;
}

/** A picture with the polygons drawn over it. If its place on earth is unknown, it is shown without them. */
export function EvidencePicture({ scene, outlines, color, frame, width, height }: EvidencePictureProps) {
  const { box, dataUrl } = scene;
  const place = {
    width,
    height,
    borderRadius: 6,
    overflow: 'hidden',
    backgroundColor: pictureBackground,
  } as const;
  // Without a box there is nothing to project against, so neither frame nor outlines can be used.
  // The image is fitted whole with 'contain', which keeps its proportions and may leave background
  // at the edges.
  if (!box) {
    return (
      <View style={place}>
        <Picture src={dataUrl} style={{ width, height, objectFit: 'contain' }} />
      </View>
    );
  }
  // Picture and outlines must both go through this one projection. With separate ones, the
  // outlines would drift from the ground they mark.
  const projection = figureProjection(frame ?? box, width, height);
  // Flattening by one level turns the polygons into a plain list of rings. As the path is stroked
  // and never filled, an inner ring simply shows as another line.
  const path = ringsPath(outlines.flat(), projection);
  // The picture is placed by its whole box and may reach beyond the view, whose hidden overflow
  // crops it to the frame. It is stretched with 'fill' so that its edges meet the projected box.
  // The path is drawn twice: white at 3, then the colour at 1.5, which leaves a white rim of 0.75
  // on each side and keeps the line visible on dark and light ground.
  return (
    <View style={place}>
      <Picture src={dataUrl} style={{ ...placePicture(box, projection), objectFit: 'fill' }} />
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
        {path && (
          <G>
            <Path d={path} fill="none" stroke="#FFFFFF" strokeWidth={3} strokeLinejoin="round" />
            <Path d={path} fill="none" stroke={color} strokeWidth={1.5} strokeLinejoin="round" />
          </G>
        )}
      </Svg>
    </View>
  );
}

/** Shown in place of a missing picture. */
export function PicturePictogram({ width }: { width: number }) {
  // The factor 0.75 is the ratio of the 40 by 30 view box, so the drawing fills its space: a width
  // of 34 gives a height of 25.5, and 72 gives 54.
  return (
    <Svg viewBox="0 0 40 30" style={{ width, height: width * 0.75 }}>
      <Rect x={1} y={1} width={38} height={28} rx={4} fill="none" stroke="#94A3B8" strokeWidth={1.6} />
      <Circle cx={29} cy={9} r={3} fill="#CBD5E1" />
      <Path
        d="M4 25 L14 13 L21 20 L27 15 L36 25"
        fill="none"
        stroke="#94A3B8"
        strokeWidth={1.6}
        strokeLinejoin="round"
      />
    </Svg>
  );
}
