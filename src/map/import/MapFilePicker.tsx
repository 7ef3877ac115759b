import { importFormats, listFileTypes } from '../../import/formats';
import { vectorLayerExtensions } from '../../registries/importedLayers';
import type { FileImport } from './useFileImport';

/** The files that the map can read: vector layers, and surveys except drawings, which need questions. */
const mapFileTypes = [
  listFileTypes(importFormats.filter(({ isDrawing }) => !isDrawing)),
  ...vectorLayerExtensions,
].join(',');

/** The hidden field that `files.openPicker` opens. */
export function MapFilePicker({ files }: { files: FileImport }) {
  return (
    <input
      ref={files.picker}
      type="file"
      hidden
      accept={mapFileTypes}
      aria-label="Arquivo para o mapa"
      onChange={({ currentTarget }) => {
        const [file] = currentTarget.files ?? [];
        // So that the same file can be picked again.
        currentTarget.value = '';
        if (file) void files.read(file);
      }}
    />
  );
}
