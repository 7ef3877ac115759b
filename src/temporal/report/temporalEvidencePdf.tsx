import { Circle, G, Path, Rect, Svg, Text, View } from '@react-pdf/renderer';
import { geometryPolygons } from '../../core/geometry/trapezoids';
import { prodesYearColor } from '../../core/prodesYears';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import { Picture } from '../../print/componentPdf';
import { boldFace, monoFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { describeUnseen } from '../imagery/shownYear';
import { breakLongWords } from '../reportParts/breakLongWords';
import { ReportCard, reportCardWidth } from '../reportParts/reportBlocksPdf';
import { formatReportDate } from '../reportParts/reportDate';
import {
  type Frame,
  figureProjection,
  fitMercatorFrame,
  placePicture,
  ringsPath,
} from '../reportParts/reportMapPdf';
import { nameMethod } from '../review/surveyTexts';
import {
  type AttachedScene,
  formatFileSize,
  groupDigest,
  hasAttachedImage,
  integrityLine,
  sceneMetadataLine,
  sceneSourceLine,
} from './sceneTexts';
import type { ObservationEvidence, SceneEvidence } from './temporalReportInput';

/** The chapter of evidence: one page for each observation, with its two pictures as large as they fit. */

const c = pulsePalette;
const gap = 12;
const pictureWidth = 325;
const pictureHeight = 244;
const asideWidth = reportCardWidth - pictureWidth - gap;
const detailHeight = 108;
const smallLabel = { ...boldFace, ...sized(7, 1.2), letterSpacing: 0.7, color: c.muted } as const;

/** Shown in place of a missing picture. */
export function PicturePictogram({ width }: { width: number }) {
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

interface EvidencePictureProps {
  scene: AttachedScene;
  outlines: readonly (readonly LonLatRing[])[];
  color: string;
  /** The part of the ground to show; the whole picture if undefined. */
  frame?: Frame;
  width: number;
  height: number;
}

/** A picture with the polygons drawn over it. If its place on earth is unknown, it is shown without them. */
function EvidencePicture({ scene, outlines, color, frame, width, height }: EvidencePictureProps) {
  const { box, dataUrl } = scene;
  const place = { width, height, borderRadius: 6, overflow: 'hidden', backgroundColor: '#E9EEF5' } as const;
  if (!box) {
    return (
      <View style={place}>
        <Picture src={dataUrl} style={{ width, height, objectFit: 'contain' }} />
      </View>
    );
  }
  const projection = figureProjection(frame ?? box, width, height);
  const path = ringsPath(outlines.flat(), projection);
  return (
    <View style={place}>
      <Picture src={dataUrl} style={{ ...placePicture(box, projection), objectFit: 'fill' }} />
      <Svg
        viewBox={`0 0 ${width} ${height}`}
        style={{ position: 'absolute', top: 0, left: 0, width, height }}
      >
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

/** No detail is shown when it would have more than this share of the whole picture's width. */
const largestDetailShare = 0.6;
/** A detail has at least this share, or single pixels would show. */
const smallestDetailShare = 0.12;
/** The free room around the polygons of a detail, and around the property, as a share of their extent. */
const detailMargin = 0.35;
const propertyMargin = 0.05;

/** The ground around the polygons, for a second picture when they are small on the first. */
function findDetail(
  box: Frame | undefined,
  outlines: readonly (readonly LonLatRing[])[],
  aspect: number,
): Frame | undefined {
  const rings = outlines.flat();
  if (!box || rings.length === 0) return undefined;
  const frame = fitMercatorFrame(rings, aspect, detailMargin);
  const widthOf = ([west, , east]: Frame) => east - west;
  const share = widthOf(frame) / widthOf(box);
  if (share > largestDetailShare) return undefined;
  if (share >= smallestDetailShare) return frame;
  const grow = smallestDetailShare / share;
  const [west, south, east, north] = frame;
  const [lon, lat] = [(west + east) / 2, (south + north) / 2];
  return [
    lon + (west - lon) * grow,
    lat + (south - lat) * grow,
    lon + (east - lon) * grow,
    lat + (north - lat) * grow,
  ];
}

/** The part of a picture that shows the property, when the picture reaches beyond it on all sides. */
function findPropertyFrame(box: Frame | undefined, property: FeatureGeometry): Frame | undefined {
  const rings = geometryPolygons(property).flatMap(([outer]) => (outer?.length ? [outer] : []));
  if (!box || rings.length === 0) return undefined;
  const frame = fitMercatorFrame(rings, pictureWidth / pictureHeight, propertyMargin);
  const [west, south, east, north] = frame;
  const isWithin = west >= box[0] && south >= box[1] && east <= box[2] && north <= box[3];
  return isWithin ? frame : undefined;
}

interface SceneCardProps {
  side: 'ANTES' | 'DEPOIS';
  scene: SceneEvidence | undefined;
  observation: ObservationEvidence;
  property: FeatureGeometry;
}

/** One picture of a pair, with its source, its file and whether that is still the one that was attached. */
function SceneCard({ side, scene, observation: { outlines = [], year }, property }: SceneCardProps) {
  const attached = hasAttachedImage(scene) ? scene : undefined;
  const color = prodesYearColor(year);
  const frame = findPropertyFrame(scene?.box, property);
  const detail = findDetail(frame ?? scene?.box, outlines, asideWidth / detailHeight);
  return (
    <View wrap={false} style={{ ...pulseStyles.row, gap, marginBottom: 10 }}>
      {attached ? (
        <EvidencePicture
          scene={attached}
          outlines={outlines}
          color={color}
          frame={frame}
          width={pictureWidth}
          height={pictureHeight}
        />
      ) : (
        <View
          style={{
            width: pictureWidth,
            height: 90,
            borderRadius: 6,
            backgroundColor: '#E9EEF5',
            alignItems: 'center',
            justifyContent: 'center',
          }}
        >
          <PicturePictogram width={34} />
          <Text style={{ ...smallLabel, marginTop: 4 }}>EVIDÊNCIA NÃO ANEXADA</Text>
        </View>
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
            <EvidencePicture
              scene={attached}
              outlines={outlines}
              color={color}
              frame={detail}
              width={asideWidth}
              height={detailHeight}
            />
          </View>
        )}
      </View>
    </View>
  );
}

function SceneFacts({ scene }: { scene: SceneEvidence | undefined }) {
  const fileName = scene?.fileName?.trim() ?? '';
  const fileSize = formatFileSize(scene?.fileSize);
  const digest = groupDigest(scene?.sha256);
  const integrity = integrityLine(scene);
  const whole = (text: string, size: number) => breakLongWords(text, asideWidth, { size });
  return (
    <>
      <Text style={{ ...boldFace, ...sized(8), color: c.ink }}>
        {`Aquisição: ${formatReportDate(scene?.acquiredAt)}`}
      </Text>
      <Text style={sized(7.2)}>{whole(sceneSourceLine(scene), 7.2)}</Text>
      <Text style={{ ...sized(6.6), color: c.muted }}>{whole(sceneMetadataLine(scene), 6.6)}</Text>
      {(fileName || fileSize) && (
        <Text style={{ ...sized(6.6), color: c.muted }}>
          {whole(`Arquivo: ${fileName || 'nome não informado'}${fileSize && ` · ${fileSize}`}`, 6.6)}
        </Text>
      )}
      {digest && (
        <Text style={{ ...monoFace, ...sized(5.6, 1.25), color: c.muted }}>{`SHA-256: ${digest}`}</Text>
      )}
      {integrity && (
        <Text
          style={{ ...boldFace, ...sized(6.6), color: scene?.integrity === 'mismatch' ? '#B91C1C' : c.muted }}
        >
          {integrity}
        </Text>
      )}
    </>
  );
}

interface ObservationCardProps {
  evidence: ObservationEvidence;
  property: FeatureGeometry;
}

/** An observation with both pictures and the expert's notes, which may go on over several pages. */
export function ObservationCard({ evidence, property }: ObservationCardProps) {
  const { year, label, classLabel, detectedAt, interpretationMethod, notes, before, after } = evidence;
  const method = nameMethod(interpretationMethod).trim();
  const unseen = describeUnseen(year, before?.acquiredAt, after?.acquiredAt);
  const whole = (text: string, size: number) => breakLongWords(text, reportCardWidth, { size });
  return (
    <ReportCard style={{ marginBottom: 10 }}>
      <View
        wrap={false}
        style={{ ...pulseStyles.rowBetween, alignItems: 'center', marginBottom: 8, gap: 10 }}
      >
        <View style={{ flex: 1 }}>
          <Text style={{ ...boldFace, ...sized(11), color: c.ink }}>
            {label?.trim() || `Observação ${year}`}
          </Text>
          <Text style={{ ...sized(8.4), color: c.muted }}>
            {classLabel?.trim() || 'Classe não informada'}
          </Text>
        </View>
        <View
          style={{ backgroundColor: c.infoBg, borderRadius: 5, paddingHorizontal: 9, paddingVertical: 4 }}
        >
          <Text style={{ ...boldFace, ...sized(12, 1.1), color: c.info }}>{year}</Text>
        </View>
      </View>
      <SceneCard side="ANTES" scene={before} observation={evidence} property={property} />
      <SceneCard side="DEPOIS" scene={after} observation={evidence} property={property} />
      {unseen && <Text style={{ ...boldFace, ...sized(7.6, 1.4), color: c.ink }}>{unseen}</Text>}
      <Text style={sized(7.6, 1.4)}>
        <Text style={{ fontWeight: 700 }}>Detecção/interpretação: </Text>
        {whole(`${formatReportDate(detectedAt)}${method ? ` · ${method}` : ''}`, 7.6)}
      </Text>
      {notes?.trim() && (
        <Text style={{ ...sized(8.4, 1.45), color: c.body, marginTop: 5 }}>{whole(notes.trim(), 8.4)}</Text>
      )}
    </ReportCard>
  );
}
