import { kmlMimeType } from '../../core/files/kmlWriter';
import { buildZipBlob, type ZipEntry } from '../../core/files/zip';
import { type DeliveryResult, deliverFile } from '../../platform/device/deliverFile';
import { dxfMimeType } from './utmDxf';

/** The formats in which areas leave the map. */
export type ExportFormat = 'kml' | 'dxf' | 'shp';

/** Writes one thing in each format. */
interface ExportWriters {
  kml: () => string;
  dxf: () => string;
  shp: () => ZipEntry[];
}

/** Hands something to the user as a file in one of the formats. */
export function deliverExport(
  filename: string,
  format: ExportFormat,
  writers: ExportWriters,
): Promise<DeliveryResult> {
  const data = buildAreaExportBlob(format, writers);
  return deliverFile({ filename, mimeType: data.type, data });
}

/** A Shapefile's parts come in a ZIP. */
export function buildAreaExportBlob(format: ExportFormat, writers: ExportWriters): Blob {
  switch (format) {
    case 'kml':
      return new Blob([writers.kml()], { type: kmlMimeType });
    case 'dxf':
      return new Blob([writers.dxf()], { type: dxfMimeType });
    case 'shp':
      return buildZipBlob(writers.shp());
  }
}
