import { type RefObject, useRef } from 'react';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { BaseGroups } from '../baseGroups';
import { selectUnlessDrawing } from '../drawing/meantArea';
import { recordMapUsage } from '../usage';
import type { FileAnswer, ImportChoice, MapAddition } from './readMapFile';

/** Bringing a survey or a layer from a file onto the map. */
export interface FileImport {
  choice?: ImportChoice;
  picker: RefObject<HTMLInputElement | null>;
  openPicker: () => void;
  read: (file: File) => Promise<void>;
  /** Goes on with one of the offered parts of the file; without an id the choice is cancelled. */
  choose: (id?: string) => Promise<void>;
}

type Groups = Pick<BaseGroups, 'surface' | 'features' | 'notices' | 'area' | 'mode'>;

export function useFileImport(groups: Groups): FileImport {
  const { notices } = groups;
  const picker = useRef<HTMLInputElement>(null);
  const { value, latest, update } = useLatestState<Pick<FileImport, 'choice'>>(() => ({}));

  /** The code that reads files is loaded with the first one. */
  async function run({ name }: File, work: (readers: typeof import('./readMapFile')) => Promise<FileAnswer>) {
    // These told of the file before.
    notices.clear('selection');
    notices.clear('place');
    notices.tell('lookup', 'Lendo arquivo…');
    try {
      const answer = await work(await import('./readMapFile'));
      if (answer.kind === 'areas') addToMap(groups, answer);
      else if (answer.kind === 'choice') update(() => ({ choice: answer.choice }));
      else notices.tell('selection', answer.message);
    } catch {
      notices.tell('selection', `Não foi possível abrir "${name}". Tente de novo com internet.`);
    } finally {
      notices.clear('lookup');
    }
  }

  return {
    ...value,
    picker,
    openPicker: () => picker.current?.click(),
    read: (file) => run(file, (readers) => readers.readMapFile(file)),
    async choose(id) {
      const { choice } = latest();
      update(() => ({}));
      if (choice && id !== undefined) await run(choice.file, (readers) => readers.readChosenPart(choice, id));
    },
  };
}

function addToMap(groups: Groups, addition: MapAddition): void {
  const { surface, features, notices } = groups;
  recordImport(addition, features.latest().imported.length + addition.features.length);
  features.add(addition.features);
  selectUnlessDrawing(groups, surface.latest());
  if (addition.caution) notices.tell('place', addition.caution);
  // Framed again in the next frame, when the notices over the ground have their new height.
  requestAnimationFrame(features.showAdded);
}

function recordImport({ features, isSurvey }: MapAddition, total: number): void {
  if (isSurvey) {
    const points = features.flatMap(({ properties }) => properties.vertices).length;
    recordMapUsage('import_map_survey', 'import', 'Importar levantamento no mapa', { points, total });
  } else {
    const counts = { features: features.length, total };
    recordMapUsage('import_map_vector', 'import', 'Importar camada vetorial no mapa', counts);
  }
}
