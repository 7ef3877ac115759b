import { build } from 'vite';
import { projectFolder } from '../../scripts/ensure.mjs';

/** Builds the program into the named folder, but for the word on the button that leads back. */
const [outDir] = process.argv.slice(2);
let isChanged = false;
await build({
  root: projectFolder,
  mode: 'stand-in',
  logLevel: 'error',
  build: { outDir },
  plugins: [
    {
      name: 'changed-word',
      enforce: 'pre',
      transform(code, id) {
        if (!id.endsWith('/BackButton.tsx')) return;
        isChanged = code.includes("'Voltar'");
        return code.replace("'Voltar'", "'Retornar'");
      },
    },
  ],
});
if (!isChanged) throw new Error('The button that leads back has another word now.');
