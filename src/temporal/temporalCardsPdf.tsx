import { Circle, Path, Rect, Svg, Text, View } from '@react-pdf/renderer';
import { Picture } from '../print/componentPdf';
import {
  boldFace,
  type ChipTone,
  cutToWidth,
  cutWords,
  formatFixed,
  monoFace,
  pulsePalette,
  pulseStyles,
  sized,
  ToneChip,
} from '../print/pulseKit';
import { Divider, ReportCard } from './reportBlocksPdf';
import { nameMethod } from './surveyTexts';
import {
  formatAreaOrDash,
  formatFileSize,
  formatReportDate,
  groupDigest,
  hasAttachedImage,
  integrityLine,
  type ObservationEvidence,
  type OfficialCheck,
  type OfficialStatus,
  type SceneEvidence,
  sceneMetadataLine,
  sceneSourceLine,
} from './temporalReportFacts';

const c = pulsePalette;
const sceneWidth = 112;
const sceneHeight = 82;
const smallLabel = { ...boldFace, ...sized(6.2, 1.2), letterSpacing: 0.7, color: c.muted } as const;

/** So many lines, then "…". */
const lines = (maxLines: number) => ({ maxLines, textOverflow: 'ellipsis' }) as const;

/** Where a picture should be. */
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

/** One picture of a pair: what it shows, where it comes from, and whether it is the one that was attached. */
function SceneCard({ side, scene }: { side: 'ANTES' | 'DEPOIS'; scene: SceneEvidence | undefined }) {
  const isAttached = hasAttachedImage(scene);
  const fileName = scene?.fileName?.trim() ?? '';
  const fileSize = formatFileSize(scene?.fileSize);
  const digest = groupDigest(scene?.sha256);
  const integrity = integrityLine(scene);
  const oneLine = (text: string, size: number) => cutToWidth(text, sceneWidth, { size });
  return (
    <View style={{ width: sceneWidth }}>
      <View style={{ ...pulseStyles.rowBetween, marginBottom: 3 }}>
        <Text style={smallLabel}>{side}</Text>
        <Text style={{ ...smallLabel, color: isAttached ? c.ok : c.warn }}>
          {isAttached ? 'ANEXADA' : 'NÃO ANEXADA'}
        </Text>
      </View>
      <View
        style={{
          width: sceneWidth,
          height: sceneHeight,
          borderRadius: 5,
          overflow: 'hidden',
          backgroundColor: '#E9EEF5',
          alignItems: 'center',
          justifyContent: 'center',
        }}
      >
        {isAttached ? (
          // Evidence is shown whole and undistorted, whatever the shape of its picture.
          <Picture
            src={scene!.dataUrl!}
            style={{ width: sceneWidth, height: sceneHeight, objectFit: 'contain' }}
          />
        ) : (
          <>
            <PicturePictogram width={26} />
            <Text style={{ ...boldFace, ...sized(5.8), color: c.muted, marginTop: 4 }}>
              EVIDÊNCIA NÃO ANEXADA
            </Text>
          </>
        )}
      </View>
      <Text style={{ ...boldFace, ...sized(6.8), color: c.ink, marginTop: 4 }}>
        {`Aquisição: ${formatReportDate(scene?.acquiredAt)}`}
      </Text>
      <Text style={{ ...sized(6.4) }}>{oneLine(sceneSourceLine(scene), 6.4)}</Text>
      <Text style={{ ...sized(5.6), color: c.faint }}>{oneLine(sceneMetadataLine(scene), 5.6)}</Text>
      {(fileName || fileSize) && (
        <Text style={{ ...sized(6.2), color: c.faint, ...lines(2) }}>
          {`Arquivo: ${cutWords(fileName, sceneWidth, { size: 6.2 }) || 'nome não informado'}${fileSize && ` · ${fileSize}`}`}
        </Text>
      )}
      {digest && (
        <Text style={{ ...monoFace, ...sized(4.9, 1.3), color: c.faint, ...lines(3) }}>
          {`SHA-256: ${digest}`}
        </Text>
      )}
      {integrity && (
        <Text
          style={{ ...boldFace, ...sized(6), color: scene?.integrity === 'mismatch' ? '#B91C1C' : c.muted }}
        >
          {integrity}
        </Text>
      )}
    </View>
  );
}

const observationWidth = 248;

