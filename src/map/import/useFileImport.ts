import { type RefObject, useMemo, useRef } from 'react';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { DrawnArea } from '../drawing/useDrawnArea';
import type { MapFeatures } from '../registries/useMapFeatures';
import { recordMapUsage } from '../usage';
import type { MapModeState } from '../useMapMode';
import type { MapNotices } from '../useMapNotices';
import type { ImportChoice, MapAddition, MapImport } from './mapImport';

/** Bringing a survey or a layer from a file onto the map. */
export interface FileImport {
  choice?: ImportChoice;
  picker: RefObject<HTMLInputElement | null>;
  openPicker: () => void;
  read: (file: File) => Promise<void>;
  /** Goes on with one of the offered parts of the file; without an id the choice is cancelled. */
  choose: (id?: string) => Promise<void>;
}

function recordImport({ features, isSurvey }: MapAddition, total: number): void {
  if (isSurvey) {
    const points = features.flatMap(({ properties }) => properties.vertices).length;
    recordMapUsage('import_map_survey', 'import', 'Importar levantamento no mapa', { points, total });
  } else {
    const { length } = features;
    recordMapUsage('import_map_vector', 'import', 'Importar camada vetorial no mapa', {
      features: length,
      total,
    });
  }
}

interface Groups {
  features: MapFeatures;
  notices: MapNotices;
  area: DrawnArea;
  mode: MapModeState;
}

export function useFileImport({
  features,
  notices,
  area,
  mode: { pickInsteadOfDrawing },
}: Groups): FileImport {
  const picker = useRef<HTMLInputElement>(null);
  const { value, latest, update } = useLatestState<Pick<FileImport, 'choice'>>(() => ({}));
  const actions = useMemo(() => {
    const take = (answer: MapImport) => {
      if (answer.kind === 'refusal') notices.tell('selection', answer.message);
      else if (answer.kind === 'choice') update(() => ({ choice: answer.choice }));
      else {
        recordImport(answer, features.latest().imported.length + answer.features.length);
        features.add(answer.features);
        // The next tap is meant for one of the new areas: it must not draw a corner.
        if (area.latest().vertices.length === 0) pickInsteadOfDrawing();
        if (answer.caution) notices.tell('place', answer.caution);
        // Framed again in the next frame, when the notices over the ground have their new height.
        requestAnimationFrame(features.showAdded);
      }
    };
    /** The code that reads files is loaded with the first one. */
    const run = async (work: (readers: typeof import('./mapImport')) => Promise<MapImport>) => {
      // These told of the file before.
      notices.clear('selection');
      notices.clear('place');
      notices.tell('lookup', 'Lendo arquivo…');
      try {
        take(await work(await import('./mapImport')));
      } finally {
        notices.clear('lookup');
      }
    };
    return {
      openPicker: () => picker.current?.click(),
      read: (file: File) => run((readers) => readers.readMapFile(file)),
      async choose(id?: string) {
        const { choice } = latest();
        update(() => ({}));
        if (choice && id !== undefined) await run((readers) => readers.readChosenPart(choice, id));
      },
    };
  }, [
    features.latest,
    features.add,
    features.showAdded,
    notices.tell,
    notices.clear,
    area.latest,
    pickInsteadOfDrawing,
    latest,
    update,
  ]);
  return { ...value, ...actions, picker };
}
