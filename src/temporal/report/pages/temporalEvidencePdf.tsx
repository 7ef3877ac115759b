/*
 * Presents the evidence of each observation: a heading, the picture before, the picture after, and
 * the expert's notes. EvidenceSection starts a new page for each observation after the first and
 * hands the property's geometry down to the scene cards, which frame their pictures by it.
 * Headings and scene cards are kept whole, whereas the observation card may break, so long notes
 * can run on. If there are no observations, a notice takes the place of the cards, followed by the
 * card of dates.
 */
import { Text, View } from '@react-pdf/renderer';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { trimOrEmpty } from '../../../core/texts';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { describeUnseen } from '../../imagery/releases/shownYear';
import { ReportCard, reportCardWidth } from '../../reportParts/reportBlocksPdf';
import { formatReportDate } from '../../reportParts/reportDate';
import { nameMethod } from '../../review/record/surveyTexts';
import type { ObservationEvidence } from '../temporalReportInput';
import { PicturePictogram, SceneCard } from './sceneCardPdf';
import { DatesCard, FittedText, type SectionProps } from './temporalPartsPdf';

const c = pulsePalette;

/** The chapter of evidence: one page for each observation, with its two pictures as large as they fit. */
export function EvidenceSection({ report }: SectionProps) {
  const { evidence, findings, input } = report;
  const { observations } = evidence;
  // ChronologySection prints the card of dates in the opposite case, when there are observations.
  // The two conditions belong together.
  if (observations.length === 0) {
    return (
      <>
        <NoEvidenceCard hasPolygons={findings.hasPositiveArea} />
        <DatesCard report={report} />
      </>
    );
  }
  // The first observation stays on the page where the chapter starts; with three observations,
  // breaks come before the second and the third. The index serves as key for an observation
  // without an id.
  return observations.map((observation, index) => (
    <View key={observation.id ?? index} break={index > 0}>
      <ObservationCard observation={observation} property={input.propertyGeometry} />
    </View>
  ));
}

/** As much as two pictures would take. */
const noEvidenceHeight = 404;

/**
 * The flag changes the first sentence, so that a survey with polygons but no pictures isn't
 * described as having no polygons. The explicit space after the condition is needed because JSX
 * drops the line break before the next sentence.
 */
const NoEvidenceCard = ({ hasPolygons }: { hasPolygons: boolean }) => (
  <ReportCard
    style={{ height: noEvidenceHeight, alignItems: 'center', justifyContent: 'center', marginBottom: 10 }}
  >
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

/**
 * Added as padding and taken back as a negative margin with 1 more for the border, so the foot
 * adds nothing to the height the card claims: 10 − 11 = −1.
 */
const cardFoot = 10;
/**
 * The foot and the border of a card may stand in the page's bottom margin. If they took room on the page, they would
 * go on alone on the next one whenever the notes just fill a page.
 */
const hangingFoot = { paddingBottom: cardFoot, marginBottom: -cardFoot - 1 };

/** An observation with both pictures and the expert's notes, which may go on over several pages. */
export function ObservationCard({ observation, property }: ObservationCardProps) {
  const { year, detectedAt, interpretationMethod, before, after } = observation;
  // An empty string when no method is named. The line on detection then ends after the date,
  // without a dot hanging behind it.
  const method = trimOrEmpty(nameMethod(interpretationMethod));
  // Notes made of blanks count as none and leave no empty paragraph.
  const notes = trimOrEmpty(observation.notes);
  // Takes the year and both dates of acquisition, either of which is undefined if its scene is
  // missing. An empty result leaves the sentence out.
  const unseen = describeUnseen(year, before?.acquiredAt, after?.acquiredAt);
  // The card itself isn't marked as whole, unlike the heading and the two scene cards inside it.
  // Page breaks therefore fall between those blocks or within the texts below them. Both scene
  // cards get the same observation, and so the same outlines and year colour.
  return (
    <ReportCard style={hangingFoot}>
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
 * The text at the left takes the free width, so a long label wraps there instead of pushing the
 * year out of the row. A blank label gives way to one made from the year, such as "Observação
 * 2020".
 */
const ObservationHead = ({
  observation: { year, label, classLabel },
}: Pick<ObservationCardProps, 'observation'>) => (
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
