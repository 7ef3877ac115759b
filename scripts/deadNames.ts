import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { projectFolder } from './ensure.mjs';

/** Files that the pages for newcomers or comments name, and that are not there. */
export function listDeadNames() {
  return [...listDeadNamesOfPages(), ...listDeadNamesOfComments()];
}

/** A comment names a file by the end of its path: `rooms.ts`, `map/layers.ts`. */
function listDeadNamesOfComments() {
  const files = ['src', 'backend', 'dev', 'bench', 'scripts', 'e2e', 'public'].flatMap((folder) =>
    readdirSync(join(projectFolder, folder), { recursive: true, encoding: 'utf8' }).map(
      (file) => `/${folder}/${file.replaceAll(sep, '/')}`,
    ),
  );
  return files
    .filter((file) => /\.(?:[cm]?tsx?|mjs|css|sql)$/.test(file))
    .flatMap((file) => {
      const text = readFileSync(join(projectFolder, file), 'utf8');
      const comments = text.match(/\/\*.*?\*\/|^\s*(?:\/\/|--)[^\n]*/gms) ?? [];
      const names = comments.flatMap((comment) => [
        ...comment.matchAll(/`([A-Za-z][\w./-]*\.(?:tsx?|mjs|css|sql|md))`/g),
      ]);
      return names.flatMap(([, name = '']) =>
        files.some((other) => other.endsWith(`/${name}`)) ? [] : [`${file.slice(1)}: ${name}`],
      );
    });
}

/** They name files from `src/` or from the project's folder. */
function listDeadNamesOfPages() {
  return ['README.md', 'CONTRIBUTING.md'].flatMap((page) => {
    const names = readFileSync(join(projectFolder, page), 'utf8').matchAll(/`([\w.-]+\/[\w./-]+)`/g);
    return [...names].flatMap(([, name = '']) => {
      const isThere = ['src', '.'].some((folder) => existsSync(join(projectFolder, folder, name)));
      return isThere ? [] : [`${page}: ${name}`];
    });
  });
}
