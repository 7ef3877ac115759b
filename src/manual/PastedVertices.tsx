import type { ManualVertex } from '../core/manualSurvey';
import { joinWords } from '../core/texts';
import { parseVertexList } from '../core/typedVertices';
import { Button } from '../ui/Button';
import { TextAreaField } from '../ui/Field';

const mostNamedLines = 10;

function describeUnread(lines: number[]): string {
  const [noun, verb] = lines.length === 1 ? ['Linha', 'não reconhecida'] : ['Linhas', 'não reconhecidas'];
  const shown = lines.slice(0, mostNamedLines).map(String);
  if (lines.length > shown.length) shown.push(`mais ${lines.length - shown.length}`);
  return `${noun} ${joinWords(shown)} ${verb}. Corrija no texto (E N em metros UTM) e importe de novo.`;
}

interface PastedVerticesProps {
  text: string;
  onEdit: (text: string) => void;
  onError: (message: string) => void;
  onAdd: (vertices: ManualVertex[]) => void;
}

/** A whole list of vertices as text, from a spreadsheet or a message. */
export function PastedVertices({ text, onEdit, onError, onAdd }: PastedVerticesProps) {
  const add = () => {
    const { vertices, unreadLines } = parseVertexList(text);
    if (vertices.length === 0) {
      return onError('Nenhuma coordenada reconhecida. Use uma linha por vértice (E N).');
    }
    // Nothing is added until all lines are correct: added later, the corrected ones would stand at the ring's end.
    if (unreadLines.length > 0) return onError(describeUnread(unreadLines));
    onAdd(vertices);
    onEdit('');
  };
  return (
    <>
      <TextAreaField
        label="Lista de coordenadas"
        value={text}
        onChange={onEdit}
        placeholder={'Uma linha por vértice:\n234567.89 8245678.12\nM-02, 234667, 8245678'}
        rows={5}
      />
      <Button block onClick={add}>
        Importar coordenadas
      </Button>
    </>
  );
}
