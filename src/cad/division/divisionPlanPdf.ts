import type { CadEditorDrawing, CadEntity } from '../../core/drawing';
import { entityDrawPoints } from '../../core/drawingGeometry';
import { boxOfPlaces } from '../../core/featureGeometry';
import { formatFileDay } from '../../core/fileNames';
import { formatTodayLong } from '../../core/format';
import { emptyPropertyInfo } from '../../core/propertyInfo';
import type { LatLon, PropertyInfo } from '../../core/records';
import { projectRing, zoneOfRing } from '../../core/surveyFromRing';
import type { LonLat } from '../../core/webMercator';
import type { CadSheetEntity } from '../../documents/cadSheetEntities';
import { exportPlantaLoteamentoPdf } from '../../documents/exportPlans';
import { deliverFile } from '../../platform/deliverFile';
import { buildSatelliteImage } from '../../platform/satelliteCapture';
import { recordToolUsage } from '../../platform/usageLog';
import { waitForPicture } from '../../platform/waitForPicture';
import { loadCompanyProfile } from '../../project/companyProfile';
import { nearTestOf } from '../cadModel';
import type { SubdivisionLayer } from './divisionStore';
import { lotName } from './lots';

const picture = { width: 900, height: 1100 };
/** Shares of the extent left free around it; the wider picture has coarser tiles, which more places have. */
const pictureMargins = [0.2, 0.6];
const flatExtentDeg = 0.0008;
const unknownLayerColor = '#ffffff';

/** What the title block begins with, when no project says it. */
export function emptyPlanInfo(): PropertyInfo {
  return { ...emptyPropertyInfo, tipoServico: 'Subdivisão / Loteamento', dataLaudo: formatTodayLong() };
}

/** Makes the plan of an applied division and hands it to the user. False when it could not be made. */
export async function generateSubdivisionPlanPdf(
  layer: SubdivisionLayer,
  info: PropertyInfo,
  drawing?: CadEditorDrawing,
): Promise<boolean> {
  recordToolUsage('satellite', 'land_division_planta_pdf', 'download', {
    label: 'Gerar planta da subdivisao',
    metadata: { parcels: layer.parcels.length },
  });
  const zone = zoneOfRing([...layer.parentVertices, ...(layer.parcels[0]?.ring ?? [])]);
  if (!zone) return false;
  const project = (ring: readonly LatLon[]) => projectRing(ring, zone).map(({ e, n }) => ({ e, n }));
  // The drawing may hold another property's figures: on this sheet they would leave the lots no room.
  const isBesideLots = nearTestOf(layer.parcels.flatMap(({ ring }) => ring));
  const shown = listShownEntities(drawing).filter(({ entity }) =>
    entityDrawPoints(entity).pts.some(isBesideLots),
  );
  try {
    const bytes = await exportPlantaLoteamentoPdf(
      layer.parcels.map((lot) => ({
        name: lotName(lot),
        ringUtm: project(lot.ring),
        areaM2: lot.areaM2,
        color: lot.color,
      })),
      project(layer.parentVertices).map((corner, i) => ({
        ...corner,
        source: layer.parentVertices[i]?.source ?? 'traced',
      })),
      info,
      `SIRGAS 2000 / UTM zone ${zone}`,
      await capturePicture(layer, shown),
      loadCompanyProfile(),
      { cadEntities: shown.map(({ entity, color }) => toSheetEntity(entity, color, project)) },
    );
    if (bytes.length === 0) return false;
    const { ok, canceled } = await deliverFile({
      filename: `planta-subdivisao-velunor-${formatFileDay()}.pdf`,
      mimeType: 'application/pdf',
      data: bytes,
    });
    return ok || canceled === true;
  } catch {
    return false;
  }
}

interface ShownEntity {
  entity: CadEntity;
  color: string;
}

/** What the plan shows of a drawing: nothing of hidden layers, and in white what has lost its layer. */
function listShownEntities(drawing: CadEditorDrawing | undefined): ShownEntity[] {
  const layers = new Map(drawing?.layers.map((layer) => [layer.id, layer]));
  return (drawing?.entities ?? []).flatMap((entity) => {
    const layer = layers.get(entity.layerId);
    if (layer?.visible === false || entityDrawPoints(entity).pts.length === 0) return [];
    return { entity, color: layer?.color ?? unknownLayerColor };
  });
}

function toSheetEntity(
  entity: CadEntity,
  color: string,
  project: (positions: readonly LatLon[]) => { e: number; n: number }[],
): CadSheetEntity {
  const { pts, kind } = entityDrawPoints(entity);
  return { kind, ptsUtm: project(pts), color, text: entity.text, filled: entity.filled };
}

async function capturePicture({ parentVertices, parcels }: SubdivisionLayer, shown: readonly ShownEntity[]) {
  const tract = parentVertices.length > 0 ? parentVertices : parcels.flatMap(({ ring }) => ring);
  const extent = [...tract, ...shown.flatMap(({ entity }) => entityDrawPoints(entity).pts)];
  const picked = await waitForPicture(
    (async () => {
      for (const margin of pictureMargins) {
        const area = listCaptureArea(extent, margin);
        const capture = await buildSatelliteImage(area, picture.width, picture.height);
        if (capture) return capture;
      }
      return null;
    })(),
  );
  return picked ? { ...picked, imgW: picture.width, imgH: picture.height } : undefined;
}

/** The points and the corners of their box, widened on each side by a share of its size. */
function listCaptureArea(points: readonly LatLon[], margin: number): LonLat[] {
  const [west, south, east, north] = boxOfPlaces(points);
  const dx = margin * (east - west) || flatExtentDeg;
  const dy = margin * (north - south) || flatExtentDeg;
  return [
    ...points.map(({ lat, lon }): LonLat => [lon, lat]),
    [west - dx, south - dy],
    [east + dx, south - dy],
    [east + dx, north + dy],
    [west - dx, north + dy],
  ];
}
