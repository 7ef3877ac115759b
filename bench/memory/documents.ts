import { listExportRows } from '../../src/reports/exportScreen/DocumentRows';
import { makeProjectFile } from '../../src/reports/projectFiles';
import { measurePeak } from '../measuring/memoryPeak';
import { describeProject } from '../packages';

export function run() {
  const project = describeProject(2000, 0);
  return measurePeak('each document of 2,000 vertices', async () => {
    for (const { id } of listExportRows(0, true).flatMap(({ rows }) => rows)) {
      await makeProjectFile(id, project, () => {});
    }
  });
}
