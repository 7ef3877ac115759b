/*
 * Draws an attached picture in the PDF at a fixed size, with the outlines of the findings over it,
 * and a pictogram for a place without a picture. Picture and outlines go through one projection,
 * which keeps them aligned whatever part of the ground is shown.
 */
import { Circle, G, Path, Rect, Svg, View } from '@react-pdf/renderer';
import type { LonLatRing } from '../../../core/publicFeature';
import type { LonLatBox } from '../../../core/webMercator';
import { Picture } from '../../../print/pdf/componentPdf';
import { overlay, type SizedProps } from '../../reportParts/charts/figurePartsPdf';
import { figureProjection, ringsPath } from '../../reportParts/mapFrame';
import { placePicture } from '../../reportParts/propertyMapPdf';
import type { AttachedScene } from '../sceneTexts';

/**
 * Seen wherever the picture doesn't fill its place.
 */
export const pictureBackground = '#E9EEF5';

interface EvidencePictureProps extends SizedProps {
  scene: AttachedScene;
  /**
   * One entry for each polygon, itself a list of rings.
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
  // Without a known box nothing can be projected, so the picture is fitted in whole and its
  // proportions are kept.
  if (!box) {
    return (
      <View style={place}>
        <Picture src={dataUrl} style={{ width, height, objectFit: 'contain' }} />
      </View>
    );
  }
  // The picture is placed by its own box, not by the frame. With a smaller frame it becomes larger
  // than the view, which cuts off the rest.
  const projection = figureProjection(frame ?? box, width, height);
  // All rings form one path. It is drawn twice, white at 3 and coloured at 1.5, which leaves a
  // white edge of 0.75 on both sides and keeps the line visible on any ground.
  const path = ringsPath(outlines.flat(), projection);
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
  // The height follows from the 40 by 30 view box: a width of 80 gives 60.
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
