import { useState } from 'react';
import { readCoordinateSystem } from '../core/coordinateSystem';
import { countOf, missingMark } from '../core/format';
import type { ImportedBoundary, ParsedData, SurveyPoint } from '../core/records';
import { isHeightKnown } from '../core/vertexSources';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { buildParsedData } from './buildParsedData';
import {
  type CoordinateSystemChoice,
  CoordinateSystemFields,
  chosenCoordinateSystem,
  noCoordinateSystem,
  suggestCoordinateSystem,
} from './CoordinateSystemFields';
import { importFormats } from './formats';
import { ImportFrame } from './ImportFrame';
import styles from './ImportScreen.module.css';
import { describeUnreadDatum, findUnreadDatum, guessSystem, isLocalGrid } from './namedSystem';
import type { ImportFormat, ImportResult } from './results';
import { TableFrame } from './TableFrame';
import { WarningList } from './WarningList';

export const importFormatLabels: { [format in ImportFormat]?: string } = {
  ...Object.fromEntries(importFormats.map(({ id, label }) => [id, label])),
  unknown: 'Desconhecido',
};

const previewRows = 10;

/** With a comma, or a height of 91 m reads as 91 thousand; ungrouped, so that the table fits a phone. */
const metres = (value: number | undefined, decimals: number) =>
  value?.toFixed(decimals).replace('.', ',') ?? missingMark;

type Column = [
  label: string,
  cell: (point: SurveyPoint, side?: ImportedBoundary) => string,
  isNumber?: boolean,
];

const pointColumns: Column[] = [
  ['Nome', (point) => point.name],
  ['E', (point) => metres(point.e, 3), true],
  ['N', (point) => metres(point.n, 3), true],
  ['Cota', (point) => (isHeightKnown(point) ? metres(point.h, 3) : missingMark), true],
];

const perimeterColumns: Column[] = [
  ['σE', (point) => metres(point.sigmaE, 4), true],
  ['σN', (point) => metres(point.sigmaN, 4), true],
  ['σH', (point) => metres(point.sigmaH, 4), true],
  ['Método', (point) => point.positioningMethod || missingMark],
  ['Limite', (_, side) => side?.boundaryType || missingMark],
  ['CNS confrontante', (_, side) => side?.neighborCns || missingMark],
  ['Matrícula', (_, side) => side?.neighborMatricula || missingMark],
  ['Confrontante', (_, side) => side?.confrontante || missingMark],
];

function PointTable({ points, boundaries }: Pick<ImportResult, 'points' | 'boundaries'>) {
  const hasPerimeterData =
    boundaries !== undefined ||
    points.some(
      ({ sigmaE, sigmaN, sigmaH, positioningMethod }) =>
        positioningMethod || [sigmaE, sigmaN, sigmaH].some((sigma) => sigma !== undefined),
    );
  const columns = hasPerimeterData ? [...pointColumns, ...perimeterColumns] : pointColumns;
  const shown = points.slice(0, previewRows);
  const others = points.length - shown.length;
  return (
    <Card title={shown.length === 1 ? 'Prévia' : `Prévia — primeiros ${shown.length} pontos`}>
      <TableFrame label="Pontos do arquivo">
        <thead>
          <tr>
            {columns.map(([label, , isNumber]) => (
              <th key={label} scope="col" className={isNumber ? styles.number : undefined}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shown.map((point) => {
            const side = boundaries?.find(({ fromPointId }) => fromPointId === point.id);
            return (
              <tr key={point.id}>
                {columns.map(([label, cell, isNumber]) => (
                  <td key={label} className={isNumber ? styles.number : undefined}>
                    {cell(point, side)}
                  </td>
                ))}
              </tr>
            );
          })}
        </tbody>
      </TableFrame>
      {others > 0 && (
        <p className={styles.faint}>{`+ ${countOf(others, 'ponto adicional', 'pontos adicionais')}`}</p>
      )}
    </Card>
  );
}

function Summary({ result }: { result: ImportResult }) {
  const lines = [
    ['Formato:', importFormatLabels[result.detectedFormat] ?? result.detectedFormat],
    ['Pontos importados:', result.points.length],
    ['Aba:', result.sourceSheet],
    ['Sistema de coordenadas:', result.coordSystem],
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
  onSendToSatellite?: (parsedData: ParsedData, choice: CoordinateSystemChoice) => void;
  onChooseAnother: () => void;
  onBack?: () => void;
}

export function ImportPreview({
  result,
  choiceBefore,
  onImported,
  onSendToSatellite,
  onChooseAnother,
  onBack,
}: ImportPreviewProps) {
  const ownText = result.coordSystem ?? result.info?.coordinateSystem ?? '';
  const isLocal = !ownText && isLocalGrid(result.points);
  const needsSystem = result.needsCoordinateSystem === true && !isLocal;
  const unreadDatum = findUnreadDatum(ownText);
  // Points of a delimited file seldom name their zone, and no later screen asks for it.
  const lacksZone = !needsSystem && !isLocal && readCoordinateSystem(ownText).projection !== 'UTM';
  const likelySystem = guessSystem(ownText, result.points[0]!);
  const suggestion = lacksZone ? suggestCoordinateSystem(likelySystem) : noCoordinateSystem;
  const [choice, setChoice] = useState(choiceBefore ?? suggestion);
  const chosenSystem = chosenCoordinateSystem(choice);
  const isHalfChosen = !chosenSystem && Object.values(choice).some(Boolean);
  const isWaiting = (needsSystem && !chosenSystem) || isHalfChosen;
  const buildSurvey = () => buildParsedData(result, chosenSystem);

  return (
    <ImportFrame
      subtitle="Confira os pontos antes de continuar"
      onBack={onBack}
      footer={
        <Button variant="primary" block disabled={isWaiting} onClick={() => onImported(buildSurvey())}>
          Usar estes pontos →
        </Button>
      }
    >
      <Summary result={result} />
      {needsSystem && (
        <Card title="Informe o sistema das coordenadas UTM">
          <p>
            {unreadDatum
              ? `${describeUnreadDatum(unreadDatum)} Se já estiverem num destes sistemas, escolha-o para continuar.`
              : 'O arquivo não informa datum, fuso e hemisfério. Confirme esses dados antes de continuar.'}
          </p>
          <CoordinateSystemFields choice={choice} onChange={setChoice} />
        </Card>
      )}
      {isLocal && (
        <Card title="Coordenadas locais">
          <p>
            Estes pontos não têm posição no mundo: os documentos saem sem sistema de coordenadas. Se forem de
            um fuso UTM, faltam dígitos: confira o arquivo e importe de novo.
          </p>
        </Card>
      )}
      {lacksZone && (
        <Card title="Fuso UTM não informado no arquivo">
          <p>Escolha datum, fuso e hemisfério se os pontos não estiverem no fuso {likelySystem.zone}.</p>
          <CoordinateSystemFields choice={choice} onChange={setChoice} />
        </Card>
      )}
      {result.warnings.length > 0 && (
        <Card title="Avisos">
          <WarningList warnings={result.warnings} />
        </Card>
      )}
      <PointTable points={result.points} boundaries={result.boundaries} />
      {onSendToSatellite && !isLocal && (
        <Button block disabled={isWaiting} onClick={() => onSendToSatellite(buildSurvey(), choice)}>
          🛰️ Conferir no satélite
        </Button>
      )}
      <Button variant="quiet" block onClick={onChooseAnother}>
        Escolher outro arquivo
      </Button>
    </ImportFrame>
  );
}
