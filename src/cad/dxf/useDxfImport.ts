import { useState } from 'react';
import type { CadEditorDrawing, CadEntity } from '../../core/drawing/drawing';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { countOf } from '../../core/format/format';
import type { LatLon } from '../../core/records';
import { inferUtmZone } from '../../core/systems/utmCoordinates';
import { isUtmLatitude } from '../../core/systems/utmZones';
import { WorkerLost } from '../../platform/workers/openWorker';
import { createWorkClient } from '../../platform/workers/workAside';
import { fillGround } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { type Command, type EditorState, findKnownLayer, nothingInHand, record } from '../state/editorState';
import type { Editor } from '../state/useEditor';
import type { dxfWorks } from './dxfReadWorker';
import type { DxfImport } from './readDxf';

export interface DxfImporting {
  start: (file: File) => void;
  /** From 0 to 1 while a file is read. */
  progress?: number;
}

/** Asks for the zone of a DXF file and puts its drawing in place of the one on the screen. */
export function useDxfImport(surface: Surface, { apply, run, say }: Editor): DxfImporting {
  const [progress, setProgress] = useState<number>();

  const read = async (file: File, zone: string) => {
    setProgress(0);
    try {
      const result = await readDxfFile(file, zone, setProgress);
      if (result.problem) return say(result.problem);
      if (result.entityCount === 0) {
        return say(`Nenhuma entidade reconhecida no DXF.${describeLeftOut(result)}`);
      }
      const places = listPlaces(result.drawing);
      if (places.length === 0) return say(placelessText);
      run(replaceDrawing(result));
      const view = surface.latest();
      const shown = fillGround(view, boxOfPlaces(places), measureFreeGround(view, '[data-cad-bar]'));
      surface.show(shown, shown.zoom);
    } catch (error) {
      say(error instanceof WorkerLost ? error.message : unreadableText);
    } finally {
      setProgress(undefined);
    }
  };

  const start = async (file: File) => {
    apply({
      usage: {
        toolId: 'cad_import_dxf',
        action: 'import',
        label: 'Importar DXF AutoCAD',
        metadata: { ext: file.name.split('.').at(-1)!.toLowerCase() },
      },
    });
    setProgress(0);
    let named: string | undefined;
    try {
      named = await readAside('findZone', file);
    } catch (error) {
      return say(error instanceof WorkerLost ? error.message : unreadableText);
    } finally {
      setProgress(undefined);
    }
    const { lat, lon } = surface.latest();
    const zone = named ?? inferUtmZone(lon, lat);
    apply({
      ask: {
        title: 'Importar DXF',
        hint: `Zona UTM do arquivo (ex.: ${zone})`,
        value: zone,
        answer: (text) => () => {
          void read(file, text.trim().toUpperCase());
          return {};
        },
      },
    });
  };
  return { start, progress };
}

const unreadableText = 'Falha ao ler o DXF (confira a zona UTM).';
const placelessText =
  'Nada deste DXF fica no mapa: confira se as coordenadas são UTM e se a zona é do Norte (N) ou do Sul (S).';

/** What to look at of an imported drawing; none when nothing of it lies on the map. */
export function listPlaces({ entities }: CadEditorDrawing): LatLon[] {
  return entities.flatMap(({ vertices }) => vertices).filter(({ lat }) => isUtmLatitude(lat));
}

/** What of a file wasn't read, to follow the sentence about what was. */
const describeLeftOut = ({ leftOut }: DxfImport) =>
  leftOut.length > 0 ? ` Ficaram de fora: ${leftOut.join(', ')}.` : '';

/** Puts the drawing of a file in place of the one in the editor. */
export function replaceDrawing(result: DxfImport): Command {
  const { drawing } = result;
  return (state) => ({
    state: record(state, {
      ...nothingInHand,
      drawing,
      activeLayerId: findKnownLayer(drawing, state.activeLayerId),
    }),
    toast: describeImport(result, state),
  });
}

function describeImport(result: DxfImport, { drawing, draft }: EditorState): string {
  const { entityCount, zone, unit } = result;
  const converted = unit ? ` Estava em ${unit}, e foi convertido para metros.` : '';
  const wayBack = drawing.entities.length + draft.length > 0 ? ' ↶ traz de volta o desenho anterior.' : '';
  return `DXF importado: ${countOf(entityCount, 'entidade')} (UTM ${zone}).${converted}${describeLeftOut(result)}${wayBack}`;
}

const readAside = createWorkClient<typeof dxfWorks>({
  start: () => new Worker(new URL('./dxfReadWorker.ts', import.meta.url), { type: 'module' }),
  loadWorks: async () => (await import('./dxfReadWorker')).dxfWorks,
});

/**
 * Reads a DXF file beside the page's own work and tells how much of it has arrived, from 0 to 1. Throws when it
 * can't be read in this zone.
 */
export async function readDxfFile(
  file: Blob,
  zone: string,
  onProgress: (share: number) => void,
): Promise<DxfImport> {
  const entities: CadEntity[] = [];
  const result = await readAside('readDxfInPieces', file, zone, {
    onEntities: (piece, start, count) => {
      // It begins anew when the worker broke down and the page goes on.
      entities.length = start;
      for (const entity of piece) entities.push(entity);
      onProgress(entities.length / count);
    },
  });
  return { ...result, drawing: { ...result.drawing, entities } };
}
