/*
 * Shows a text field for a list of coordinates and hands over the parsed vertices, while the text
 * itself is held by the caller.
 */
import type { ManualVertex } from '../core/manualSurvey';
import { Button } from '../ui/Button';
import { TextAreaField } from '../ui/Field';
import { takePastedList } from './manualFields';

interface PastedVerticesProps {
  text: string;
  onEdit: (text: string) => void;
  onError: (message: string) => void;
  onAdd: (vertices: ManualVertex[]) => void;
}

/** A whole list of vertices as text, from a spreadsheet or a message. */
export function PastedVertices({ text, onEdit, onError, onAdd }: PastedVerticesProps) {
  // A list that can't be taken reports its problem and keeps its text. Otherwise the vertices go
  // out first and the field is emptied after that.
  const add = () => {
    const list = takePastedList(text);
    if (!list.isTaken) return onError(list.problem);
    onAdd(list.vertices);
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
