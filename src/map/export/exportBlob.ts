import { kmlMimeType } from '../../core/kmlWriter';
import { buildZipBlob, type ZipEntry } from '../../core/zip';
import type { AreaExportFormat } from './areaExport';
import { dxfMimeType } from './utmDxf';

/** Writes one thing in each format. */
interface ExportWriters {
  kml: () => string;
  dxf: () => string;
  shp: () => ZipEntry[];
}

/** The file in one of the formats; a Shapefile's parts come in a ZIP. */
export function buildExportBlob(format: AreaExportFormat, writers: ExportWriters): Blob {
  switch (format) {
    case 'kml':
      return new Blob([writers.kml()], { type: kmlMimeType });
    case 'dxf':
      return new Blob([writers.dxf()], { type: dxfMimeType });
    case 'shp':
      return buildZipBlob(writers.shp());
  }
}
