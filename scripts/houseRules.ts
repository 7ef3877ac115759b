import { listDeadNames } from './deadNames.ts';
import { runTool } from './ensure.mjs';
import { listForbiddenImports } from './rooms.ts';

runTool('@biomejs/biome', ['ci', '--error-on-warnings']);
const forbidden = listForbiddenImports();
if (forbidden.length > 0) {
  console.error(`Imports that the table in scripts/rooms.ts does not allow:\n${forbidden.join('\n')}`);
  process.exit(1);
}
const dead = listDeadNames();
if (dead.length > 0) {
  console.error(`Files that are named here and are not there:\n${dead.join('\n')}`);
  process.exit(1);
}
