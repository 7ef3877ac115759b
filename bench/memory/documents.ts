import { listExportRows } from '../../src/reports/exportRows';
import { measurePeak } from '../memoryPeak';
import { describeProject } from '../packages';

export function run() {
  const project = describeProject(2000, 0);
  return measurePeak('each document of 2,000 vertices', async () => {
    const { coordinateSystem } = project.parsedData.info;
    for (const row of listExportRows(0)) await row.make(project, coordinateSystem, () => {});
  });
}
