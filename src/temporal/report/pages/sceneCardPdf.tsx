import { Text, View } from '@react-pdf/renderer';
import { prodesYearColor } from '../../../core/prodesYears';
import type { FeatureGeometry } from '../../../core/publicFeature';
import { trimOrEmpty } from '../../../core/texts';
import { boldFace, monoFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { reportCardWidth } from '../../reportParts/reportBlocksPdf';
import { formatReportDate } from '../../reportParts/reportDate';
import {
  formatFileSize,
  groupDigest,
  hasAttachedImage,
  integrityLine,
  sceneMetadataLine,
  sceneSourceLine,
} from '../sceneTexts';
import type { ObservationEvidence, SceneEvidence } from '../temporalReportInput';
import { findDetailFrame, findPropertyFrame } from './evidenceFrames';
import { EvidencePicture, PicturePictogram, pictureBackground } from './evidencePicturePdf';
import { FittedText } from './temporalPartsPdf';

const c = pulsePalette;
const gap = 12;
const pictureSize = { width: 325, height: 244 };
/** The column beside a picture, with its facts and a detail of it. */
const asideWidth = reportCardWidth - pictureSize.width - gap;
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
  const attached = hasAttachedImage(scene) ? scene : undefined;
  const frame = findPropertyFrame(scene?.box, property, pictureSize.width / pictureSize.height);
  const detail = findDetailFrame(
    { picture: scene?.box, shown: frame },
    outlines,
    detailSize.width / detailSize.height,
  );
  const drawing = { outlines, color: prodesYearColor(year) };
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
  const fileSize = formatFileSize(scene?.fileSize);
  const digest = groupDigest(scene?.sha256);
  const integrity = integrityLine(scene);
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
