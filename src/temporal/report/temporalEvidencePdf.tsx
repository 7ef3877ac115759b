/*
 * Draws the chapter of evidence, in which each observation gets a before and an after picture with
 * the facts of each scene. EvidenceSection goes over the observations, ObservationCard stacks
 * heading, scenes and notes, and SceneCard computes the frames and places picture, facts and
 * detail side by side. Sizes are fixed at the top and are used both for layout and for the
 * proportions of the frames, so a picture and its frame keep the same shape. User texts go through
 * FittedText or breakLongWords-based measuring before they reach a narrow column.
 */
import { Text, View } from '@react-pdf/renderer';
import type { Style } from '@react-pdf/types';
import { prodesYearColor } from '../../core/prodesYears';
import type { FeatureGeometry } from '../../core/publicFeature';
import { trimOrEmpty } from '../../core/texts';
import { boldFace, monoFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { describeUnseen } from '../imagery/shownYear';
import { breakLongWords } from '../reportParts/breakLongWords';
import { ReportCard, reportCardWidth } from '../reportParts/reportBlocksPdf';
import { formatReportDate } from '../reportParts/reportDate';
import { nameMethod } from '../review/surveyTexts';
import { findDetailFrame, findPropertyFrame } from './evidenceFrames';
import { EvidencePicture, PicturePictogram, pictureBackground } from './evidencePicturePdf';
import {
  formatFileSize,
  groupDigest,
  hasAttachedImage,
  integrityLine,
  sceneMetadataLine,
  sceneSourceLine,
} from './sceneTexts';
import { DatesCard, type SectionProps } from './temporalPartsPdf';
import type { ObservationEvidence, SceneEvidence } from './temporalReportInput';

const c = pulsePalette;
const gap = 12;
const pictureSize = { width: 325, height: 244 };
/** The column beside a picture, with its facts and a detail of it. */
const asideWidth = reportCardWidth - pictureSize.width - gap;
/**
 * The width follows from the column, so only the height is free. SceneCard derives the proportions
 * of the detail frame from these two numbers.
 */
const detailSize = { width: asideWidth, height: 108 };
const smallLabel = { ...boldFace, ...sized(7, 1.2), letterSpacing: 0.7, color: c.muted } as const;

/** The chapter of evidence: one page for each observation, with its two pictures as large as they fit. */
export function EvidenceSection({ report }: SectionProps) {
  const { evidence, findings, input } = report;
  const { observations } = evidence;
  // Without observations the chapter still says why it is empty and shows the card of dates in
  // place of the pictures.
  if (observations.length === 0) {
    return (
      <>
        <NoEvidenceCard hasPolygons={findings.hasPositiveArea} />
        <DatesCard report={report} />
      </>
    );
  }
  // The page break comes before every observation but the first, which stays on the page where the
  // chapter begins. The index serves as key only when an observation has no id.
  return observations.map((observation, index) => (
    <View key={observation.id ?? index} break={index > 0}>
      <ObservationCard observation={observation} property={input.propertyGeometry} />
    </View>
  ));
}

/**
 * hasPolygons separates two situations: polygons were drawn but no image came with them, or
 * neither exists. The closing sentence about the basemap applies to both.
 */
const NoEvidenceCard = ({ hasPolygons }: { hasPolygons: boolean }) => (
  <ReportCard style={{ height: 404, alignItems: 'center', justifyContent: 'center', marginBottom: 10 }}>
    <PicturePictogram width={72} />
    <Text style={{ ...boldFace, ...sized(13), color: c.ink, marginTop: 14, marginBottom: 6 }}>
      Evidência histórica não anexada
    </Text>
    <Text style={{ ...sized(8.6, 1.5), color: c.muted, width: 360, textAlign: 'center' }}>
      {hasPolygons
        ? 'O levantamento contém polígonos e referências temporais, mas nenhuma imagem histórica foi incorporada a esta emissão.'
        : 'Nenhuma imagem histórica foi incorporada a esta emissão e nenhum polígono manual auditável foi registrado.'}{' '}
      O basemap atual não foi reutilizado como prova de anos anteriores.
    </Text>
  </ReportCard>
);

interface ObservationCardProps {
  observation: ObservationEvidence;
  property: FeatureGeometry;
}

/** An observation with both pictures and the expert's notes, which may go on over several pages. */
export function ObservationCard({ observation, property }: ObservationCardProps) {
  const { year, detectedAt, interpretationMethod, before, after } = observation;
  // Has to be a string, because the template below prints the result of method && as it is: an
  // empty string vanishes, while undefined would appear as a word.
  const method = trimOrEmpty(nameMethod(interpretationMethod));
  const notes = trimOrEmpty(observation.notes);
  // Gets the acquisition dates of both scenes along with the year of the observation; the result
  // is printed under the pictures only if there is something to say.
  const unseen = describeUnseen(year, before?.acquiredAt, after?.acquiredAt);
  // Heading and scenes are each kept whole by wrap={false}, while the notes carry no such limit
  // and can flow on to the next page.
  return (
    <ReportCard style={{ marginBottom: 10 }}>
      <ObservationHead observation={observation} />
      <SceneCard side="ANTES" scene={before} observation={observation} property={property} />
      <SceneCard side="DEPOIS" scene={after} observation={observation} property={property} />
      {unseen && <Text style={{ ...boldFace, ...sized(7.6, 1.4), color: c.ink }}>{unseen}</Text>}
      <Text style={sized(7.6, 1.4)}>
        <Text style={boldFace}>Detecção/interpretação: </Text>
        <FittedText width={reportCardWidth} font={sized(7.6, 1.4)}>
          {`${formatReportDate(detectedAt)}${method && ` · ${method}`}`}
        </FittedText>
      </Text>
      {notes && (
        <FittedText width={reportCardWidth} font={sized(8.4, 1.45)} style={{ marginTop: 5 }}>
          {notes}
        </FittedText>
      )}
    </ReportCard>
  );
}

/**
 * The size belongs in font, not in style: words are measured with font.fontSize, and style is
 * spread over it afterwards, so a size given there would change the print but not the measuring.
 * The measuring also assumes the regular weight, which is why bold texts do not use this.
 */
interface FittedTextProps {
  width: number;
  font: ReturnType<typeof sized>;
  style?: Style;
  children: string;
}

/** A text of the user's, in which words that are wider than its column are broken. */
const FittedText = ({ width, font, style, children }: FittedTextProps) => (
  <Text style={{ ...font, ...style }}>{breakLongWords(children, width, { size: font.fontSize })}</Text>
);

/**
 * Blank labels and classes count as missing, so the heading falls back to the year and the class
 * to a plain statement that none was given.
 */
const ObservationHead = ({
  observation: { year, label, classLabel },
}: Pick<SceneCardProps, 'observation'>) => (
  <View wrap={false} style={{ ...pulseStyles.rowBetween, alignItems: 'center', marginBottom: 8, gap: 10 }}>
    <View style={{ flex: 1 }}>
      <Text style={{ ...boldFace, ...sized(11), color: c.ink }}>
        {trimOrEmpty(label) || `Observação ${year}`}
      </Text>
      <Text style={{ ...sized(8.4), color: c.muted }}>
        {trimOrEmpty(classLabel) || 'Classe não informada'}
      </Text>
    </View>
    <View style={{ backgroundColor: c.infoBg, borderRadius: 5, paddingHorizontal: 9, paddingVertical: 4 }}>
      <Text style={{ ...boldFace, ...sized(12, 1.1), color: c.info }}>{year}</Text>
    </View>
  </View>
);

interface SceneCardProps {
  /**
   * Printed as the heading of the scene and nothing more; the caller decides which scene goes with
   * it.
   */
  side: 'ANTES' | 'DEPOIS';
  scene: SceneEvidence | undefined;
  observation: ObservationEvidence;
  property: FeatureGeometry;
}

/** One picture of a pair, with its source, its file and whether that is still the one that was attached. */
function SceneCard({ side, scene, observation: { outlines = [], year }, property }: SceneCardProps) {
  // Only the pictures depend on attached. The facts are drawn from scene itself, so a scene whose
  // image is missing still shows its date and source.
  const attached = hasAttachedImage(scene) ? scene : undefined;
  // The ratio is that of the picture area, 325 / 244 or about 1.33, so the frame fills it without
  // stretching. It is computed even without a scene, from an undefined box.
  const frame = findPropertyFrame(scene?.box, property, pictureSize.width / pictureSize.height);
  // The detail is chosen in relation to the frame already shown, so the property frame has to come
  // first. When no detail results, its heading is left out along with it.
  const detail = findDetailFrame(
    { picture: scene?.box, shown: frame },
    outlines,
    detailSize.width / detailSize.height,
  );
  // Shared by the large picture and the detail, so the outlines have the same colour in both, that
  // of the observation's year.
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

/**
 * As wide as a real picture, so the column of facts keeps its place, but 90 high instead of 244 to
 * save room on the page.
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

/**
 * Date, source and metadata lines are printed even for a missing scene; file, digest and integrity
 * appear only when there is something to show.
 */
function SceneFacts({ scene }: { scene: SceneEvidence | undefined }) {
  const fileName = trimOrEmpty(scene?.fileName);
  // Expected to be an empty string when the size is unknown, since it is inserted through && in a
  // template. Either a name or a size is enough for the file line; with only a size, the name
  // reads "nome não informado".
  const fileSize = formatFileSize(scene?.fileSize);
  const digest = groupDigest(scene?.sha256);
  // Only the status mismatch turns this line to the danger colour; any other text is muted.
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
