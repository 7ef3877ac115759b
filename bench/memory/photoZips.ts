import { measurePeak } from '../measuring/memoryPeak';
import { buildCompleteZip, describeProject } from '../packages';

export function run() {
  const project = describeProject(300, 60);
  return measurePeak('three ZIPs with 60 photos each', async () => {
    for (let turn = 0; turn < 3; turn += 1) await buildCompleteZip(project);
  });
}
