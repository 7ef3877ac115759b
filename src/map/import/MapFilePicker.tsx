import { importFormats, listFileTypes } from '../../import/formats';
import { vectorLayerExtensions } from '../../registries/imported/importedLayers';
import { HiddenFileField } from '../../ui/fields/HiddenFileField';
import type { FileImport } from './useFileImport';

/** The files that the map can read: vector layers, and surveys except drawings, which need questions. */
const mapFileTypes = [
  listFileTypes(importFormats.filter(({ isDrawing }) => !isDrawing)),
  ...vectorLayerExtensions,
].join(',');

/** The hidden field that `files.openPicker` opens. */
export function MapFilePicker({ files }: { files: FileImport }) {
  return (
    <HiddenFileField
      ref={files.picker}
      label="Arquivo para o mapa"
      accept={mapFileTypes}
      onPick={(file) => void files.read(file)}
    />
  );
}
