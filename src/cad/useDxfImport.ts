/*
 * Replaces the drawing with the content of a DXF file. `start` opens a request for the UTM zone;
 * its answer sets `read` going, which reports progress, refuses files that yield nothing usable,
 * runs `replaceDrawing` and then frames the result. Refusals come before the replacement, so the
 * old drawing stays when a file is turned down.
 */
import { useState } from 'react';
import { boxOfPlaces } from '../core/lonLatBox';
import { inferUtmZone } from '../core/utmCoordinates';
import { WorkerLost } from '../platform/openWorker';
import { fillGround } from '../surface/frameGround';
import { measureFreeGround } from '../surface/freeGround';
import type { Surface } from '../surface/surface';
import { describeLeftOut, listPlaces, replaceDrawing } from './importedDrawing';
import { readDxfFile } from './readDxfFile';
import type { Editor } from './useEditor';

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
      // Entities without a place on the map would leave nothing to frame.
      if (places.length === 0) return say(placelessText);
      run(replaceDrawing(result));
      const view = surface.latest();
      const shown = fillGround(view, boxOfPlaces(places), measureFreeGround(view, '[data-cad-bar]'));
      surface.show(shown, shown.zoom);
    } catch (error) {
      say(error instanceof WorkerLost ? error.message : unreadableText);
    } finally {
      // Runs after the early returns as well, so no refusal leaves a progress bar standing.
      setProgress(undefined);
    }
  };

  const start = (file: File) => {
    const { lat, lon } = surface.latest();
    // A suggestion from the middle of the view, not from the file, which may use another zone.
    const zone = inferUtmZone(lon, lat);
    apply({
      usage: {
        toolId: 'cad_import_dxf',
        action: 'import',
        label: 'Importar DXF AutoCAD',
        metadata: { ext: file.name.split('.').at(-1)!.toLowerCase() },
      },
      ask: {
        title: 'Importar DXF',
        hint: `Zona UTM do arquivo (ex.: ${zone})`,
        value: zone,
        // The command ends with an empty step, since reading goes on after it; `read` changes the
        // state later. An answer of " 23s " is read as "23S".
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
