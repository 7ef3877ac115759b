import { useState } from 'react';
import type { ParsedData } from '../../core/records';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import type { CoordinateSystemChoice } from '../../ui/CoordinateSystemFields';
import { importFormats } from '../formats';
import type { ImportFormat, ImportResult } from '../results';
import { AxisOrderCard } from './AxisOrderCard';
import { buildParsedData } from './buildParsedData';
import { ClosingPointCard } from './ClosingPointCard';
import { ImportFrame } from './ImportFrame';
import styles from './import.module.css';
import { PointTable } from './PointTable';
import { applyAnswers } from './previewAnswers';
import { SystemCard } from './SystemCard';
import { isLocalSurvey } from './systemQuestion';
import { useSystemChoice } from './useSystemChoice';
import { WarningList } from './WarningList';

export const importFormatLabels: { [format in ImportFormat]?: string } = {
  ...Object.fromEntries(importFormats.map(({ id, label }) => [id, label])),
  unknown: 'Desconhecido',
};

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
