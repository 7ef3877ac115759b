import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { LonLatRing } from '../src/core/earth/publicFeature';
import { checkAllWatchedFarms } from '../src/farm/check/farmCheck';
import { buildMonitorSources } from '../src/farm/check/monitorSources';
import { FarmDossierScreen } from '../src/farm/dossier/screen/FarmDossierScreen';
import { watchFarm } from '../src/farm/watchFarm';
import type { Measurement } from './index';
import { measureLongestFrame } from './measuring/longestFrame';

const farmCount = 50;
const cornerCount = 400;

/** Farms beside each other in the stand-in municipality, each with a long outline. */
function outline(index: number): LonLatRing {
  const [lon, lat] = [-48.7 + 0.05 * (index % 10), -2.65 + 0.05 * Math.floor(index / 10)];
  const corners = Array.from({ length: cornerCount }, (_, corner): [number, number] => {
    const angle = (corner / cornerCount) * 2 * Math.PI;
    return [lon + 0.02 * Math.cos(angle), lat + 0.02 * Math.sin(angle)];
  });
  return [...corners, ...corners.slice(0, 1)];
}

const geometryOf = (index: number) => ({ type: 'Polygon' as const, coordinates: [outline(index)] });

/** How long after the first answer of a source its card is read. */
async function showDossier(): Promise<number> {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  const since = performance.now();
  const feature = {
    id: 'bench',
    sourceId: 'car',
    sourceLabel: 'CAR',
    confidenceLevel: 'declaratory' as const,
    geometry: geometryOf(farmCount),
    properties: {},
    sanitizedProperties: {},
    isUsableAsProject: true,
    warning: '',
  };
  root.render(createElement(FarmDossierScreen, { feature, onClose() {} }));
  while (!host.textContent?.includes('consultado')) await new Promise(requestAnimationFrame);
  const shownAt = performance.now();
  const answers = performance
    .getEntriesByType('resource')
    .filter(({ name, startTime }) => name.includes('/world/') && startTime > since)
    .map((entry) => (entry as PerformanceResourceTiming).responseEnd);
  root.unmount();
  host.remove();
  return shownAt - Math.min(...answers);
}

/** A check of many farms beside a screen that goes on, and a dossier that shows each source as it comes. */
export async function run(): Promise<Measurement[]> {
  const watch = (index: number) =>
    watchFarm({
      id: `farm_${index}`,
      titulo: `Fazenda ${index}`,
      codigo: '',
      sourceLabel: 'CAR',
      areaHa: 100,
      geometry: geometryOf(index),
    });
  // The first check loads its code.
  watch(farmCount + 1);
  await checkAllWatchedFarms(buildMonitorSources());
  localStorage.clear();
  for (let index = 0; index < farmCount; index++) watch(index);
  performance.clearResourceTimings();
  performance.setResourceTimingBufferSize(2000);
  const checkFrame = await measureLongestFrame(async () => {
    const { farms } = await checkAllWatchedFarms(buildMonitorSources());
    if (farms !== farmCount) throw new Error(`Only ${farms} farms were checked.`);
  });
  performance.clearResourceTimings();
  const card = await showDossier();
  localStorage.clear();
  return [
    { name: `longest frame while ${farmCount} farms are checked`, value: checkFrame, unit: 'ms', limit: 50 },
    { name: 'dossier, from the first answer to its card', value: card, unit: 'ms', limit: 1000 },
  ];
}
