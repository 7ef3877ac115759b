/*
 * Shows what was read from a file and lets the user settle what it leaves open before the points
 * go on. The result as read is kept; the answers on axis order and closing point are applied to it
 * anew on each render, and the question about the coordinate system is asked of the outcome. Both
 * ways out, to the import and to the satellite view, pass through `handOver`, which builds the
 * final data, and both are blocked while a needed answer is missing.
 */
import { useState } from 'react';
import { countOf, missingMark } from '../core/format';
import type { ImportedBoundary, ParsedData, SurveyPoint } from '../core/records';
import { isHeightKnown } from '../core/vertexHeights';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { type CoordinateSystemChoice, chosenCoordinateSystem } from '../ui/CoordinateSystemFields';
import { AxisOrderCard, orderAxes } from './AxisOrderCard';
import { buildParsedData } from './buildParsedData';
import { ClosingPointCard } from './ClosingPointCard';
import { dropLastPoint } from './closingPoint';
import { importFormats } from './formats';
import { ImportFrame } from './ImportFrame';
import styles from './ImportScreen.module.css';
import type { ImportFormat, ImportResult } from './results';
import { SystemCard } from './SystemCard';
import {
  findSystemQuestion,
  isLocalSurvey,
  keepLastSystem,
  loadLastSystem,
  suggestSystem,
} from './systemQuestion';
import { TableFrame } from './TableFrame';
import { WarningList } from './WarningList';

/**
 * A format without a label here is shown by its id in the summary.
 */
export const importFormatLabels: { [format in ImportFormat]?: string } = {
  ...Object.fromEntries(importFormats.map(({ id, label }) => [id, label])),
  unknown: 'Desconhecido',
};

const previewRows = 10;

/**
 * With a decimal comma, as Brazilians read 91.000 as ninety-one thousand, and ungrouped, so that the table fits a
 * phone.
 */
const formatMetres = (value: number | undefined, decimals: number) =>
  value?.toFixed(decimals).replace('.', ',') ?? missingMark;

/**
 * `side` is the boundary that starts at the point; it is undefined where the file gives none.
 */
type Column = [
  label: string,
  cell: (point: SurveyPoint, side?: ImportedBoundary) => string,
  isNumber?: boolean,
];

const pointColumns: Column[] = [
  ['Nome', (point) => point.name],
  ['E', (point) => formatMetres(point.e, 3), true],
  ['N', (point) => formatMetres(point.n, 3), true],
  ['Cota', (point) => (isHeightKnown(point) ? formatMetres(point.h, 3) : missingMark), true],
];

/**
 * Texts use `||`, so that an empty one shows the missing mark as well.
 */
const perimeterColumns: Column[] = [
  ['σE', (point) => formatMetres(point.sigmaE, 4), true],
  ['σN', (point) => formatMetres(point.sigmaN, 4), true],
  ['σH', (point) => formatMetres(point.sigmaH, 4), true],
  ['Método', (point) => point.positioningMethod || missingMark],
  ['Limite', (_, side) => side?.boundaryType || missingMark],
  ['CNS confrontante', (_, side) => side?.neighborCns || missingMark],
  ['Matrícula', (_, side) => side?.neighborMatricula || missingMark],
  ['Confrontante', (_, side) => side?.confrontante || missingMark],
];

function PointTable({ points, boundaries }: Pick<ImportResult, 'points' | 'boundaries'>) {
  // A sigma of 0 counts as data, since only undefined means that there is none. A list of
  // boundaries brings the extra columns even when it is empty.
  const hasPerimeterData =
    boundaries !== undefined ||
    points.some(
      ({ sigmaE, sigmaN, sigmaH, positioningMethod }) =>
        positioningMethod || [sigmaE, sigmaN, sigmaH].some((sigma) => sigma !== undefined),
    );
  const columns = hasPerimeterData ? [...pointColumns, ...perimeterColumns] : pointColumns;
  const shown = points.slice(0, previewRows);
  // Of 23 points, 10 are shown and 13 are counted below the table.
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
            // Matched by the id of the point and not by position in the list, so sides may be
            // missing or stand in another order.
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

function Summary({ result, coordinateSystem }: { result: ImportResult; coordinateSystem?: string }) {
  // Lines without a value are left out, such as the sheet when the result names none.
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
  // Undefined until the user answers; false is an answer too, and also goes through `orderAxes`.
  const [isExchanged, setExchanged] = useState<boolean>();
  const [isLastDropped, setLastDropped] = useState(false);
  // Axes first, then the closing point. The cards that ask about both get `read`, so they don't
  // depend on the answers already applied and an answer can still be changed.
  const ordered = isExchanged === undefined ? read : orderAxes(read, isExchanged);
  const result = isLastDropped ? dropLastPoint(ordered) : ordered;
  const question = findSystemQuestion(result);
  // Read once, when the screen opens: what `handOver` keeps later doesn't change the suggestion
  // shown here.
  const [last] = useState(loadLastSystem);
  // A choice made before the visit to the map goes before any suggestion. The initial value is
  // computed only once; later changes come from the user through `SystemCard`.
  const [choice, setChoice] = useState(() => choiceBefore ?? suggestSystem(result, question, last));
  const chosenSystem = chosenCoordinateSystem(choice);
  // Datum and zone without a hemisphere give no system, yet something was chosen: the user must
  // complete it or empty it. With all three empty this is false.
  const isHalfChosen = !chosenSystem && [choice.datum, choice.zone, choice.hemisphere].some(Boolean);
  // An open question about the zone alone doesn't block: the points can go on with a guess, which
  // `handOver` marks as such. An open question about the system does.
  const isWaiting = result.needsAxisOrder || (question === 'system' && !chosenSystem) || isHalfChosen;
  const handOver = (use: (survey: ParsedData) => void) => {
    // Guessed when the zone was in question and the user either chose no full system or left the
    // suggestion untouched. Changing a field of the choice clears `isGuess`, so the same zone then
    // counts as confirmed.
    const isZoneGuessed = question === 'zone' && (!chosenSystem || choice.isGuess === true);
    // Kept only when the user was asked for a zone or system; a choice of datum alone doesn't
    // replace the last one.
    if (question === 'zone' || question === 'system') keepLastSystem(choice);
    use(buildParsedData(result, chosenSystem, isZoneGuessed));
  };

  // Local points have no place in the world, so the satellite button is hidden and a card says
  // what that means for the documents.
  const isLocal = isLocalSurvey(result);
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
      <Summary result={result} coordinateSystem={question === 'datum' ? chosenSystem : result.coordSystem} />
      {read.needsAxisOrder && (
        <AxisOrderCard points={read.points} isExchanged={isExchanged} onChange={setExchanged} />
      )}
      <SystemCard result={result} question={question} choice={choice} last={last} onChange={setChoice} />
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
