import { useState } from 'react';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { SelectField } from '../../ui/fields/Field';
import type { ColumnMapping, PointField } from '../rawPoints';
import type { ImportResult } from '../results';
import { ImportFrame } from './ImportFrame';
import styles from './import.module.css';
import { TableFrame } from './PointTable';

export const columnMappingFields: { key: PointField; label: string; required: boolean }[] = [
  { key: 'name', label: 'Nome do ponto', required: false },
  { key: 'e', label: 'E / Este', required: true },
  { key: 'n', label: 'N / Norte', required: true },
  { key: 'h', label: 'Cota / Altitude', required: false },
  { key: 'code', label: 'Código', required: false },
  { key: 'description', label: 'Descrição', required: false },
];

interface ColumnMappingFormProps {
  result: ImportResult;
  onApply: (mapping: ColumnMapping) => void;
  onChooseAnother: () => void;
  onBack?: () => void;
}

export function ColumnMappingForm({ result, onApply, onChooseAnother, onBack }: ColumnMappingFormProps) {
  // What the reader could tell for certain.
  const [columns, setColumns] = useState<{ [field in PointField]?: string }>(() =>
    Object.fromEntries(
      Object.entries(result.columnMapping ?? {}).map(([key, column]) => [key, String(column)]),
    ),
  );
  const options = buildColumnOptions(result);

  const choose = (field: PointField, column: string) => {
    // A column has one meaning: the field that had it before has to be chosen anew.
    const others = Object.entries(columns).filter(([, taken]) => taken !== column);
    setColumns({ ...Object.fromEntries(others), [field]: column });
  };

  const apply = () => {
    const chosen = columnMappingFields.flatMap(({ key }) => {
      const column = columns[key];
      return column ? [[key, Number.parseInt(column, 10)]] : [];
    });
    onApply(Object.fromEntries(chosen));
  };

  return (
    <ImportFrame
      subtitle="Configure o mapeamento de colunas"
      onBack={onBack}
      footer={
        <Button variant="primary" block disabled={!columns.e || !columns.n} onClick={apply}>
          Importar com este mapeamento →
        </Button>
      }
    >
      <Card title="Mapeamento de colunas">
        <p>{describeQuestion(result, options)}</p>
      </Card>
      <RawFilePreview rawHeaders={result.rawHeaders} rawRows={result.rawRows} />
      <Card title="Configurar colunas">
        {columnMappingFields.map(({ key, label, required }) => (
          <SelectField
            key={key}
            label={
              <>
                {label}
                {required && (
                  <span aria-hidden="true" className={styles.required}>
                    *
                  </span>
                )}
              </>
            }
            value={columns[key] ?? ''}
            options={options}
            onChange={(column) => choose(key, column)}
          />
        ))}
        <p className={styles.faint}>
          <span className={styles.required}>*</span> Campos obrigatórios para continuar
        </p>
      </Card>
      <Button variant="quiet" block onClick={onChooseAnother}>
        Escolher outro arquivo
      </Button>
    </ImportFrame>
  );
}

type RawTable = Pick<ImportResult, 'rawHeaders' | 'rawRows'>;

export function buildColumnOptions({
  rawHeaders = [],
  rawRows = [],
}: RawTable): { value: string; label: string }[] {
  // A title in the first line has fewer cells than the points below it.
  const count = Math.max(0, ...[rawHeaders, ...rawRows].map((cells) => cells.length));
  const columns = Array.from({ length: count }, (_, column) => {
    const header = rawHeaders[column]?.trim();
    return {
      value: String(column),
      label: header ? `${header} (col ${column + 1})` : `Coluna ${column + 1}`,
    };
  });
  return [{ value: '', label: '— Ignorar —' }, ...columns];
}

/** Where only the heights are open, they are asked for by name: their field may lie below the fold. */
function describeQuestion(
  { columnMapping }: ImportResult,
  options: { value: string; label: string }[],
): string {
  if (columnMapping?.e === undefined || columnMapping.n === undefined) {
    return 'Não foi possível identificar as colunas automaticamente. Indique qual coluna do arquivo corresponde a cada campo abaixo.';
  }
  const proposed = options.find(({ value }) => value === String(columnMapping.h))?.label;
  return proposed
    ? `E e N foram reconhecidos. Confira se a altitude dos pontos está mesmo em "${proposed}", e se o nome está certo.`
    : 'E e N foram reconhecidos. Indique em que coluna está a altitude dos pontos, se o arquivo tiver.';
}

function RawFilePreview({ rawHeaders = [], rawRows = [] }: RawTable) {
  if (rawRows.length === 0) return null;
  return (
    <Card title="Prévia do arquivo">
      <TableFrame label="Primeiras linhas do arquivo">
        {rawHeaders.length > 0 && (
          <thead>
            <tr>
              {rawHeaders.map((header, column) => (
                <th key={column} scope="col">
                  {header || `col ${column + 1}`}
                </th>
              ))}
            </tr>
          </thead>
        )}
        <tbody>
          {rawRows.map((cells, row) => (
            <tr key={row}>
              {cells.map((cell, column) => (
                <td key={column}>{cell}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </TableFrame>
    </Card>
  );
}
