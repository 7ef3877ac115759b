import type { LibreDwgEx } from '@mlightcad/libredwg-web';
import { serveWorks } from '../../platform/workers/serveWorks';
import type { CadDrawing, CadPoint } from './cadRecords';
import { extractDwgDrawing } from './dwgDrawing';
import type { DwgDatabase, DwgVertex } from './dwgRecords';

async function readDwg(bytes: Uint8Array): Promise<CadDrawing> {
  const { database, incomplete } = await decodeDwg(bytes);
  return { ...extractDwgDrawing(database), incomplete };
}

export const dwgWorks = { readDwg };

serveWorks(dwgWorks);

interface DecodedDwg {
  database: DwgDatabase;
  /** Parts of the file are damaged. */
  incomplete: boolean;
}

type Pointer = number;

const fileName = 'drawing.dwg';

const undecodableMessage =
  'O LibreDWG não conseguiu decodificar o arquivo (versão não suportada ou arquivo danificado).';

/** LibreDWG's error bits: no drawing, not readable at all, out of memory. */
const unreadableErrors = 2048 | 4096 | 8192;
/** Wrong checksum; classes, sections or pages not found; internal error. */
const damageErrors = 1 | 128 | 256 | 512 | 1024;

let decoderLoading: Promise<LibreDwgEx> | undefined;

/** LibreDWG is GPL-3.0: it stays a file of its own, which is loaded here alone. */
function loadDwgReader(): Promise<LibreDwgEx> {
  decoderLoading ??= import('@mlightcad/libredwg-web')
    .then(({ LibreDwg }) => LibreDwg.create())
    .catch((error) => {
      throw new Error('falha ao carregar o leitor de DWG', { cause: error });
    });
  return decoderLoading;
}

export async function decodeDwg(bytes: Uint8Array): Promise<DecodedDwg> {
  const decoder = await loadDwgReader();
  // The package's own reading function keeps the error to itself.
  decoder.FS.writeFile(fileName, bytes);
  const { error, data } = decoder.dwg_read_file(fileName) as { error: number; data: Pointer };
  if (!data || error & unreadableErrors) throw new Error(undecodableMessage);
  try {
    const database = decoder.convert(data) as unknown as DwgDatabase;
    restoreLinkedVertices(database, decoder, data);
    return { database, incomplete: (error & damageErrors) !== 0 };
  } catch (cause) {
    throw new Error(undecodableMessage, { cause });
  } finally {
    decoder.dwg_free(data);
  }
}

/**
 * In files older than AutoCAD 2004 a POLYLINE's vertices are linked one to the next. LibreDWG takes them as they
 * lie in the file, without the last one: they are read anew along the links.
 */
function restoreLinkedVertices(database: DwgDatabase, decoder: LibreDwgEx, data: Pointer): void {
  for (const entity of database.entities) {
    if (entity.type !== 'POLYLINE2D' && entity.type !== 'POLYLINE3D') continue;
    const polyline = decoder.dwg_object_to_entity_tio(
      decoder.dwg_resolve_handle(data, BigInt(`0x${entity.handle}`)),
    );
    const readLink = (field: string) => {
      const link = decoder.dwg_dynapi_entity_data<Pointer>(polyline, field);
      return link ? decoder.dwg_ref_get_object(link) : 0;
    };
    const last = readLink('last_vertex');
    const readVertex = (fields: Pointer): DwgVertex => {
      const read = <Value>(field: string) => decoder.dwg_dynapi_entity_data<Value>(fields, field);
      const bulge = entity.type === 'POLYLINE2D' ? read<number>('bulge') : undefined;
      return { ...read<Partial<CadPoint>>('point'), bulge, flag: read<number>('flag') };
    };
    const vertices = new Map<Pointer, DwgVertex>();
    let vertex = last && readLink('first_vertex');
    while (vertex && !vertices.has(vertex)) {
      const fields = decoder.dwg_object_to_entity_tio(vertex);
      vertices.set(vertex, readVertex(fields));
      vertex = vertex === last ? 0 : findNextEntity(decoder, vertex, fields);
    }
    if (vertices.has(last)) entity.vertices = [...vertices.values()];
  }
}

/** Neighbours in the file need no link. */
function findNextEntity(decoder: LibreDwgEx, entity: Pointer, fields: Pointer): Pointer {
  if (decoder.dwg_dynapi_common_value(fields, 'nolinks').data) return decoder.dwg_next_object(entity);
  const link = decoder.dwg_dynapi_common_value(fields, 'next_entity').data as Pointer;
  return link ? decoder.dwg_ref_get_object(link) : 0;
}
