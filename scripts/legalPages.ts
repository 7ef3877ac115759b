/*
 * Puts the operator's name and the address for privacy into the legal pages, for a build as well
 * as for the development server. Vite first hands over its resolved configuration, from which the
 * later hooks take folders and settings. A build rewrites the copies in its output folder; the
 * development server fills a page on each request and leaves its source as it is.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Plugin, ResolvedConfig } from 'vite';
import { escapeHtml } from '../src/core/format/escapeText.ts';
import { defaultOperator, defaultSupportEmail } from '../src/platform/contacts.ts';

/** The pages are read without the program, so the build writes into them who answers for the users' data. */
function fillPage(page: string, env: Record<string, string>): string {
  // An empty setting counts as missing, and the privacy address falls back to the one for support
  // before the default.
  const texts: Record<string, string> = {
    OPERATOR: env.VITE_OPERATOR || defaultOperator,
    PRIVACY_EMAIL: env.VITE_PRIVACY_EMAIL || env.VITE_SUPPORT_EMAIL || defaultSupportEmail,
  };
  // A name between percent signs that has no text here stays as it stands; the others are escaped,
  // since they land in HTML.
  return page.replace(/%([A-Z_]+)%/g, (found, name) => (texts[name] ? escapeHtml(texts[name]) : found));
}

export function fillLegalPages(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'legal-pages',
    configResolved(resolved) {
      config = resolved;
    },
    async writeBundle() {
      const folder = resolve(config.root, config.build.outDir, 'legal');
      const pages = (await readdir(folder)).filter((name) => name.endsWith('.html'));
      for (const name of pages) {
        const file = join(folder, name);
        await writeFile(file, fillPage(await readFile(file, 'utf8'), config.env));
      }
    },
    configureServer({ middlewares }) {
      middlewares.use(async (request, response, next) => {
        // The name can hold neither a slash nor `..`, which keeps the read within the folder; a
        // query after `.html` is ignored.
        const [, name] = /^\/legal\/([\w-]+\.html)/.exec(request.url ?? '') ?? [];
        if (!name) return next();
        const page = await readFile(join(config.publicDir, 'legal', name), 'utf8').catch(() => undefined);
        if (page === undefined) return next();
        response.setHeader('content-type', 'text/html; charset=utf-8');
        response.end(fillPage(page, config.env));
      });
    },
  };
}
