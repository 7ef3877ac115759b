import { openPrintShop } from '../src/app/printShop/openPrintShop';

export interface Measurement {
  name: string;
  value: number;
  unit: string;
  /** What the value may reach at most. */
  limit?: number;
}

declare global {
  interface Window {
    runAll: typeof runAll;
    /** Prints what was measured; the bench command gives it to the page. */
    reportMeasurement: Report;
  }
}

export type Report = (measurement: Measurement) => void;
type BenchFile = { run: () => Promise<Measurement[]> };

openPrintShop();

const files = import.meta.glob<BenchFile>(['./*.ts', './memory/*.ts', '!./run.ts', '!./index.ts']);

/** Runs every measurement whose file name holds the text; called by the bench command. */
export async function runAll(filter: string, report: Report) {
  for (const [path, load] of Object.entries(files)) {
    // Memory is measured alone, each time in a page of its own.
    const isAsked = path.includes(filter) && path.startsWith('./memory/') === filter.startsWith('memory/');
    if (!isAsked) continue;
    const { run } = await load();
    for (const measurement of await run()) report(measurement);
  }
}

window.runAll = runAll;
