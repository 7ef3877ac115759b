/*
 * Routes a request by its path to fires, quick alerts or the survey's maps. Fires are made up anew
 * for each request, because their times count back from now; alerts and map layers are built once,
 * when the module loads. Fires and alerts are narrowed to the box that was asked for and then cut
 * to the number wanted, while any path not handled here is left to the maps.
 */
import { hourMs } from '../../src/core/dates.ts';
import { bboxesOverlap } from '../../src/core/earth/lonLatBox.ts';
import type { LonLatBox } from '../../src/core/records.ts';
import { middleOf } from './areas.ts';
import { choose } from './chance.ts';
import { clearings, recentClearings } from './clearings.ts';
import { today, writeDate } from './days.ts';
import { municipality } from './layout.ts';
import { clearingRecords } from './records.ts';
import { type Ask, type Feature, readBox, writeFeatures } from './service.ts';
import { areas, serveMaps } from './wms.ts';

/** Fires, quick alerts and the maps of the yearly survey; the second edition has fires on every farm. */

const firesPerDay = 30;

/** Fires of today and yesterday. They burn where land was lately cleared, on other places each day. */
function listFires(box: LonLatBox, edition: number) {
  // Hours count back from now, not from midnight: index 5 of yesterday burned 29 hours ago. With
  // 30 fires a day, indexes 24 to 29 share the hours 0 to 5 with the first six.
  const fires = [0, 1].flatMap((daysAgo) =>
    Array.from({ length: firesPerDay }, (_, index) => ({
      hours: daysAgo * 24 + (index % 24),
      position: middleOf(choose(recentClearings, today() - daysAgo, index).box),
    })),
  );
  if (edition > 1) {
    // The extra fires start at the middle of whatever box is asked for, which is how every farm
    // gets some. The third lies 0.004 degrees east and 0.002 north of it, so a very small box may
    // lose it in the filter below.
    const [lon, lat] = middleOf(box);
    for (let i = 0; i < 3; i++) fires.push({ hours: i, position: [lon + i * 0.002, lat + i * 0.001] });
  }
  // A point is tested as a box whose two corners are the same.
  return fires
    .filter(({ position }) => bboxesOverlap([...position, ...position], box))
    .map(
      ({ hours, position }): Feature => ({
        type: 'Feature',
        geometry: { type: 'Point', coordinates: position },
        properties: {
          data_hora_gmt: new Date(Date.now() - hours * hourMs).toISOString().slice(0, 19),
          satelite: 'AQUA_M-T',
          municipio: municipality.name.toUpperCase(),
          estado: municipality.state.toUpperCase(),
        },
      }),
    );
}

const clearCut = 'DESMATAMENTO_CR';
/** What is listed twice comes up twice as often. */
const quickAlertClasses = [
  clearCut,
  clearCut,
  'DESMATAMENTO_VEG',
  'DEGRADACAO',
  'CICATRIZ_DE_QUEIMADA',
  'CS_DESORDENADO',
  'MINERACAO',
];

/** Alerts from quick looks at the forest, which there have been since 2016. */
const quickAlerts = clearings
  .filter(({ year }) => year >= 2016)
  .map(({ index, year, isOnFarm, ring, box }) => {
    // Everything follows from the clearing's index, so an alert is the same in each answer. Index
    // 30 gives 3 for the month and 3 for the day; the day never passes 28, so it exists in every
    // month.
    const feature: Feature = {
      type: 'Feature',
      geometry: { type: 'Polygon', coordinates: [ring] },
      properties: {
        classname: isOnFarm ? clearCut : choose(quickAlertClasses, index, 91),
        view_date: writeDate(year, 1 + (index % 7), 1 + (index % 28)),
        municipality: municipality.name,
        uf: municipality.uf,
        satellite: 'AMAZONIA-1',
      },
    };
    // The box stays beside the feature for the search and is not sent.
    return { box, feature };
  });

const clearingColour: [number, number, number] = [220, 38, 38];
const clearingLayer = areas(clearingRecords, clearingColour);
/** The other biomes have no clearings here. */
const emptyLayer = areas([], clearingColour);

const yearlySurveyMaps = serveMaps({
  '/geoserver/prodes-brasil-nb/prodes_brasil/wms': { prodes_brasil: clearingLayer },
  '/geoserver/prodes-amazon-nb/ows': { yearly_deforestation_biome: clearingLayer },
  '/geoserver/prodes-cerrado-nb/ows': { yearly_deforestation: emptyLayer },
  '/geoserver/prodes-caatinga-nb/ows': { yearly_deforestation: emptyLayer },
  '/geoserver/prodes-pampa-nb/ows': { yearly_deforestation: emptyLayer },
  '/geoserver/prodes-pantanal-nb/ows': { yearly_deforestation: emptyLayer },
});

export function inpe(ask: Ask) {
  const { path, query, edition } = ask;
  const box = readBox(query.get('bbox'));
  if (path === '/queimadas/geoserver/ows') {
    const fires = listFires(box, edition);
    // `numberMatched` counts the fires before the cut, so with a count of 10 and 40 fires found
    // the reader can tell that 30 are left out.
    return writeFeatures(fires.slice(0, Number(query.get('count') ?? 1000)), { numberMatched: fires.length });
  }
  if (path === '/geoserver/deter-cerrado-nb/ows') return writeFeatures([]);
  if (path === '/geoserver/deter-amz/ows') {
    const found = quickAlerts.filter((alert) => bboxesOverlap(alert.box, box)).map(({ feature }) => feature);
    return writeFeatures(found.slice(0, Number(query.get('maxFeatures') ?? 1000)));
  }
  return yearlySurveyMaps(ask);
}
