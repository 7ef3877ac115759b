/*
 * Turns the vertices of a drawn area into KML, DXF or the parts of a Shapefile, and hands the
 * result over for delivery. buildAreaExport first gathers measures, names and the closed ring in
 * one model; each writer then reads only that model, so the formats agree on zone, area and
 * perimeter. saveDrawnAreaFile joins the two steps and lets deliverExport run the writer of the
 * chosen format.
 */
import { buildAreasKml, clampedToGround, kmlPolygonXml } from '../../core/files/kmlWriter';
import type { ZipEntry } from '../../core/files/zip';
import { closeRing } from '../../core/geometry/ring';
import { zoneOfRing } from '../../core/geometry/ringMeasures';
import type { LonLat } from '../../core/records';
import { isTraced, nameRing, type RingVertex } from '../../core/survey/ringVertex';
import { nameUtmSystem } from '../../core/systems/systemText';
import type { DeliveryResult } from '../../platform/device/deliverFile';
import { measureArea } from '../drawing/measureArea';
import { deliverExport, type ExportFormat } from './deliverExport';
import { buildShapefileSet } from './shapefileSet';
import { buildUtmDxf } from './utmDxf';

/** The area drawn on the map as a file to take along. */

interface AreaExportOptions {
  name?: string;
  /**
   * Only the text printed as the system. The zone of the coordinates still comes from the
   * vertices, so another value here converts nothing.
   */
  coordSystem?: string;
  /** ISO 8601; now when absent. */
  exportedAt?: string;
}

interface AreaExportModel {
  /** Closed. */
  ring: LonLat[];
  /**
   * Counted from the vertices as given, before the ring is closed: four corners count as 4, though
   * the ring repeats the first position at its end.
   */
  vertexCount: number;
  /** Undefined for a crossed outline. */
  areaM2?: number;
  perimeterM: number;
  /** UTM zone in which the area is measured. */
  zone: string;
  coordSystem: string;
  exportedAt: string;
  name: string;
  origin: string;
  /** Nothing but the picture was looked at. */
  isTraced: boolean;
}

const areaExportBaseName = 'velunor-area-desenhada';

/** Throws a sentence for the user when there are fewer than 3 vertices. */
export function buildAreaExport(
  vertices: readonly RingVertex[],
  { name, coordSystem, exportedAt = new Date().toISOString() }: AreaExportOptions = {},
): AreaExportModel {
  // An outline for which no zone is found ends in the same error as one with too few vertices, so
  // the model has a zone in every case.
  const zone = zoneOfRing(vertices);
  if (!zone || vertices.length < 3) {
    throw new Error('São necessários pelo menos 3 vértices para exportar a área.');
  }
  // As the map shows them and documents will print them.
  const { areaM2, perimeterM } = measureArea(vertices);
  // The ring holds pairs with the longitude first, while vertices name lat and lon; swapping them
  // would move the area elsewhere.
  return {
    ring: closeRing(vertices.map(({ lat, lon }) => [lon, lat] as const)),
    vertexCount: vertices.length,
    areaM2,
    perimeterM,
    zone,
    coordSystem: coordSystem ?? nameUtmSystem('SIRGAS 2000', zone),
    exportedAt,
    name: name?.trim() || 'Área desenhada',
    origin: nameRing(vertices),
    isTraced: isTraced(vertices),
  };
}

/**
 * Tests for undefined, not for a falsy value, so an area of 0 still prints as "0.00 m²" and only a
 * crossed outline gets the words.
 */
const writeArea = ({ areaM2 }: AreaExportModel) =>
  areaM2 === undefined ? 'inválida, os lados se cruzam' : `${areaM2.toFixed(2)} m²`;

export function buildAreaKml(model: AreaExportModel): string {
  const { name, ring, vertexCount, areaM2, coordSystem, origin, exportedAt } = model;
  const perimeter = model.perimeterM.toFixed(2);
  const facts = [
    `Vértices: ${vertexCount}`,
    `Área: ${writeArea(model)}`,
    `Perímetro: ${perimeter} m`,
    `Origem: ${origin}`,
    `Sistema: ${coordSystem}`,
    `Exportado: ${exportedAt}`,
  ];
  // The facts go in twice, as one readable line and as named values. For a crossed outline the
  // line says so in words, while area_m2 stays an empty text, so that no sentence stands where a
  // number is expected.
  return buildAreasKml(name, [
    {
      name,
      description: facts.join(' · '),
      data: [
        ['vertices', String(vertexCount)],
        ['area_m2', areaM2?.toFixed(2) ?? ''],
        ['perim_m', perimeter],
        ['origem', origin],
        ['sistema', coordSystem],
        ['exportado', exportedAt],
      ],
      geometryXml: kmlPolygonXml([ring], clampedToGround),
    },
  ]);
}

export function buildAreaDxf(model: AreaExportModel): string {
  const { ring, zone, coordSystem, origin, vertexCount, perimeterM } = model;
  // The caution is the start of the last comment line, which goes on with "em campo para uso
  // tecnico oficial."
  const [title, caution] = model.isTraced
    ? ['Velunor - Area desenhada (satelite)', 'Estimativa por satelite - conferir']
    : ['Velunor - Area do mapa', 'Conferir'];
  return buildUtmDxf({
    comments: [
      title,
      `Sistema: ${coordSystem}`,
      `Origem: ${origin}`,
      `Vertices: ${vertexCount} | Area: ${writeArea(model)} | Perimetro: ${perimeterM.toFixed(2)} m`,
      `${caution} em campo para uso tecnico oficial.`,
    ],
    layer: 'VELUNOR_AREA',
    zone,
    rings: [ring],
  });
}

export function buildAreaShapefileFiles(model: AreaExportModel): ZipEntry[] {
  // The nested brackets mean one polygon with one ring and no holes. An undefined area is passed
  // on as it is, so a crossed outline does not get a 0 in AREA_M2.
  const files = buildShapefileSet(
    areaExportBaseName,
    [[model.ring]],
    [
      { name: 'NOME', type: 'C', length: 60, value: model.name },
      { name: 'VERTICES', type: 'N', length: 10, value: model.vertexCount },
      { name: 'AREA_M2', type: 'N', length: 18, decimals: 2, value: model.areaM2 },
      { name: 'PERIM_M', type: 'N', length: 16, decimals: 2, value: model.perimeterM },
      { name: 'ORIGEM', type: 'C', length: 40, value: model.origin },
    ],
  );
  if (!files) throw new Error('Geometria inválida para shapefile.');
  return files;
}

/**
 * These follow the base name directly, so a Shapefile becomes "velunor-area-desenhada-shp.zip":
 * its parts travel in one ZIP.
 */
const fileEndings: Record<ExportFormat, string> = { kml: '.kml', dxf: '.dxf', shp: '-shp.zip' };

/** Hands the drawn area to the user as a file. Throws a sentence for the user when it has no area to write. */
export async function saveDrawnAreaFile(
  vertices: readonly RingVertex[],
  format: ExportFormat,
  options?: AreaExportOptions,
): Promise<DeliveryResult> {
  // Built before anything is delivered, so too few vertices reject the promise with the user's
  // sentence and no file is begun. The writers below are functions, of which only the chosen one
  // runs.
  const model = buildAreaExport(vertices, options);
  return deliverExport(areaExportBaseName + fileEndings[format], format, {
    kml: () => buildAreaKml(model),
    dxf: () => buildAreaDxf(model),
    shp: () => buildAreaShapefileFiles(model),
  });
}
