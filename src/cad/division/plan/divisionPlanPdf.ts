/*
 * Turns an applied division into a PDF plan and passes it to the device for delivery. The figures
 * of the CAD drawing are first narrowed to the visible ones near the lots; then tract, lots and
 * figures are projected into one UTM zone and go to the exporter together with a picture of the
 * area. Failures inside the try, from projection to delivery, end in one catch, so the caller gets
 * a text to show instead of an exception.
 */
import type { CadEditorDrawing } from '../../../core/drawing/drawing';
import { entityDrawPoints } from '../../../core/drawing/drawingConstructions';
import { formatFileDay } from '../../../core/format/fileNames';
import { projectRing, zoneOfRing } from '../../../core/geometry/ringMeasures';
import { emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import type { LatLon, PropertyInfo } from '../../../core/records';
import { exportPlantaLoteamentoPdf } from '../../../documents/exportPlans';
import type { CadSheetEntity } from '../../../documents/plans/subdivision/cadSheetEntities';
import { besideLotsTestOf } from '../../../documents/plans/subdivision/figuresBesideLots';
import { deliverFile } from '../../../platform/device/deliverFile';
import { logClientError } from '../../../platform/logs/errorLog';
import { failureText } from '../../../platform/logs/failureText';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { loadCompanyProfile } from '../../../project/companyProfile';
import { partByVisibility } from '../../drawing/cadModel';
import { nearTestOf } from '../../state/placement';
import type { SubdivisionLayer } from '../divisionRecords';
import { nameLots } from '../lots';
import { captureDivisionPicture } from './divisionPicture';

/** What the title block begins with, when no project says it. */
export function emptyPlanInfo(): PropertyInfo {
  return { ...emptyPropertyInfo, tipoServico: 'Subdivisão / Loteamento' };
}

const refusedText = 'Não foi possível gerar a planta.';

/**
 * Makes the plan of an applied division and hands it over. Answers what the user should read of it; nothing when he did
 * without it.
 */
export async function generateSubdivisionPlanPdf(
  layer: SubdivisionLayer,
  info: PropertyInfo,
  drawing?: CadEditorDrawing,
): Promise<string | undefined> {
  // Recorded before the work starts, so attempts that fail or are canceled count too.
  recordToolUsage('satellite', 'land_division_planta_pdf', 'download', {
    label: 'Gerar planta da subdivisao',
    metadata: { parcels: layer.parcels.length },
  });
  try {
    const data = await makePlan(layer, info, listShownFigures(layer, drawing));
    // Thrown rather than returned, so that an empty document is logged and answered like every
    // other failure.
    if (data.length === 0) throw new Error('sem conteúdo');
    const { ok, canceled } = await deliverFile({
      filename: `planta-subdivisao-velunor-${formatFileDay()}.pdf`,
      mimeType: 'application/pdf',
      data,
    });
    // Tested before ok, so a user who calls the delivery off reads neither of the two texts below.
    if (canceled) return undefined;
    return ok ? 'Planta (PDF) gerada.' : refusedText;
  } catch (error) {
    logClientError(`planta da subdivisão falhou: ${failureText(error)}`);
    return refusedText;
  }
}

async function makePlan(
  { parentVertices, parcels }: SubdivisionLayer,
  info: PropertyInfo,
  figures: readonly ShownFigure[],
): Promise<Uint8Array> {
  // One zone serves everything on the sheet; with a zone for each ring, shared corners could get
  // different coordinates. The first lot's corners join the tract's, and a division without lots
  // leaves the tract's alone.
  const zone = zoneOfRing([...parentVertices, ...(parcels[0]?.ring ?? [])]);
  if (!zone) throw new Error('lotes sem lugar');
  const project = (ring: readonly LatLon[]) => projectRing(ring, zone).map(({ e, n }) => ({ e, n }));
  const corners = [...parentVertices, ...parcels.flatMap(({ ring }) => ring)];
  // Keeps the order of the figures: the filter below pairs both lists by index.
  const cadEntities = figures.map(({ places, ...figure }) => ({ ...figure, ptsUtm: project(places) }));
  const names = nameLots(parcels);
  const isShownWhole = besideLotsTestOf(project(corners));
  // Only decides how far the picture reaches. Figures that fail the test are still drawn, since
  // cadEntities is passed on complete.
  const wholeFigures = figures.filter((_, i) => isShownWhole(cadEntities[i]!));
  return exportPlantaLoteamentoPdf(
    parcels.map((lot, i) => ({
      name: names[i]!,
      ringUtm: project(lot.ring),
      areaM2: lot.areaM2,
      color: lot.color,
    })),
    project(parentVertices).map((corner, i) => ({
      ...corner,
      source: parentVertices[i]?.source ?? 'traced',
    })),
    info,
    `SIRGAS 2000 / UTM zone ${zone}`,
    await captureDivisionPicture([...corners, ...wholeFigures.flatMap(({ places }) => places)]),
    loadCompanyProfile(),
    { cadEntities },
  );
}

/** A figure of the CAD editor on the plan. */
interface ShownFigure extends Omit<CadSheetEntity, 'ptsUtm'> {
  /**
   * Kept as latitude and longitude because the zone isn't known yet when figures are listed;
   * makePlan replaces them with ptsUtm.
   */
  places: readonly LatLon[];
}

const unknownLayerColor = '#ffffff';

/** What the plan shows of a drawing: nothing of hidden layers, and in white what has lost its layer. */
function listShownFigures(
  { parcels }: SubdivisionLayer,
  drawing: CadEditorDrawing | undefined,
): ShownFigure[] {
  // The drawing may hold another property's figures, which lie far off this sheet.
  const isBesideLots = nearTestOf(parcels.flatMap(({ ring }) => ring));
  const layers = new Map(drawing?.layers.map((layer) => [layer.id, layer]));
  return (drawing ? partByVisibility(drawing).visible : []).flatMap((entity) => {
    const layer = layers.get(entity.layerId);
    const { pts: places, kind } = entityDrawPoints(entity);
    // One near point is enough to keep a figure with all its points, so a line that starts at a
    // lot and runs far away stays whole. A figure without points is dropped.
    if (!places.some(isBesideLots)) return [];
    const { text, filled } = entity;
    return { kind, places, color: layer?.color ?? unknownLayerColor, text, filled };
  });
}
