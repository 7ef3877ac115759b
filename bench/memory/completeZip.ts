import { measurePeak } from '../measuring/memoryPeak';
import { buildCompleteZip, describeProject } from '../packages';

export function run() {
  const project = describeProject(2000, 0);
  return measurePeak('complete ZIP of 2,000 vertices', () => buildCompleteZip(project));
}
