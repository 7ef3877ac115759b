import { runTool } from './ensure.mjs';
import { listForbiddenImports } from './rooms.mjs';

runTool('@biomejs/biome', ['ci', '--error-on-warnings']);
const forbidden = listForbiddenImports();
if (forbidden.length > 0) {
  console.error(`Imports that the table in scripts/rooms.mjs does not allow:\n${forbidden.join('\n')}`);
  process.exit(1);
}
