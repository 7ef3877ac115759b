import { openPrintShop } from '../src/app/openPrintShop';

export interface Measurement {
  name: string;
  value: number;
  unit: string;
  /** What the value may reach at most. */
  limit?: number;
}

type BenchFile = { run: () => Promise<Measurement[]> };

openPrintShop();

const files = import.meta.glob<BenchFile>(['./*.ts', '!./index.ts', '!./longestFrame.ts']);

/** Runs every measurement whose file name holds the text; called by the bench command. */
export async function runAll(filter: string, report: (measurement: Measurement) => void) {
  for (const [path, load] of Object.entries(files)) {
    // Memory is measured alone, in a browser of its own.
    if (!path.includes(filter) || (path.includes('memory') && filter !== 'memory')) continue;
    const { run } = await load();
    for (const measurement of await run()) report(measurement);
  }
}

Object.assign(window, { runAll });