export function ObservationCard({ evidence }: { evidence: ObservationEvidence }) {
  const { year, label, classLabel, detectedAt, interpretationMethod, notes, before, after } = evidence;
  const method = nameMethod(interpretationMethod);
  return (
    <ReportCard isWhole style={{ width: observationWidth, padding: 9, marginBottom: 8 }}>
      <View style={{ ...pulseStyles.rowBetween, alignItems: 'center', marginBottom: 6 }}>
        <View style={{ width: 158 }}>
          <Text style={{ ...boldFace, ...sized(8.2), color: c.ink }}>
            {cutToWidth(label?.trim() || `Observação ${year}`, 156, { size: 8.2, bold: true })}
          </Text>
          <Text style={{ ...sized(6.8), color: c.muted }}>
            {cutToWidth(classLabel?.trim() || 'Classe não informada', 156, { size: 6.8 })}
          </Text>
        </View>
        <View
          style={{ backgroundColor: c.infoBg, borderRadius: 5, paddingHorizontal: 8, paddingVertical: 3 }}
        >
          <Text style={{ ...boldFace, ...sized(9.5, 1.1), color: c.info }}>{year}</Text>
        </View>
      </View>
      <View style={{ ...pulseStyles.row, justifyContent: 'space-between', alignItems: 'flex-start' }}>
        <SceneCard side="ANTES" scene={before} />
        <SceneCard side="DEPOIS" scene={after} />
      </View>
      <View style={{ borderTopWidth: 0.75, borderTopColor: c.hairline, marginTop: 6, paddingTop: 4 }}>
        <Text style={{ ...sized(6.6), ...lines(2) }}>
          <Text style={{ fontWeight: 700 }}>Detecção/interpretação: </Text>
          {`${formatReportDate(detectedAt)}${method ? ` · ${method}` : ''}`}
        </Text>
        {notes?.trim() && (
          <Text style={{ ...sized(6.4), color: c.faint, ...lines(2) }}>
            {cutWords(notes.trim(), 228, { size: 6.4 })}
          </Text>
        )}
      </View>
    </ReportCard>
  );
}

const badges: Record<OfficialStatus, { label: string; tone: ChipTone; color: string }> = {
  intersection: { label: 'COINCIDE COM O LEVANTAMENTO', tone: 'warn', color: c.warn },
  no_intersection: { label: 'SEM COINCIDÊNCIA COM O LEVANTAMENTO', tone: 'ok', color: c.ok },
  unavailable: { label: 'CONSULTA INDISPONÍVEL', tone: 'neutro', color: c.muted },
  not_consulted: { label: 'NÃO CONSULTADO', tone: 'neutro', color: c.muted },
};

const nothingUsable = 'Não há resultado oficial utilizável anexado a esta emissão.';
const statusTexts: Record<OfficialStatus, string> = {
  intersection:
    'Há coincidência espacial entre a base oficial e a geometria manual; ela não comprova identidade temporal, causal ou jurídica.',
  no_intersection:
    'Nenhuma coincidência espacial foi encontrada entre esta base oficial e a geometria manual. Isso não equivale a certidão negativa.',
  unavailable: nothingUsable,
  not_consulted: nothingUsable,
};

interface OfficialCheckCardProps {
  name: string;
  check: OfficialCheck | undefined;
  detail?: string;
}

export function OfficialCheckCard({
  name,
  check = { status: 'not_consulted' },
  detail,
}: OfficialCheckCardProps) {
  const { label, tone, color } = badges[check.status] ?? badges.not_consulted;
  const areas = [
    ['OFICIAL NO IMÓVEL', check.officialAreaInPropertyHa ?? check.areaHa],
    ['OFICIAL × MANUAL', check.manualOverlapAreaHa],
    ['SÓ MANUAL', check.manualOnlyAreaHa],
    ['SÓ OFICIAL', check.officialOnlyAreaHa],
  ] as const;
  const source = check.source?.trim();
  return (
    <ReportCard isWhole style={{ marginBottom: 8, paddingVertical: 12 }}>
      <View style={{ ...pulseStyles.rowBetween, alignItems: 'flex-start' }}>
        <View style={{ width: 280 }}>
          <Text style={{ ...boldFace, ...sized(12), color: c.ink }}>{name}</Text>
          <Text style={{ ...sized(7.2), color: c.faint, marginTop: 2, ...lines(2) }}>
            {`Consulta: ${formatReportDate(check.consultedAt)}${source ? ` · ${source}` : ''}`}
          </Text>
        </View>
        <ToneChip tone={tone} label={label} />
      </View>
      <Text style={{ ...sized(8.4), marginTop: 8 }}>
        Registros oficiais no imóvel:{' '}
        <Text style={{ fontWeight: 700, color }}>{check.count === undefined ? '—' : check.count}</Text>
      </Text>
      <Divider />
      <View style={pulseStyles.row}>
        {areas.map(([title, areaHa]) => (
          <View key={title} style={{ width: '25%' }}>
            <Text style={{ ...smallLabel, marginBottom: 3 }}>{title}</Text>
            <Text style={{ ...boldFace, ...sized(10), color: c.ink }}>
              {formatAreaOrDash(areaHa) === '—' ? '—' : `${formatFixed(areaHa!)} ha`}
            </Text>
          </View>
        ))}
      </View>
      {detail && <Text style={{ ...sized(7.6), color: c.muted, marginTop: 7, ...lines(2) }}>{detail}</Text>}
      <Text style={{ ...sized(8, 1.45), marginTop: 7, ...lines(3) }}>
        {check.note?.trim() || (statusTexts[check.status] ?? nothingUsable)}
      </Text>
    </ReportCard>
  );
}

/** A label over its value, two in a row. */
export function FactGrid({ facts }: { facts: readonly (readonly [label: string, value: string])[] }) {
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
      {facts.map(([label, value]) => (
        <View key={label} wrap={false} style={{ width: '50%', paddingRight: 10, marginBottom: 6 }}>
          <Text style={{ ...sized(7), color: c.faint }}>{label}</Text>
          <Text style={{ ...boldFace, ...sized(8.2), color: c.ink, ...lines(2) }}>
            {cutWords(value, 232, { size: 8.2, bold: true })}
          </Text>
        </View>
      ))}
    </View>
  );
}
