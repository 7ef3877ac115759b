import { useState } from 'react';
import type { ParsedData } from '../../core/records';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import type { CoordinateSystemChoice } from '../../ui/fields/CoordinateSystemFields';
import { dropLastPoint } from '../closingPoint';
import { findImportFormat, importFormats } from '../formats';
import { exchangeAxes } from '../normalize';
import type { ImportFormat, ImportResult } from '../results';
import { ImportFrame } from './ImportFrame';
import styles from './import.module.css';
import { AxisOrderCard, ClosingPointCard } from './PointQuestions';
import { PointTable } from './PointTable';
import { SystemCard, useSystemChoice } from './SystemCard';
import { isLocalSurvey } from './systemQuestion';
import { WarningList } from './WarningList';

export const importFormatLabels: { [format in ImportFormat]?: string } = {
  ...Object.fromEntries(importFormats.map(({ id, label }) => [id, label])),
  unknown: 'Desconhecido',
};

interface ImportPreviewProps {
  result: ImportResult;
  /** What the user had chosen before looking at the map. */
  choiceBefore?: CoordinateSystemChoice;
  onImported: (parsedData: ParsedData) => void;
  /** With the result as the user completed it. */
  onSendToSatellite?: (parsedData: ParsedData, result: ImportResult, choice: CoordinateSystemChoice) => void;
  onChooseAnother: () => void;
  onBack?: () => void;
}

export function ImportPreview({
  result: read,
  choiceBefore,
  onImported,
  onSendToSatellite,
  onChooseAnother,
  onBack,
}: ImportPreviewProps) {
  const [isExchanged, setExchanged] = useState<boolean>();
  const [isLastDropped, setLastDropped] = useState(false);
  const result = applyAnswers(read, { isExchanged, isLastDropped });
  const isLocal = isLocalSurvey(result);
  const systemChoice = useSystemChoice(result, choiceBefore);
  const { question, choice, system, isZoneGuessed } = systemChoice;
  const isWaiting = result.needsAxisOrder || systemChoice.isIncomplete;
  const handOver = (use: (survey: ParsedData) => void) => {
    systemChoice.keep();
    use(buildParsedData(result, system, isZoneGuessed));
  };

  return (
    <ImportFrame
      subtitle="Confira os pontos antes de continuar"
      onBack={onBack}
      footer={
        <Button variant="primary" block disabled={isWaiting} onClick={() => handOver(onImported)}>
          Usar estes pontos →
        </Button>
      }
    >
      <Summary result={result} coordinateSystem={question === 'datum' ? system : result.coordSystem} />
      {read.needsAxisOrder && (
        <AxisOrderCard points={read.points} isExchanged={isExchanged} onChange={setExchanged} />
      )}
      <SystemCard result={result} systemChoice={systemChoice} />
      <ClosingPointCard points={read.points} isDropped={isLastDropped} onChange={setLastDropped} />
      {isLocal && (
        <Card title="Coordenadas locais">
          <p>
            Estes pontos não têm posição no mundo: os documentos saem sem sistema de coordenadas. Se forem de
            um fuso UTM, faltam dígitos: confira o arquivo e importe de novo.
          </p>
        </Card>
      )}
      {result.warnings.length > 0 && (
        <Card title="Avisos">
          <WarningList warnings={result.warnings} />
        </Card>
      )}
      <PointTable points={result.points} boundaries={result.boundaries} />
      {onSendToSatellite && !isLocal && (
        <Button
          block
          disabled={isWaiting}
          onClick={() => handOver((survey) => onSendToSatellite(survey, result, choice))}
        >
          🛰️ Conferir no satélite
        </Button>
      )}
      <Button variant="quiet" block onClick={onChooseAnother}>
        Escolher outro arquivo
      </Button>
    </ImportFrame>
  );
}

function Summary({ result, coordinateSystem }: { result: ImportResult; coordinateSystem?: string }) {
  const lines = [
    ['Formato:', importFormatLabels[result.detectedFormat] ?? result.detectedFormat],
    ['Pontos importados:', result.points.length],
    ['Aba:', result.sourceSheet],
    ['Sistema de coordenadas:', coordinateSystem],
  ].filter(([, value]) => value);
  return (
    <Card
      title={
        <>
          <span aria-hidden="true">✅</span> <span>Arquivo processado com sucesso</span>
        </>
      }
    >
      <dl className={styles.summary}>
        {lines.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}

/** What the user said of the points in the preview. */
interface PreviewAnswers {
  /** Whether the first of a point's two numbers is the northing; nothing before the user chose. */
  isExchanged?: boolean;
  /** Whether the last point is the first one again, and left out. */
  isLastDropped?: boolean;
}

/** The survey as the user completed it. */
export function applyAnswers(
  read: ImportResult,
  { isExchanged, isLastDropped }: PreviewAnswers,
): ImportResult {
  const points = isExchanged ? exchangeAxes(read.points) : read.points;
  const ordered = isExchanged === undefined ? read : { ...read, points, needsAxisOrder: undefined };
  return isLastDropped ? dropLastPoint(ordered) : ordered;
}

/** The project's survey; a coordinate system that the user chose goes before the file's own. */
export function buildParsedData(
  result: ImportResult,
  chosenCoordinateSystem?: string,
  isZoneGuessed = false,
): ParsedData {
  const { info, points, boundaries, prefilledInfo, importedSigef, preserveVertexNames } = result;
  const format = findImportFormat(result.detectedFormat);
  return {
    info: {
      name: info?.name ?? '',
      coordinateSystem: chosenCoordinateSystem ?? result.coordSystem ?? info?.coordinateSystem ?? '',
      ...(isZoneGuessed && { isZoneGuessed }),
      distanceUnit: info?.distanceUnit ?? 'm',
      version: info?.version,
      operator: info?.operator,
    },
    points,
    format: format?.surveyFormat ?? 'LS7',
    fileKind: format?.fileKind,
    boundaries,
    prefilledInfo,
    importedSigef,
    preserveVertexNames,
  };
}
